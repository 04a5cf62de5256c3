/*
 * Drives the shift page in a real browser, with mocks in place of its actions, and checks both
 * what the cashier sees and what reaches those mocks. Most tests render through `show`, act by
 * keyboard or pointer, then poll, because dialogs and actions settle asynchronously. Sums are
 * typed and shown in roubles but reach the mocks in kopecks. The mocks are shared by the tests, so
 * their recorded calls are cleared after each one.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setFeatureFlag } from '#maintenance/flags/page/flags.ts';
import { kopecks } from '#shared/domain/money.ts';
import { NO_FIGURES } from '#shared/domain/shift-figures.ts';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { delay } from '#shared/utils/retry.ts';
import { DeferredReceiptsNotice } from './notices/DeferredReceiptsNotice.tsx';
import { ShiftPage, type ShiftState } from './ShiftPage.tsx';

// Clearing drops the recorded calls but keeps the implementations, so `onMoveCash` still answers
// true in the next test.
afterEach(() => vi.clearAllMocks());

/**
 * Records the answer of `askPayout`, which the arguments of `onCloseShift` would not reveal.
 */
const closeShift = vi.fn();
/** What is settled before the cashier names a sum. */
const settle = vi.fn(async () => {});
const actions = {
  onOpenShift: vi.fn(async () => {}),
  // The payout is asked for only after `settle` has finished, which lets a test change the page in
  // between. The answer, a sum or undefined, goes to `closeShift`.
  async onCloseShift(askPayout: () => Promise<unknown>) {
    await settle();
    closeShift(await askPayout());
  },
  onMoveCash: vi.fn(async () => true),
  onExpense: vi.fn(),
  onReconcile: vi.fn(async () => {}),
  onDismissReconciliation: vi.fn(),
  onShowDeferredReceipts: vi.fn(),
  onCloseShiftClick: vi.fn(),
  showMainMenu: vi.fn(),
  onRunSync: vi.fn(),
};
const OPEN: ShiftState = { status: 'open', number: 3, openedAt: 0 };

/**
 * By default the drawer holds 1 500,10 and 40,00 has left it past this workstation. The sums
 * expected below follow from these two numbers.
 */
const show = (state: ShiftState, drawer = 150_010, figures = NO_FIGURES) =>
  render(
    <ShiftPage
      state={state}
      figures={figures}
      drawer={kopecks(drawer)}
      cashOfOthers={kopecks(-4000)}
      takesDebts
      deferredReceipts={{ count: 0, amount: kopecks(0), cash: kopecks(0) }}
      isReconciliationMissing
      payoutNotice="300,00 вы уже забрали"
      hasAlerts={false}
      {...actions}
    />,
  );
/**
 * A locator looks the element up anew at each use, so this one constant serves every test and
 * every dialog.
 */
const dialog = page.getByRole('dialog');

/** A key that the finger doesn't let go. */
function hold(key: string) {
  // One real press and two repeats, all with Ctrl held, so `hold('Enter')` means Ctrl+Enter. The
  // focused element is looked up for each event, since an earlier one may have moved the focus.
  for (const repeat of [false, true, true]) {
    const event = new KeyboardEvent('keydown', { key, ctrlKey: true, repeat, bubbles: true, cancelable: true });
    document.activeElement!.dispatchEvent(event);
  }
}

