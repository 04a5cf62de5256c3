/*
 * Measures how long the product list and the modal take to update. Screen hands its state setters
 * out to the module, measure calls them from outside React, and time clocks each change. Screen
 * must have rendered before the first change, so measure waits for a frame after mounting it.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Badge, Modal, NumberInput } from '../index.ts';
import { ProductList, type ProductView } from '../widgets/assortment/index.ts';
import { UnitSelect } from './UnitSelect.tsx';

type Goods = { stock: number };

const product = (id: number, name: string): ProductView<Goods> => ({
  id: String(id),
  name,
  price: '89,00',
  favorite: false,
  attributes: ['шт'],
  originalObject: { stock: id },
});

/**
 * Assigned while Screen renders; calling either one earlier would fail.
 */
let show: (goods: ProductView<Goods>[]) => void;
let open: (isOpen: boolean) => void;

function Screen() {
  const [goods, setGoods] = useState<ProductView<Goods>[]>([]);
  const [isOpen, setOpen] = useState(false);
  const [price, setPrice] = useState(0);
  show = setGoods;
  open = setOpen;
  return (
    <>
      <Modal open={isOpen} title="Расход" okText="Сохранить" onClose={() => setOpen(false)}>
        <NumberInput.Price value={price} onChange={setPrice} ariaLabel="price" />
        <UnitSelect />
      </Modal>
      <ProductList
        assortments={goods}
        assortmentsOriginal={goods.map((item) => item.originalObject)}
        checkOutOfStock={() => false}
        getAvailable={({ stock }) => <Badge type="success">{stock}</Badge>}
        loadImage={async () => null}
        assortmentClicked={() => {}}
        updateFavorite={() => {}}
        positionOffset={0}
      />
    </>
  );
}

/**
 * The timeout is set inside the frame callback, so it fires in a later task, after that frame's
 * own callbacks.
 */
const painted = () => new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/**
 * Waits first, so that work left from the previous change isn't counted.
 */
async function time(change: () => void) {
  await painted();
  const start = performance.now();
  // Makes React commit before the next line; otherwise the clock could stop before the update is
  // rendered.
  flushSync(change);
  // Asking for a size makes the browser lay the page out.
  document.body.getBoundingClientRect();
  return performance.now() - start;
}

/**
 * Sorts the given array in place. Of 11 times it takes index 5, the sixth smallest, so a single
 * slow round doesn't shift the result.
 */
const middle = (times: number[]) => times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!;

/** Milliseconds until a change is drawn and laid out. */
export async function measure() {
  createRoot(document.body.appendChild(document.createElement('div'))).render(<Screen />);
  await painted();
  const goods = Array.from({ length: 1000 }, (_, id) => product(id, `Молоко ${id}`));
  const times = { list: [] as number[], row: [] as number[], modal: [] as number[] };
  for (let round = 0; round < 11; round++) {
    // Empties the list outside the samples, so each round builds all 1000 rows from nothing.
    await time(() => show([]));
    times.list.push(await time(() => show(goods)));
    // Copies the array with one product replaced, at 0, 50 and so on up to 500; the other products
    // remain the same objects.
    times.row.push(await time(() => show(goods.with(round * 50, product(round * 50, 'Кефир')))));
    times.modal.push(await time(() => open(true)));
    await time(() => open(false));
  }
  return {
    list: middle(times.list),
    row: middle(times.row),
    modal: middle(times.modal),
  };
}
