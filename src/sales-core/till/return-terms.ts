import { isFeatureFlagEnabled } from '#page/bridge/maintenance.ts';
import type { PaymentOrigin } from '#payments/terminals/sale-terminal.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import type { Question } from '../ask-cashier.ts';
import type { Journal } from '../journal/journal.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { findSale } from './find-sale.ts';
import { isPartOfPayment, type KeptRow, keptRows, leftOnCard, originOf } from './take-back.ts';

/** Whether the terminal of this provider gives back a part of a payment, too. */
export const allowsPart = (filename: string | undefined) =>
  filename !== 'unitodi' || isFeatureFlagEnabled('allowUnitodyPartialReturn');

export interface ReturnTerms {
  /** The sale that is taken back, where it is known. */
  readonly saleId?: string;
  /** What the customer still has of it. */
  readonly kept?: readonly KeptRow[];
  readonly origin?: PaymentOrigin;
}

type Return = { readonly receipt: Receipt; readonly toCard: Kopecks; readonly shiftId: string };

/** What a return takes back and which payment it goes to; a text tells why it can't. */
export async function findReturnTerms(
  journal: Pick<Journal, 'saleWithReturns' | 'recentCardSales'>,
  askCashier: (question: Question) => Promise<boolean | undefined>,
  { receipt, toCard, shiftId }: Return,
): Promise<ReturnTerms | string> {
  let saleId = receipt.kind === 'OfflineReceipt' ? receipt.returnedSaleId : undefined;
  if (saleId === undefined) {
    if (toCard === 0) return {};
    const goodIds = receipt.positions.map(({ assortment }) => parseId(assortment.id).uuid);
    saleId = await findSale(journal, askCashier, { goodIds, sum: toCard });
    if (saleId === undefined) return saleTxt('return.no-payment');
  }
  const known = await journal.saleWithReturns(saleId);
  if (!known) return saleTxt('return.no-sale');
  const { sale, returns } = known;
  const terms = { saleId, kept: keptRows(sale, returns) };
  if (toCard === 0) return terms;
  const origin = originOf(sale, shiftId);
  if (!origin || leftOnCard(sale, returns) < toCard) return saleTxt('return.no-payment');
  if (isPartOfPayment(sale, toCard) && !allowsPart(origin.filename)) return saleTxt('return.part-in-cash');
  return { ...terms, origin };
}
