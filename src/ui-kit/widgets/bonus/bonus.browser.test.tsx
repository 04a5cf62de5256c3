/*
 * Drives `BonusView` by keyboard in a real browser. `Owner` plays the page around the window: it
 * keeps the receipt in its state, and each recalculation awaits the `recalc` mock before a new
 * receipt goes back in as `bonus`. Through that mock a test sets how long an answer takes or
 * whether it fails, and its calls show what the window has asked for.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { ConfirmationSMSStoreContext, SMSConfirmationStore } from '../sms-confirmation/index.ts';
import { BonusView, type ReceiptBonus, type TransactionKind } from './index.ts';

const BUYER = { id: `M_${'0'.repeat(36)}_Counterparty`, name: 'Ким' };
/**
 * In kopecks, as `Total` expects.
 */
const SUM = 100_000;

/** A receipt of 1000 roubles, of which points pay at most half. */
type OwnerProps = {
  /**
   * Its result is ignored; a delay or a rejection is what matters.
   */
  recalc: (...points: unknown[]) => Promise<unknown>;
  onSave: () => void;
  spent?: number;
  balance?: number;
};

function Owner({ recalc, onSave, spent: before, balance }: OwnerProps) {
  // Compared with undefined, so 0 points would still count as an earlier answer. Without one the
  // window opens on EARN.
  const answered = before === undefined ? undefined : ({ transaction: 'SPEND', points: before } as const);
  const [bonus, setBonus] = useState<ReceiptBonus>({ answered, balance, price: SUM, subAmount: SUM });
  // Made in an initialiser, so one store lasts through all renders of `Owner`.
  const [sms] = useState(() => new SMSConfirmationStore(async () => ({ verificationCode: '' })));
  return (
    <ConfirmationSMSStoreContext value={sms}>
      <BonusView
        bonus={bonus}
        initialTransaction={answered?.transaction ?? 'EARN'}
        counterparty={BUYER}
        onSave={onSave}
        onClose={() => {}}
        recalc={async (transaction: TransactionKind, points = 500) => {
          // Awaited before the receipt changes: a slow mock keeps the old sums on the screen, and
          // a rejected one leaves them for good.
          await recalc(transaction, points);
          const spent = transaction === 'SPEND' ? points : 0;
          // Spending 100 points gives 100 000 - 100 * 100 = 90 000 kopecks. When earning, `spent`
          // is 0 and both `||` fall to their right side: 50 points earned and 5000 kopecks off.
          setBonus({
            answered: { transaction, points: spent || 50 },
            balance,
            // The buyer's own discount takes 50 roubles.
            price: SUM - (spent * 100 || 5000),
            subAmount: SUM,
          });
        }}
      />
    </ConfirmationSMSStoreContext>
  );
}

test('a number typed in one go is reckoned once, and Enter right behind it waits for the answer', async () => {
  const recalc = vi.fn(async (..._: unknown[]) => {});
  const onSave = vi.fn();
  await render(<Owner recalc={recalc} onSave={onSave} />);
  await expect.element(page.getByText('+50 баллов')).toBeVisible();
  await expect.element(page.getByText('Сумма без скидок')).toBeVisible();
  // The receipt's price is 95 000 by now, but earning shows the sum without discounts.
  await expect.element(page.getByTestId('sum-with-discount')).toHaveTextContent('1 000,00');
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByText('-500 баллов')).toBeVisible();
  // Tab goes from the radio to the edit button, and Enter opens the number field.
  await userEvent.keyboard('{Tab}{Enter}');
  await vi.waitFor(() => expect(recalc).toHaveBeenLastCalledWith('SPEND', 500));
  // Leaves in the record just what the typed number will ask for.
  recalc.mockClear();
  await userEvent.keyboard('100{Enter}');
  // This text comes from the confirmation step. In the choice, the text beside the option shows
  // the most that is offered, which is still 500.
  await expect.element(page.getByText('-100 баллов')).toBeVisible();
  await expect.element(page.getByTestId('sum-with-discount')).toHaveTextContent('900,00');
  // The 1 and the 10 on the way to 100 weren't asked about.
  expect(recalc.mock.calls).toEqual([['SPEND', 100]]);
  // The first Enter leads to the confirmation; saving takes another.
  expect(onSave).not.toHaveBeenCalled();
  await read();
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(onSave).toHaveBeenCalledOnce());
});

test('a number typed right after the choice is the one that is spent', async () => {
  // The answer takes 200 ms, so the digits are typed before it has come and mustn't get lost.
  const recalc = vi.fn(() => new Promise<void>((resolve) => setTimeout(resolve, 200)));
  await render(<Owner recalc={recalc} onSave={() => {}} />);
  await expect.element(page.getByText('+50 баллов')).toBeVisible();
  await userEvent.keyboard('{ArrowDown}301{Enter}');
  // 301 takes the singular word, unlike 100 or 500. The sum is 100 000 - 30 100 = 69 900 kopecks.
  await expect.element(page.getByText('-301 балл')).toBeVisible();
  await expect.element(page.getByTestId('sum-with-discount')).toHaveTextContent('699,00');
});

test('an Enter that waits for the answer is forgotten with the choice it was pressed for', async () => {
  const recalc = vi.fn(() => new Promise<void>((resolve) => setTimeout(resolve, 500)));
  const onSave = vi.fn();
  await render(<Owner recalc={recalc} onSave={onSave} />);
  await expect.element(page.getByText('+50 баллов')).toBeVisible();
  await read();
  // Enter falls while the spending is still being counted. The arrow back to EARN has to drop it,
  // or a later answer would carry out a press that was meant for the other choice.
  await userEvent.keyboard('{ArrowDown}{Enter}{ArrowUp}');
  await expect.element(page.getByText('+50 баллов')).toBeVisible();
  await read();
  expect(onSave).not.toHaveBeenCalled();
});

test('whoever owes points has none to spend', async () => {
  const recalc = vi.fn(async (..._: unknown[]) => {});
  await render(<Owner recalc={recalc} onSave={() => {}} balance={-50} />);
  await expect.element(page.getByText('+50 баллов')).toBeVisible();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByText('Недоступно')).toBeVisible();
  await expect.element(page.getByTestId('bonus-submit')).toBeDisabled();
  // The single call is the count for earning; choosing to spend with a balance of -50 asked for
  // nothing.
  expect(recalc).toHaveBeenCalledExactlyOnceWith('EARN', 500);
});

test('opened again, it offers more and keeps what the buyer has chosen', async () => {
  const recalc = vi.fn(async (..._: unknown[]) => {});
  await render(<Owner recalc={recalc} onSave={() => {}} spent={100} />);
  // The answer of 500 sets the most that is offered, and the 100 chosen before comes second. In
  // the other order the result would be 500 points to spend.
  await vi.waitFor(() =>
    expect(recalc.mock.calls).toEqual([
      ['SPEND', 500],
      ['SPEND', 100],
    ]),
  );
  await expect.element(page.getByTestId('spend-input')).toHaveValue('100');
  await read();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('-100 баллов')).toBeVisible();
});

test('a failed recalculation stays in the window and can’t be confirmed', async () => {
  // Rejects with a plain string, and the window shows that text as it is.
  const recalc = vi.fn((transaction) => (transaction === 'SPEND' ? Promise.reject('Нет связи') : Promise.resolve()));
  await render(<Owner recalc={recalc} onSave={() => {}} />);
  await expect.element(page.getByText('+50 баллов')).toBeVisible();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByText('Нет связи')).toBeVisible();
  await expect.element(page.getByTestId('bonus-submit')).toBeDisabled();
});
