/*
 * Carries out the cash desk's operations by putting a register's single commands in order. Facts
 * that stay fixed during a connection are copied once in the constructor; anything that changes is
 * asked of the register at each reading. Commands go through the shared `#inTurn`, and an
 * operation of several commands holds one turn from start to end, so nothing slips between opening
 * a shift and printing. Receipts, corrections and expenses become a document first and then meet
 * in `#print`, while plain texts meet in `#printText`.
 */
import { fromKopecks, type Kopecks, toKopecks } from '#shared/domain/money.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { logger } from '#shared/logger/logger.ts';
import { copyFields } from '#shared/utils/objects.ts';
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
import type { InTurn } from '../one-by-one.ts';
import { buildDemoText, buildPreReceiptText, buildSlipText, type PrintMeta } from '../plain-texts.ts';
import { registerOnce } from '../register-once.ts';
import { expenseDocument, type ReceiptDocument, receiptDocument } from './document.ts';
import type { Register } from './register.ts';

/** The operations of `fr-driver` on any register that offers the common commands. */
export class RegisterDriver implements FiscalDriver {
  /**
   * `declare` creates no field here: these values arrive through `copyFields` in the constructor
   * and must match the names in `RegisterFacts`.
   */
  declare readonly version: string;
  declare readonly firmwareVersion: string;
  declare readonly sn: string;
  declare readonly fiscal: boolean;
  declare readonly fnNumber: string;
  declare readonly fiscalValidityDate: string;
  declare readonly isOfflineMode: boolean;
  declare readonly taxationTypes: FiscalTaxationType[];
  declare readonly ffd: FfdInfo;
  readonly #register: Register;
  /** A register has one printer and one open document: nothing overlaps. */
  readonly #inTurn: InTurn;
  /**
   * While this is set, it replaces the verdicts that the register gives on marking codes; null
   * lets them through.
   */
  #fixedVerdict: MarkValidationStatus | null = null;

  constructor(register: Register, inTurn: InTurn) {
    this.#register = register;
    this.#inTurn = inTurn;
    copyFields(this, register.facts);
  }

