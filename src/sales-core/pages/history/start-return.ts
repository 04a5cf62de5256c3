import { unfinishedOf } from '#payments/model/contract.ts';
import { $stage, payWithEchequeFx } from '#payments/model/payment.ts';
import type { PinpadRecord } from '#payments/terminals/contract.ts';
import { writeReceipt } from '#receipt/stored-receipt.ts';
import { LocalCounterparty } from '#shared/domain/counterparty.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import type { Workstation } from '../../session/workstation.ts';
import { documentTxt } from '../../texts/document-txt.ts';
import { type BackRow, toReturnReceipt } from '../../till/returns/return-receipt.ts';
import { allowsPart } from '../../till/returns/return-terms.ts';
import { type MoneyBack, moneyBack, priceOf } from '../../till/returns/take-back.ts';
import type { Known } from './open-operation.ts';

/** What the chosen parts cost, and how the money goes back. */
export function reckonReturn(
  { sale, returns }: Known,
  rows: readonly Pick<BackRow, 'row' | 'quantity'>[],
  { localSettings }: Workstation['context'],
): MoneyBack & { sum: Kopecks } {
  const filename = (localSettings.pinpad as PinpadRecord | undefined)?.filename;
  const sum = rows.reduce((total, { row, quantity }) => total + priceOf(row, quantity), 0) as Kopecks;
  return { sum, ...moneyBack(sale, returns, sum, { filename, allowsPart: allowsPart(filename) }) };
}

/** Makes the return a receipt of its own and gives the money back the way it came; the sale page shows how it goes on. */
export async function startReturn(
  workstation: Workstation,
  { sale, returns }: Known,
  rows: readonly BackRow[],
  showDesk: () => void,
): Promise<void> {
  const { context, journal } = workstation;
  const desk = workstation.getDesk();
  const { counterpartyId } = sale.body.document;
  await workstation.recover();
  // It would take this receipt for its own at its end.
  if (unfinishedOf($stage.getState())) throw new Error(documentTxt('receipt.is-being-paid'));
  const buyer = counterpartyId === undefined ? undefined : await journal.buyer(counterpartyId);
  const { cash, card, isCardRecorded, isByApp } = reckonReturn({ sale, returns }, rows, context);
  const receipt = toReturnReceipt(desk.receipt.getState(), rows, {
    saleId: sale.id,
    counterparty: buyer && new LocalCounterparty(buyer),
    taxSystem: context.localSettings.fr?.taxSystems?.[0],
  });
  await desk.goOnWith(writeReceipt(receipt));
  showDesk();
  await desk.checkout.open();
  const eps = isByApp ? { type: '', qrToken: '' } : undefined;
  await payWithEchequeFx({ cash, noncash: card, debtSum: 0, isCardRecorded, eps });
}
