import { DetachedCounterparty, LocalCounterparty, OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { Discount } from '#shared/domain/discount.ts';
import { Bundle, Product, Service, Variant } from '#shared/domain/goods/assortment.ts';
import { AssortmentImprint, CustomerOrderAssortment } from '#shared/domain/goods/imprint.ts';
import { LocalItem, OrderItem } from '#shared/domain/goods/items.ts';
import { BundleAvailability, SingleItemAvailability } from '#shared/domain/goods/stock.ts';
import { Mark, Marks, Quantity, QuantityWithMark } from './counters.ts';
import { Advance, Cash, Debt, GiftCards, Mixed, NonCash, Qr } from './paid-sum.ts';
import { OfflinePosition, OnlinePosition, OnlineRecalcPosition } from './positions.ts';
import { OfflineReceipt, OnlineRecalcReceipt, OnlineReceipt } from './receipts.ts';

/** Any receipt that isn't paid yet. */
export type OpenReceipt = OfflineReceipt | OnlineReceipt | OnlineRecalcReceipt;
export type OpenRow = OpenReceipt['positions'][number];

/** What the cashier has agreed on with the customer, while the service reckons without it. */
export type AgreedDiscounts = {
  readonly ofReceipt: Discount;
  readonly ofRows: readonly Pick<OfflinePosition, 'id' | 'quantity' | 'price' | 'discount'>[];
  /** Also while the register reckons in place of a silent service. */
  readonly isHandedOver: boolean;
};

/** What a receipt is made of. The names are in stored receipts: they stay. */
const CLASSES = {
  ...{ OfflineReceipt, OnlineReceipt, OnlineRecalcReceipt, OfflinePosition, OnlinePosition, OnlineRecalcPosition },
  ...{ Quantity, Marks, QuantityWithMark, Mark, Cash, NonCash, Qr, Advance, GiftCards, Debt, Mixed },
  ...{ LocalItem, OrderItem, Product, Variant, Service, Bundle, CustomerOrderAssortment, AssortmentImprint },
  ...{ SingleItemAvailability, BundleAvailability, OnlineCounterparty, LocalCounterparty, DetachedCounterparty },
};
const nameOf = new Map<unknown, string>(Object.entries(CLASSES).map(([name, { prototype }]) => [prototype, name]));

/** Plain values; all others are a pair of their kind and their content. */
function pack(value: unknown): unknown {
  if (typeof value === 'bigint') return { $: ['bigint', String(value)] };
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(pack);
  if (value instanceof Decimal) return { $: ['Decimal', value.toFixed()] };
  if (value instanceof Map) return { $: ['Map', [...value].map(pack)] };
  const fields = Object.fromEntries(Object.entries(value).map(([key, field]) => [key, pack(field)]));
  const name = nameOf.get(Object.getPrototypeOf(value));
  return name ? { $: [name, fields] } : fields;
}

/** Puts back in place what `pack` has replaced. A function for `JSON.parse` to call would take three times as long. */
function unpack(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  const fields = value as Record<string, unknown>;
  for (const key of Object.keys(fields)) {
    const field = fields[key];
    if (typeof field === 'object') fields[key] = unpack(field);
  }
  if (!Array.isArray(fields.$)) return value;
  const [kind, content] = fields.$ as [kind: string, content: never];
  if (kind === 'bigint') return BigInt(content);
  if (kind === 'Decimal') return new Decimal(content);
  if (kind === 'Map') return new Map(content);
  if (!Object.hasOwn(CLASSES, kind)) return value;
  return Object.assign(Object.create(CLASSES[kind as keyof typeof CLASSES].prototype), content);
}

const read = <Value>(text: string) => unpack(JSON.parse(text)) as Value;

/** As the cashier changes it: the service reckons a buyer's receipt anew. */
export const toEditable = (receipt: OpenReceipt): OfflineReceipt | OnlineReceipt =>
  receipt.kind === 'OnlineRecalcReceipt' ? receipt.originReceipt : receipt;

const write = (value: object): string => JSON.stringify(pack(value));

const rowTexts = new WeakMap<OpenRow, string>();

/** One row alone: a receipt that grows is kept row by row. */
export function writeRow(row: OpenRow): string {
  const text = rowTexts.get(row) ?? write(row);
  // Another one may still change.
  if (Object.isFrozen(row)) rowTexts.set(row, text);
  return text;
}

/** The rows of a receipt as they stand in its text. Unlike `join`, this copies none of them before somebody reads the text. */
const writeRows = (rows: readonly OpenRow[]): string =>
  rows.reduce((text, row, index) => `${text}${index > 0 ? ',' : ''}${writeRow(row)}`, '');

/** The newest text and its receipt: the steps of a payment read again and again what the first one has written. */
let newest: { readonly text: string; readonly receipt: OpenReceipt } | undefined;

function writeAs({ positions, ...fields }: OpenReceipt, rowsAs: typeof writeRows): string {
  const { originReceipt, ...rest } = { originReceipt: undefined, ...fields };
  const head = write({ $: [fields.kind, rest] }).slice(0, -'}]}'.length);
  const origin = originReceipt ? `"originReceipt":${writeAs(originReceipt, rowsAs)},` : '';
  return `${head},${origin}"positions":[${rowsAs(positions)}]}]}`;
}

/** The text in which a receipt is kept: put aside, or while it is being paid. Only rows that are new to it are written. */
export function writeReceipt(receipt: OpenReceipt): string {
  if (receipt === newest?.receipt) return newest.text;
  const text = writeAs(receipt, writeRows);
  // Another one may still change.
  if (Object.isFrozen(receipt)) newest = { text, receipt };
  return text;
}

/**
 * The newest receipt's text with a line break in place of these rows, which the disk has already: no text of ours has one
 * itself. To look for them in a long text would take as long as to write it.
 */
export function withoutRows(text: string, rows: readonly OpenRow[]): string {
  if (rows.length === 0 || text !== newest?.text) return text;
  const areThese = (own: readonly OpenRow[]) =>
    own.length === rows.length && own.every((row, index) => writeRow(row) === writeRow(rows[index]!));
  return writeAs(newest.receipt, (own) => (areThese(own) ? '\n' : writeRows(own)));
}

export const readReceipt = (text: string): OpenReceipt => (text === newest?.text ? newest.receipt : read(text));

export const writeAgreed: (agreed: AgreedDiscounts) => string = write;

export const readAgreed: (text: string) => AgreedDiscounts = read;

export function readRow(text: string): OpenRow {
  const row: OpenRow = read(text);
  rowTexts.set(row, text);
  return row;
}
