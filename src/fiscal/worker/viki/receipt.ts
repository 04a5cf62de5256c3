import { Decimal } from '#shared/domain/decimal.ts';
import { isMilkWithWeight, isOnTapBeer } from '#shared/domain/goods.ts';
import { isPrepaymentReceiptType, positionDataByReceiptType, TAG_VALUES } from '#shared/domain/receipt-rules.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { toNumber } from '#shared/utils/numbers.ts';
import { NativeLibraryError, UnregisteredTaxationTypeException } from '../../errors.ts';
import type {
  Cashier,
  DecimalText,
  FiscalParams,
  FiscalReceiptRecord,
  LastReceipt,
  ReceiptMark,
  ReceiptPosition,
} from '../../records.ts';
import type { PurchaseAnswer, VikiFacts } from '../../viki/answers.ts';
import { formatFiscalDateTime, mapFRParams, toText } from './fiscal-params.ts';
import { shareQuantity } from './mark-quantities.ts';
import {
  mapCalculationType,
  mapMeasure,
  mapPaymentItemType,
  mapReceiptType,
  mapTaxationType,
  mapVat,
} from './tables.ts';

export const VIKI_POSITION_BARCODE_MAX_LENGTH = 18;
/** The code of a marked position sold without a real one. */
const PLACEHOLDER_MARK = '0';

export interface VikiReceiptLine {
  name: string;
  quantity: number;
  unit_price: number;
  nds: string;
  measure: string;
  goods_type: string;
  clc_type: string;
  barcode?: string;
  prepayment?: number;
  code_mark?: string;
  partial_content?: number;
  industry_props?: { date: string; identifier: string; number: string; value: string };
}

export interface VikiPayment {
  type: 'ADVANCE' | 'CASH' | 'CASHLESS';
  sum: number;
}

/** Members without a value don't reach the service: JSON leaves them out. */
export function mapFRReceiptToPurchaseBody(receipt: FiscalReceiptRecord, defaultTaxationType?: FiscalTaxationType) {
  const taxationType = receipt.taxationType ?? defaultTaxationType;
  if (!taxationType) throw UnregisteredTaxationTypeException;
  return {
    cashier: mapCashier(receipt.cashier),
    payments: mapPayment(receipt.payment, receipt.prepaid),
    buyer: mapBuyer(receipt.counterparty),
    type: mapReceiptType(receipt.receiptType),
    sno: mapTaxationType(taxationType),
    positions: receipt.positions.flatMap((position) => mapPosition(position, receipt.receiptType)),
    phone_email: receipt.counterparty?.emailOrPhone,
    add_requisite: receipt.receiptExtraInfo,
  };
}

export const mapCashier = ({ name }: Cashier) => ({ name });

export function mapBuyer(counterparty: FiscalReceiptRecord['counterparty']) {
  const { inn, name } = counterparty ?? {};
  return inn && name ? { inn, name } : undefined;
}

export function mapPayment(
  { cash, nonCash }: { cash?: DecimalText; nonCash?: DecimalText },
  prepaid?: DecimalText,
): VikiPayment[] {
  const payments: VikiPayment[] = [
    { type: 'ADVANCE', sum: toNumber(prepaid) },
    { type: 'CASH', sum: toNumber(cash) },
    { type: 'CASHLESS', sum: toNumber(nonCash) },
  ];
  const paid = payments.filter(({ sum }) => sum > 0);
  return paid.length > 0 ? paid : [{ type: 'CASH', sum: 0 }];
}

