/*
 * Translates between the worker's receipts and the JSON of the Viki service. On the way out, a
 * prepared document becomes a purchase body: its lines, payments and buyer are mapped apart, and
 * the codes come from the tables, which throw on values they don't know, so a bad receipt fails
 * before a body exists. On the way back, the answer to a purchase, or the facts read from the
 * register, become the fiscal parameters that get recorded. Sums are kopecks inside and whole
 * units in the bodies.
 */
import { type Kopecks, toUnits } from '#shared/domain/money.ts';
import { TAG_VALUES } from '#shared/domain/receipt-rules.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { toNumber } from '#shared/utils/numbers.ts';
import { ReceiptStateUnknownException } from '../../errors.ts';
import type { FiscalParams, FiscalReceiptRecord, LastReceipt, ReceiptMark } from '../../records.ts';
import type { PurchaseAnswer, VikiFacts } from '../../viki/answers.ts';
import type { ReceiptDocument } from '../register/document.ts';
import type { DocumentLine } from '../register/lines.ts';
import { formatFiscalDateTime, mapFRParams, toText } from './fiscal-params.ts';
import { CALCULATION_TYPES, mapMeasure, mapPaymentItemType, mapTaxationType, mapVat, RECEIPT_TYPES } from './tables.ts';

export const VIKI_POSITION_BARCODE_MAX_LENGTH = 18;

interface VikiReceiptLine {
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

interface VikiPayment {
  type: 'ADVANCE' | 'CASH' | 'CASHLESS';
  sum: number;
}

/** Members without a value don't reach the service: JSON leaves them out. */
export function mapFRReceiptToPurchaseBody(document: ReceiptDocument) {
  const { cashier, receipt, type, taxationType, lines, comment } = document;
  return {
    cashier: { name: cashier },
    payments: mapPayment(document),
    buyer: mapBuyer(receipt?.counterparty),
    type: RECEIPT_TYPES[type],
    sno: mapTaxationType(taxationType),
    positions: lines.map(mapPosition),
    phone_email: receipt?.counterparty?.emailOrPhone,
    add_requisite: comment,
  };
}

/**
 * A buyer needs both a tax number and a name; with either missing or empty the member is dropped.
 * The phone or e-mail is sent separately and doesn't depend on this.
 */
export function mapBuyer(counterparty: FiscalReceiptRecord['counterparty']) {
  const { inn, name } = counterparty ?? {};
  return inn && name ? { inn, name } : undefined;
}

/**
 * Zero payments are left out, and the order is fixed: advance, cash, cashless.
 */
export function mapPayment({ prepaid, cash, nonCash }: Pick<ReceiptDocument, 'prepaid' | 'cash' | 'nonCash'>) {
  const payments: VikiPayment[] = [
    { type: 'ADVANCE', sum: toUnits(prepaid) },
    { type: 'CASH', sum: toUnits(cash) },
    { type: 'CASHLESS', sum: toUnits(nonCash) },
  ];
  const paid = payments.filter(({ sum }) => sum > 0);
  // A receipt of nothing, such as one fully discounted, still carries one payment.
  return paid.length > 0 ? paid : [{ type: 'CASH', sum: 0 }];
}

/**
 * Both kinds of prepayment take the calculated VAT rate, so Vat10 gives NDS_10_110 instead of
 * NDS_10, but only the partial one names the sum paid. The goods type follows isMarked and not the
 * presence of a code: a line of marked goods may have no code of its own.
 */
export function mapPosition(line: DocumentLine): VikiReceiptLine {
  const { mark, position, settlement } = line;
  return {
    name: line.name,
    quantity: line.quantity.toNumber(),
    unit_price: line.price.toNumber(),
    nds: mapVat(line.vat, settlement !== 'full'),
    measure: mapMeasure(line.uom),
    goods_type: mapPaymentItemType(line.kind, line.isMarked),
    clc_type: CALCULATION_TYPES[settlement],
    barcode: mapVikiPositionBarcode(position?.article),
    prepayment: settlement === 'prepayment' ? toUnits(line.sum) : undefined,
    ...(mark && {
      code_mark: mark.value,
      partial_content: position?.packSize == null ? undefined : toNumber(position.packSize),
      industry_props: mapIndustryProps(mark),
    }),
  };
}

/** By whole characters: one outside the basic plane is never cut in two. */
export const mapVikiPositionBarcode = (article: string | undefined): string | undefined =>
  article == null ? undefined : Array.from(article).slice(0, VIKI_POSITION_BARCODE_MAX_LENGTH).join('');

/**
 * Only a code whose check brought data gets these properties; the first three are constants and
 * the last is built from that data.
 */
function mapIndustryProps({ chzCheckResult }: ReceiptMark): VikiReceiptLine['industry_props'] {
  if (!chzCheckResult?.data) return undefined;
  return {
    date: TAG_VALUES.chzDatePirit,
    identifier: TAG_VALUES.chzFois,
    number: TAG_VALUES.chzNumber,
    value: TAG_VALUES.getIndustryAttribute(chzCheckResult.data),
  };
}

/**
 * Document number 0 would pass, as only null and undefined count as missing, while an empty fiscal
 * sign is refused. The sum isn't in the answer's used members, so the caller hands it in along
 * with the storage number.
 */
export function mapPurchaseResponseToReceipt(
  { fiscal_data }: PurchaseAnswer,
  fnNumber: string,
  sum: string,
): { lastdoc: LastReceipt; fiscalParams: FiscalParams } {
  // The receipt is printed, but which one? The register's memory tells.
  if (fiscal_data?.fd == null || !fiscal_data.fpd) throw ReceiptStateUnknownException;
  const { date, shift, fd, fpd, doc_in_shift } = fiscal_data;
  // A date in another format gives undefined here and doesn't fail the receipt, which has been
  // printed already.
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

/**
 * Built from facts read from the register, not from the answer to a purchase; the storage number
 * is added because mapFRParams leaves it out.
 */
export const mapPurchaseResponseToFiscalParams = (facts: VikiFacts): FiscalParams => ({
  ...mapFRParams(facts),
  fnNumber: facts.fs_number,
});

/**
 * The amount is sent without its sign, which chooses the type instead: -150 050 kopecks become
 * 1500.5 with RESERVE. Zero counts as INSERTION.
 */
export function mapCashToDrawerOperationBody(amount: Kopecks, cashier: string, taxationType: FiscalTaxationType) {
  return {
    amount: Math.abs(toUnits(amount)),
    banknote_name: ' ',
    cashier: { name: cashier },
    sno: mapTaxationType(taxationType),
    type: amount < 0 ? 'RESERVE' : 'INSERTION',
  };
}
