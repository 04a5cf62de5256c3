import type { Kopecks } from '#shared/domain/money.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import type { FfdInfo, MarkValidationRequest, MarkValidationStatus } from '../../operations.ts';
import type { FiscalParams, MemoryState, ReceiptResult } from '../../records.ts';
import type { ReceiptDocument } from './document.ts';

/** What doesn't change while a register is connected. */
export interface RegisterFacts {
  version: string;
  /** Null from a register that doesn't tell; so with the other facts that may be null. */
  firmwareVersion: string | null;
  sn: string;
  fiscal: boolean;
  fnNumber: string;
  fiscalValidityDate: string | null;
  isOfflineMode: boolean;
  /** Empty where the register doesn't tell them: it then judges each receipt for itself. */
  taxationTypes: FiscalTaxationType[];
  ffd: FfdInfo;
}

export interface RegisterState {
  isOpenedShift: boolean;
  shiftExceeds24Hours: boolean;
  /** Of the open shift, or of the one that was closed last. */
  shiftNumber: string | undefined;
  frDate: string | null;
  docqueue: number | null;
}

/**
 * What a maker's register does, one command each; `RegisterDriver` decides which and when, and never lets two documents
 * or checks overlap. A command that is absent is one that the register doesn't have: its operation fails.
 */
export interface Register {
  readonly facts: RegisterFacts;
  readonly is54fz: boolean;
  /** Asked at any time, also while a document is printed. */
  state(): Promise<RegisterState>;
  memory(): Promise<MemoryState>;
  /** Asked at any time, too. Absent, or nothing: only printing shows it. */
  hasPaper?(): Promise<boolean | undefined>;
  openShift(cashier: string): Promise<FiscalParams>;
  closeShift(cashier: string): Promise<FiscalParams>;
  /** Throws for a document that the register can't print, before anything is opened or printed for it. */
  check?(document: ReceiptDocument): void;
  receipt(document: ReceiptDocument): Promise<ReceiptResult>;
  correction?(document: ReceiptDocument): Promise<ReceiptResult>;
  /** Positive for money put into the drawer. */
  cash(amount: Kopecks, cashier: string): Promise<void>;
  report(kind: 'x' | 'accounting', cashier: string): Promise<void>;
  text(text: string): Promise<void>;
  qr?(data: string): Promise<void>;
  /** Prints what the register knows of itself. */
  info?(): Promise<void>;
  continuePrint?(): Promise<void>;
  /** A final verdict at once, or "IN_PROGRESS" and the verdict from `markStatus`. */
  checkMark(request: MarkValidationRequest): Promise<MarkValidationStatus>;
  markStatus?(): Promise<MarkValidationStatus>;
  /** Keeps the checked code for the next receipt. */
  acceptMark(): Promise<void>;
  cancelMark(): Promise<void>;
  clearMarks(): Promise<void>;
  /** Marked goods are sold without a check in the register while it is on. */
  setEmergencyMode?(on: boolean): Promise<void>;
  keepConnection?(): Promise<void>;
  close?(): Promise<void>;
}