// Three keydowns must lead to one action: the first marks the page as busy before the next
// drawing, and the repeats are dropped.
it('opens a shift once, however long the keys are held', async () => {
  await show({ status: 'closed' });
  hold('Enter');
  await expect.element(dialog).toBeVisible();
  // The page's keys stand still under a window.
  await userEvent.keyboard('{Control>}q{F5}{/Control}100');
  // The drawer's 1 500,10 and the typed 100 make 1 600,10. The dot in the pattern accepts whatever
  // character separates the thousands.
  await expect.element(dialog.getByTestId('deposit-notice')).toHaveTextContent(/1.600,10/);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => actions.onOpenShift.mock.calls).toEqual([[10_000]]);
  // The hotkey is reported through `onCloseShiftClick` even when it opens a shift, and just once
  // despite the repeats.
  expect(actions.onCloseShiftClick.mock.calls).toEqual([['keyboard']]);
  expect([actions.showMainMenu, actions.onRunSync].flatMap(({ mock }) => mock.calls)).toEqual([]);
  // The page has its keys back, also after a press beside its buttons.
  await expect.element(dialog).not.toBeInTheDocument();
  // A press on plain text would leave the focus outside the page's buttons, where its key listener
  // hears nothing. The next keys work only if the focus has come back.
  await page.getByTestId('shift-state').click();
  await userEvent.keyboard('{Control>}q{F5}{/Control}');
  expect([actions.showMainMenu, actions.onRunSync].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

// Plain Enter on the main button is swallowed while a shift is open, so no dialog may appear.
// Leaving 1 000,05 of 1 500,10 gives a payout of 500,05, which arrives as 50 005 kopecks with
// nothing lost to rounding.
it('closes it by Ctrl+Enter, not by Enter, and pays out to the kopeck', async () => {
  await show(OPEN);
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(dialog.getByText('300,00 вы уже забрали')).toBeVisible();
  await page.getByLabelText('Останется в кассе').fill('1000,05');
  await expect.element(page.getByLabelText('Забрать')).toHaveValue('500,05');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => closeShift.mock.calls).toEqual([[50_005]]);
});

// The two fields complement each other within the drawer's 1 500,10. Typing 500 shows the notice.
// One more digit makes 5000, more than there is: the notice goes, the entry stays, and the rest
// returns to the whole drawer.
it('says nothing of a sum that it refuses', async () => {
  await show(OPEN);
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  const [payout, rest] = [page.getByLabelText('Забрать'), page.getByLabelText('Останется в кассе')];
  const notice = page.getByTestId('payout-notice');
  await payout.click();
  await userEvent.keyboard('500');
  await expect.element(notice).toBeVisible();
  await userEvent.keyboard('0');
  await expect.element(notice).not.toBeInTheDocument();
  await expect.element(payout).toHaveValue('5000');
  await expect.element(rest).toHaveValue('1 500,10');
  await userEvent.keyboard('{Backspace}');
  // Back at 500, the rest is 1 500,10 less 500,00.
  await expect.element(rest).toHaveValue('1 000,10');
  // The same limit holds from the other side: a rest above the drawer's sum empties the payout
  // field.
  await rest.fill('5000');
  await expect.element(notice).not.toBeInTheDocument();
  await expect.element(payout).toHaveValue('');
});

// With nothing to take the payout field is disabled, yet Enter must still confirm the dialog, and
// the answer is 0 rather than undefined.
it('closes a shift with an empty drawer', async () => {
  await show(OPEN, 0);
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(page.getByLabelText('Забрать')).toBeDisabled();
  await read();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => closeShift.mock.calls).toEqual([[0]]);
});

// The page is unmounted while `settle` runs, before the payout is asked for. The question must
// then resolve with undefined; if it stayed pending, `onCloseShift` would never finish.
it('waits for no sum on a page that was left meanwhile', async () => {
  const { unmount } = await show(OPEN);
  settle.mockImplementationOnce(async () => void (await unmount()));
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.poll(() => closeShift.mock.calls).toEqual([[undefined]]);
});

// Walks one dialog through every way of being refused: no sum and no reason, a sum alone, an
// action that answers false, and one that rejects. Only an answer of true closes it.
it('takes cash only with a sum and a reason', async () => {
  await show(OPEN);
  await page.getByRole('button', { name: 'Выплатить' }).click();
  await read();
  hold('Enter');
  const [sum, reason] = [page.getByText('Сумма должна быть больше 0'), page.getByText('Напишите, зачем')];
  await expect.element(sum).toBeVisible();
  await expect.element(reason).toBeVisible();
  await userEvent.keyboard('20');
  // What was wrong stays in view until the next try.
  await expect.element(sum).toBeVisible();
  // The second try has a sum, so its message goes, while the dialog stays open for want of a
  // reason.
  hold('Enter');
  await expect.element(sum).not.toBeInTheDocument();
  await page.getByLabelText('Комментарий').fill(' Курьер ');
  // What was refused stays as it was entered, in the window over which the reason can be read.
  const asked = dialog.element();
  // The refusal comes after 50 ms, so the dialog has to wait for the answer before it decides
  // whether to close.
  actions.onMoveCash.mockImplementationOnce(() => delay(50).then(() => false));
  hold('Enter');
  // One call despite the repeated key, with 20 roubles as 2000 kopecks and the spaces around the
  // reason left as typed.
  await expect.poll(() => actions.onMoveCash.mock.calls).toEqual([['cash-out', 2000, ' Курьер ']]);
  await expect.element(page.getByLabelText('Сумма')).toHaveFocus();
  await expect.element(page.getByTestId('modal-submit-button')).toBeEnabled();
  // Compares the DOM node itself: a dialog closed and opened again would look alike but fail here.
  expect(dialog.element()).toBe(asked);
  // Nor does a failure that nobody has foreseen shut him in.
  actions.onMoveCash.mockRejectedValueOnce(new Error('Диск полон'));
  hold('Enter');
  await expect.poll(() => actions.onMoveCash.mock.calls.length).toBe(2);
  await expect.element(page.getByTestId('modal-submit-button')).toBeEnabled();
  // The focus is in the sum field again, so selecting all and typing 15 replaces the old 20. The
  // reason is still there from before.
  await userEvent.keyboard('{Control>}a{/Control}15');
  hold('Enter');
  await expect.poll(() => actions.onMoveCash.mock.lastCall).toEqual(['cash-out', 1500, ' Курьер ']);
  await expect.element(dialog).not.toBeInTheDocument();
});

