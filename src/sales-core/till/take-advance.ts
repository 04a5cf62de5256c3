import type { AdvancePayment } from '#api/clients/advance-payment.ts';
import { kopecks } from '#shared/domain/money.ts';
import { toPenny } from '#shared/format/price.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import type { Intake } from './intake.ts';

/** The screen puts this name before what the failure says. */
const nameReason = (failure: Error) => Promise.reject(Object.assign(failure, { name: saleTxt('advance.reason') }));

/**
 * Takes the cash of an advance; its document goes to the service with the others. That one doesn't say whose money it
 * is, our own history does.
 */
export async function takeAdvance(
  { retailShift: _, ...document }: AdvancePayment,
  buyerId: string | undefined,
  receive: (intake: Intake) => Promise<void>,
): Promise<void> {
  const intake: Intake = {
    id: document.meta.id,
    direction: 'deposit',
    cash: toPenny(document.cashSum),
    card: kopecks(0),
    buyerId,
    receiptType: 'PrepaymentDeposit',
    title: 'будущие покупки',
    vat: document.vat,
    toRecord: () => document,
  };
  await receive(intake).catch(nameReason);
}
