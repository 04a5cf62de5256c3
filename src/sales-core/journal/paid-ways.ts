import { historyTxt } from '#screens/shell/history/texts.ts';
import { appOf, type Sale, sumOf } from './sale.ts';

const WAYS = [
  ['cash', 'operation-view.cash'],
  ['noCash', 'operation-view.card'],
  ['qr', 'operation-view.qr'],
  ['debt', 'operation-view.debt'],
] as const;

/** What was paid in each way, in words for the cashier; cash comes first, also where there was none. */
export function paidWays(sale: Pick<Sale, 'payments' | 'receipts'>) {
  const app = appOf(sale);
  return WAYS.map(([field, label]) => ({
    // Each application settles with the shop by itself.
    label: field === 'qr' && app ? historyTxt('operation-view.app', { app }) : historyTxt(label),
    sum: sumOf(sale.payments, 'field', field),
  }));
}
