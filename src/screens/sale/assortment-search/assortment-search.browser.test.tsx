/*
 * Drives the whole search panel by keys and clicks against a fake source with three goods and one
 * folder. What is chosen and which codes are added is gathered in arrays that all tests share and
 * that are emptied before each. The model's stores belong to the module and outlast a render, so
 * text, mode and folder pass from one test to the next unless they are put back.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { Item } from '#shared/domain/goods/items.ts';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { ENTER, pressKeys, scannerKeys } from '#shared/page/scanner.fixture.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { AssortmentSearch } from './AssortmentSearch.tsx';
import { type GoodsPage, type GoodsQuery, runSearch } from './model.ts';

const GOODS = ['Молоко 1 л', 'Молоко 2 л', 'Хлеб'];
const BARCODE = '4600439930155';
const DAIRY = { id: 'dairy', name: 'Молочное', path: '/Молочное' };

/**
 * The name is also the id, so two pages with the same names in the same order count as the same
 * rows.
 */
const toPage = (names: readonly string[], folders: GoodsPage['folders'] = []): GoodsPage => ({
  total: names.length,
  folders,
  products: names.map((name) => ({ id: name, name, price: '1', favorite: false, originalObject: { name } as Item })),
});
/**
 * Text goes before mode and folder and is compared with the beginning of the name in any case:
 * "моло" finds both kinds of milk. Without text, a list holds all goods, the root of the tree
 * holds the bread and the folder, and the folder holds the milk.
 */
const answer = ({ text, mode, folder }: GoodsQuery) => {
  if (text) return toPage(GOODS.filter((name) => name.toLowerCase().startsWith(text.toLowerCase())));
  if (mode === 'LIST') return toPage(GOODS);
  return folder.id ? toPage(GOODS.slice(0, 2)) : toPage(GOODS.slice(2), [DAIRY]);
};

const chosen: string[] = [];
const codes: string[] = [];
const find = vi.fn(async (query: GoodsQuery) => answer(query));
const onEmptyEnter = vi.fn();

const shown = () =>
  [...document.querySelectorAll('[data-test=product-title], [data-test=folders-item]')].map(
    ({ textContent }) => textContent,
  );
const search = () => page.getByRole('textbox').element() as HTMLTextAreaElement;

const show = () =>
  render(
    <AssortmentSearch
      source={{
        find,
        // push returns the new length, so the known barcode is noted and gives true, while any
        // other text gives false and is not noted.
        addByCode: async (code) => code === BARCODE && codes.push(code) > 0,
        getAvailable: () => null,
        checkOutOfStock: () => false,
        updateFavorite: () => {},
        loadImage: async () => null,
      }}
      width={500}
      minWidth={300}
      alerts={false}
      showMainMenu={() => {}}
      onChoose={({ name }) => chosen.push(name)}
      onEmptyEnter={onEmptyEnter}
    />,
  );

beforeEach(async () => {
  updateAppLanguage('ru');
  // Emptied in place, because the handlers push into these very arrays.
  chosen.length = 0;
  codes.length = 0;
  find.mockImplementation(async (query) => answer(query));
  await show();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  // Without this wait a test could start on rows left by the one before.
  await expect.poll(shown).toEqual(GOODS);
});

test('a code that ends with Enter counts once, and the same code again counts again', async () => {
  await userEvent.keyboard(`${BARCODE}{Enter}`);
  // The field is emptied only after the code was added, so the second scan starts from an empty
  // text.
  await expect.poll(() => search().value).toBe('');
  // Two Enters at the end must add the code once, and the spare one must not reach onEmptyEnter.
  await pressKeys(commands.pressKeys, scannerKeys(BARCODE, { end: [ENTER, ENTER] }));
  await expect.poll(() => codes).toEqual([BARCODE, BARCODE]);
  expect([chosen, onEmptyEnter.mock.calls]).toEqual([[], []]);
});

