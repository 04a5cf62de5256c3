import type { PinpadRecord } from '#payments/terminals/contract.ts';
import { vendorOf } from '#payments/terminals/page/vendors.ts';
import { numberOf, type PaymentOrigin } from '#payments/terminals/sale-terminal.ts';
import { type Receipt, returnedSaleOf } from '#receipt/receipts.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import type { Journal } from '../../journal/journal.ts';
import { asksTerminal, isByApp, type Payment, type Sale, sumOf, WAYS } from '../../journal/sale.ts';
import { saleTxt } from '../../texts/sale-txt.ts';
import type { ModuleFacts } from '../register/receipt-uz.ts';
import {
  cardLimit,
  documentOf,
  hadNoReceipt,
  isPartOfPayment,
  isUnnamed,
  type Known,
  leftOnCard,
  originOf,
  type ReturnTerminal,
} from './plan-return.ts';

/** Whether the terminal of this provider gives back a part of a payment, too. */
const allowsPart = (filename: string | undefined) => vendorOf(filename)?.returnsParts?.() ?? true;

/** The connected terminal, as a return sees it. */
export function returnTerminal({ localSettings }: Pick<ApplicationContext, 'localSettings'>): ReturnTerminal {
  const filename = (localSettings.pinpad as PinpadRecord | undefined)?.filename;
  return { filename, allowsPart: allowsPart(filename) };
}

/**
 * Whether a return that is only recorded here goes back in the menu of the connected terminal. `isAtOther`: the cashier has
 * chosen another one, which counts where the shop has one.
 */
export function isByMenu(
  ac: Pick<ApplicationContext, 'localSettings'>,
  known: Known | undefined,
  isAtOther = false,
): boolean {
  const { filename } = returnTerminal(ac);
  const hasOther = ac.localSettings.enabledAdditionalPayment;
  if (filename === undefined || (isAtOther && hasOther)) return false;
  const paid = known?.sale.payments.find(({ way }) => WAYS[way].figure === 'noncash');
  if (!paid) return !hasOther;
  const slip = paid.state.kind === 'moved' ? paid.state.slip : undefined;
  return asksTerminal(paid.way) && (slip?.filename ?? filename) === filename;
}

const isRepayment = ({ direction }: Sale) => direction === 'debt';

/** The repayments of a sale on credit: later debts were paid by later ones. */
function repaymentsOf(sale: Sale, repayments: readonly Sale[]): readonly Sale[] {
  let owed = sumOf(sale.payments, 'figure', 'debt') as number;
  return repayments.filter(({ body }) => {
    const isOwn = owed > 0;
    owed -= body.document.sum;
    return isOwn;
  });
}

/** Whether what the buyer has repaid since covers this sale on credit: others may still be owed for. */
export async function isRepaid(journal: Pick<Journal, 'repaymentsAfter'>, sale: Sale): Promise<boolean> {
  const repayments = (await journal.repaymentsAfter(sale)).filter(isRepayment);
  const repaid = repayments.reduce((sum, { body }) => sum + body.document.sum, 0);
  return repaid >= sumOf(sale.payments, 'figure', 'debt');
}

/**
 * The repayment whose card has the most to get back, with what other cards have not got of these returns. `others`: the
 * returns of other sales that the same repayments have paid.
 */
function nextRepayment(repayments: readonly Sale[], returns: readonly Sale[], others: readonly Sale[]) {
  const isApart = ({ way }: Payment) => WAYS[way].figure === 'noncash';
  const cards = repayments.map((repayment) => {
    const number = numberOf(originOf(repayment, ''));
    return {
      repayment,
      number,
      left: sumOf(repayment.payments, 'figure', 'noncash') as number,
      got: new Set<Payment>(),
    };
  });
  const fullest = () => cards.toSorted((one, other) => other.left - one.left)[0];
  for (const part of [...others, ...returns].flatMap(({ payments }) => payments).filter(isApart)) {
    // What was given back in a terminal's menu has no number.
    const card = cards.find(({ number }) => number && number === numberOf(part.origin)) ?? fullest();
    if (!card) break;
    card.left -= part.sum;
    card.got.add(part);
  }
  const next = fullest();
  const isOfNext = (part: Payment) => !isApart(part) || next?.got.has(part);
  const partsForOthers = others.flatMap(({ payments }) => payments).filter((part) => next?.got.has(part));
  return (
    next && {
      ...next.repayment,
      returns: returns.map((one) => ({ ...one, payments: one.payments.filter(isOfNext) })),
      backForOthers: sumOf(partsForOthers, 'figure', 'noncash'),
    }
  );
}

