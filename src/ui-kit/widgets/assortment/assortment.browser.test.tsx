/*
 * Checks `ProductList` and `TileView` in a real browser: which row is active, what a press hands
 * to the owner, and which rows are drawn again. The id of a product is also its stock, so product
 * 0 is the one that is out of stock. `owner` and `list` make new functions at each call; a test
 * either keeps one owner to look at its calls or makes a new one for each render.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ProductList, type ProductView, TileView } from './index.ts';

type Goods = { stock: number };
const product = (id: number, favorite = false): ProductView<Goods> => ({
  id: String(id),
  name: `Товар ${id}`,
  price: id === 1 ? '12 345,67' : '1 234,56',
  favorite,
  originalObject: { stock: id },
});

function owner(assortments: ProductView<Goods>[]) {
  return {
    assortments,
    assortmentsOriginal: assortments.map((item) => item.originalObject),
    checkOutOfStock: ({ stock }: Goods) => stock === 0,
    assortmentClicked: vi.fn(),
    updateFavorite: vi.fn(),
  };
}

const list = () => ({
  positionOffset: 3,
  loadImage: async () => null,
  // Gives a new element at each call, so `available` differs between renders even where the stock
  // is the same.
  getAvailable: ({ stock }: Goods) => <i>{stock} шт</i>,
});
const row = (name: string) => page.getByRole('button', { name });

test('the active row is the one that the keyboard counts; a press takes its product and leaves the focus alone', async () => {
  const goods = owner([0, 1, 2].map((id) => product(id)));
  const screen = (active: number | null) => (
    <>
      <input aria-label="search" />
      <ProductList {...goods} {...list()} active={active} />
    </>
  );
  const { rerender } = await render(screen(null));
  expect(document.querySelector('[aria-current]')).toBeNull();
  // Three rows come before the products, so 4 - 3 = 1 marks product 1.
  await rerender(screen(4));
  await expect.element(row('Товар 1')).toHaveAttribute('aria-current', 'true');

  const search = page.getByRole('textbox', { name: 'search' });
  await search.click();
  await row('Товар 1').click();
  // Out of stock.
  await userEvent.click(row('Товар 0').element(), { force: true });
  // Two rows were pressed and one product arrived: the list holds back a row without stock,
  // whereas a tile hands it on.
  expect(goods.assortmentClicked.mock.calls).toEqual([[{ stock: 1 }]]);
  await expect.element(search).toHaveFocus();
});

test('the star of a tile stays its own; a tile out of stock still hands on its click', async () => {
  const goods = owner([product(0), product(1, true)]);
  await render(<TileView {...goods} folders={[{ id: 'a', name: 'Молоко' }]} selectFolder={goods.assortmentClicked} />);
  await row('Избранное').click();
  // The star hands over the whole item, not its original record. That the press doesn't also
  // choose the product shows in the next check of `assortmentClicked`, which finds no third call.
  expect(goods.updateFavorite.mock.calls).toEqual([[goods.assortments[1]]]);
  // Wherever the name may stand, a tap takes the product.
  for (const corner of [
    { x: 4, y: 4 },
    { x: row('Товар 1').element().clientWidth - 4, y: 4 },
  ]) {
    await row('Товар 1').click({ position: corner });
  }
  // `splice(0)` returns the calls and empties the record, so the check after it starts from none.
  expect(goods.assortmentClicked.mock.calls.splice(0)).toEqual([[{ stock: 1 }], [{ stock: 1 }]]);
  await row('Товар 0').click();
  await row('Молоко').click();
  // Folders and products share this mock, which proves the order of the two clicks as well.
  expect(goods.assortmentClicked.mock.calls).toEqual([[{ stock: 0 }], [{ id: 'a', name: 'Молоко' }]]);
  const size = (price: string) => getComputedStyle(page.getByText(price).element()).fontSize;
  expect([size('12 345,67'), size('1 234,56')]).toEqual(['16px', '20px']);
});

test('of a thousand rows only those are drawn again that change, though their owner makes everything anew', async () => {
  const drawn = new Set<number>();
  const watched = (id: number, favorite = false) => ({
    ...product(id, favorite),
    // Notes the id whenever a row reads its name, so `drawn` holds the rows that were rendered.
    get name() {
      drawn.add(id);
      return `Товар ${id}`;
    },
  });
  const items = Array.from({ length: 1000 }, (_, id) => watched(id));
  const screen = (assortments: ProductView<Goods>[], active: number) => (
    <ProductList {...owner(assortments)} {...list()} active={active} />
  );
  const { rerender } = await render(screen(items, 3));
  expect(drawn.size).toBe(1000);
  drawn.clear();
  await rerender(screen(items, 4));
  // The active row moves from index 3 - 3 = 0 to 4 - 3 = 1. Just the row that loses the mark and
  // the one that gains it are drawn.
  expect([...drawn]).toEqual([0, 1]);
  drawn.clear();
  // `with` copies the array and replaces one place, so the other 999 items stay the same objects.
  await rerender(screen(items.with(7, watched(7, true)), 4));
  expect([...drawn]).toEqual([7]);
});