test('Enter takes the only hit, and of several none before the cashier has chosen', async () => {
  // One hit is enough for Enter, though no row is marked.
  await userEvent.fill(search(), 'хле');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => [chosen, search().value]).toEqual([['Хлеб'], '']);

  // Two hits and no marked row: Enter adds nothing and the message appears. A further Enter must
  // not take the first row either.
  await userEvent.fill(search(), 'моло');
  await userEvent.keyboard('{Enter}');
  const told = page.getByText('Нашлось несколько товаров');
  await expect.element(told).toBeVisible();
  await userEvent.keyboard('{Enter}');
  expect([chosen.length, document.querySelector('[aria-current]')]).toEqual([1, null]);
  // The first ArrowDown marks row 0, and a changed mark hides the message. The second marks row 1,
  // which Enter then takes.
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(told).not.toBeInTheDocument();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => chosen).toEqual(['Хлеб', 'Молоко 2 л']);
  await read(350);
  // The press that has added it may come twice, however late a busy page hears of it.
  await pressKeys(commands.pressKeys, [{ ...ENTER, pause: -1000 }]);
  expect([chosen.length, onEmptyEnter.mock.calls.length]).toEqual([2, 0]);
  // Only after this longer pause does Enter in the emptied field count as one of its own.
  await read(1050);
  await userEvent.keyboard('{Enter}');
  expect([chosen.length, onEmptyEnter.mock.calls.length]).toEqual([2, 1]);
});

test('what is typed after a choice is another product, also when the field was clicked first', async () => {
  await userEvent.fill(search(), 'моло');
  await page.getByText('Молоко 2 л').click();
  // The choice has left "моло" in the field. A caret placed in it would make the next word part of
  // the old text, and nothing would be found.
  await userEvent.click(search());
  await userEvent.keyboard('хлеб');
  await expect.poll(shown).toEqual(['Хлеб']);
  // From here on a click is one into the text.
  await userEvent.click(search(), { position: { x: 1, y: 5 } });
  await userEvent.keyboard('{End}ец');
  expect(search().value).toBe('хлебец');
});

test('what is typed after another page was shown replaces what was searched for before', async () => {
  await userEvent.keyboard('моло');
  // The model keeps "моло" while the panel is gone; added to it, "хле" would find nothing.
  await cleanup();
  await show();
  await userEvent.keyboard('хле');
  await expect.poll(shown).toEqual(['Хлеб']);
});

test('the mark never moves to another product that has come to its place', async () => {
  const marked = () => document.querySelector('[aria-current]')?.textContent;
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(marked).toContain('Молоко 1 л');
  // Counted from here, as searches may have run before.
  const asked = find.mock.calls.length;
  // The same query with the same rows: neither $answered nor $rows changes, so the mark stays.
  runSearch();
  await expect.poll(() => find.mock.calls.length).toBe(asked + 1);
  expect(marked()).toContain('Молоко 1 л');
  // A new first row changes $rows and drops the mark, which at index 0 would now stand on "Батон".
  find.mockResolvedValueOnce(toPage(['Батон', ...GOODS]));
  runSearch();
  await expect.poll(shown).toContain('Батон');
  expect(marked()).toBeUndefined();
});

test('a slow answer never replaces a newer one', async () => {
  const late: ((page: GoodsPage) => void)[] = [];
  // Holds the first answer back until the test gives it out by hand.
  find.mockImplementationOnce(() => new Promise((resolve) => late.push(resolve)));
  await userEvent.fill(search(), 'моло');
  await expect.poll(() => late.length).toBe(1);
  await userEvent.fill(search(), 'хлеб');
  await expect.poll(shown).toEqual(['Хлеб']);
  // This answer belongs to a query that is no longer the current one, so the model's filter drops
  // it.
  late[0]!(toPage(['Молоко 1 л']));
  // A poll would pass at once, before a wrong answer had time to show.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(shown()).toEqual(['Хлеб']);
});

test('a folder opens by a click and closes by Escape', async () => {
  await page.getByRole('button', { name: 'Группы' }).click();
  await expect.poll(shown).toEqual(['Молочное', 'Хлеб']);
  await page.getByRole('button', { name: 'Молочное' }).click();
  await expect.poll(shown).toEqual(['Молоко 1 л', 'Молоко 2 л']);
  // The text is empty but the folder is not the root, so Escape goes one folder up.
  await userEvent.keyboard('{Escape}');
  await expect.poll(shown).toEqual(['Молочное', 'Хлеб']);
  // The mode outlasts the test, and beforeEach waits for the full list.
  await page.getByRole('button', { name: 'Список' }).click();
});
