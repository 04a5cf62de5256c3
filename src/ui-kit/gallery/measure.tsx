import { memo, useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Badge, Button, Flex, Image, Modal, NumberInput, Text } from '../index.ts';
import { UnitSelect } from './UnitSelect.tsx';

type Goods = { id: number; name: string; stock: number };

const Row = memo(function Row({ name, stock }: Goods) {
  return (
    <Flex gap={12} p={8} alignItems="center">
      <Image width={60} height={60} lazy fallbackSrc={Image.FALLBACKS.product} />
      <Flex direction="column" grow minWidth={0}>
        <Text variant="body-m" ellipsis>
          {name}
        </Text>
        <Badge type="success">{stock}</Badge>
      </Flex>
      <Button view="outlined-info">+</Button>
    </Flex>
  );
});

let show: (goods: Goods[]) => void;
let open: (isOpen: boolean) => void;

function Screen() {
  const [goods, setGoods] = useState<Goods[]>([]);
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
      {goods.map((item) => (
        <Row key={item.id} {...item} />
      ))}
    </>
  );
}

const painted = () => new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

async function time(change: () => void) {
  await painted();
  const start = performance.now();
  flushSync(change);
  // Asking for a size makes the browser lay the page out.
  document.body.getBoundingClientRect();
  return performance.now() - start;
}

const middle = (times: number[]) => times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!;

/** Milliseconds until a change is drawn and laid out. */
export async function measure() {
  createRoot(document.body.appendChild(document.createElement('div'))).render(<Screen />);
  await painted();
  const goods = Array.from({ length: 1000 }, (_, id) => ({ id, name: `Молоко ${id}`, stock: id }));
  const times = { list: [] as number[], row: [] as number[], modal: [] as number[] };
  for (let round = 0; round < 11; round++) {
    await time(() => show([]));
    times.list.push(await time(() => show(goods)));
    times.row.push(await time(() => show(goods.with(round * 50, { id: round * 50, name: 'Кефир', stock: round }))));
    times.modal.push(await time(() => open(true)));
    await time(() => open(false));
  }
  return {
    list: middle(times.list),
    row: middle(times.row),
    modal: middle(times.modal),
  };
}
