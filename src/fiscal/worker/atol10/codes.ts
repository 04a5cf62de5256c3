import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import type { FiscalPaymentItemType, Vat } from '../../records.ts';
import type { ReceiptDocument } from '../register/document.ts';
import type { DocumentLine } from '../register/lines.ts';

// What `libfptr10` and its tasks call things, as far as it is known without a register: a real one corrects it here.

export const ATOL_10_FUNCTIONS = {
  libfptr_get_version_string: ['str'],
  libfptr_create: ['int', '_Out_ void **'],
  libfptr_error_code: ['int', 'void *'],
  libfptr_error_description: ['int', 'void *', 'void *', 'int'],
  libfptr_reset_error: ['void', 'void *'],
  libfptr_set_settings: ['int', 'void *', 'wcstr'],
  libfptr_open: ['int', 'void *'],
  libfptr_close: ['int', 'void *'],
  libfptr_set_param_str: ['void', 'void *', 'int', 'wcstr'],
  libfptr_get_param_str: ['int', 'void *', 'int', 'void *', 'int'],
  libfptr_process_json: ['int', 'void *'],
  libfptr_continue_print: ['int', 'void *'],
} as const;

/** The connection's settings. The library finds the model out by itself. */
export const SETTINGS = {
  serial: (port: string, speed: string) => ({ Model: 500, Port: 0, ComFile: port, BaudRate: Number(speed) }),
  usb: () => ({ Model: 500, Port: 1 }),
  tcp: (address: string, port: number) => ({ Model: 500, Port: 2, IPAddress: address, IPPort: port }),
} as const;

/** Where the shop's checking service shares the register, it is reached through the maker's service on this machine. */
export const SHARED_REGISTER = { RemoteServerAddr: 'localhost:4041' } as const;

export const RECEIPT_TASKS: Record<ReceiptDocument['type'], string> = {
  sale: 'sell',
  return: 'sellReturn',
  expense: 'buy',
};

/** The rate of a sale or return, and the calculated one of a prepayment. */
export const VATS: Record<Vat, readonly [rate: string, onPrepayment: string]> = {
  NoVat: ['none', 'none'],
  Vat0: ['vat0', 'vat0'],
  Vat5: ['vat5', 'vat105'],
  Vat7: ['vat7', 'vat107'],
  Vat10: ['vat10', 'vat110'],
  Vat18: ['vat20', 'vat120'],
  Vat20: ['vat20', 'vat120'],
  Vat22: ['vat22', 'vat122'],
  Vat110: ['vat110', 'vat110'],
  Vat118: ['vat120', 'vat120'],
  Vat120: ['vat120', 'vat120'],
  Vat122: ['vat122', 'vat122'],
};

export const SETTLEMENTS: Record<DocumentLine['settlement'], string> = {
  full: 'fullPayment',
  prepayment: 'prepayment',
  'full-prepayment': 'fullPrepayment',
};

/** What is sold, and the same with a marking code. */
export const PAYMENT_OBJECTS: Record<FiscalPaymentItemType, readonly [plain: string, marked: string]> = {
  commodity: ['commodity', 'commodityWithMarking'],
  excise: ['excise', 'exciseWithMarking'],
  commodityWithMarking: ['commodityWithMarking', 'commodityWithMarking'],
  exciseWithMarking: ['exciseWithMarking', 'exciseWithMarking'],
  service: ['service', 'service'],
  job: ['job', 'job'],
  intellectualActivity: ['intellectualActivity', 'intellectualActivity'],
  composite: ['composite', 'composite'],
  another: ['another', 'another'],
  payment: ['payment', 'payment'],
};

/** How marked goods leave the shop or come back: as a piece, or as a part of one. */
export const ESTIMATED_STATUSES = {
  sale: { piece: 'itemPieceSold', part: 'itemDryForSale' },
  return: { piece: 'itemPieceReturn', part: 'itemDryReturn' },
} as const;

/** The kinds of documents in the fiscal storage that are receipts, and the law's numbers of their fields. */
export const RECEIPT_DOCUMENT_TYPES: readonly string[] = ['receipt', 'receiptCorrection'];
export const DOCUMENT_FIELDS = { dateTime: '1012', total: '1020', receiptNumber: '1042', sign: '1077' } as const;

export interface FiscalParamsAnswer {
  fiscalDocumentDateTime: string;
  fiscalDocumentNumber: number;
  fiscalDocumentSign: string;
  fnNumber: string;
  registrationNumber: string;
  shiftNumber: number;
  fiscalReceiptNumber?: number;
  receiptsCount?: number;
}

/** What the register found out of a marking code. */
export interface MarkCheckAnswer {
  /** Whether it was checked at all, whether it is genuine, and whether it may be sold so. */
  imcCheckFlag: boolean;
  imcCheckResult: boolean;
  imcEstimatedStatusCorrect: boolean;
}

/** The tasks without a receipt, and what is read of their answers. */
export interface Atol10Tasks {
  openShift: { fiscalParams: FiscalParamsAnswer };
  closeShift: { fiscalParams: FiscalParamsAnswer };
  reportX: unknown;
  reportOfdExchangeStatus: unknown;
  cashIn: unknown;
  cashOut: unknown;
  nonFiscal: unknown;
  getDeviceInfo: { deviceInfo: { serial: string; modelName: string; firmwareVersion: string; ffdVersion: string } };
  getDeviceStatus: { deviceStatus: { currentDateTime: string; paperPresent?: boolean } };
  getRegistrationInfo: {
    device: { registrationNumber: string; ffdVersion: string; offlineMode: boolean };
    organization: { taxationTypes: FiscalTaxationType[] };
  };
  getFnInfo: { fnInfo: { serial: string; validityDate: string; fnFfdVersion: string; livePhase: string } };
  getFnStatus: { fnStatus: { fiscalDocumentNumber: number } };
  /** A document that the fiscal storage keeps, by the numbers that the law gives its fields. */
  getFnDocument: { documentTLV: { fiscalDocumentType: string } & Record<string, number | string> };
  getShiftStatus: { shiftStatus: { number: number; state: 'opened' | 'closed' | 'expired' } };
  ofdExchangeStatus: { status: { notSentCount: number } };
  getCashDrawerStatus: { counters: { cashSum: number } };
  beginMarkingCodeValidation: unknown;
  getMarkingCodeValidationStatus: { ready: boolean; onlineValidation?: { itemInfoCheckResult: MarkCheckAnswer } };
  acceptMarkingCode: { itemInfoCheckResult: MarkCheckAnswer };
  cancelMarkingCodeValidation: unknown;
  clearMarkingCodeValidationResult: unknown;
}
