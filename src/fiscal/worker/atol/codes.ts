/*
 * Constant tables for the native interface of older ATOL registers: the signature of each
 * function, and the numbers that stand for modes, reports, receipt types, ways of payment, memory
 * registers and properties. Step builders name a function here and pass numbers from the other
 * tables, so a wrong number changes what the register does without a type error. A connection's
 * settings are built by functions, one for each kind of line.
 */
import type { ReceiptDocument } from '../register/document.ts';

// What ATOL's older library and its registers understand, as far as it is known without one: a real one corrects it here.

const COMMAND = ['int', 'void *'] as const;
/**
 * In these signatures the result type comes first and the arguments follow, beginning with the
 * pointer to the interface.
 */
const NUMBER = ['int', 'void *', 'int'] as const;
/**
 * Prices, quantities and sums travel as fractions of the main unit, not as kopecks.
 */
const AMOUNT = ['int', 'void *', 'double'] as const;
const TEXT = ['int', 'void *', 'wcstr'] as const;
/**
 * The value comes back through the last pointer; the returned int belongs to the call itself.
 */
const READ = ['int', 'void *', 'void *'] as const;
const READ_THREE = ['int', 'void *', 'void *', 'void *', 'void *'] as const;
/**
 * The text is written to a buffer, and the last argument tells its size.
 */
const READ_TEXT = ['int', 'void *', 'void *', 'int'] as const;

/**
 * A `put_` function only stores a value for a command that follows, as `put_Mode` does for
 * `SetMode`. The literal types of this table let steps and readings be checked by name.
 */
export const ATOL_FUNCTIONS = {
  CreateFptrInterface: ['void *', 'int'],
  get_ResultCode: READ,
  get_ResultDescription: READ_TEXT,
  get_BadParamDescription: READ_TEXT,
  get_Version: READ_TEXT,

  put_DeviceSingleSettingAsString: ['int', 'void *', 'wcstr', 'wcstr'],
  ApplySingleSettings: COMMAND,
  put_DeviceEnabled: NUMBER,

  GetStatus: COMMAND,
  get_SerialNumber: READ_TEXT,
  get_DeviceDescription: READ_TEXT,
  get_Fiscal: READ,
  get_SessionOpened: READ,
  get_SessionExceedLimit24: READ,
  get_Session: READ,
  get_CheckState: READ,
  get_Date: READ_THREE,
  get_Time: READ_THREE,

  put_RegisterNumber: NUMBER,
  GetRegister: COMMAND,
  get_DocNumber: READ,
  get_CheckNumber: READ,
  get_Count: READ,
  get_Summ: READ,

  put_FiscalPropertyNumber: NUMBER,
  put_FiscalPropertyValue: TEXT,
  get_FiscalPropertyValue: READ_TEXT,
  ReadFiscalProperty: COMMAND,
  WriteFiscalProperty: COMMAND,

  put_Mode: NUMBER,
  SetMode: COMMAND,
  OpenSession: COMMAND,
  put_ReportType: NUMBER,
  Report: COMMAND,

  put_CheckType: NUMBER,
  OpenCheck: COMMAND,
  put_Name: TEXT,
  put_Price: AMOUNT,
  put_Quantity: AMOUNT,
  put_TaxNumber: NUMBER,
  Registration: COMMAND,
  put_TypeClose: NUMBER,
  put_Summ: AMOUNT,
  Payment: COMMAND,
  CloseCheck: COMMAND,
  CancelCheck: COMMAND,

  CashIncome: COMMAND,
  CashOutcome: COMMAND,
  put_Caption: TEXT,
  PrintString: COMMAND,
  PrintFooter: COMMAND,
} as const;

/** What `CreateFptrInterface` is asked for. */
export const ATOL_INTERFACE_VERSION = 12;

/**
 * All values are strings because each goes through `put_DeviceSingleSettingAsString`; a TCP port
 * 5555 becomes '5555'.
 */
export const SETTINGS = {
  serial: (port: string, speed: string) => ({ Port: port, BaudRate: speed }),
  usb: () => ({ Port: 'USB' }),
  tcp: (address: string, port: number) => ({ Port: 'TCPIP', IPAddress: address, IPPort: String(port) }),
} as const;

/** A command belongs to a mode of the register. */
export const MODES = { sales: 1, reports: 2, closing: 3 } as const;

/**
 * `z` is run in the mode `closing`, the other two in `reports`.
 */
export const REPORTS = { z: 1, x: 2, accounting: 21 } as const;

export const CHECK_TYPES: Record<ReceiptDocument['type'], number> = { sale: 1, return: 2, expense: 4 };

/**
 * A correction has numbers of its own: a sale is opened as 7 instead of 1.
 */
export const CORRECTION_TYPES: Record<ReceiptDocument['type'], number> = { sale: 7, return: 8, expense: 9 };

/**
 * The keys are also the names of the sums in a `ReceiptDocument`: one word finds both the number
 * and the amount.
 */
export const PAYMENT_TYPES = { cash: 0, nonCash: 1, prepaid: 2 } as const;

/** The registers of its memory. */
export const REGISTERS = { cashInDrawer: 10, unsentDocuments: 44, newestDocument: 51, lastReceipt: 52 } as const;

/** The law's numbers of what is written on a document or read of the register. */
export const PROPERTIES = {
  buyerContact: 1008,
  cashier: 1021,
  registrationNumber: 1037,
  fnNumber: 1041,
  taxationType: 1055,
  taxationTypes: 1062,
  documentSign: 1077,
  productCode: 1162,
  correctionKind: 1173,
  correctionDate: 1178,
  correctionBasis: 1179,
  positionNote: 1191,
  receiptNote: 1192,
  formatVersion: 1209,
  paymentObject: 1212,
  settlement: 1214,
  buyerName: 1227,
  buyerInn: 1228,
  partOfPack: 1291,
} as const;

/** By the number under which the register tells its version. */
export const FORMAT_VERSIONS: Readonly<Record<string, string>> = { 2: '1.05', 3: '1.10', 4: '1.20' };
