/*
 * Builds the JSON tasks for receipts and corrections, and the parameters of a marking code,
 * without calling the register. `correctionTask` extends the result of `receiptTask`, so a change
 * to positions or payments reaches both. The map of checked marks decides how codes are written:
 * with a map they carry the parameters and the result of their check, without one only the code
 * itself.
 */
import { toUnits } from '#shared/domain/money.ts';
import { TAG_VALUES } from '#shared/domain/receipt-rules.ts';
import type { CorrectionRecord } from '../../records.ts';
import { partOfPack, unitNumber, vatOf } from '../native/ffd.ts';
import type { ReceiptDocument } from '../register/document.ts';
import { chargedPrice, type DocumentLine } from '../register/lines.ts';
import {
  ESTIMATED_STATUSES,
  type MarkCheckAnswer,
  PAYMENT_OBJECTS,
  RECEIPT_TASKS,
  SETTLEMENTS,
  VATS,
} from './codes.ts';

/** What the register found out of the codes that it has checked, by code; absent where it checks none. */
export type CheckedMarks = ReadonlyMap<string, MarkCheckAnswer>;

/** A marking code as the register takes it: to be checked, and on a receipt. */
export function markParams(
  mark: string,
  isRefund: boolean,
  quantity: number | string,
  packQuantity: number | string | undefined,
) {
  // Only a return counts as a refund; an expense gets the statuses of a sale.
  const statuses = ESTIMATED_STATUSES[isRefund ? 'return' : 'sale'];
  // The check and the receipt both take their parameters from here, so they describe a code alike.
  // A quantity of 3 with a pack of 10 gets the status of a part and a fractional amount; without a
  // pack size it is a whole piece and the fraction is left out.
  return {
    imcType: 'auto',
    imc: Buffer.from(mark).toString('base64'),
    itemEstimatedStatus: packQuantity ? statuses.part : statuses.piece,
    imcModeProcessing: 0,
    itemFractionalAmount: packQuantity ? partOfPack(quantity, packQuantity) : undefined,
  };
}

function markOf({ mark, position, quantity }: DocumentLine, isRefund: boolean, checked: CheckedMarks | undefined) {
  // The caller spreads the result, and spreading undefined adds no members to the position.
  if (!mark) return undefined;
  const { value, chzCheckResult } = mark;
  const data = chzCheckResult?.data;
  // Whether there is a map chooses the form, not whether this code is in it. The key is the code
  // as text, before Base64.
  return {
    ...(checked
      ? {
          imcParams: {
            ...markParams(value, isRefund, quantity.toNumber(), position?.packSize),
            itemInfoCheckResult: checked.get(value),
          },
        }
      : { markingCode: { type: 'other', mark: Buffer.from(value).toString('base64') } }),
    industryInfo: data && [
      {
        date: TAG_VALUES.chzDateAtol,
        fois: TAG_VALUES.chzFois,
        number: TAG_VALUES.chzNumber,
        industryAttribute: TAG_VALUES.getIndustryAttribute(data),
      },
    ],
  };
}

/** A fiscal receipt as a task. Members without a value don't reach the register: JSON leaves them out. */
export function receiptTask(document: ReceiptDocument, checked: CheckedMarks | undefined) {
  const { type, cashier, taxationType, lines, total, cash, nonCash, prepaid, receipt, comment } = document;
  const { inn, name, emailOrPhone } = receipt?.counterparty ?? {};
  // Ways of payment with a zero sum are dropped: 500 in cash and nothing else gives one entry.
  const payments = [
    { type: 'prepaid', sum: toUnits(prepaid) },
    { type: 'cash', sum: toUnits(cash) },
    { type: 'electronically', sum: toUnits(nonCash) },
  ].filter(({ sum }) => sum > 0);
  // A receipt for nothing would end up without payments, so it gets one cash payment of 0.
  return {
    type: RECEIPT_TASKS[type],
    operator: { name: cashier },
    electronically: receipt?.isPaperless,
    taxationType,
    clientInfo: (inn || name || emailOrPhone) && { emailOrPhone, vatin: inn, name },
    items: [
      ...lines.map((line) => ({
        type: 'position',
        name: line.name,
        price: chargedPrice(line),
        quantity: line.quantity.toNumber(),
        amount: toUnits(line.sum),
        measurementUnit: unitNumber(line.uom),
        paymentMethod: SETTLEMENTS[line.settlement],
        paymentObject: PAYMENT_OBJECTS[line.kind][line.isMarked ? 1 : 0],
        tax: { type: vatOf(VATS, line) },
        ...markOf(line, type === 'return', checked),
      })),
      ...textItems(comment),
    ],
    payments: payments.length > 0 ? payments : [{ type: 'cash', sum: 0 }],
    total: toUnits(total),
  };
}

/**
 * The document must hold a correction: the cast doesn't check it, and reading `correction` throws
 * when there is no receipt.
 */
export function correctionTask(document: ReceiptDocument, checked: CheckedMarks | undefined) {
  const { correction } = document.receipt as CorrectionRecord;
  const task = receiptTask(document, checked);
  // The members after the spread win, so `sell` becomes `sellCorrection`. The date only changes
  // its separators from dashes to dots.
  return {
    ...task,
    type: `${task.type}Correction`,
    correctionType: correction.byOrderOfAuthority ? 'instruction' : 'self',
    correctionBaseDate: correction.date.replaceAll('-', '.'),
    correctionBaseNumber: correction.documentNumber,
  };
}

/**
 * No text gives no items, while an empty line inside a text stays as an item of its own.
 */
export const textItems = (text = '') => (text ? text.split('\n').map((line) => ({ type: 'text', text: line })) : []);
