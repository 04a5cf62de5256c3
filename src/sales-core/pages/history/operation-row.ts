/*
 * Turns a past operation into a row of the history list. The row's name and sum come from
 * operationName and operationSum, which the operation's card uses too, so that list and card
 * agree.
 */
import { format, isToday } from 'date-fns';
import type { OperationRow } from '#screens/shell/history/index.ts';
import { historyTxt } from '#screens/shell/history/index.ts';
import { priceInText } from '#shared/format/price.ts';
import type { PastOperation } from '../../journal/history.ts';
import type { PaymentWay } from '../../journal/sale.ts';

/**
 * Several ways share one kind, and paymentKind relies on that to tell a mixed payment from a
 * uniform one.
 */
const KINDS: Record<PaymentWay, OperationRow['payment']> = {
  cash: 'Cash',
  card: 'NonCash',
  'recorded-card': 'NonCash',
  qr: 'Qr',
  'recorded-qr': 'Qr',
  eps: 'Qr',
  prepaid: 'Advance',
  debt: 'Debt',
};

/** What leaves the till has a sign. */
const OUTGOING = ['return', 'cash-out', 'deposit-return'];

function paymentKind({ payments, noncash, giftCards }: PastOperation): OperationRow['payment'] {
  const kindOf = (way: PaymentWay) => (way === 'prepaid' && giftCards > 0 ? 'GiftCard' : KINDS[way]);
  // The set holds kinds, not ways: card with recorded-card is still NonCash, while cash with card
  // leaves two entries and gives Mixed.
  const [first, ...others] = new Set(payments.map(({ way }) => kindOf(way)));
  if (first === undefined) return noncash === 0 ? 'Cash' : 'NonCash';
  return others.length > 0 ? 'Mixed' : first;
}

/**
 * Without a name the placeholder gets an empty string, and trim removes a space left at the end.
 */
export const operationName = ({ kind, name = '' }: Pick<PastOperation, 'kind' | 'name'>) =>
  historyTxt(`operation.${kind}`, { name: name && `№ ${name}` }).trim();

export function operationSum({ kind, payments, cash, noncash }: PastOperation): string {
  // If the payments add up to zero, cash and noncash are used instead. Their sign is dropped
  // because the kind decides it: a cash-out with cash of -50000 gives 50000 here and is shown as
  // minus that sum.
  const paid = payments.reduce((total, { sum }) => total + sum, 0) || Math.abs(cash + noncash);
  return priceInText(OUTGOING.includes(kind) ? -paid : paid);
}

/** Today goes without saying; a shift may have begun yesterday. */
export function toOperationRow(operation: PastOperation, index: number, cashier: string): OperationRow {
  const { id, at, buyer, payments, isReturned, product, products, isRefused } = operation;
  // A repaid debt or an advance sells none.
  const goods = products > 0 && product && historyTxt('operation.goods', { product, others: products - 1 });
  // Either id marks the operation as owed. Marks that don't apply are filtered out below, and with
  // nothing left the name stands without a colon.
  const isOwed = operation.owedId ?? operation.leftId;
  const marks = [isOwed && historyTxt('operation.owed'), isRefused && historyTxt('operation.refused')];
  const about = [...marks, operation.comment, goods].filter(Boolean).join(' · ');
  const name = operationName(operation);
  return {
    id,
    index,
    time: format(at, isToday(at) ? 'HH:mm' : 'dd.MM.yyyy HH:mm'),
    returned: isReturned,
    name: about ? `${name}: ${about}` : name,
    person: buyer ?? cashier,
    payment: paymentKind(operation),
    amount: operationSum(operation),
    debt: payments.some(({ way }) => way === 'debt'),
    cloud: false,
  };
}
