/*
 * Turns a paid receipt into a planned sale, or into a text that says why there is none. The checks
 * run in order: place, payment token, return terms, pieces already taken back. The first that
 * fails ends the work, so a caller has to tell a string from a sale. The limit on returned rows
 * comes last, because it is measured on the positions of the finished plan.
 */
import { PAY_TYPES } from '#payments/model/eps.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import type { FinalReceipt, Receipt } from '#receipt/receipts.ts';
import { writeReceipt } from '#receipt/stored-receipt.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { type Kopecks, kopecks, toKopecks } from '#shared/domain/money.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { Journal } from '../journal/journal.ts';
import { asksTerminal, type Sale } from '../journal/sale.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import type { Place } from './place.ts';
import { planSale } from './plan-sale.ts';
import { piecesOn } from './returns/find-sale.ts';
import { findReturnTerms, isByMenu, type ReturnTerms } from './returns/return-terms.ts';
import { exceeds, keptRows, wasVatPaid } from './returns/take-back.ts';

interface Edges {
  readonly journal: Pick<Journal, 'saleWithReturns' | 'repaymentsAfter' | 'takenBack'>;
  readonly ac: Pick<ApplicationContext, 'localSettings' | 'remoteSettings' | 'retailHasFR'>;
}

interface Paid {
  readonly current: Exclude<Receipt, FinalReceipt>;
  readonly receipts: readonly FinalReceipt[];
  readonly payment: SalePayment;
  readonly place: Place | undefined;
}

/** The sum that the connected terminal is to move. */
export const sumAtTerminal = ({ way, paidSum }: SalePayment): Kopecks =>
  asksTerminal(way) ? toKopecks(paidSum.nonCash) : kopecks(0);

/** Whether the fiscal module of Uzbekistan registers the receipt: it wants to know more than other fiscal registers. */
export const isInModule = (ac: Edges['ac'], { isNonFiscal }: SalePayment): boolean =>
  Settings.get.rules.hasFiscalModule && ac.retailHasFR() && !isNonFiscal;

/** A piece on the return that has come back already. */
export async function findTakenBack(receipt: Receipt, journal: Edges['journal']) {
  const pieces = piecesOn(receipt);
  // One call asks about all the pieces, and the code it answers with is matched back to its piece,
  // so that the caller can name it. A falsy result means that nothing stands in the way.
  const code = await journal.takenBack(pieces.map(({ value }) => value));
  return code && pieces.find(({ value }) => value === code);
}

/** The sale that a payment makes of the current receipt; a text tells why it makes none. */
export async function prepareSale(paid: Paid, { journal, ac }: Edges): Promise<Sale | string> {
  const { current, receipts, payment, place } = paid;
  const { eps, paidSum } = payment;
  if (!place) return saleTxt('sale.no-shift');
  const payType = eps && PAY_TYPES[eps.type];
  // Without eps this check is skipped; on a return it does not apply.
  if (eps && current.isDemand && (payType === undefined || !eps.qrToken)) return saleTxt('sale.no-token');
  const inModule = isInModule(ac, payment);
  // A demand receipt needs no lookup, so known, origin and isNonFiscal stay undefined for it. For
  // a return, eps wins over the sums: with eps the way is 'app' even if nonCash is 500; without
  // it, 500 gives 'card' and 0 gives 'cash'.
  const terms: ReturnTerms | string = current.isDemand
    ? { module: { payType } }
    : await findReturnTerms(journal, {
        ...{ receipt: current, toCard: sumAtTerminal(payment), shiftId: place.shiftId },
        noncash: toKopecks(paidSum.nonCash),
        way: (eps && 'app') || (paidSum.nonCash.gt(0) ? 'card' : 'cash'),
        isInModule: inModule,
      });
  if (typeof terms === 'string') return terms;
  const { legalInfo: seller } = ac.remoteSettings;
  const paperWidth = ac.localSettings.fr?.checkSize ?? '58';
  const { known, origin, isNonFiscal } = terms;
  const takenBack = current.isDemand ? undefined : await findTakenBack(current, journal);
  if (takenBack) return saleTxt('return.taken-back', { name: takenBack.name });
  // A false from wasVatPaid is kept, since ?? falls back to the seller's present payerVat only on
  // null or undefined.
  const payerVat = (known && wasVatPaid(known.sale)) ?? place.seller.payerVat;
  const sale = planSale(
    {
      ...{ receipts, draft: writeReceipt(current), receiptId: current.id, origin, returned: known },
      isByMenu: !current.isDemand && isByMenu(ac, known, payment.isAtOther),
      payment: isNonFiscal ? { ...payment, isNonFiscal } : payment,
    },
    {
      ...place,
      seller: { ...place.seller, payerVat },
      module: inModule ? { ...terms.module, seller, paperWidth } : undefined,
    },
  );
  // Without a known sale there are no rows to compare with, and the plan is returned as it is.
  const isTooMuch = known && exceeds(sale.body.document.positions, keptRows(known.sale, known.returns));
  return isTooMuch ? saleTxt('return.too-much') : sale;
}
