/*
 * Sets the contract between the operations and the makers' code. A provider connects to a register
 * or searches for one and yields a connection, which pairs the driver with a record of the device;
 * from then on the work goes through the driver. Properties as well as methods may stand for a
 * command to the register, so reading one can take time or fail.
 */
import type { FRSpeed } from '#shared/domain/fiscal-registers.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import type {
  ConnectionRecord,
  ExpenseReceipt,
  FfdInfo,
  FiscalDevice,
  MarkValidationRequest,
  MarkValidationStatus,
} from '../operations.ts';
import type {
  Cashier,
  CashRecord,
  CorrectionRecord,
  FiscalParams,
  FiscalReceiptRecord,
  MemoryState,
  PreReceipt,
  ReceiptResult,
} from '../records.ts';

/**
 * Lets a driver answer at once or later. Callers have to `await` in either case: an unawaited
 * promise of `false` would count as true in a condition.
 */
type Awaitable<T> = T | Promise<T>;

export interface FiscalConnection {
  driver: FiscalDriver;
  device: FiscalDevice;
}

/** A maker's way to its registers. What it doesn't support fails at once, with a text of its own. */
export interface FiscalProvider {
  connectTS(port: string, speed: FRSpeed, config?: unknown): Awaitable<FiscalConnection>;
  connectTCPFromTS(address: string, port: string | number): Awaitable<FiscalConnection>;
  connectUSBFromTS(config?: unknown): Awaitable<FiscalConnection>;
  connectAsync(connection: ConnectionRecord): Promise<FiscalConnection>;
  /**
   * Unlike the connecting methods, the searching ones have an answer for "nothing there": null,
   * which a caller must check before it uses the driver.
   */
  findTS(speed: FRSpeed, ports: string[], ofdConnectionType?: unknown): Awaitable<FiscalConnection | null>;
  findTCPFromTS(address: string, port: string | number): Awaitable<FiscalConnection | null>;
  findUSBFromTS(ofdConnection?: unknown): Awaitable<FiscalConnection | null>;
  sendLogs(since?: string | number): Promise<string[]>;
}

/** A connected register. */
export interface FiscalDriver {
  /**
   * In `RegisterDriver` this and the other fixed facts are plain values, while the state of the
   * shift comes as a promise.
   */
  readonly version: Awaitable<string>;
  readonly firmwareVersion: Awaitable<string | null>;
  readonly sn: Awaitable<string>;
  readonly fiscal: Awaitable<boolean>;
  readonly fnNumber: Awaitable<string>;
  readonly fiscalValidityDate: Awaitable<string | null>;
  readonly isOfflineMode: Awaitable<boolean>;
  readonly shiftExceeds24Hours: Awaitable<boolean>;
  readonly taxationTypes: Awaitable<FiscalTaxationType[]>;
  readonly isOpenedShift: Awaitable<boolean>;
  readonly frDate: Awaitable<string | null>;
  readonly ffd: Awaitable<FfdInfo>;
  readonly memstate: Awaitable<MemoryState>;
  readonly docqueue: Awaitable<number | null>;
  /** Reading these two performs the action. */
  readonly continuePrint: Awaitable<void>;
  readonly infoCheque: Awaitable<void>;

  is54fz(): Awaitable<boolean>;
  close(): Awaitable<void>;
  keepConnection(): Awaitable<void>;

  shift(cashier: Cashier): Promise<FiscalParams>;
  /**
   * Differs from `shift` in that an open shift is no obstacle, and in that no parameters come
   * back.
   */
  ensureShift(cashier: Cashier): Promise<void>;
  x(cashier: Cashier): Promise<void>;
  z(cashier: Cashier): Promise<FiscalParams>;
  checkReceipt(rec: FiscalReceiptRecord): Awaitable<void>;
  receipt(rec: FiscalReceiptRecord): Promise<ReceiptResult>;
  createExpenseReceipt(
    formData: ExpenseReceipt,
    cashier: Cashier,
    defaultTaxSystem?: FiscalTaxationType,
  ): Promise<ReceiptResult>;
  correct(corr: CorrectionRecord): Promise<void>;
  cash(cash: CashRecord): Promise<void>;
  accounting(cashier: Cashier): Promise<void>;

  demo(header?: string, footer?: string): Promise<void>;
  printPreReceipt(preReceipt: PreReceipt, cashier: Cashier): Promise<void>;
  slip(text: string, cashier?: Cashier): Promise<void>;
  qr(data: string): Promise<void>;

  /**
   * The answer may be "IN_PROGRESS"; the verdict is then fetched with
   * `checkMarkingCodeValidationStatus`. Accepting or cancelling the code is a separate call.
   */
  beginMarkingCodeValidation(
    mark: string,
    cashier: Cashier,
    quantity: MarkValidationRequest['quantity'],
    isRefund: boolean,
    uom?: string,
    packQuantity?: MarkValidationRequest['packQuantity'],
  ): Promise<MarkValidationStatus>;
  checkMarkingCodeValidationStatus(): Promise<MarkValidationStatus>;
  acceptMarkingCode(): Promise<void>;
  cancelMarkingCodeValidation(): Promise<void>;
  clearMarkingCodeValidationResult(): Promise<void>;
  /**
   * Null takes a status set earlier back.
   */
  setKKTValidationStatus(status: MarkValidationStatus | null): Promise<void>;
  /** 0 turns the register's emergency mode on, 5 turns it off. */
  toggleEmergencyMode(mode: 0 | 5): Promise<void>;
}
