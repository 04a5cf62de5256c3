/*
 * Drives the repayment windows in a real browser, mostly by keyboard, as a cashier would. The
 * store is real and only the manager's repayDebt is replaced, so the tests cover the way from a
 * typed sum in rubles to the arguments in kopecks. Many steps wait for focus or text before the
 * next key, because keys go to whatever has the focus.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FLAGS } from '#maintenance/flags/table.ts';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import { DebtPaymentMixedPayment, DebtPaymentModal } from './index.ts';

const press = (keys: string) => userEvent.keyboard(keys);
const at = (id: string) => page.getByTestId(id);

/**
 * Resolving stands for a repayment that went through; a test makes it reject to see a failure.
 */
const repay = vi.fn(async (..._: unknown[]) => {});
const onNewSale = vi.fn();
// Clears the calls, which are compared as a whole list below; the implementation stays.
beforeEach(() => repay.mockClear());

/**
 * Owes 1 000,00 unless told otherwise. Each call renders a new AppStoreProvider around the window.
 */
const open = (debts: { debt: number; mostDebt?: number } = { debt: 100_000 }, taken = 0) =>
  render(
    <DebtPaymentModal
      ac={{ debtRepaymentManager: { repayDebt: repay } }}
      counterparty={{ id: 'M_1_Counterparty', name: 'Кафе «Берёзка»', ...debts }}
      findCashTaken={async () => taken}
      onClose={() => {}}
      onNewSale={onNewSale}
    />,
    { wrapper: AppStoreProvider },
  );

test('a part of a debt is repaid in cash with change, after a failure that keeps what was typed', async () => {
  // Only the first attempt fails; the second gets the usual success.
  repay.mockRejectedValueOnce(new Error('Нет бумаги'));
  await open();
  await expect.element(at('debt-payment-amount')).toHaveFocus();
  // One ruble above the debt of 1 000,00, so the schema refuses it and the form stays.
  await press('1001{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Это больше, чем покупатель должен');
  // Selects the refused sum to type over it; Enter in the comment submits the form too.
  await press('{Control>}a{/Control}400{Tab}До пятницы{Enter}');
  await expect.element(at('pay-cash-input')).toHaveFocus();
  await press('500{Enter}');
  await expect.element(at('debt-payment-error')).toHaveTextContent('Нет бумаги');
  // The form is back as a new question, and Enter alone should count only once it could have been
  // read.
  await read();
  await press('{Enter}');
  // Nothing was typed again: the 400 rubles outlived the failure.
  await expect.element(at('debt-payment-due')).toHaveTextContent('400,00');
  await expect.element(at('pay-cash-input')).toHaveFocus();
  // 300 for 400 is short by 100,00, so this Enter must not reach the manager.
  await press('300{Enter}');
  await expect.element(at('pay-cash-change')).toHaveTextContent('Не хватает 100,00');
  await press('{Control>}a{/Control}500{Enter}');
  await expect.element(at('title-modal')).toHaveTextContent('Оплачено 400,00');
  await expect.element(at('debt-payment-success-change')).toHaveTextContent('Сдача 100,00');
  // Amount, comment, buyer, cash, non-cash and change. Both attempts put 500 rubles on the table
  // for 400, so they are equal, and the refused 300 adds no third call.
  const sums = [40_000, 'До пятницы', 'M_1_Counterparty', 40_000, 0, 10_000];
  expect(repay.mock.calls).toEqual([sums, sums]);
});

