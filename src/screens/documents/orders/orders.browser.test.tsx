/*
 * Drives the orders page, a position row and the order buttons in a browser with real key strokes.
 * The page gets its state from the test, so typing alone never changes the list: the test has to
 * render the answer itself. The mocked actions are shared, and their calls are cleared after each
 * test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CustomerOrderButtons } from '../customer-order/index.ts';
import { OrdersPage, type OrdersState } from './index.ts';
import { OrderPosition } from './OrderPosition.tsx';

afterEach(() => vi.clearAllMocks());

const actions = {
  showMainMenu: vi.fn(),
  onRunSync: vi.fn(),
  onSearch: vi.fn(),
  onOpenOrder: vi.fn(),
  onCloseOrder: vi.fn(),
  onDemand: vi.fn(),
};
const found = (names: string[], query = ''): OrdersState => ({
  status: 'ready',
  query,
  offline: false,
  orders: names.map((name) => ({
    ...{ id: name, name, moment: '31.12.2026', amount: '10,00' },
    state: { name: 'Новый', color: '#3a86c8' },
    counterparty: { name: 'Анна' },
  })),
});
const view = (state: OrdersState) => (
  <OrdersPage state={state} hasAlerts={false} loadImage={async () => undefined} {...actions} />
);

it('asks once for a text that is typed at one go; Enter opens only what belongs to it', async () => {
  const { rerender } = await render(view(found(['00001'])));
  // Forgets the empty query that the page sends on mount.
  actions.onSearch.mockClear();
  await userEvent.keyboard('123{Enter}');
  // Polls until the debounce is over; comparing the whole list of calls also shows that "1" and
  // "12" were not asked for.
  await expect.poll(() => actions.onSearch.mock.calls).toEqual([['123']]);
  // The state still belongs to the empty query, so Enter must do nothing.
  await userEvent.keyboard('{Enter}');
  expect(actions.onOpenOrder).not.toHaveBeenCalled();
  // Now the query matches the field, and "00123" has only zeros before "123", so place 0 opens.
  await rerender(view(found(['00123'], '123')));
  await userEvent.keyboard('{Enter}');
  expect(actions.onOpenOrder.mock.calls).toEqual([[0]]);
});

it('walks the orders by the arrows, which stop at both ends', async () => {
  await render(view(found(['1', '2'])));
  // Down takes the first row, Up stays there, Down takes the second and the last Down stays, so
  // Enter opens place 1.
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{ArrowDown}{ArrowDown}{Enter}');
  expect(actions.onOpenOrder.mock.calls).toEqual([[1]]);
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByTestId('search')).toHaveFocus();
});

it.each([
  [{ code: 'A1', article: 'B2', discount: '5%' }, 'ЧайA1 • B22 x 10,00 - 5%20,00'],
  [{ code: '', article: 'B2' }, 'ЧайB22 x 10,0020,00'],
  [{}, 'Чай2 x 10,0020,00'],
])('a row of an order tells only what there is: %o', async (facts, text) => {
  const position = { name: 'Чай', quantity: '2', price: '10,00', amount: '20,00', ...facts };
  await render(
    <table>
      <tbody>
        <OrderPosition position={position} loadImage={async () => undefined} />
      </tbody>
    </table>,
  );
  // Texts of neighbouring elements run together: article "B2" and quantity "2" read as "B22".
  await expect.element(page.getByTestId('modal-position-view-item')).toHaveTextContent(text);
});

it.each([
  [true, true, [1, 2]],
  [false, true, [2]],
  [false, false, []],
])('offers what can be done with an order: %s, %s', async (isMainOperationAvailable, isDemandAvailable, places) => {
  await render(<CustomerOrderButtons {...{ isMainOperationAvailable, isDemandAvailable }} onDemand={() => {}} />);
  const buttons = page.getByTestId('button').elements() as HTMLElement[];
  // The button that is left alone keeps tab index 2 and does not move up to 1.
  expect(buttons.map(({ tabIndex }) => tabIndex)).toEqual(places);
});
