/*
 * Asks how to end a payment that stopped halfway: OK runs `finishFx` with `goOn`, the second
 * button, shown only when `giveBack` is set, runs it with `giveBack`, and cancelling calls
 * `closePayment` instead.
 */
import { priceInText } from '#shared/format/price.ts';
import { Button, Dialog } from '#ui-kit/index.ts';
import type { UnfinishedPayment } from '../model/contract.ts';
import { closePayment, finishFx } from '../model/payment.ts';
import { paymentTxt } from '../texts.ts';

/** Money has moved and something is missing: on or back, there is nothing else to sell before. */
export function Unfinished({ about, advice, cash, isReturn, giveBack }: UnfinishedPayment) {
  // Without `about` the advice stands alone. The cash line uses a ternary because `cash && …`
  // would make React print a bare 0 when no cash was taken.
  return (
    <Dialog
      open
      dataTestId="payment-unfinished"
      title={paymentTxt(isReturn ? 'payment.unfinished-return' : 'payment.unfinished')}
      okText={paymentTxt('payment.go-on')}
      autoFocusable
      isMoneyOut={isReturn}
      okButtonProps={{ view: 'primary', autoFocus: true, alwaysShowFocusRing: true }}
      onOk={() => void finishFx('goOn')}
      onCancel={() => closePayment()}
      cancelButton={
        giveBack && (
          <Button size="medium" view="secondary" testId="payment-give-back" onClick={() => void finishFx('giveBack')}>
            {paymentTxt('payment.give-back')}
          </Button>
        )
      }
    >
      {about ? `${about}. ${advice}` : advice}
      {cash ? <p>{paymentTxt('payment.cash-taken', { sum: priceInText(cash) })}</p> : null}
    </Dialog>
  );
}
