/*
 * Counts an expense receipt in whole kopecks, tells a touched form from an untouched one, and
 * turns the rows into text. Prices and quantities are Decimal objects: anything else counts as
 * zero in the sums, but stops formatFormData with an error. That function also throws on a row
 * without a name, so blank rows have to go through prepareFormData first.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { sumBy } from '#shared/format/decimal.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { formatPrice } from '#shared/format/price.ts';
import {
  DEFAULT_EXPENSE_RECEIPT_FORM_DATA,
  DEFAULT_EXPENSE_RECEIPT_FORM_ITEM,
  type ExpenseReceiptFormData,
  type ExpenseReceiptFormItem,
  isUom,
  TYPES,
  UOM_OPTIONS,
} from './constants.ts';

const ROUND_DOWN = 0;
const ZERO = new Decimal(0);

/** A plain number or a text counts as missing. */
const isDecimal = (value: unknown): value is Decimal => value instanceof Decimal;

/** In whole kopecks: what is less than one is dropped. */
export const getPositionSum = (price: unknown, quantity: unknown): Decimal =>
  isDecimal(price) && isDecimal(quantity) ? price.times(quantity).round(0, ROUND_DOWN) : ZERO;

/**
 * Each row is cut to whole kopecks before it is added, so the total agrees with the row sums in
 * the text. Two rows of 33 × 0.05 are 1.65 each and give 2, not 3. A missing row adds zero.
 */
export const getReceiptSum = (items: readonly (Partial<ExpenseReceiptFormItem> | undefined)[]): Decimal =>
  sumBy(items, (item) => getPositionSum(item?.price, item?.quantity)).round(0, ROUND_DOWN);

/**
 * NaN and both infinities become 0; negative numbers pass unchanged.
 */
export const toFiniteNumber = (value: number) => (Number.isFinite(value) ? value : 0);

/**
 * Decimals are compared by eq, since two objects of equal value are not ===. A row whose price or
 * quantity is missing is not a default one, so it counts as a change.
 */
export function isDefaultReceiptItem(value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return false;
  const { name, type, price, quantity, uom } = value as Partial<ExpenseReceiptFormItem>;
  const empty = DEFAULT_EXPENSE_RECEIPT_FORM_ITEM;
  return (
    name === empty.name &&
    type === empty.type &&
    uom === empty.uom &&
    isDecimal(price) &&
    price.eq(empty.price) &&
    isDecimal(quantity) &&
    quantity.eq(empty.quantity)
  );
}

/**
 * Looks at what the rows hold, not at how many there are: several untouched rows, or none, are not
 * dirty.
 */
export const checkFormDirty = ({ receiptItems }: ExpenseReceiptFormData) =>
  receiptItems.some((item) => !isDefaultReceiptItem(item));

export const checkFormHasChanges = (data: ExpenseReceiptFormData) =>
  checkFormDirty(data) || data.comment !== DEFAULT_EXPENSE_RECEIPT_FORM_DATA.comment;

/**
 * Drops only rows whose name is exactly empty; a name of spaces stays. The given data keeps its
 * own list.
 */
export const prepareFormData = (data: ExpenseReceiptFormData): ExpenseReceiptFormData => ({
  ...data,
  receiptItems: data.receiptItems.filter(({ name }) => name !== ''),
});

/** What a row lacks, as the first message that applies. */
const FAULTS: readonly [isMissing: (item: ExpenseReceiptFormItem) => boolean, message: (row: number) => string][] = [
  [({ name }) => !name, (row) => `Название позиции ${row} не может быть пустым`],
  [({ type }) => !type, (row) => `Тип позиции ${row} не может отсутствовать`],
  [({ price }) => !isDecimal(price), (row) => `Цена позиции ${row} не может отсутствовать`],
  [({ quantity }) => !isDecimal(quantity), (row) => `Количество позиции ${row} не может отсутствовать`],
  [({ uom }) => !isUom(uom), (row) => `Единица измерения позиции ${row} не может отсутствовать`],
];

/**
 * The check comes first because the lines below call methods of price and quantity. Rows are
 * numbered from one in the message, while index starts at zero.
 */
function formatRow(item: ExpenseReceiptFormItem, index: number): string {
  const fault = FAULTS.find(([isMissing]) => isMissing(item));
  if (fault) throw new Error(fault[1](index + 1));
  const { name, type, price, quantity, uom } = item;
  const { label, isFractional } = UOM_OPTIONS[uom as keyof typeof UOM_OPTIONS];
  return [
    name,
    TYPES[type] ?? '',
    formatPrice(price.toNumber()),
    formatQuantity(quantity.toFixed(), { precision: isFractional ? 3 : 0, formatZeros: false }),
    label,
    formatPrice(getPositionSum(price, quantity).toNumber()),
  ].join(', ');
}

/** The receipt as text, and its sum in kopecks. Fails with what the first faulty row lacks. */
export function formatFormData({ receiptItems, comment }: ExpenseReceiptFormData) {
  // An empty comment adds no line, and the last line ends with a line break like the others.
  const lines = [...(comment ? [comment] : []), ...receiptItems.map(formatRow)];
  return { description: lines.map((line) => `${line}\n`).join(''), amount: getReceiptSum(receiptItems) };
}