// The first Enter finds the reason missing, says so and moves the focus there, which is why the
// next letters land in the comment. The second Enter saves 200 roubles as 20 000 kopecks.
it('leads from the sum to the reason by Enter, and saves by the next one', async () => {
  await show(OPEN);
  await page.getByRole('button', { name: 'Внести' }).click();
  await read();
  await userEvent.keyboard('200{Enter}');
  await expect.element(page.getByText('Напишите, зачем')).toBeVisible();
  await userEvent.keyboard('Размен{Enter}');
  await expect.poll(() => actions.onMoveCash.mock.lastCall).toEqual(['cash-in', 20_000, 'Размен']);
});

it('steps round the figures, and follows the flag of debts', async () => {
  await show(OPEN);
  const debts = page.getByText('В долг');
  // One debt line belongs to sales and one to returns. Both stand there at zero as long as the
  // flag is on.
  expect(debts.elements()).toHaveLength(2);
  setFeatureFlag('shiftPayOffDebtStats', false);
  await expect.poll(() => debts.elements()).toHaveLength(0);
  setFeatureFlag('shiftPayOffDebtStats', true);
  await page.getByRole('tab', { name: 'Все операции' }).click();
  // A step left from the first tab wraps round to the last, and the space bar then steps forward
  // past the end to the first.
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(page.getByRole('tab', { name: 'Эта касса' })).toHaveAttribute('aria-selected', 'true');
  await userEvent.keyboard(' ');
  await expect.element(page.getByRole('tab', { name: 'Все операции' })).toHaveFocus();
});

// With the flag off, a debt line must still appear once there is a debt, or the parts would not
// add up to the total of 10,00.
it('has a line for each way in which goods were paid, whatever the flags say', async () => {
  setFeatureFlag('shiftPayOffDebtStats', false);
  const sums = { cash: kopecks(100), noncash: kopecks(200), debt: kopecks(300), prepaid: kopecks(400) };
  const apps = [{ name: 'Payme', sum: kopecks(150) }];
  // Of 2,00 paid without cash the application took 1,50, which leaves 0,50 for the card.
  const sale = { ...NO_FIGURES.sale, count: 1, ...sums, total: kopecks(1000), apps };
  // 435,10 less 10,00 by code leaves 425,10 by card. With 49,00 of that on the separate terminal,
  // 376,10 remains for the connected one.
  const back = { ...NO_FIGURES.return, noncash: kopecks(43_510), separate: kopecks(4900), byCode: kopecks(1000) };
  // The separate terminal took the whole sum, so there is nothing to split and no part is listed.
  const oneWay = { ...NO_FIGURES.debt, noncash: kopecks(4900), separate: kopecks(4900) };
  await show(OPEN, 0, { ...NO_FIGURES, sale, return: back, deposit: oneWay });
  const rows = page.getByTestId('shift-stat-sale').getByRole('row').elements();
  expect(rows.map((row) => row.textContent)).toEqual([
    ...['Продажи110,00', 'Наличными1,00', 'Безналичными2,00', 'из них картой0,50', 'из них Payme1,50'],
    ...['В долг3,00', 'Подарочными картами и предоплатой4,00'],
  ]);
  const parts = (kind: string) =>
    page
      .getByTestId(`shift-stat-${kind}`)
      .getByText('из них')
      .elements()
      .map((name) => name.closest('tr')!.textContent);
  expect([parts('return'), parts('deposit')]).toEqual([
    ['из них на терминале кассы376,10', 'из них на отдельном терминале49,00', 'из них по QR-коду10,00'],
    [],
  ]);
  // 40,00 went past the register: what was there before, with the sale's 1,00, makes up what is there now.
  const drawer = page.getByTestId('shift-stat-drawer').getByRole('row').elements();
  // The drawer is empty now, so it began with 0,00 + 40,00 − 1,00 = 39,00.
  expect(drawer.map((row) => row.lastElementChild!.textContent)).toEqual(['39,00', '-40,00', '0,00']);
  setFeatureFlag('shiftPayOffDebtStats', true);
});

// The statistics count back from the 100,00 the shift was closed with: 100,00 + 40,00 = 140,00 at
// the start. The 60,00 that lies there now appears only in its own region.
it('keeps the cash of a closed shift apart from what lies in the drawer now', async () => {
  await show({ status: 'closed', closedAt: 0, drawer: kopecks(10_000) }, 6000);
  const rows = page.getByTestId('shift-stat-drawer').getByRole('row').elements();
  expect(rows.map((row) => row.lastElementChild!.textContent)).toEqual(['140,00', '-40,00', '100,00']);
  await expect.element(page.getByRole('region', { name: 'Сейчас в кассе' })).toHaveTextContent('60,00');
});

// The amount is passed as finished text, so the rows differ only in the count and the wording that
// depends on it.
it.each([
  [1, '1 отложенный чек на сумму 10,00'],
  [3, '3 отложенных чека на сумму 10,00'],
  [21, '21 отложенных чеков на сумму 10,00'],
])('counts %i deferred receipts', async (count, text) => {
  await render(<DeferredReceiptsNotice count={count} amount="10,00" disabled={false} onShow={() => {}} />);
  await expect.element(page.getByText(text)).toBeVisible();
});