  /**
   * A promise for a fresh reading of the state. Nothing is cached, so two readings may differ.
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
  get memstate() {
    return this.#inTurn(async () => (await this.#register.state()).memory);
  }
  get docqueue() {
    return this.#register.state().then((state) => state.docqueue);
  }
  get continuePrint() {
    return this.#inTurn(() => this.#register.continuePrint());
  }
  /**
   * The facts come from the fields of this object, so the only command sent is the printing
   * itself.
   */
  get infoCheque() {
    return this.#inTurn(async () => {
      const { version, firmwareVersion, sn, fnNumber, fiscalValidityDate } = this;
      const lines = [
        'ИНФОРМАЦИЯ О ККТ',
        `Заводской номер ${sn}`,
        `ФН ${fnNumber} до ${fiscalValidityDate}`,
        `Прошивка ${firmwareVersion}, драйвер ${version}`,
      ];
      await this.#register.text(lines.join('\n'));
    });
  }

  is54fz() {
    return this.#register.is54fz;
  }
  close() {
    return this.#inTurn(() => this.#register.close());
  }
  keepConnection() {}

  /**
   * Sends the command whatever the state of the shift; `ensureShift` is the one that asks first.
   */
  shift({ name }: Cashier): Promise<FiscalParams> {
    return this.#inTurn(() => this.#register.openShift(name));
  }

  /**
   * Does nothing with an open shift. The parameters of a new one are dropped, unlike in `#print`,
   * which hands them on.
   */
  ensureShift({ name }: Cashier): Promise<void> {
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

  /**
   * Being `async`, it turns an exception from `receiptDocument` into a rejection. The document is
   * built before a turn is taken, so a wrong taxation type reaches neither the shift nor the
   * printer.
   */
  async receipt(receipt: FiscalReceiptRecord): Promise<ReceiptResult> {
    return this.#print(receiptDocument(receipt, this.taxationTypes), receipt.receiptHeader, receipt.receiptFooter);
  }

  async createExpenseReceipt(
    formData: ExpenseReceipt,
    { name }: Cashier,
    defaultTaxSystem?: FiscalTaxationType,
  ): Promise<ReceiptResult> {
    return this.#print(expenseDocument(formData, name, defaultTaxSystem, this.taxationTypes));
  }

  /**
   * Takes the same way as a receipt, shift opening included, but without header and footer, and
   * the result is dropped.
   */
  async correct(correction: CorrectionRecord): Promise<void> {
    await this.#print(receiptDocument(correction, this.taxationTypes));
  }

  /**
   * The sign carries the direction: a value of 500 is sent as 50000 kopecks, and as -50000 when
   * `isOutcome` is set.
   */
  async cash({ value, cashier, isOutcome }: CashRecord): Promise<void> {
    const amount = toKopecks(value);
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

  /**
   * Sent as an ordinary line of text: `ABC` is printed as `[QR] ABC`.
   */
  qr(data: string): Promise<void> {
    return this.#printText(() => `[QR] ${data}`);
  }

  async beginMarkingCodeValidation(
    mark: string,
    cashier: Cashier,
    quantity: DecimalText,
    isRefund: boolean,
    uom?: string,
    packQuantity?: DecimalText,
  ): Promise<MarkValidationStatus> {
    // The placeholder of a marked position without a real code.
    if (mark === '0') return 'SUCCESS';
    // The shift is opened within the same turn as the check, so no other command gets between
    // them. The register is asked even when a fixed verdict will replace its answer.
    return this.#inTurn(async () => {
      await this.#openIfClosed(cashier.name);
      return this.#verdict(await this.#register.checkMark({ mark, cashier, quantity, isRefund, uom, packQuantity }));
    });
  }

  checkMarkingCodeValidationStatus(): Promise<MarkValidationStatus> {
    return this.#inTurn(async () => this.#verdict(await this.#register.markStatus()));
  }

  acceptMarkingCode(): Promise<void> {
    return this.#inTurn(() => this.#register.acceptMark());
  }

  cancelMarkingCodeValidation(): Promise<void> {
    return this.#inTurn(() => this.#register.cancelMark());
  }

  clearMarkingCodeValidationResult(): Promise<void> {
    return this.#inTurn(() => this.#register.clearMarks());
  }

  /**
   * Takes no turn, as it sends nothing. A check already running is affected too, because
   * `#verdict` looks at the field only after the answer has come.
   */
  async setKKTValidationStatus(status: MarkValidationStatus | null): Promise<void> {
    this.#fixedVerdict = status;
  }

  toggleEmergencyMode(mode: 0 | 5): Promise<void> {
    return this.#inTurn(() => this.#register.setEmergencyMode(mode === 0));
  }

  #verdict(status: MarkValidationStatus): MarkValidationStatus {
    return this.#fixedVerdict ?? status;
  }

  /**
   * Takes no turn itself: its callers already hold one. Undefined means that the shift was open
   * before.
   */
  async #openIfClosed(cashier: string): Promise<FiscalParams | undefined> {
    const { isOpenedShift } = await this.#register.state();
    return isOpenedShift ? undefined : this.#register.openShift(cashier);
  }

  /**
   * The text is built inside the turn, so the time and shift number are those of the printing, not
   * of the request. A builder that returns undefined leads to an empty text.
   */
  #printText(build: (meta: PrintMeta) => string | undefined): Promise<void> {
    return this.#inTurn(async () => {
      const { memory } = await this.#register.state();
      await this.#register.text(build({ printedAt: new Date(), shiftNumber: memory.fiscalParams.shiftNumber }) ?? '');
    });
  }

  /**
   * The order matters: a failure of the shift or the header rejects before the receipt is sent,
   * while a failing footer is only logged.
   */
  #print(document: ReceiptDocument, header?: string, footer?: string): Promise<ReceiptResult> {
    return this.#inTurn(async () => {
      const opened = await this.#openIfClosed(document.cashier);
      if (header) await this.#register.text(header);
      // The total goes along as text with two decimals: 12345 kopecks become "123.45".
      const result = await registerOnce({
        send: () => this.#register.receipt(document),
        memory: async () => (await this.#register.state()).memory,
        sum: fromKopecks(document.total).toFixed(2),
        readings: 1,
      });
      // The receipt stands: a failure from here on must not offer the sale again.
      if (footer)
        await this.#register.text(footer).catch((error) => logger.error('Текст после чека не напечатан', error));
      // If this call opened the shift, the parameters of that opening replace the receipt's own
      // `fiscalParams`, so the caller learns of the new shift.
      return opened ? { ...result, fiscalParams: opened } : result;
    });
  }
}
