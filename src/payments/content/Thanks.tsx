/*
 * Shows how a payment or return ended: the outcome, the ways it was paid, the change, and warnings
 * about money or goods. Whether `rest` is defined shapes the screen: with it the headline names
 * the sum still open and the button calls `onPayRest`; without it an icon stands there and the
 * button closes the payment. That button is given the focus, so the keyboard alone can lead on.
 */
import { useLayoutEffect, useRef } from 'react';
import { priceInText } from '#shared/format/price.ts';
import { useLostFocus } from '#shared/page/hooks/use-lost-focus.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Icon, Notification, Text } from '#ui-kit/index.ts';
import { cashToGive, type PaidReceipt } from '../model/contract.ts';
import { closePayment } from '../model/payment.ts';
import { paymentTxt } from '../texts.ts';
import styles from './PaymentContent.module.css';
import { describeWays } from './paid-ways.ts';
import { Sum } from './Sum.tsx';
import type { FindFieldBeside } from './use-field-beside.ts';

type Props = PaidReceipt & {
  /** Opens the payment of what is left on the receipt. */
  onPayRest?: () => void;
  findFieldBeside: FindFieldBeside;
};

/** The change, until the next customer's first product is scanned; or what this one has still to pay. */
export function Thanks(props: Props) {
  // Without `ways` the line of paid ways stays empty, and the no-change line is left out because
  // `ways.cash` is undefined.
  const {
    isDemand,
    isDebt,
    owedAt,
    sum,
    change,
    cashBack,
    cardBack,
    isCashKept,
    takenOut,
    rest,
    onPayRest,
    findFieldBeside,
    ways = {},
  } = props;
  // The order of the checks matters: a debt comes before everything, and a sale before `owedAt`.
  // So a return with `owedAt` gives `thanks.recorded`, while a sale with it gives `thanks.paid`
  // and still gets the `owed-at` line below.
  const outcome = isDebt ? 'thanks.owed' : isDemand ? 'thanks.paid' : owedAt ? 'thanks.recorded' : 'thanks.returned';
  // Tested against undefined, not for zero: a `rest` of 0 would still show the headline with the
  // open sum, and the button would call `onPayRest` instead of closing the payment.
  const hasRest = rest !== undefined;
  const button = useRef<HTMLButtonElement>(null);
  // A layout effect moves the focus before the browser paints. `findFieldBeside` keeps its
  // identity between renders, so a redraw doesn't take the focus again. An empty field beside the
  // panel loses the focus to the button; one that already holds text keeps it.
  useLayoutEffect(() => {
    // The next product's name is being typed already.
    if (!findFieldBeside()?.value) button.current?.focus();
  }, [findFieldBeside]);
  useLostFocus(() => button.current?.focus());
  return (
    <div
      className={styles.thanks}
      role="status"
      data-test="payment-thanks"
      data-return={!isDemand || undefined}
      data-rest={hasRest || undefined}
    >
      <div className={styles.outcome}>
        {hasRest ? (
          <>
            <Text variant="header2" dataTestId="payment-rest">
              {paymentTxt(isDemand ? 'payment.required-sum-title' : 'thanks.rest-to-return', {
                price: priceInText(rest),
              })}
            </Text>
            <Text variant="body-l">{paymentTxt('thanks.rest')}</Text>
          </>
        ) : (
          <Icon
            data={isDemand ? Icons.CheckFilled24 : Icons.Return24}
            size={40}
            viewBox="0 0 24 24"
            className={styles.check}
            aria-hidden="true"
          />
        )}
        <Text variant={hasRest ? 'body-l' : 'header2'}>{paymentTxt(outcome, { sum: priceInText(sum) })}</Text>
        <Text variant="body-l" dataTestId="payment-ways">
          {describeWays(ways)}
        </Text>
        {owedAt && <Text variant="body-l">{paymentTxt(`thanks.owed-at-${owedAt}`)}</Text>}
        {change > 0 && <Text variant="body-l">{paymentTxt('thanks.change')}</Text>}
        {change > 0 && <Sum value={change} dataTestId="payment-change" />}
        {cashBack !== undefined && cashBack > 0 && (
          <Notification type="warning" dataTestId="payment-cash-back">
            {paymentTxt('thanks.cash-back', { sum: priceInText(cashBack) })}
          </Notification>
        )}
        {cardBack !== undefined && cardBack > 0 && (
          <Notification type="warning" dataTestId="payment-card-back">
            {paymentTxt('thanks.card-back', { sum: priceInText(cardBack) })}
          </Notification>
        )}
        {isCashKept && (
          <Notification type="warning" dataTestId="payment-cash-kept">
            {paymentTxt('thanks.cash-kept')}
          </Notification>
        )}
        {takenOut && (
          <Notification type="warning" dataTestId="payment-taken-out">
            {paymentTxt(isDemand ? 'thanks.taken-out' : 'thanks.return-taken-out', { goods: takenOut })}
          </Notification>
        )}
        {isDemand && Boolean(ways.cash) && cashToGive(props) === 0 && (
          <Text variant="body-l">{paymentTxt('thanks.no-change')}</Text>
        )}
      </div>
      <div className={styles.next}>
        <Button
          ref={button}
          size="big"
          fullWidth
          testId="payment-next"
          onClick={() => (hasRest ? onPayRest?.() : closePayment())}
        >
          {paymentTxt(hasRest ? (isDemand ? 'payment.to-pay' : 'payment.to-return') : 'thanks.next')}
        </Button>
        {!hasRest && (
          <Text variant="caption-s" align="center">
            {paymentTxt('thanks.scan-tip')}
          </Text>
        )}
      </div>
    </div>
  );
}
