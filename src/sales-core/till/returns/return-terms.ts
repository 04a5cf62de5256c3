import { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
import type { PaymentOrigin } from '#payments/terminals/sale-terminal.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import type { AskCashier } from '../../ask-cashier.ts';
import type { Journal } from '../../journal/journal.ts';
import type { Sale } from '../../journal/sale.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import type { ModuleFacts } from '../register/receipt-uz.ts';
import { findReceipt, findSale } from './find-sale.ts';
import { documentOf, isPaidByApp, isPartOfPayment, type KeptRow, keptRows, leftOnCard, originOf } from './take-back.ts';

/** Whether the terminal of this provider gives back a part of a payment, too. */
export const allowsPart = (filename: string | undefined) =>
  filename !== 'unitodi' || isFeatureFlagEnabled('allowUnitodyPartialReturn');

export interface ReturnTerms {
  /** The sale that is taken back, where it is known. */
  readonly saleId?: string;
  /** What the customer still has of it. */
  readonly kept?: readonly KeptRow[];
  readonly origin?: PaymentOrigin;
  /** In Uzbekistan. */
  readonly module?: Pick<ModuleFacts, 'soldBy' | 'payType'>;
}

interface Return {
  readonly receipt: Receipt;
  readonly toCard: Kopecks;
  readonly shiftId: string;
  /** In Uzbekistan: how the money goes back where a receipt is made of it. */
  readonly inModule?: 'cash' | 'card' | 'app';
}

/** What the fiscal module of Uzbekistan has to know of the sale; a text tells why the money can't go back this way. */
function moduleTerms(sale: Sale, way: NonNullable<Return['inModule']>): ReturnTerms['module'] | string {
  const isByApp = isPaidByApp(sale);
  if (way === 'app' && !isByApp) return saleTxt('return.not-by-app');
  // The cashier would give it back at a terminal that has never seen it.
  if (way === 'card' && isByApp) return saleTxt('return.by-app');
  const soldBy = documentOf(sale);
  // It would refuse after the money is gone.
  if (!soldBy) return saleTxt('return.no-document');
  const { receiptDetails } = sale.receipts[0]?.record ?? {};
  return { soldBy, payType: way === 'app' ? receiptDetails?.payType : undefined };
}

/** What a return takes back and which payment it goes to; a text tells why it can't. */
export async function findReturnTerms(
  journal: Pick<Journal, 'saleWithReturns' | 'recentCardSales' | 'recentSales'>,
  askCashier: AskCashier,
  { receipt, toCard, shiftId, inModule }: Return,
): Promise<ReturnTerms | string> {
  let saleId = receipt.kind === 'OfflineReceipt' ? receipt.returnedSaleId : undefined;
  if (saleId === undefined) {
    if (toCard === 0 && !inModule) return {};
    const goodIds = receipt.positions.map(({ assortment }) => parseId(assortment.id).uuid);
    saleId = inModule
      ? await findReceipt(journal, askCashier, goodIds)
      : await findSale(journal, askCashier, { goodIds, sum: toCard });
    if (saleId === undefined) return saleTxt(inModule ? 'return.no-receipt' : 'return.no-payment');
  }
  const known = await journal.saleWithReturns(saleId);
  if (!known) return saleTxt('return.no-sale');
  const { sale, returns } = known;
  const module = inModule && moduleTerms(sale, inModule);
  if (typeof module === 'string') return module;
  const terms = { saleId, kept: keptRows(sale, returns), module };
  if (toCard === 0) return terms;
  const origin = originOf(sale, shiftId);
  if (!origin || leftOnCard(sale, returns) < toCard) return saleTxt('return.no-payment');
  if (isPartOfPayment(sale, toCard) && !allowsPart(origin.filename)) return saleTxt('return.part-in-cash');
  return { ...terms, origin };
}
