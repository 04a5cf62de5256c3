import type { CheckData } from '#shared/domain/check-record.ts';
import type { MarkType, PackagingType } from '#shared/domain/goods.ts';
import type { FiscalReceiptType, PayType, SaleType } from '#shared/domain/receipt-rules.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';

/** An exact decimal as it crosses the bus. Convert before any sum: two texts would be joined. */
export type DecimalText = string | number;

export interface Cashier {
  /** As printed on documents. */
  name: string;
}

/** The VAT of a position; those from 110 on are the calculated rates 10/110, 18/118, 20/120 and 22/122. */
export type Vat =
  | 'NoVat'
  | 'Vat0'
  | 'Vat5'
  | 'Vat7'
  | 'Vat10'
  | 'Vat18'
  | 'Vat20'
  | 'Vat22'
  | 'Vat110'
  | 'Vat118'
  | 'Vat120'
  | 'Vat122';

export type FiscalPaymentItemType =
  | 'commodity'
  | 'service'
  | 'excise'
  | 'job'
  | 'intellectualActivity'
  | 'composite'
  | 'another'
  | 'payment'
  | 'exciseWithMarking'
  | 'commodityWithMarking';

export interface ReceiptMark {
  /** The code as scanned; "0" stands for a marked position sold without a real code and is never sent. */
  value: string;
  status?: string;
  chzCheckResult?: { data?: CheckData };
}

export interface ReceiptPosition {
  name: string;
  /** The unit price after discounts, in currency units. */
  price: DecimalText;
  quantity: DecimalText;
  uom?: string;
  /** In Russia; elsewhere `positionDetails.vatPercent` tells the rate. Neither: no VAT. */
  vat?: Vat;
  paymentItemType: FiscalPaymentItemType;
  article?: string;
  packSize?: DecimalText;
  packagingType: { type: PackagingType['type'] };
  marks?: { markType: MarkType; marks: ReceiptMark[] };
  positionDetails?: PositionDetails;
}

export interface PositionDetails {
  priceWithoutDiscount?: number;
  /** Outside Russia: the rate in percent, such as 12 or 16. */
  vatPercent?: number;
  /** Uzbekistan only, from here on. `other` is the bonus paid for the whole receipt, the same on every position. */
  discount?: DecimalText;
  other?: DecimalText;
  /** What of it pays for this position, where the sender knows that. */
  ownOther?: DecimalText;
  barcode?: string;
  classCode?: string;
  ownerType?: SaleType;
  packageCode?: string;
}

/** What the fiscal register prints as one receipt; amounts are in currency units. */
export interface FiscalReceiptRecord {
  receiptType: FiscalReceiptType;
  /** The document's name, for the log. */
  name: string;
  /** Absent: the register's default. */
  taxationType?: FiscalTaxationType;
  cashier: Cashier;
  payment: { cash?: DecimalText; nonCash?: DecimalText; sum: DecimalText };
  /** Paid earlier as an advance toward this receipt. */
  prepaid?: DecimalText;
  amount: DecimalText;
  counterparty?: { inn?: string; name?: string; emailOrPhone?: string };
  /** The buyer gets it electronically alone: a register that can leaves out the paper. */
  isPaperless?: true;
  receiptExtraInfo?: string;
  receiptHeader?: string;
  receiptFooter?: string;
  positions: ReceiptPosition[];
  receiptDetails?: ReceiptDetailsUz;
}

/** What the fiscal module of Uzbekistan needs beside the receipt. */
export interface ReceiptDetailsUz {
  payType?: PayType;
  qrToken?: string;
  legalTitle: string;
  address: string;
  inn: string;
  printerSize?: string;
  paycheckNumber?: string;
  /** 1 corporate, 2 personal. */
  cardType?: 1 | 2;
  prepaidDetails?: { cash?: DecimalText; nonCash?: DecimalText };
  /** For a return: the fiscal document of the sale. */
  frDocUz?: Pick<LastReceipt, 'fnNumber' | 'fiscalDocumentNumber' | 'receiptSeq' | 'fiscalSign' | 'fiscalDateTime'>;
}

/** A receipt's fiscal data as the sale keeps it. */
export interface FiscalReference {
  /** The receipt's number in its shift. */
  num: string;
  fiscalDocumentNumber: string;
  /** The same from the module of Uzbekistan, where it has told a number: a refund names it so. */
  receiptSeq?: number;
  fiscalSign: string;
  /** "yyyy-MM-dd HH:mm:ss", the register's time. */
  fiscalDateTime: string;
  fnNumber: string;
  sum: string;
}

/** The register's state after a document; a member without a value is one that the register did not tell. */
export interface FiscalParams {
  fiscalDocumentDateTime?: string;
  shiftNumber?: string;
  registrationNumber?: string;
  fiscalDocumentNumber?: string;
  fiscalDocumentSign?: string;
  receiptsCount?: number;
  fnNumber?: string;
}

export interface ReceiptResult {
  lastdoc: FiscalReference;
  fiscalParams: FiscalParams;
}

/** The last receipt as the register remembers it; some registers forget its time and sum. */
export type LastReceipt = Omit<FiscalReference, 'fiscalDateTime' | 'sum'> &
  Partial<Pick<FiscalReference, 'fiscalDateTime' | 'sum'>>;

/** What the fiscal storage remembers: ask before a receipt is sent and again when its answer was lost. */
export interface MemoryState {
  /**
   * The newest fiscal document of any kind; each document raises it by one, and a new storage has 0. Absent from a
   * register that names no last document: what it has printed is then unknown, not nothing.
   */
  documentNumber?: number;
  lastReceipt?: LastReceipt;
  fiscalParams: FiscalParams;
  /** What isn't there by now isn't coming: this register prints nothing while it answers, nor after its program. */
  isFinal?: true;
  /** What the register counts in the drawer: tells whether cash was put in when that answer was lost. */
  cashInDrawer?: DecimalText;
}

export interface PreReceipt {
  /** Printed as they arrive: format prices for people first. */
  positions: { name: string; quantity: DecimalText; priceWithDiscount: DecimalText; amount: DecimalText }[];
  amount: DecimalText;
}

export interface CashRecord {
  value: DecimalText;
  cashier: Cashier;
  /** True when cash is taken out of the drawer. */
  isOutcome: boolean;
}

export interface ExpenseReceiptItem<Number> {
  name: string;
  quantity: Number;
  /** In kopecks. */
  price: Number;
  uom: string;
  type: 'товар' | 'услуга' | 'работа';
}

export interface ExpenseReceiptFormData<Number> {
  receiptItems: ExpenseReceiptItem<Number>[];
  comment?: string;
}

/** A receipt that sets an earlier one right. */
export interface CorrectionRecord extends FiscalReceiptRecord {
  correction: { date: string; documentNumber?: string; byOrderOfAuthority: boolean };
}