// Covers keepDirtyValues: the amount follows the debt until somebody types.
test('a debt that turns out to be smaller is proposed whole, and leaves a typed sum alone', async () => {
  const modal = (debt: number) => (
    <DebtPaymentModal
      ac={{ debtRepaymentManager: { repayDebt: repay } }}
      counterparty={{ id: 'M_1_Counterparty', name: 'Кафе «Берёзка»', debt }}
      findCashTaken={async () => 0}
      onClose={() => {}}
      onNewSale={onNewSale}
    />
  );
  const { rerender } = await render(modal(100_000), { wrapper: AppStoreProvider });
  // The field is untouched, so it takes over the new debt of 5000 kopecks.
  await rerender(modal(5000));
  await expect.element(at('debt-payment-amount')).toHaveValue('50,00');
  // From here on the field is dirty, and the next debt of 40,00 mustn't replace the 20.
  await press('20');
  await rerender(modal(4000));
  await expect.element(at('debt-payment-amount')).toHaveValue('20');
});

test('what he has given before a card was refused isn’t asked for again', async () => {
  // Undefined keeps the default debt of 1 000,00; 400,00 of it is in the till already.
  await open(undefined, 40_000);
  await read();
  await press('{Enter}');
  await expect.element(at('debt-payment-cash-taken')).toHaveTextContent('Наличными уже взято 400,00');
  await expect.element(page.getByLabelText('Получено ещё, кроме 400,00')).toHaveValue('600,00');
  // 400 taken and 700 now make 1 100, so 100,00 goes back, while the manager is told of the whole
  // 1 000,00 in cash.
  await press('700{Enter}');
  await expect.element(at('debt-payment-success-change')).toHaveTextContent('Сдача 100,00');
  expect(repay).toHaveBeenCalledWith(100_000, '', 'M_1_Counterparty', 100_000, 0, 10_000);
});

test('a debt that the service may not have counted yet is repaid as far as the buyer names it', async () => {
  // Nothing is owed for certain, yet up to 716,00 may be repaid.
  await open({ debt: 0, mostDebt: 71_600 });
  await expect.element(at('debt-payment-unclear')).toHaveTextContent('Может быть, он должен 716,00');
  await press('717{Enter}');
  await expect.element(page.getByText('Это больше, чем покупатель должен')).toBeVisible();
  await press('{Control>}a{/Control}716{Enter}');
  await expect.element(at('debt-payment-due')).toHaveTextContent('716,00');
});

test('without the choice of a payment everything is paid in cash at once', async () => {
  // The flag table is shared by the tests, so it is put back when this one ends, even if it fails.
  FLAGS.debtPaymentCheckout.enabled = false;
  onTestFinished(() => {
    FLAGS.debtPaymentCheckout.enabled = true;
  });
  await open();
  await read();
  await press('{Enter}');
  await expect.element(at('title-modal')).toHaveTextContent('Оплачено 1 000,00');
  // Cash for the whole debt and nothing by card, with no checkout in between.
  expect(repay).toHaveBeenCalledWith(100_000, '', 'M_1_Counterparty', 100_000, 0);
});

// Typed in rubles, expected in kopecks; undefined means that the split is refused. In the second
// case the 4 by card recounts the cash from 3 to 6. 10 leaves nothing for the card, and 15 is more
// than the whole.
test.each<[cash: string, card: string, paid: number[] | undefined]>([
  ['3', '', [300, 700]],
  ['3', '4', [600, 400]],
  ['10', '', undefined],
  ['15', '', undefined],
])('10 are split into %s in cash, %s by card', async (cash, card, paid) => {
  const onPay = vi.fn();
  await render(<DebtPaymentMixedPayment amount={1000} onPay={onPay} onClose={() => {}} />);
  // An empty card part types nothing there, so the sum filled in from the cash stays.
  await press(`${cash}{Tab}${card}`);
  // The keypad's, where the sums were typed.
  (document.activeElement as HTMLElement).dispatchEvent(
    new KeyboardEvent('keydown', { code: 'NumpadEnter', key: 'Enter', bubbles: true }),
  );
  // A refused split must not call onPay at all, and a good one calls it exactly once.
  expect(onPay.mock.calls).toEqual(paid ? [paid] : []);
  if (!paid) await expect.element(page.getByRole('alert')).toHaveTextContent('Разделите всю сумму');
});
