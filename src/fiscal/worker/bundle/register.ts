import type { Kopecks } from '#shared/domain/money.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import type { FfdInfo, MarkValidationRequest, MarkValidationStatus } from '../../operations.ts';
import type { FiscalParams, MemoryState, ReceiptResult } from '../../records.ts';
import type { ReceiptDocument } from './document.ts';

/** What doesn't change while a register is connected. */
export interface RegisterFacts {
  version: string;
  firmwareVersion: string;
  sn: string;
  fiscal: boolean;
  fnNumber: string;
  fiscalValidityDate: string;
  isOfflineMode: boolean;
  taxationTypes: FiscalTaxationType[];
  ffd: FfdInfo;
}

export interface RegisterState {
  isOpenedShift: boolean;
  shiftExceeds24Hours: boolean;
  frDate: string;
  docqueue: number;
  memory: MemoryState;
}

/** What a maker's register does, one command each; `RegisterDriver` decides which and when. */
export interface Register {
  readonly facts: RegisterFacts;
  readonly is54fz: boolean;
  state(): Promise<RegisterState>;
  openShift(cashier: string): Promise<FiscalParams>;
  closeShift(cashier: string): Promise<FiscalParams>;
  receipt(document: ReceiptDocument): Promise<ReceiptResult>;
  /** Positive for money put into the drawer. */
  cash(amount: Kopecks, cashier: string): Promise<void>;
  report(kind: 'x' | 'accounting', cashier: string): Promise<void>;
  text(text: string): Promise<void>;
  continuePrint(): Promise<void>;
  /** A final verdict at once, or "IN_PROGRESS" and the verdict from `markStatus`. */
  checkMark(request: MarkValidationRequest): Promise<MarkValidationStatus>;
  markStatus(): Promise<MarkValidationStatus>;
  /** Keeps the checked code for the next receipt. */
  acceptMark(): Promise<void>;
  cancelMark(): Promise<void>;
  clearMarks(): Promise<void>;
  /** Marked goods are sold without a check in the register while it is on. */
  setEmergencyMode(on: boolean): Promise<void>;
  close(): Promise<void>;
}
