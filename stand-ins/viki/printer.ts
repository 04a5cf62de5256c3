/*
 * Plays a receipt printer in memory: it numbers fiscal documents, counts receipts by shift and
 * collects everything printed as text. Printed lines pass through one paper check, and a refused
 * request is thrown as a `Refusal`, which the service turns into an error code and message.
 * Receipts and mark checks need an open shift. A marked code is checked first, then accepted or
 * dropped, and a receipt only looks up the accepted ones.
 */
import { format } from 'date-fns';

/** What a request is refused with; the codes are the service's own. */
export class Refusal extends Error {
  readonly code: number;

  constructor(code: number, message: string) {
    super(message);
    this.code = code;
  }
}

interface PurchaseBody {
  type: 'SALE' | 'REFUND' | 'OUTFLOW';
  cashier: { name: string };
  payments: { type: string; sum: number }[];
  positions: {
    name: string;
    quantity: number;
    unit_price: number;
    prepayment?: number;
    code_mark?: string;
    partial_content?: number;
  }[];
}

/**
 * Ties a receipt type to its counter in `#counters`; a new type needs an entry in both.
 */
const COUNTERS = { SALE: 'sales', REFUND: 'refunds', OUTFLOW: 'outflow' } as const;
const FISCAL_STORAGE = '9999078900000042';

/**
 * `toFixed(6)` removes binary noise before rounding: 1.005 * 100 gives 100.49999999999999, which
 * would round to 100, but becomes 100.5 and so 101.
 */
const kopecks = (sum: number) => Math.round(Number((sum * 100).toFixed(6)));
/**
 * Local time with its offset; `xxx` writes UTC as +00:00, not as Z.
 */
const now = () => format(new Date(), "yyyy-MM-dd'T'HH:mm:ssxxx");

export interface PrinterSettings {
  hasPaper: boolean;
  /** The mask of tax systems as the register has it; its service may not tell it. */
  taxationMask: number;
  tellsTaxation: boolean;
  /**
   * Nobody outside knows what `fs_number` beside the last receipt means: the number of the newest fiscal document, or
   * that of the fiscal storage. Some printers name no last receipt at all.
   */
  lastReceiptTells: 'document' | 'storage' | 'nothing';
  /** Whether the answer to a receipt holds its fiscal data. */
  tellsFiscalData: boolean;
  /** Verdicts other than "checked and good", by code. */
  markStatuses: Record<string, { status: number; reason: number }>;
}

/** A printer that keeps its shift, its documents and its paper. */
export class Printer {
  readonly paper: string[] = [];
  readonly acceptedCodes: string[] = [];
  /**
   * Held by reference: the service passes its control object, so a setting changed there counts
   * from the next call.
   */
  readonly #settings: PrinterSettings;
  #isShiftOpen = false;
  #currentShift = 1;
  #openedAt = now();
  #counters = { sales: 0, refunds: 0, outflow: 0 };
  /**
   * Numbers shift openings, closings and receipts in one sequence that goes on across shifts,
   * while `#receipts` counts receipts alone.
   */
  #documents = 0;
  #receipts = 0;
  #lastReceipt = { document_number: 0, fiscal_sign: '0', receipt_number: 0 };
  #lastReceiptDocument = 0;
  #checkedCode: string | undefined;

  constructor(settings: PrinterSettings) {
    this.#settings = settings;
  }

