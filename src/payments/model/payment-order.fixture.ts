import { kopecks } from '#shared/domain/money.ts';
import type { PaymentOrder } from './contract.ts';

/** 50,00 for goods, without a terminal; a test names what else it needs. */
export const paymentOrder = (order: Pick<PaymentOrder, 'sell'> & Partial<PaymentOrder>): PaymentOrder => ({
  isDemand: true,
  sum: kopecks(5000),
  hasTerminal: false,
  hasAdditionalPayment: false,
  isFiscal: true,
  isNonFiscalAllowed: false,
  async giveBack() {},
  ...order,
});
