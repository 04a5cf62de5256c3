/*
 * Drives the page in a real browser with mocked callbacks, and checks its keys, focus, removal and
 * reloading. The Page wrapper holds the selection, because the screen itself only reports it.
 * Tests that need another state hand it in and rerender, as an owner would while loading or
 * processing. Expectations about the screen mostly poll, since drawing follows a press with a
 * delay.
 */
import { useState } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { DeferredReceiptPage, type DeferredReceiptState } from './index.ts';

// The mocks are shared by the tests, so the call counts have to be cleared between them.
afterEach(() => vi.clearAllMocks());

const actions = {
  showMainMenu: vi.fn(),
  onRunSync: vi.fn(),
  onLoad: vi.fn(),
  onRemoveReceipt: vi.fn(),
  onRemoveAll: vi.fn(),
  onMakeReceipt: vi.fn(),
  onPrintPreReceipt: vi.fn(),
};
/**
 * Counts come in the order of actions: the first three are the menu, sync and loading, so slice(3)
 * leaves the four that work on receipts.
 */
const calls = () => Object.values(actions).flatMap(({ mock }) => mock.calls.length);

/**
 * The index moves only the mark in the list; the receipt in the details is the same for each
 * index.
 */
const ready = (selectedIndex: number, change: { processing?: boolean } = {}): DeferredReceiptState => ({
  status: 'ready',
  receipts: ['Анна', 'Борис', 'Вера'].map((title) => ({ id: title, time: '12:30', title, amount: '20,00' })),
  selectedIndex,
  receipt: {
    id: 'r',
    positions: ['Чай', 'Сахар'].map((name, index) => ({
      ...{ name, quantity: '2', price: '10,00', amount: '20,00' },
      discount: index === 0 ? '' : '5%',
    })),
    discount: '',
    amount: '40,00',
  },
  processing: false,
  ...change,
});

/** Keeps the selection, as the owner of the page does. */
function Page({ state }: { state?: DeferredReceiptState }) {
  // Counts only while no state is handed in; a given state brings its own selectedIndex.
  const [selected, setSelected] = useState(0);
  return (
    <DeferredReceiptPage
      state={state ?? ready(selected)}
      hasAlerts={false}
      canPrintPreReceipt
      loadImage={async () => undefined}
      {...actions}
      getWarning={async (scope) => (scope === 'one' ? 'Покупатель уже дал 100,00' : '')}
      onSelect={setSelected}
    />
  );
}
const selected = () => document.querySelector('[aria-current] b')?.textContent;
/**
 * Sent by hand so that several presses arrive before React draws again. It has to bubble to reach
 * the listener on the document, and be cancelable for preventDefault to work.
 */
const press = (key: string, repeat = false) =>
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true }));

it('goes round by the arrows, and makes one receipt however long Enter is held', async () => {
  await render(<Page />);
  // The focus is on the page, so the document hotkeys take this one: from index 0 up to 2, which
  // is 'Вера'.
  await userEvent.keyboard('{ArrowUp}');
  await expect.poll(selected).toBe('Вера');
  await page.getByRole('button', { name: 'Вера' }).click();
  // Now a row has the focus and the list handles the key itself: (2 + 1 + 3) % 3 = 0, and the
  // focus goes along to 'Анна'.
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(selected).toBe('Анна');
  await expect.element(page.getByRole('button', { name: 'Анна' })).toHaveFocus();

  let finish = () => {};
  // The promise stays open until finish is called, which holds the action lock and keeps the
  // buttons disabled.
  actions.onMakeReceipt.mockImplementation(() => new Promise<void>((resolve) => (finish = resolve)));
  // Two presses before the next drawing, and the held key.
  press('Enter');
  press('Enter');
  press('Enter', true);
  await expect.element(page.getByRole('button', { name: 'Удалить чек' })).toBeDisabled();
  expect(actions.onMakeReceipt).toHaveBeenCalledTimes(1);
  finish();
  await expect.element(page.getByRole('button', { name: 'Удалить чек' })).toBeEnabled();
});

it('removes nothing before the cashier has said so; the focus is on the page then', async () => {
  await render(<Page />);
  const dialog = page.getByRole('dialog');
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect.element(dialog).toHaveAccessibleName('Удалить все отложенные чеки?');
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  await userEvent.keyboard('{Delete}');
  await read();
  // Cancel has the focus, so Enter closes the question and removes nothing.
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(calls().slice(3)).toEqual([0, 0, 0, 0]);

  await userEvent.keyboard('{Delete}');
  await expect.element(dialog).toHaveAccessibleName('Удалить отложенный чек?');
  await expect.element(dialog.getByText('Покупатель уже дал 100,00')).toBeVisible();
  // Tab goes from cancel to confirm, which is enabled by now because the warning has been shown.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByTestId('deferred-receipt-page')).toHaveFocus();
  expect(actions.onRemoveReceipt).toHaveBeenCalledTimes(1);
});

it('keeps the old list while it loads anew, and forgets it once there is none', async () => {
  const { rerender } = await render(<Page state={{ status: 'loading' }} />);
  const loader = page.getByTestId('deferred-receipt-loading');
  await expect.element(loader).toBeVisible();
  await rerender(<Page state={ready(1)} />);
  await rerender(<Page state={{ status: 'loading' }} />);
  // Once for each time loading began; the ready state between them asks for nothing.
  expect(actions.onLoad).toHaveBeenCalledTimes(2);
  // The row comes from the last ready state: still drawn, but not to be pressed.
  await expect.element(page.getByRole('button', { name: 'Борис' })).toBeDisabled();
  // Enter and Delete need a ready state and do nothing here, while Ctrl+Q still leads to the menu.
  await userEvent.keyboard('{Enter}{Delete}{Control>}q{/Control}');
  expect([actions.onMakeReceipt, actions.showMainMenu].map(({ mock }) => mock.calls.length)).toEqual([0, 1]);
  // An empty state wipes the remembered list, so the next loading shows the loader and not the old
  // rows.
  await rerender(<Page state={{ status: 'empty' }} />);
  await rerender(<Page state={{ status: 'loading' }} />);
  await expect.element(loader).toBeVisible();
});

it('shows the newest row on top with its own number, and no way out while the receipts are worked on', async () => {
  const { rerender } = await render(<Page />);
  const rows = () => Array.from(document.querySelectorAll('table:first-of-type tr'), (row) => row.textContent);
  // Rows are numbered before they are reversed, so the second position stands first and keeps its
  // 2. The empty discount of the other adds no text.
  expect(rows().slice(0, 2)).toEqual(['2.Сахар2 × 10,00 -5%20,00', '1.Чай2 × 10,0020,00']);
  await rerender(<Page state={ready(0, { processing: true })} />);
  await userEvent.keyboard('{Escape}{Enter}');
  await expect.element(page.getByTestId('progress-modal')).toBeVisible();
  expect(actions.onMakeReceipt).not.toHaveBeenCalled();
});