  values(names: string[]): object {
    const facts: Record<string, unknown> = {
      printer_state: { current_state: { shift_opened: this.#isShiftOpen } },
      current_shift: this.#currentShift,
      shift_counters: { receipts_counter: { counters: this.#counters } },
      reg_number: '0000000042000042',
      fs_number: FISCAL_STORAGE,
      last_receipt_data: this.#lastReceiptData(),
      date_time_of_open_shift: this.#openedAt,
      info_kkt: this.#settings.tellsTaxation ? this.#settings.taxationMask : 0,
      common_amounts: {},
    };
    return Object.fromEntries(names.map((name) => [name, facts[name]]));
  }

  /**
   * After an opening, one sale and a closing, "document" gives `fs_number` 3 and `document_number`
   * 1 (the first receipt), while "storage" gives the storage number and `document_number` 2 (the
   * sale's fiscal document).
   */
  #lastReceiptData(): object | undefined {
    const { lastReceiptTells } = this.#settings;
    if (lastReceiptTells === 'nothing') return undefined;
    if (lastReceiptTells === 'document') return { ...this.#lastReceipt, fs_number: this.#documents };
    return { ...this.#lastReceipt, fs_number: FISCAL_STORAGE, document_number: this.#lastReceiptDocument };
  }

  openShift(): void {
    if (this.#isShiftOpen) throw new Refusal(1, 'Смена уже открыта');
    this.#isShiftOpen = true;
    this.#openedAt = now();
    // Reset at opening, not at closing, so the totals of a closed shift can still be read until
    // the next one.
    this.#counters = { sales: 0, refunds: 0, outflow: 0 };
    this.#print(`ОТКРЫТИЕ СМЕНЫ ${this.#currentShift} ФД ${++this.#documents}`);
  }

  closeShift(): void {
    this.#requireShift();
    this.#print(`ЗАКРЫТИЕ СМЕНЫ ${this.#currentShift} ФД ${++this.#documents}`);
    this.#isShiftOpen = false;
    this.#currentShift++;
  }

  purchase({ type, payments, positions }: PurchaseBody): object {
    this.#requireShift();
    // Each position is rounded to kopecks by itself, and a prepayment, even of 0, replaces
    // quantity times price.
    const total = positions.reduce(
      (sum, { quantity, unit_price, prepayment }) => sum + kopecks(prepayment ?? quantity * unit_price),
      0,
    );
    const paid = payments.reduce((sum, payment) => sum + kopecks(payment.sum), 0);
    if (paid < total) throw new Refusal(14, 'Сумма оплаты меньше суммы чека');
    // A code that was not accepted doesn't stop the receipt; it is just printed without the word
    // after it.
    const markOf = (code: string) => `[М] ${code}${this.acceptedCodes.includes(code) ? ' проверен' : ''}`;
    const lines = positions.map(({ name, quantity, unit_price, code_mark, partial_content }) =>
      [
        `${name} ${quantity} x ${unit_price}`,
        ...(code_mark ? [markOf(code_mark)] : []),
        ...(partial_content ? [`${quantity}/${partial_content}`] : []),
      ].join(' '),
    );
    // Printed before anything is counted, so a lack of paper leaves counters and numbers
    // untouched; hence the number is announced as `#documents + 1`.
    this.#print(`ЧЕК ${type} ФД ${this.#documents + 1}\n${lines.join('\n')}\nИТОГ ${(total / 100).toFixed(2)}`);

    this.#counters[COUNTERS[type]]++;
    // The receipt's number within the shift, all types together: after two sales, a refund gets 3.
    const receipt_number = Object.values(this.#counters).reduce((sum, count) => sum + count);
    const fd = ++this.#documents;
    const fiscal_sign = String(1_000_000_000 + fd);
    this.#lastReceipt = { document_number: ++this.#receipts, fiscal_sign, receipt_number };
    this.#lastReceiptDocument = fd;
    // The receipt is already registered here; the caller can still learn of it through
    // `last_receipt_data`, if the settings let that tell.
    if (!this.#settings.tellsFiscalData) return {};
    const fiscal_data = { date: now(), shift: this.#currentShift, fd, fpd: fiscal_sign, doc_in_shift: receipt_number };
    return { fiscal_data };
  }

  checkCodeMark({ code_mark }: { code_mark: string }): object {
    this.#requireShift();
    // One code at a time: it must be accepted or dropped before the next check, whatever its
    // verdict was.
    if (this.#checkedCode) throw new Refusal(115, 'Предыдущий код не принят');
    this.#checkedCode = code_mark;
    const { status, reason } = this.#settings.markStatuses[code_mark] ?? { status: 11, reason: 0 };
    return { check_code_mark_status: { fs_check_code_mark_status: status, fs_check_code_mark_failure_reason: reason } };
  }

  acceptCode(): void {
    if (!this.#checkedCode) throw new Refusal(115, 'Нет проверенного кода');
    this.acceptedCodes.push(this.#checkedCode);
    this.#checkedCode = undefined;
  }

  dropCodes(): void {
    if (!this.#checkedCode && this.acceptedCodes.length === 0) throw new Refusal(115, 'Нет проверенных кодов');
    this.#checkedCode = undefined;
    // Emptied in place, because the service hands out this same array.
    this.acceptedCodes.length = 0;
  }

  cash({ amount, type }: { amount: number; type: 'INSERTION' | 'RESERVE' }): void {
    this.#print(`${type === 'INSERTION' ? 'ВНЕСЕНИЕ' : 'ВЫПЛАТА'} ${amount.toFixed(2)}`);
  }

  report(name: string): void {
    this.#print(`${name} СМЕНА ${this.#currentShift}`);
  }

  text(text: string): void {
    this.#print(text);
  }

  #requireShift(): void {
    if (!this.#isShiftOpen) throw new Refusal(20, 'Смена закрыта');
  }

  #print(text: string): void {
    // Checked before the push, so refused text never reaches `paper`.
    if (!this.#settings.hasPaper) throw new Refusal(8, 'Нет бумаги');
    this.paper.push(text);
  }
}
