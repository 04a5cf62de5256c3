import type { PaymentOrigin, TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import type { Kopecks } from '#shared/domain/money.ts';

/** How one part of the sum is paid. Only `card` asks a terminal; a QR payment was made before the sale began. */
export type PaymentWay = 'cash' | 'card' | 'recorded-card' | 'qr' | 'prepaid' | 'debt';

export type PaymentState =
  | { readonly kind: 'planned' }
  /** The terminal was asked and has not answered: ask it by the id, never charge again. */
  | { readonly kind: 'asked' }
  | { readonly kind: 'moved'; readonly slip?: TerminalSlip }
  | { readonly kind: 'refused' }
  /** The money goes back under an id of its own; `slip` is that of the payment being undone. */
  | { readonly kind: 'undoing'; readonly id: string; readonly slip?: TerminalSlip }
  | { readonly kind: 'undone' };

export interface Payment {
  readonly id: string;
  readonly way: PaymentWay;
  readonly sum: Kopecks;
  /** The payment that a return gives back. */
  readonly origin?: PaymentOrigin;
  readonly state: PaymentState;
}

export type PrintState<Fiscal> =
  | { readonly kind: 'planned' }
  /** `before`: the number of the register's newest document at that moment. */
  | { readonly kind: 'printing'; readonly before: number }
  | { readonly kind: 'printed'; readonly fiscal: Fiscal };

/** One fiscal receipt; a sale over several tax systems has several. */
export interface PlannedReceipt<Rec, Fiscal> {
  readonly id: string;
  readonly total: Kopecks;
  readonly record: Rec;
  readonly state: PrintState<Fiscal>;
}

export interface Sale<Rec = unknown, Fiscal = unknown, Body = unknown> {
  readonly id: string;
  readonly direction: 'sale' | 'return';
  readonly at: number;
  readonly shiftId: string;
  readonly payments: readonly Payment[];
  readonly receipts: readonly PlannedReceipt<Rec, Fiscal>[];
  /** What the service gets, but for the fiscal data. */
  readonly body: Body;
  /** The receipt as text, to be shown again when nothing has come of the sale; a sale that is done has none. */
  readonly draft?: string;
}

/** True once money is outside our hands: from here a sale only goes forward, or everything is given back. */
export function hasMoneyMoved(sale: Sale): boolean {
  return sale.payments.some(({ state }) => state.kind === 'moved' || state.kind === 'undoing');
}
