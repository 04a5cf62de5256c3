/*
 * Carries out the fiscal operations on a register of any kind. The register is wrapped at the
 * start, so that a document cut by the end of the paper is finished before the next, and its facts
 * are copied onto the driver. What prints or reads the memory waits its turn in a shared queue,
 * while the state getters ask at once. Receipts, expenses and corrections share one path: open the
 * shift if needed, complete the codes, print, and consult the memory if the sending fails. Plain
 * texts share another, which adds time and shift.
 */
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { type Kopecks, toKopecks, toUnitsText } from '#shared/domain/money.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { logger } from '#shared/logger/logger.ts';
import { copyFields, NOT_SUPPORTED_FN } from '#shared/utils/objects.ts';
import type { InTurn } from '#shared/utils/turns.ts';
import type { ExpenseReceipt, FfdInfo, MarkValidationStatus } from '../../operations.ts';
import type {
  Cashier,
  CashRecord,
  CorrectionRecord,
  DecimalText,
  FiscalParams,
  FiscalReceiptRecord,
  PreReceipt,
  ReceiptResult,
} from '../../records.ts';
import type { FiscalDriver } from '../fiscal-driver.ts';
import { buildDemoText, buildPreReceiptText, buildSlipText, type PrintMeta } from '../plain-texts.ts';
import { registerOnce } from '../register-once.ts';
import { finishingCutDocuments } from './cut-document.ts';
import { expenseDocument, type ReceiptDocument, receiptDocument } from './document.ts';
import { MarkChecks } from './mark-checks.ts';
import type { Register } from './register.ts';

/** The operations of `fr-driver` on any register. */
export class RegisterDriver implements FiscalDriver {
  /**
   * These fields are only declared: their values come from the register's facts, copied in the
   * constructor.
   */
  declare readonly version: string;
  declare readonly firmwareVersion: string | null;
  declare readonly sn: string;
  declare readonly fiscal: boolean;
  declare readonly fnNumber: string;
  declare readonly fiscalValidityDate: string | null;
  declare readonly isOfflineMode: boolean;
  declare readonly taxationTypes: FiscalTaxationType[];
  declare readonly ffd: FfdInfo;
  /**
   * The wrapped register; a call to the bare one would skip the finishing of a cut document.
   */
  readonly #register: Register;
  /**
   * A register has one printer, one open document and one code in check: nothing overlaps. Whoever asks for the last
   * document waits too: a report that closed the shift halfway would be taken for the receipt.
   */
  readonly #inTurn: InTurn;
  readonly #marks: MarkChecks;
  readonly #findPaper: (inTurn: InTurn) => Promise<void>;
  /**
   * While set, it is answered in place of the register's verdicts; null lets them through.
   */
  #fixedVerdict: MarkValidationStatus | null = null;

  constructor(register: Register, inTurn: InTurn) {
    // Made once and shared with the mark checks, because the wrapper itself remembers whether a
    // document was cut.
    const finishing = finishingCutDocuments(register);
    this.#register = finishing.register;
    this.#findPaper = finishing.findPaper;
    this.#inTurn = inTurn;
    this.#marks = new MarkChecks(finishing.register);
    copyFields(this, register.facts);
  }

  /**
   * Each reading asks the register anew and yields a promise. It doesn't wait for its turn, so it
   * may be asked while a document is printing.
   */
  get isOpenedShift() {
    return this.#register.state().then((state) => state.isOpenedShift);
  }
  get shiftExceeds24Hours() {
    return this.#register.state().then((state) => state.shiftExceeds24Hours);
  }
  get frDate() {
    return this.#register.state().then((state) => state.frDate);
  }
  get docqueue() {
    return this.#register.state().then((state) => state.docqueue);
  }
  get memstate() {
    return this.#inTurn(() => this.#register.memory());
  }
  get continuePrint() {
    // Reading this property starts the printing. A method that the register lacks gives undefined,
    // and then `NOT_SUPPORTED_FN` answers; a promise from an existing one is never replaced.
    return this.#inTurn(() => this.#register.continuePrint?.() ?? NOT_SUPPORTED_FN());
  }
  get infoCheque() {
    return this.#inTurn(() => this.#register.info?.() ?? NOT_SUPPORTED_FN());
  }

