import type { Kopecks } from '#shared/domain/money.ts';
import { DEALS, type Payment, type PlannedReceipt, type Sale, WAYS } from './sale.ts';

/** Raised with each change of what a stored sale holds; `readSale` then takes up the older versions, too. */
export const SALE_VERSION = 2;

export interface StoredRow {
  readonly at: number;
  readonly cash: Kopecks;
  readonly noncash: Kopecks;
  readonly json_version: number;
  readonly obj: string;
}

/** A sale that another version of the register has left, and that this version must not guess at. */
export interface StrangeSale {
  readonly at: number;
  readonly sum: Kopecks;
}

type Kind = string | undefined;
const PAYMENT_STATES: readonly Kind[] = ['planned', 'asked', 'moved', 'refused', 'undoing', 'undone'];
const PRINT_STATES: readonly Kind[] = ['planned', 'printing', 'printed'];

const isKnownPayment = ({ way, sum, state }: Payment) =>
  Object.hasOwn(WAYS, way) && Number.isInteger(sum) && PAYMENT_STATES.includes(state?.kind);

const isKnownReceipt = ({ total, record, state }: PlannedReceipt) =>
  Number.isInteger(total) && typeof record === 'object' && PRINT_STATES.includes(state?.kind);

function isKnown({ id, direction, payments, receipts, body }: Sale): boolean {
  return (
    typeof id === 'string' &&
    Object.hasOwn(DEALS, direction) &&
    payments.every(isKnownPayment) &&
    receipts.every(isKnownReceipt) &&
    typeof body.document === 'object'
  );
}

/** The first version kept only the number of the fiscal register's newest document. */
function fromFirstVersion(sale: Sale): Sale {
  const receipts = sale.receipts.map((receipt) => {
    const { state } = receipt;
    if (state.kind !== 'printing') return receipt;
    return { ...receipt, state: { ...state, before: { documentNumber: state.before as unknown as number } } };
  });
  return { ...sale, receipts };
}

/** Takes up a stored sale; nothing when a word of it is unknown, for each wrong guess would move money. */
export function readSale({ json_version, obj }: Pick<StoredRow, 'json_version' | 'obj'>): Sale | undefined {
  if (json_version < 1 || json_version > SALE_VERSION) return undefined;
  try {
    const sale = JSON.parse(obj) as Sale;
    if (!isKnown(sale)) return undefined;
    return json_version === 1 ? fromFirstVersion(sale) : sale;
  } catch {
    return undefined;
  }
}
