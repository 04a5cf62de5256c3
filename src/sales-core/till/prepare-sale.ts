import { PAY_TYPES } from '#payments/model/eps.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import type { FinalReceipt, Receipt } from '#receipt/receipts.ts';
import { writeReceipt } from '#receipt/stored-receipt.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { type Kopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { AskCashier } from '../ask-cashier.ts';
import type { Journal } from '../journal/journal.ts';
import type { Sale } from '../journal/sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import type { Place } from './place.ts';
import { planSale } from './plan-sale.ts';
import { findReturnTerms, type ReturnTerms } from './returns/return-terms.ts';
import { exceeds } from './returns/take-back.ts';

interface Edges {
  readonly journal: Pick<Journal, 'saleWithReturns' | 'recentCardSales' | 'recentSales'>;
  readonly askCashier: AskCashier;
  readonly ac: Pick<ApplicationContext, 'localSettings' | 'remoteSettings' | 'retailHasFR'>;
}

interface Paid {
  readonly current: Exclude<Receipt, FinalReceipt>;
  readonly receipts: readonly FinalReceipt[];
  readonly payment: SalePayment;
  readonly place: Place | undefined;
}

/** What the connected terminal is to move. */
export const sumAtTerminal = ({ isCardRecorded, eps, paidSum }: SalePayment): Kopecks =>
  isCardRecorded || eps ? kopecks(0) : toKopecks(paidSum.nonCash);

/** The sale that a payment makes of the current receipt; a text tells why it makes none. */
export async function prepareSale(paid: Paid, { journal, askCashier, ac }: Edges): Promise<Sale | string> {
  const { current, receipts, payment, place } = paid;
  const { eps, paidSum, isNonFiscal } = payment;
  if (!place) return saleTxt('sale.no-shift');
  const payType = eps && PAY_TYPES[eps.type];
  if (eps && current.isDemand && (payType === undefined || !eps.qrToken)) return saleTxt('sale.no-token');
  const inModule = Settings.get.rules.hasFiscalModule && place.hasRegister && !isNonFiscal;
  const terms: ReturnTerms | string = current.isDemand
    ? { module: { payType } }
    : await findReturnTerms(journal, askCashier, {
        ...{ receipt: current, toCard: sumAtTerminal(payment), shiftId: place.shiftId },
        inModule: inModule ? (eps && 'app') || (paidSum.nonCash.gt(0) ? 'card' : 'cash') : undefined,
      });
  if (typeof terms === 'string') return terms;
  const { legalInfo: seller } = ac.remoteSettings;
  const paperWidth = ac.localSettings.fr?.checkSize ?? '58';
  const sale = planSale(
    { receipts, payment, draft: writeReceipt(current), origin: terms.origin, returnedSaleId: terms.saleId },
    { ...place, module: inModule ? { ...terms.module, seller, paperWidth } : undefined },
  );
  return terms.kept && exceeds(sale.body.document.positions, terms.kept) ? saleTxt('return.too-much') : sale;
}