  is54fz() {
    return this.#register.is54fz;
  }
  // Nobody waits for these two: what the register can't do is said at once.
  close() {
    return this.#register.close ? this.#inTurn(() => this.#register.close!()) : NOT_SUPPORTED_FN();
  }
  keepConnection() {
    return this.#register.keepConnection ? this.#inTurn(() => this.#register.keepConnection!()) : NOT_SUPPORTED_FN();
  }

  shift({ name }: Cashier): Promise<FiscalParams> {
    return this.#inTurn(() => this.#register.openShift(name));
  }

  ensureShift({ name }: Cashier): Promise<void> {
    // Looking at the state and opening the shift share one turn, so no other queued operation
    // comes between them. The parameters of the new shift are dropped.
    return this.#inTurn(async () => void (await this.#openIfClosed(name)));
  }

  x({ name }: Cashier): Promise<void> {
    return this.#inTurn(() => this.#register.report('x', name));
  }

  z({ name }: Cashier): Promise<FiscalParams> {
    return this.#inTurn(() => this.#register.closeShift(name));
  }

  accounting({ name }: Cashier): Promise<void> {
    return this.#inTurn(() => this.#register.report('accounting', name));
  }

  /** Whoever pays by card has paid when the receipt is printed. */
  async checkReceipt(receipt: FiscalReceiptRecord): Promise<void> {
    // The document is built only to be judged: an unknown kind, an unregistered tax system or a
    // refusal by the register's own check comes up before the money is taken.
    this.#register.check?.(receiptDocument(receipt, this.taxationTypes));
    // Called outside a turn and given the queue, as it takes a turn itself only when it has to
    // print a line.
    await this.#findPaper(this.#inTurn);
  }

  async receipt(receipt: FiscalReceiptRecord): Promise<ReceiptResult> {
    const { receiptHeader, receiptFooter } = receipt;
    // Built before waiting for a turn, so a receipt that doesn't fit fails at once.
    const document = receiptDocument(receipt, this.taxationTypes);
    return this.#print(document, () => this.#register.receipt(document), receiptHeader, receiptFooter);
  }

  async createExpenseReceipt(
    formData: ExpenseReceipt,
    { name }: Cashier,
    defaultTaxSystem?: FiscalTaxationType,
  ): Promise<ReceiptResult> {
    const document = expenseDocument(formData, name, defaultTaxSystem, this.taxationTypes);
    return this.#print(document, () => this.#register.receipt(document));
  }

