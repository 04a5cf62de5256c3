/*
 * Shows the buyer's bonus points as a clickable row of the payment form. `BonusInfo` decides from
 * the two optional amounts whether to print points or the no-connection message, and wraps the
 * outcome with `createPaymentInformationValueElem`. An absent amount and a zero are different
 * answers here.
 */
import type { ReactNode, Ref } from 'react';
import { formatQuantity } from '#shared/format/number.ts';
import { ButtonWithInfo } from '#ui-kit/legacy/components/ButtonWithInfo.tsx';
import { PaymentInformationWithValue } from '#ui-kit/legacy/dialogs/index.ts';
import { paymentTxt } from '../texts.ts';

/** Both absent: no answer about bonuses is at hand. */
type BonusRecord = { bonusToEarn?: number; bonusToSpend?: number };

/**
 * The test is for truthiness, so a bare 0 or an empty string gives no element; a number that must
 * show has to come inside an element.
 */
export function createPaymentInformationValueElem(value?: ReactNode): ReactNode {
  return value ? (
    <PaymentInformationWithValue data-test="payment-information-value">{value}</PaymentInformationWithValue>
  ) : undefined;
}

function Points({ kind, points }: { kind: 'earn' | 'spend'; points: number }) {
  const label = kind === 'earn' ? 'payment-content.bonus-accrual-label' : 'payment-content.bonus-spend-label';
  return (
    <span>
      {paymentTxt(label)} • <span data-test={`bonus-to-${kind}`}>{formatQuantity(points)}</span>{' '}
      {paymentTxt('payment-content.bonus-points-unit', { count: points })}
    </span>
  );
}

type Props = { ref?: Ref<HTMLDivElement>; bonus: BonusRecord; visible: boolean; onClick: () => void };

export function BonusInfo({ ref, bonus: { bonusToEarn, bonusToSpend }, visible, onClick }: Props) {
  if (!visible) return null;
  const isEarning = bonusToEarn !== undefined && bonusToEarn > 0;
  // With 0 to earn and 50 to spend this is false: the bright picture and only the spend line
  // appear. A `bonusToSpend` of 0 still gets its line, unlike a zero to earn.
  const isUnknown = bonusToEarn === undefined && bonusToSpend === undefined;
  const picture = isEarning ? 'bonus-black.svg' : 'bonus-bright.svg';
  return (
    <ButtonWithInfo
      ref={ref}
      testId="payment-bonus"
      name={paymentTxt('payment-content.points-label')}
      value={createPaymentInformationValueElem(
        isUnknown ? (
          paymentTxt('payment-content.no-connection-message')
        ) : (
          <>
            {isEarning && <Points kind="earn" points={bonusToEarn} />}
            {bonusToSpend !== undefined && <Points kind="spend" points={bonusToSpend} />}
          </>
        ),
      )}
      imgActive={picture}
      imgInactive={picture}
      tabIndex={80}
      enabled
      alwaysClickable
      onClick={onClick}
    />
  );
}
