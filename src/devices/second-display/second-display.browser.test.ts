import { afterEach, expect, test, vi } from 'vitest';
import type { BusClient } from '#bus/contract.ts';
import { Quantity, QuantityWithMark } from '#receipt/counters.ts';
import type { OfflinePosition } from '#receipt/positions.ts';
import { withFields } from '#receipt/produce.ts';
import { decimal, openShop, pack, product } from '#receipt/test-shop.fixture.ts';
import type { SecondDisplayOperations } from './bus.ts';
import { mappedPositions, toDisplayReceipt } from './display-receipt.ts';
import { SecondDisplayClient } from './page/client.ts';
import { AppDisplaysClient } from './page/displays.ts';

afterEach(() => void vi.restoreAllMocks());

test('rows come newest first, in kopecks, with a pack only where a whole one is sold', async () => {
  const shop = openShop();
  await shop.addPosition(product({ price: 15.5 }), new Quantity(decimal(2)));
  await shop.addPosition(product({ price: 100 }), new Quantity(decimal('0.353')));
  const plain = toDisplayReceipt(shop.receipt());
  // 15.50 × 2 = 31.00 and 100 × 0.353 = 35.30, together 66.30, so the receipt's amount is 6630
  // kopecks.
  expect(plain).toMatchObject({
    amount: 6630,
    positions: [
      { quantity: 0.353, price: 10_000, amount: 3530, packName: '', discount: undefined },
      { quantity: 2, price: 1550, amount: 3100 },
    ],
  });

  const row = shop.receipt().positions[0] as OfflinePosition;
  // Maps the same row again with a few fields changed. A percentage keeps its number, 5, while an
  // absolute discount of 15.50 becomes 1550 kopecks.
  const shown = (change: Partial<OfflinePosition>, isDemand = true) => {
    const [{ packName, discount } = plain.positions[0]!] = mappedPositions([withFields(row, change)], isDemand);
    return [packName, discount?.value];
  };
  const box = pack(6);
  expect([
    shown({ pack: box, discount: { type: 'PERCENT', value: decimal(5) } }),
    shown({ pack: box, discount: { type: 'ABSOLUTE', value: decimal('15.50') } }, false),
    shown({ pack: box, counter: new QuantityWithMark(decimal(1), []) }),
  ]).toEqual([
    ['(Упаковка 6)', 5],
    ['', 1550],
    ['', undefined],
  ]);
});

test('only the code that was asked for last reaches the customer', async () => {
  const sent: [name: string | symbol, value: unknown][] = [];
  // Whatever operation is called, its name and value land in the list, so the order across
  // operations can be compared.
  const bus = new Proxy({} as BusClient<SecondDisplayOperations>, {
    get: (_, name) => async (value: unknown) => void sent.push([name, value]),
  });
  const display = new SecondDisplayClient({ ac: undefined, receiptReducer: undefined }, bus);
  const opened = Object.assign(new EventTarget(), { closed: false, close() {} });
  const open = vi.spyOn(window, 'open').mockReturnValue(opened as unknown as Window);
  const onClosed = vi.fn();
  // No window is open yet, so this result must leave no trace in the list of sent calls.
  display.showResult('success');
  display.open({ x: 1366, y: 0, width: 1, height: 1 }, onClosed);
  // The window is still open, so it is neither opened again nor moved: one call with the first
  // bounds is expected.
  display.open({ x: 0, y: 0, width: 1, height: 1 }, () => {});
  expect(open.mock.calls).toEqual([['second-display.html', '_blank', 'x=1366,y=0']]);

  const pictures = () => sent.filter(([name]) => name === 'setStep').length;
  display.showPayQrCode('first');
  display.showPayQrCode('second');
  await vi.waitFor(() => expect(pictures()).toBe(1));
  display.showPayQrCode('third');
  display.showStart();
  // Gives the third code time to arrive, if it were still on its way after the return to the
  // start.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(sent.map(([name]) => name)).toEqual(['setStep', 'resetStep']);

  // No event is dispatched: the client has to notice the flag by itself.
  opened.closed = true;
  await vi.waitFor(() => expect(onClosed).toHaveBeenCalledOnce());
  expect(display.isConnected).toBe(false);
});

test('a display that mirrors the cashier’s own is none for the customer', () => {
  const at = (id: number, x: number) => ({ id, bounds: { x, y: 0, width: 800, height: 600 } });
  const list = (...all: ReturnType<typeof at>[]) =>
    new AppDisplaysClient({ getPrimaryDisplay: () => at(1, 0), getAllDisplays: () => all }).getSecondaryDisplays();
  // Display 2 has the same bounds as the primary one, so it is left out.
  expect(list(at(1, 0), at(2, 0))).toEqual([]);
  // Names are numbered over the secondary displays alone, and numeric ids become strings.
  expect(list(at(3, -800), at(1, 0), at(4, 800)).map(({ id, name }) => [id, name])).toEqual([
    ['3', 'Дисплей 1'],
    ['4', 'Дисплей 2'],
  ]);
});
