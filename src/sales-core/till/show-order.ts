import type { PaymentOrder } from '#payments/model/contract.ts';
import { $cardTaken, openPayment } from '#payments/model/payment.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { priceInText } from '#shared/format/price.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { findDoubtful, markObstacle } from './mark-obstacle.ts';
import { describeOrder } from './payment-order.ts';
import type { Excess, OpenReturn } from './returns/open-return.ts';
import { adviceOnMarks } from './wait-for-marks.ts';

interface Edges
  extends Pick<PaymentOrder, 'takeCode' | 'tellOfOtherMoney' | 'tellOfOtherCharge' | 'giveBack' | 'sell'> {
  readonly ac: Pick<ApplicationContext, 'localSettings' | 'remoteSettings' | 'retailHasFR'>;
  /** A payment terminal is connected. */
  hasTerminal(): boolean;
  /** Known buyers may owe the sum. */
  isDebtAllowed(): boolean;
  /** How the receipt may be paid by QR code. */
  qrTerms(): PaymentOrder['qr'];
  /** Leads the cashier to the pack with this code. */
  showCode(code: string): void;
}

export type ShowOrder = ReturnType<typeof createOrderView>['showOrder'];

/** Shows the cashier what is to be paid for the current receipt, and how that may be done. */
export function createOrderView(receipt: Pick<ReceiptStore, 'getState'>, edges: Edges) {
  const { ac, hasTerminal, isDebtAllowed, qrTerms, showCode, ...order } = edges;
  /** The goods that can't come back with the return that is being paid. */
  let excess: Excess | undefined;

  /** Why some of the goods can't be paid for now. */
  const adviceOnGoods = () => adviceOnMarks(receipt.getState()) ?? excess?.advice;

  return {
    adviceOnGoods,

    /** `spentCards`: what gift cards have paid and the service doesn't know yet. */
    showOrder(
      spentCards: PaymentOrder['spentCards'],
      { isTerminalUseless, excess: found, ...terms }: OpenReturn = {},
    ): void {
      const current = receipt.getState();
      excess = found;
      const described = describeOrder(current, ac);
      if (described.sum < 0) {
        throw new Error(saleTxt('sale.prepaid-too-much', { sum: priceInText(-described.sum) }));
      }
      openPayment({
        ...order,
        ...described,
        ...terms,
        // Before the cashier names the sum.
        onGoods: adviceOnGoods(),
        mustChoose: terms.mustChoose || (current.isDemand && $cardTaken.getState() > 0),
        spentCards,
        hasTerminal: hasTerminal() && !isTerminalUseless,
        isDebtAllowed: isDebtAllowed(),
        qr: current.isDemand && ac.remoteSettings.uiControl?.qrPayEnabled ? qrTerms() : undefined,
        showGoods() {
          const obstacle = markObstacle(receipt.getState()) ?? findDoubtful(receipt.getState());
          if (obstacle?.kind !== 'checking' && obstacle?.code) showCode(obstacle.code);
          else excess?.show();
        },
      });
    },
  };
}