/** The lines of a position: one for each code, one for what is left, together as much as the position. */
export function mapPosition(position: ReceiptPosition, receiptType: string): VikiReceiptLine[] {
  const base = mapBasePosition(position, receiptType);
  const marks = (position.marks?.marks ?? []).filter(({ value }) => value !== PLACEHOLDER_MARK);
  // A prepayment is one unit at the price of the whole position: a line for each code would multiply it.
  if (marks.length === 0 || isPrepaymentReceiptType(receiptType)) return [base];

  const quantity = new Decimal(position.quantity);
  const quantities =
    isSharedByCodes(position) || quantity.lt(marks.length)
      ? shareQuantity(quantity, new Decimal(position.price), marks.length)
      : marks.map(() => new Decimal(1));
  const lines = marks.map((mark, index) => ({
    ...base,
    quantity: quantities[index]!.toNumber(),
    code_mark: mark.value,
    partial_content: position.packSize == null ? undefined : toNumber(position.packSize),
    industry_props: mapIndustryProps(mark),
  }));
  const remainder = quantities.reduce((left, taken) => left.minus(taken), quantity);
  return remainder.gt(0) ? [...lines, { ...base, quantity: remainder.toNumber() }] : lines;
}

/** Where a code stands for an amount of goods, not for one piece. */
function isSharedByCodes({ marks, packagingType, uom, packSize }: ReceiptPosition): boolean {
  const markType = marks?.markType;
  return isOnTapBeer(markType, packagingType) || isMilkWithWeight(markType, packagingType, uom) || packSize != null;
}

export function mapBasePosition(position: ReceiptPosition, receiptType: string): VikiReceiptLine {
  const { name, quantity, price, prepayment } = positionDataByReceiptType(position, receiptType);
  const isMarked = (position.marks?.marks.length ?? 0) > 0;
  const clcType = mapCalculationType(receiptType, prepayment !== undefined && new Decimal(prepayment).eq(price));
  return {
    name,
    quantity: toNumber(quantity),
    unit_price: toNumber(price),
    nds: mapVat(position.vat, receiptType),
    measure: mapMeasure(position.uom),
    goods_type: mapPaymentItemType(position.paymentItemType, isMarked),
    clc_type: clcType,
    barcode: mapVikiPositionBarcode(position.article),
    prepayment: clcType === 'PREPAYMENT' ? prepayment : undefined,
  };
}

/** By whole characters: one outside the basic plane is never cut in two. */
export const mapVikiPositionBarcode = (article: string | undefined): string | undefined =>
  article == null ? undefined : Array.from(article).slice(0, VIKI_POSITION_BARCODE_MAX_LENGTH).join('');

function mapIndustryProps({ chzCheckResult }: ReceiptMark): VikiReceiptLine['industry_props'] {
  if (!chzCheckResult?.data) return undefined;
  return {
    date: TAG_VALUES.chzDatePirit,
    identifier: TAG_VALUES.chzFois,
    number: TAG_VALUES.chzNumber,
    value: TAG_VALUES.getIndustryAttribute(chzCheckResult.data),
  };
}

export function mapPurchaseResponseToReceipt(
  { fiscal_data }: PurchaseAnswer,
  fnNumber: string,
  sum: string,
): { lastdoc: LastReceipt; fiscalParams: FiscalParams } {
  if (!fiscal_data) throw new NativeLibraryError(undefined, 'ККТ не сообщила фискальные данные чека.');
  const { date, shift, fd, fpd, doc_in_shift } = fiscal_data;
  const fiscalDateTime = formatFiscalDateTime(date);
  const fiscalDocumentNumber = toText(fd);
  return {
    lastdoc: { num: toText(doc_in_shift), fiscalDocumentNumber, fiscalSign: fpd, fiscalDateTime, fnNumber, sum },
    fiscalParams: {
      fiscalDocumentDateTime: fiscalDateTime,
      shiftNumber: toText(shift),
      fiscalDocumentNumber,
      fnNumber,
      fiscalDocumentSign: fpd,
      receiptsCount: doc_in_shift,
    },
  };
}

export const mapPurchaseResponseToFiscalParams = (facts: VikiFacts): FiscalParams => ({
  ...mapFRParams(facts),
  fnNumber: facts.fs_number,
});