/**
 * A sale with what came back of it, as it is paid by now: what a repaid debt has brought goes back the way it came, to one
 * card at a time.
 */
export async function findKnown(
  journal: Pick<Journal, 'saleWithReturns' | 'repaymentsAfter'>,
  saleId: string,
): Promise<Known | undefined> {
  const known = await journal.saleWithReturns(saleId);
  if (!known) return undefined;
  const { sale } = known;
  const isOnCredit = sumOf(sale.payments, 'figure', 'debt') > 0 && sumOf(sale.payments, 'figure', 'noncash') === 0;
  const moves = isOnCredit ? await journal.repaymentsAfter(sale) : [];
  const others = moves.filter((move) => !isRepayment(move));
  const next = nextRepayment(repaymentsOf(sale, moves.filter(isRepayment)), known.returns, others);
  if (!next) return known;
  const { payments, shiftId, returns, backForOthers } = next;
  return { sale: { ...sale, payments: [...sale.payments, ...payments], shiftId }, returns, backForOthers };
}

export interface ReturnTerms {
  /** The sale that is taken back, where it is known. */
  readonly known?: Known;
  readonly origin?: PaymentOrigin;
  /** The sale's money came without a fiscal receipt, or the module's own program has taken it back. */
  readonly isNonFiscal?: boolean;
  /** What the fiscal module of Uzbekistan has to know of the return. */
  readonly module?: Pick<ModuleFacts, 'soldBy' | 'payType'>;
}

interface Return {
  readonly receipt: Receipt;
  /** The sum that the terminal is to give back. */
  readonly toCard: Kopecks;
  /** The sum that goes back in any way but cash. */
  readonly noncash: Kopecks;
  readonly shiftId: string;
  readonly way: 'cash' | 'card' | 'app';
  /** The fiscal module of Uzbekistan makes a receipt of the return. */
  readonly isInModule: boolean;
}

/** Why the money can't go back this way: what an application has paid, and nothing else, goes back to the application. */
function appObstacle(sale: Sale, { way, receipt }: Return): string | undefined {
  if (way === 'app') return isByApp(sale) ? undefined : saleTxt('return.not-by-app');
  // The money would go back twice: by a terminal that has never seen it, or beside what the module's own program gives
  // back.
  const isTwice = way === 'card' || (isUnnamed(sale) && receipt.amount().gt(0));
  return isByApp(sale) && isTwice ? saleTxt('return.by-app') : undefined;
}

/** What the fiscal module of Uzbekistan has to know of the sale. */
const moduleTerms = (sale: Sale, { way }: Return): ReturnTerms['module'] => ({
  soldBy: documentOf(sale),
  payType: way === 'app' ? sale.receipts[0]?.record.receiptDetails?.payType : undefined,
});

/** What a return takes back and which payment it goes to; a text tells why it can't. */
export async function findReturnTerms(
  journal: Parameters<typeof findKnown>[0],
  back: Return,
): Promise<ReturnTerms | string> {
  const { receipt, toCard, noncash, shiftId, isInModule } = back;
  const saleId = returnedSaleOf(receipt);
  if (saleId === undefined) return {};
  const known = await findKnown(journal, saleId);
  if (!known) return saleTxt('return.no-sale');
  const { sale } = known;
  const obstacle = appObstacle(sale, back);
  if (obstacle) return obstacle;
  // The module takes back only what it has sold.
  const isUnsoldThere = isInModule && (sale.receipts.length === 0 || isUnnamed(sale));
  const isNonFiscal = hadNoReceipt(sale) || isUnsoldThere;
  const module = isInModule && !isNonFiscal ? moduleTerms(sale, back) : undefined;
  const limit = cardLimit(known);
  if (noncash > limit) return saleTxt('return.card-limit', { sum: priceInText(limit) });
  const terms = { known, module, isNonFiscal };
  if (toCard === 0) return terms;
  const origin = originOf(sale, shiftId);
  if (!origin || leftOnCard(known) < toCard) return saleTxt('return.no-payment');
  if (isPartOfPayment(sale, toCard) && !allowsPart(origin.filename))
    return saleTxt('return.part-in-cash', { sum: priceInText(toCard) });
  return { ...terms, origin };
}