  async correct(correction: CorrectionRecord): Promise<void> {
    if (!this.#register.correction) NOT_SUPPORTED_FN();
    const document = receiptDocument(correction, this.taxationTypes);
    // A correction goes the way of a receipt, so a lost answer is looked up in the memory as well.
    await this.#print(document, () => this.#register.correction!(document));
  }

  async cash({ value, cashier, isOutcome }: CashRecord): Promise<void> {
    const amount = toKopecks(value);
    // The register tells the direction by the sign: 150 paid out goes as -15000 kopecks.
    await this.#inTurn(() => this.#register.cash((isOutcome ? -amount : amount) as Kopecks, cashier.name));
  }

  demo(header?: string, footer?: string): Promise<void> {
    return this.#printText((meta) => buildDemoText(header, footer, meta));
  }

  printPreReceipt(preReceipt: PreReceipt): Promise<void> {
    return this.#printText((meta) => buildPreReceiptText(preReceipt, meta));
  }

  slip(text: string): Promise<void> {
    return this.#printText((meta) => buildSlipText(text, meta));
  }

  qr(data: string): Promise<void> {
    return this.#inTurn(() => this.#register.qr?.(data) ?? NOT_SUPPORTED_FN());
  }

  async beginMarkingCodeValidation(
    mark: string,
    cashier: Cashier,
    quantity: DecimalText,
    isRefund: boolean,
    uom?: string,
    packQuantity?: DecimalText,
  ): Promise<MarkValidationStatus> {
    // Passes at once: no shift is opened, and a fixed verdict doesn't apply.
    if (mark === NO_CODE) return 'SUCCESS';
    return this.#inTurn(async () => {
      await this.#openIfClosed(cashier.name);
      // The code is checked in the register even under a fixed verdict; only the answer is
      // replaced.
      return this.#verdict(await this.#marks.begin({ mark, cashier, quantity, isRefund, uom, packQuantity }));
    });
  }

  checkMarkingCodeValidationStatus(): Promise<MarkValidationStatus> {
    return this.#inTurn(async () => this.#verdict(await (this.#register.markStatus?.() ?? NOT_SUPPORTED_FN())));
  }

  acceptMarkingCode(): Promise<void> {
    return this.#inTurn(() => this.#marks.accept());
  }

  cancelMarkingCodeValidation(): Promise<void> {
    return this.#inTurn(() => this.#marks.cancel());
  }

  clearMarkingCodeValidationResult(): Promise<void> {
    return this.#inTurn(() => this.#marks.clear());
  }

  /**
   * Changes later answers only; nothing is sent to the register.
   */
  async setKKTValidationStatus(status: MarkValidationStatus | null): Promise<void> {
    this.#fixedVerdict = status;
  }

  toggleEmergencyMode(mode: 0 | 5): Promise<void> {
    // The register gets a boolean: mode 0 becomes true, 5 becomes false.
    return this.#inTurn(() => this.#register.setEmergencyMode?.(mode === 0) ?? NOT_SUPPORTED_FN());
  }

  #verdict(status: MarkValidationStatus): MarkValidationStatus {
    return this.#fixedVerdict ?? status;
  }

  /**
   * Returns the parameters only if this call opened the shift, which lets `#print` pass them on
   * with the receipt.
   */
  async #openIfClosed(cashier: string): Promise<FiscalParams | undefined> {
    const { isOpenedShift } = await this.#register.state();
    return isOpenedShift ? undefined : this.#register.openShift(cashier);
  }

  #printText(build: (meta: PrintMeta) => string | undefined): Promise<void> {
    return this.#inTurn(async () => {
      // Read in the same turn as the printing, so no queued opening or closing changes the shift
      // in between.
      const { shiftNumber } = await this.#register.state();
      const text = build({ printedAt: new Date(), shiftNumber });
      // A builder may give no text, and then nothing is printed.
      if (text) await this.#register.text(text);
    });
  }

  #print(
    document: ReceiptDocument,
    send: () => Promise<ReceiptResult>,
    header?: string,
    footer?: string,
  ): Promise<ReceiptResult> {
    // A refusal comes before the wait and before a shift is opened for nothing.
    this.#register.check?.(document);
    // All the steps are one turn. A queued report that slipped between the two readings of the
    // memory could be taken for the receipt.
    return this.#inTurn(async () => {
      // Must come before `registerOnce` takes its first reading: otherwise the document of the
      // opening would count as one more beside the receipt, and a lost answer could not be cleared
      // up.
      const opened = await this.#openIfClosed(document.cashier);
      // The codes must be ready before the receipt that refers to them is sent.
      await this.#marks.complete(document);
      if (header) await this.#register.text(header);
      // A failed header ends the operation before this point, when no receipt has been sent yet.
      const result = await registerOnce({
        send,
        // Read before the sending, and again only if that fails.
        memory: () => this.#register.memory(),
        sum: toUnitsText(document.total),
      });
      // Reached only when the receipt stands; after a failure the codes are not forgotten.
      this.#marks.forget(document);
      // The receipt stands: a failure from here on must not offer the sale again.
      if (footer)
        await this.#register.text(footer).catch((error) => logger.error('Текст после чека не напечатан', error));
      // The parameters of a shift opened on the way go out with the receipt, as the caller didn't
      // ask for the opening.
      return opened ? { ...result, fiscalParams: opened } : result;
    });
  }
}
