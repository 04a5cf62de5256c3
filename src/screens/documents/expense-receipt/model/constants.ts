/*
 * Fixes what an expense receipt may consist of: types, units, starting values and limits. The
 * fields take their options from here, and the type decides which units are on offer. Texts are
 * read through getters or functions at the moment of use, not when the module loads.
 */
import type { ExpenseReceiptItem, ExpenseReceiptFormData as FormData } from '#fiscal/records.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { expenseReceiptTxt } from '../texts.ts';

export type ExpenseReceiptFormItem = ExpenseReceiptItem<Decimal>;
export type ExpenseReceiptFormData = FormData<Decimal>;
export type ExpenseType = ExpenseReceiptFormItem['type'];

/**
 * The stored value can differ from the key: `Uom.л` is 'л; дм3'. Compare with `Uom.л`, not with
 * the bare letter.
 */
export const Uom = {
  шт: 'шт',
  кг: 'кг',
  г: 'г',
  м: 'м',
  л: 'л; дм3',
  ч: 'ч',
  другое: 'другое',
} as const;
export type Uom = (typeof Uom)[keyof typeof Uom];

// The labels are in the language of the moment: read them anew at each drawing.
export const TYPES: Readonly<Record<ExpenseType, string>> = {
  get товар() {
    return expenseReceiptTxt('type.goods');
  },
  get работа() {
    return expenseReceiptTxt('type.work');
  },
  get услуга() {
    return expenseReceiptTxt('type.service');
  },
};

/**
 * Fractions are allowed unless told otherwise; of the units below, only the piece is whole.
 */
const unit = (text: Parameters<typeof expenseReceiptTxt>[0], isFractional = true) => ({
  isFractional,
  get label() {
    return expenseReceiptTxt(text);
  },
});

export const UOM_OPTIONS: Readonly<Record<Uom, { readonly label: string; readonly isFractional: boolean }>> = {
  [Uom.шт]: unit('unit.piece', false),
  [Uom.кг]: unit('unit.kilogram'),
  [Uom.г]: unit('unit.gram'),
  [Uom.м]: unit('unit.metre'),
  [Uom.л]: unit('unit.litre'),
  [Uom.ч]: unit('unit.hour'),
  [Uom.другое]: unit('unit.other'),
};

/**
 * Looks at own keys alone, so an inherited name such as 'toString' is no unit.
 */
export const isUom = (uom: string): uom is Uom => Object.hasOwn(UOM_OPTIONS, uom);
/**
 * An unknown unit counts as whole.
 */
export const isFractional = (uom: string) => isUom(uom) && UOM_OPTIONS[uom].isFractional;

/**
 * The first unit of each list is the one that `FieldType` falls back to, so no list may be empty.
 */
export const UOM_BY_POSITION_TYPE: Readonly<Record<ExpenseType, readonly Uom[]>> = {
  товар: [Uom.шт, Uom.кг, Uom.г, Uom.м, Uom.л, Uom.другое],
  работа: [Uom.шт, Uom.ч, Uom.м, Uom.другое],
  услуга: [Uom.шт, Uom.ч, Uom.другое],
};

/**
 * Shared by the starting data and each added row, so copy it rather than change it. Its price of 0
 * doesn't pass `validate`, so an untouched receipt can't be sent.
 */
export const DEFAULT_EXPENSE_RECEIPT_FORM_ITEM: ExpenseReceiptFormItem = {
  name: '',
  type: 'товар',
  price: new Decimal(0),
  quantity: new Decimal(1),
  uom: Uom.шт,
};

export const DEFAULT_EXPENSE_RECEIPT_FORM_DATA: ExpenseReceiptFormData = {
  receiptItems: [DEFAULT_EXPENSE_RECEIPT_FORM_ITEM],
  comment: '',
};

export const MAX_NAME_LENGTH = 128;
export const MAX_LENGTH_HINT_MESSAGE = () => expenseReceiptTxt('field-name.max-length', { count: MAX_NAME_LENGTH });
export const MAX_EXPENSE_RECEIPT_QUANTITY = CONSTANTS.maxQuantity;
/**
 * At 100 rows the form shows the hint in place of the add button.
 */
export const MAX_EXPENSE_RECEIPT_ITEMS = 100;
export const MAX_EXPENSE_RECEIPT_ITEMS_HINT = () =>
  expenseReceiptTxt('add-expense-row.limit', { count: MAX_EXPENSE_RECEIPT_ITEMS });
