/** Texts to be shown as they come. */
export type DeferredReceiptEntry = {
  readonly id: string;
  readonly time: string;
  /** The buyer, or what was taken first. */
  readonly title: string;
  readonly amount: string;
  /** What was given for it in cash, and lies in the drawer. */
  readonly taken?: string;
  /** A card has paid it, or the terminal is still to say so. */
  readonly atTerminal?: 'awaited' | 'paid';
};

export type DeferredPosition = {
  readonly image?: string;
  readonly name: string;
  readonly quantity: string;
  readonly price: string;
  /** Empty without one. */
  readonly discount: string;
  readonly amount: string;
};

export type DeferredReceipt = {
  readonly id: string;
  readonly positions: readonly DeferredPosition[];
  /** Empty without one. */
  readonly discount: string;
  /** What an order's buyer has paid in advance; absent or empty without it. */
  readonly prepaid?: string;
  readonly amount: string;
  /** What may still change the sum. */
  readonly note?: string;
};

export type ReadyState = {
  readonly status: 'ready';
  readonly receipts: readonly DeferredReceiptEntry[];
  readonly selectedIndex: number;
  readonly receipt: DeferredReceipt;
  /** The caller is at work on the receipts: nothing else can begin. */
  readonly processing: boolean;
};

export type DeferredReceiptState = { readonly status: 'loading' } | { readonly status: 'empty' } | ReadyState;

export const getReadyState = (state: DeferredReceiptState): ReadyState | undefined =>
  state.status === 'ready' ? state : undefined;

/** Where a step leads in a list that goes round. */
export const nextOf = (index: number, step: number, count: number) => (index + step + count) % count;
