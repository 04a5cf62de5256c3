/** A customer may look for his card or his phone that long. */
export const CUSTOMER_LIMIT = 180_000;

/** Where a terminal's service answers. */
export interface PinpadConnection {
  /** Dotted IPv4 address. */
  readonly ipAddress: string;
  /** In decimal digits. */
  readonly port: string;
}

/** A connected terminal, as far as it tells of itself. */
export interface PinpadDevice {
  readonly terminalId?: string;
  readonly posNum?: string;
  readonly serialNum?: string;
  readonly connection?: PinpadConnection;
}

interface PinpadRequest {
  /** The sale's own name for what it asks, by which it finds out later what became of it. */
  readonly id: string;
  /** In currency units, here and in every operation. */
  readonly amount: number;
}

/**
 * Hears that a terminal whose answer is awaited has fallen silent, and that it answers: also at first, where that is known.
 * `isAwaitingCard`: it has just told that it still waits for a customer, each time that it is asked.
 */
export type OnSilence = (isSilent: boolean, isAwaitingCard?: boolean) => void;

export interface PinpadPaymentRequest extends PinpadRequest {
  /** Paid by a QR code of the fast payment system, which the terminal shows. */
  readonly isSBP?: boolean;
  /** A busy terminal may still show an earlier payment, which the next card would pay: it isn't asked a second time. */
  readonly isOnce?: boolean;
}

/** What a cancellation and a return have to name of the payment that they take back. */
export interface PinpadCancellation {
  readonly amount: number;
  readonly referenceNumber?: string;
  readonly transactionId?: string;
  readonly method?: string;
}

export interface PinpadReturn extends PinpadRequest, PinpadCancellation {
  /** The payment was taken in the current shift. */
  readonly isSameShift: boolean;
}

export interface EarlierRequest {
  readonly id: string;
  readonly kind: 'payment' | 'return';
}

/** The answer of every operation; each fills only what is its own. */
export interface PinpadOperationResult {
  /** For the cashier. */
  readonly textResponse?: string;
  /** The slip to print with the receipt, its lines separated by line breaks. */
  readonly receiptData?: string;
  /** A later return or cancellation names these three again. */
  readonly referenceNumber?: string;
  readonly transactionId?: string;
  readonly method?: string;
  readonly authorizationCode?: string;
  readonly organizationData?: string;
  /** The masked card number. */
  readonly pan?: string;
  readonly merchantId?: string;
  readonly approvalNumber?: string;
}

/**
 * One payment terminal. A failure's message is the whole text for the cashier; one after which no money has moved for
 * certain is marked by `asRefusal`.
 */
export interface PinpadDriver {
  payment(request: PinpadPaymentRequest, onSilence?: OnSilence): Promise<PinpadOperationResult>;
  /** Where a payment stands only after a confirmation: right after it. */
  commitPayment?(request: PinpadPaymentRequest): void | Promise<void>;
  /** Repeated for the same payment and sum it may answer what it has answered before. */
  returnPayment(request: PinpadReturn, onSilence?: OnSilence): Promise<PinpadOperationResult>;
  /**
   * What became of this payment or return, also after a restart: answers or fails as that one would have. That the
   * terminal doesn't know the id is a refusal only if it knows requests of this kind by the sale's id, and none can still be
   * on its way to it; many know only payments so, and a refused return is given once more. A question that didn't reach the
   * terminal tells nothing, so it is never a refusal. Where the terminal can't be asked, there is no such question, or it
   * answers nothing: the last slip has to show it.
   */
  outcomeOf?(request: EarlierRequest, onSilence?: OnSilence): Promise<PinpadOperationResult | undefined>;
  /** The last slip once more. A terminal that still waits for a card fails as under way, and `onSilence` hears of it. */
  chequeCopy?(onSilence?: OnSilence): Promise<PinpadOperationResult>;
  /** To be called once the return is known here: the next equal one gives back money again. */
  returnPaymentFinish?(payment: Pick<PinpadReturn, 'referenceNumber'>): void | Promise<void>;
  /** Compares the terminal's totals with the bank's and closes its batch. */
  resultsRevise?(): Promise<PinpadOperationResult>;

  // What a cashier may want of the terminal beside a sale.
  testHostConnection?(): Promise<PinpadOperationResult>;
  fullReport?(): Promise<PinpadOperationResult>;
  shortReport?(): Promise<PinpadOperationResult>;
  emergencyCancellation?(payment: PinpadCancellation): Promise<PinpadOperationResult>;
  /** The terminal's own menu, where it has one. */
  cashierMenu?(): void | Promise<void>;
  close?(): void | Promise<void>;
  /** The payment under way, for automated runs. */
  getPaymentRequest?(): Omit<PinpadPaymentRequest, 'id'> | undefined;
}

export interface PinpadDriverProvider {
  /** Names the provider in the workstation's settings. */
  readonly filename: string;
  /** For a terminal that was connected before: asks nothing of it. */
  driver(connection?: PinpadConnection): PinpadDriver;
  /** Fails with the driver's error when the terminal doesn't answer. */
  connect(connection?: PinpadConnection): Promise<{ pinpadDriver: PinpadDriver; pinpadDevice: PinpadDevice }>;
  /** The terminal was disconnected: what this register kept of it goes. */
  forget?(): void;
  /** What the page's storage holds of the connected terminal: its record keeps it, too, for a power cut may take it there. */
  kept?(): KeptByPage;
  /** Puts that back as the record has it. */
  recall?(kept: KeptByPage): void;
}

export type KeptByPage = Readonly<Record<string, string | undefined>>;

/** What a cashier may ask of the terminal beside a sale, where its driver knows it. */
export const PINPAD_QUESTIONS = ['testHostConnection', 'chequeCopy', 'shortReport', 'fullReport'] as const;
export type PinpadQuestion = (typeof PINPAD_QUESTIONS)[number];

/** The connected terminal as the workstation keeps it. */
export interface PinpadRecord {
  readonly filename: string;
  readonly vendor: string;
  readonly bank?: string;
  readonly connection?: PinpadConnection;
  readonly device: PinpadDevice;
  /** Absent in what an earlier version has kept. */
  readonly kept?: KeptByPage;
}

/** Marks a failure after which no money has moved for certain. After any other the terminal may have done its work. */
export const asRefusal = <E extends Error>(failure: E) => Object.assign(failure, { isRefusal: true });
export const isRefusal = (failure: unknown) => (failure as { isRefusal?: boolean } | null)?.isRefusal === true;

/** Marks a failure that leaves a payment under way: it may still go through, and the terminal can be asked for it later. */
export const asUnderWay = <E extends Error>(failure: E) => Object.assign(failure, { isUnderWay: true });
export const isUnderWay = (failure: unknown) => (failure as { isUnderWay?: boolean } | null)?.isUnderWay === true;

/** Fails an operation that the terminal doesn't have. */
export const notImplemented = (driver: string, operation: string) =>
  new Error(`${driver} ${operation} not implemented`);

export function isPinpadConnection(value: unknown): value is PinpadConnection {
  const { ipAddress, port } = (value ?? {}) as Partial<PinpadConnection>;
  return typeof ipAddress === 'string' && typeof port === 'string';
}

/** The name by which people know a terminal, turned into that of the protocol it speaks. */
export const PinpadVendorFacade = {
  getVendor: (vendor: string) => (vendor === 'Unitodi' ? 'PBF' : vendor),
};
