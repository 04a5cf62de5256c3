/*
 * Leads the cashier through taking an advance, one window at a time, as the step in the store
 * tells. The store holds the sum, the chosen customer, the step and the error text, while the
 * typed cash and the prepared request live in the component and so outlast a change of window.
 * Payment goes from the cash check through the request to sending, and the window after it again
 * depends on the step. Unmounting clears the sum and the customer in the store.
 */
import { useEffect, useRef, useState } from 'react';
import type { AdvancePayment } from '#api/clients/advance-payment.ts';
import { showAlert } from '#maintenance/notifications/page/alerts.ts';
import { cashObstacle } from '#payments/model/cash-obstacle.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { parseDecimal } from '#shared/format/number.ts';
import { MAX_PRICE_IN_KOPECKS, parsePrice, priceInText, toPenny } from '#shared/format/price.ts';
import { useAppDispatch, useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { whyRefused } from '#ui-kit/number-input/why-refused.ts';
import { CounterpartySearchModal, type CounterpartySearchModalProps } from '../counterparty/index.ts';
import { DepositAdvanceErrorModal } from './DepositAdvanceErrorModal.tsx';
import { DepositAdvanceModal } from './DepositAdvanceModal.tsx';
import { DepositAdvanceSuccessModal } from './DepositAdvanceSuccessModal.tsx';
import { PaymentModal } from './PaymentModal.tsx';
import {
  advanceActions,
  advanceSlice,
  type CounterpartyRow,
  counterpartyActions,
  counterpartySlice,
  makeRequest,
  sendAdvanceService,
} from './state/index.ts';

export type AdvanceDepositProps = Pick<CounterpartySearchModalProps, 'search' | 'create'> & {
  /** Prints for the customer what he has left; sums in kopecks. */
  printReceipt: (paid: { sum: number; change: number; customer?: string }) => Promise<unknown>;
  onClose: () => void;
};

/** A customer leaves money for what he will buy: the sum, whose it is, his cash. */
export function AdvanceDeposit({ search, create, printReceipt, onClose }: AdvanceDepositProps) {
  const dispatch = useAppDispatch();
  const { advanceAmount, step, error = '' } = useAppSelector(advanceSlice.selectors.advance);
  const counterparty = useAppSelector(counterpartySlice.selectors.selectedCounterparty);
  const [cash, setCash] = useState('');
  const [cashError, setCashError] = useState<string | null>(null);
  const [isPaying, setPaying] = useState(false);
  // Kept between attempts, so that a retry after an error sends the request already made; typing
  // another sum discards it.
  const request = useRef<AdvancePayment>(undefined);

  // The next customer's window must not begin with this one's sum.
  useEffect(
    () => () => {
      dispatch(advanceActions.resetAdvance(0));
      dispatch(counterpartyActions.selectCounterparty(undefined));
    },
    [dispatch],
  );

  // The store keeps the sum in rubles; from here on sum, given and change are in kopecks.
  const sum = toPenny(advanceAmount);
  // A blank cash field means the exact sum was given, so there is no change. With an advance of
  // 500 and 700 typed, given is 70000, sum is 50000 and change is 20000 kopecks.
  const given = cash.trim() ? parsePrice(cash) : sum;
  const change = Math.max(0, given - sum);

  async function pay() {
    if (isPaying) return;
    // Only null lets the payment go on; anything else is shown at the cash field, and no request
    // is made.
    const obstacle = cashObstacle(given, sum, cashError);
    setCashError(obstacle);
    if (obstacle !== null) return;
    try {
      // Repeated, it is the same one.
      request.current ??= makeRequest(advanceAmount);
    } catch (failure) {
      // This register has had no shift yet.
      return void showAlert({ content: wordsForCashier(failure) });
    }
    // While this is set, a second call of pay returns at once and the payment window ignores
    // closing.
    setPaying(true);
    await sendAdvanceService(request.current);
    setPaying(false);
  }
  // Without a row it clears the customer; either way the cashier returns to the payment step.
  const select = (row?: CounterpartyRow) => {
    dispatch(counterpartyActions.selectCounterparty(row));
    dispatch(advanceActions.setStepPay());
  };

  switch (step) {
    case 'setAdvance':
      return (
        <DepositAdvanceModal
          initialDepositAmount={advanceAmount}
          onClose={onClose}
          onSubmitButtonClick={() => dispatch(advanceActions.setStepPay())}
          onDepositAdvanceChange={({ target }) => {
            // The field is in rubles, hence the division of the kopeck limit. Refused input is
            // stored as 0, so that an earlier valid sum doesn't stay behind it.
            const isRefused = whyRefused(target.value, { max: MAX_PRICE_IN_KOPECKS / 100 }) !== undefined;
            const typed = isRefused ? 0 : parseDecimal(target.value);
            // The request was made for the previous sum, so the next payment has to make a new
            // one.
            request.current = undefined;
            setCashError(null);
            dispatch(advanceActions.setAdvance(typed));
          }}
        />
      );
    case 'selectCounterparty':
    // The search creates new ones itself.
    case 'createCounterparty':
      return (
        <CounterpartySearchModal
          search={search}
          create={create}
          chosen={counterparty?.name}
          onSelect={(buyer) => select(buyer.counterparty)}
          onClear={counterparty && (() => select())}
          onClose={() => dispatch(advanceActions.setStepPay())}
        />
      );
    case 'pay':
      return (
        <PaymentModal
          counterparty={counterparty}
          onClose={() => isPaying || dispatch(advanceActions.setStepAdvance())}
          handleSelectCounterparty={() => dispatch(advanceActions.setStepSelectCounterparty())}
          submitAdvance={pay}
          cash={cash}
          onCashChange={(typed) => {
            setCash(typed);
            setCashError(null);
          }}
          change={change}
          cashError={cashError ?? undefined}
          isPaying={isPaying}
        />
      );
    case 'success':
      return (
        <DepositAdvanceSuccessModal
          advanceSum={priceInText(sum)}
          change={String(change / 100)}
          onClose={onClose}
          onSubmitButtonClick={onClose}
          onReceiptButtonClick={() => printReceipt({ sum, change, customer: counterparty?.name })}
        />
      );
    case 'error':
      return (
        <DepositAdvanceErrorModal
          errorMessage={error}
          onClose={onClose}
          onRepeatActionClick={() => {
            // The payment window comes back first, then the same cash and the kept request are
            // used again without new input.
            dispatch(advanceActions.setStepPay());
            void pay();
          }}
          onCancelActionClick={onClose}
        />
      );
  }
}
