import type { Decimal } from '#shared/domain/decimal.ts';
import type { FRSpeed } from '#shared/domain/fiscal-registers.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import type {
  Cashier,
  CashRecord,
  CorrectionRecord,
  DecimalText,
  ExpenseReceiptFormData,
  FiscalParams,
  FiscalReceiptRecord,
  MemoryState,
  PreReceipt,
  ReceiptResult,
} from './records.ts';

/** The makers whose registers can be chosen. */
export type VendorType =
  'atol' | 'atol10' | 'pirit' | 'shtrikh' | 'shtrikh_kz' | 'viki' | 'poscenter' | 'test' | 'testFFD_1_2';

/** The register without a device. */
export const TEST_VENDORS: readonly string[] = ['test', 'testFFD_1_2'] satisfies VendorType[];

/** Whose registers can leave out the paper of a receipt that the buyer gets electronically. */
export const PAPERLESS_VENDORS: readonly string[] = ['atol10' satisfies VendorType, ...TEST_VENDORS];

/** How a register that is reached through a service or a network address is connected. */
export interface ConnectionRecord {
  address: string;
  port: string | number;
  config: { plantNumber?: string; deviceName?: string };
  /** Refuse a register that tells no tax systems. */
  requireTaxationTypes?: boolean;
}

/** A found or connected register, kept as its settings. */
export interface FiscalDevice {
  /** JSON text; its member `type` names the kind of register. */
  config: string;
  fiscal: boolean;
  name: string;
  /** A serial port, or the base address of the service that drives the register. */
  port: string;
  sn: string;
  /** In Uzbekistan: the paper's width in millimetres. */
  checkSize?: '58' | '80';
}

/** The register's verdict on a marking code; "IN_PROGRESS" is asked for again. */
export type MarkValidationStatus = 'IN_PROGRESS' | 'SUCCESS' | 'FAILED' | 'UNKNOWN';

export interface MarkValidationRequest {
  mark: string;
  cashier: Cashier;
  quantity: DecimalText;
  isRefund: boolean;
  uom?: string;
  packQuantity?: DecimalText;
}

/** Versions of the fiscal data format: "1.00", "1.05", "1.10" or "1.20". */
export interface FfdInfo {
  device: string;
  memory: string;
  vatFlag: boolean;
}

/** What the test register can be told to do wrong, once; set through `loadFrSettingsFile`. */
export interface TestFault {
  operation: 'openShift' | 'closeShift' | 'receipt' | 'cash' | 'report' | 'text' | 'checkMark' | 'clearMarks';
  /** A name of `FRErrors`. */
  error?: string;
  /** "after": the work is done, only the answer is lost. */
  when?: 'before' | 'after';
  /** Milliseconds to wait before failing or answering, unless other settings come. */
  delay?: number;
}

export interface FrSettings {
  failNext?: TestFault;
}

/** Whose registers to connect, and with what. */
export interface ProviderRequest {
  vendorType: string;
  /** The paths of the vendor's libraries, without a file extension. */
  libpaths: string[];
  /** Whether the ESP service checks the marking codes. */
  isESPPIoTEnabled: boolean;
}

type WithCashier = { cashier: Cashier };

/** The operations of the bus `fr-driver`: what the page sends and what the register answers. */
export interface FiscalOperations {
  makeFRprovider(request: ProviderRequest): Promise<void>;
  connect(settings: { speed: FRSpeed; port: string; config?: unknown }): Promise<void>;
  connectTCP(settings: { address: string; port: string | number }): Promise<void>;
  connectUSB(settings: { config?: unknown }): Promise<void>;
  connectAsync(connection: ConnectionRecord): Promise<FiscalDevice>;
  findFR(search: { speed: FRSpeed; ports: string[]; ofdConnectionType?: unknown }): Promise<FiscalDevice | null>;
  findTCP(search: { address: string; port: string | number }): Promise<FiscalDevice | null>;
  findUSB(search: { ofdConnection?: unknown }): Promise<FiscalDevice | null>;
  /** Forgets provider and driver; closes nothing. */
  disconnectFR(): Promise<void>;
  frClose(): Promise<void>;
  keepConnection(): Promise<void>;
  loadFrSettingsFile(request: { settingsFile: FrSettings }): Promise<void>;
  /** Log entries since a moment; the test register gives its printed documents. */
  sendLogs(request: { since?: string | number }): Promise<string[]>;

  shift(request: WithCashier): Promise<FiscalParams>;
  ensureShift(request: WithCashier): Promise<void>;
  printX(request: WithCashier): Promise<void>;
  printZ(request: WithCashier): Promise<FiscalParams>;
  /** Fails for what the register can't print, and prints nothing: to be asked before anybody pays. */
  checkReceipt(request: { rec: FiscalReceiptRecord }): Promise<void>;
  receipt(request: { rec: FiscalReceiptRecord }): Promise<ReceiptResult>;
  createExpenseReceipt(request: {
    formData: ExpenseReceiptFormData<string>;
    cashier: Cashier;
    defaultTaxSystem?: FiscalTaxationType;
  }): Promise<ReceiptResult>;
  correct(request: { corr: CorrectionRecord }): Promise<void>;
  cash(request: { cash: CashRecord }): Promise<void>;
  accounting(request: WithCashier): Promise<void>;

  demo(request: { header?: string; footer?: string }): Promise<void>;
  printPreReceipt(request: { preReceipt: PreReceipt; cashier: Cashier }): Promise<void>;
  slip(request: { str: string; cashier?: Cashier }): Promise<void>;
  qr(request: { data: string }): Promise<void>;
  infoCheque(): Promise<void>;
  /** Goes on printing after an interruption, such as new paper. */
  continuePrint(): Promise<void>;

  beginMarkingCodeValidation(request: MarkValidationRequest): Promise<MarkValidationStatus>;
  checkMarkingCodeValidationStatus(): Promise<MarkValidationStatus>;
  acceptMarkingCode(): Promise<void>;
  cancelMarkingCodeValidation(): Promise<void>;
  clearMarkingCodeValidationResult(): Promise<void>;
  /** Gives every code the same verdict from now on, for automated runs; null lifts it. */
  setKKTValidationStatus(status: MarkValidationStatus | null): Promise<void>;
  activateEmergencyMode(): Promise<void>;
  deactivateEmergencyMode(): Promise<void>;

  readVersion(): Promise<string>;
  /** Null from a register that doesn't tell; so with the other facts that may be null. */
  firmwareVersion(): Promise<string | null>;
  readSn(): Promise<string>;
  readFiscal(): Promise<boolean>;
  fnNumber(): Promise<string>;
  /** Until when the fiscal storage may be used, "yyyy-MM-dd HH:mm:ss". */
  fiscalValidityDate(): Promise<string | null>;
  isOfflineMode(): Promise<boolean>;
  shiftExceeds24Hours(): Promise<boolean>;
  taxationTypes(): Promise<FiscalTaxationType[]>;
  isOpenedShift(): Promise<boolean>;
  /** The register's clock, "yyyy-MM-dd HH:mm:ss". */
  frDate(): Promise<string | null>;
  ffd(): Promise<FfdInfo>;
  memstate(): Promise<MemoryState>;
  /** How many documents still wait to be sent to the tax service. */
  docqueue(): Promise<number | null>;
  is54fz(): Promise<boolean>;
}

export type FiscalOperationName = keyof FiscalOperations;

/** An expense receipt as page and drivers hold it; only on the bus are its decimals texts. */
export type ExpenseReceipt = ExpenseReceiptFormData<Decimal>;
