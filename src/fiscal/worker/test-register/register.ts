/*
 * Plays a fiscal register in memory, with the rules that make a real one refuse an operation.
 * Shift, drawer, totals and the last receipt live in the book, which is handed in and can outlast
 * this object; the marking check and the emergency mode live in the object itself. Each operation
 * reads the book's state, checks it, and then adds one entry with the printed text and the changed
 * part of the state. Openings, closings and receipts go through #fiscalDocument, which gives them
 * the next document number; cash movements, reports and texts take none.
 */
import { addDays } from 'date-fns';
import { type Kopecks, toUnitsText } from '#shared/domain/money.ts';
import { build } from '#shared/run/build.ts';
import { backendDateFormat } from '#shared/utils/dates.ts';
import { FRDriverException, ShiftAlreadyClosedException, ShiftExceeds24Hours } from '../../errors.ts';
import type { MarkValidationRequest, MarkValidationStatus } from '../../operations.ts';
import type { FiscalParams, MemoryState, ReceiptResult } from '../../records.ts';
import type { ReceiptDocument } from '../register/document.ts';
import type { Register, RegisterFacts, RegisterState } from '../register/register.ts';
import type { BookState, TestBook } from './book.ts';
import { money, paper, receiptLines, row } from './paper.ts';

const DAY = 24 * 60 * 60 * 1000;
const FN_NUMBER = '9999078900000001';

/** A register without a device: it keeps shift, drawer and documents, and refuses what a real one refuses. */
export class TestRegister implements Register {
  readonly facts: RegisterFacts;
  readonly is54fz = true;
  readonly #book: TestBook;
  /**
   * 'checking' lasts from checkMark until the status is asked, and it alone blocks another code.
   * Accepting, cancelling and clearing all lead back to 'none'. A new connection starts at 'none'
   * too, as this isn't kept in the book.
   */
  #mark: 'none' | 'checking' | 'checked' = 'none';
  #isEmergencyMode = false;

  constructor(book: TestBook, ffd: string) {
    this.#book = book;
    // The facts are fixed when the register is made. 'envd' isn't among the tax systems, which
    // lets a test see an unregistered one refused.
    this.facts = {
      version: build.VERSION,
      firmwareVersion: '1.0',
      sn: 'TEST-0001',
      fiscal: true,
      fnNumber: FN_NUMBER,
      fiscalValidityDate: backendDateFormat(addDays(new Date(), 365)),
      isOfflineMode: false,
      taxationTypes: ['osn', 'usnIncome', 'usnIncomeOutcome', 'esn', 'patent'],
      ffd: { device: ffd, memory: ffd, vatFlag: true },
    };
  }

  async state(): Promise<RegisterState> {
    const { shift } = this.#book.state;
    return {
      isOpenedShift: shift.isOpen,
      shiftExceeds24Hours: this.#isShiftTooLong(),
      shiftNumber: String(shift.number),
      frDate: backendDateFormat(new Date()),
      docqueue: 0,
    };
  }

  async memory(): Promise<MemoryState> {
    const { documentNumber, lastReceipt, cash } = this.#book.state;
    return {
      documentNumber,
      lastReceipt,
      fiscalParams: this.#fiscalParams(),
      isFinal: true,
      cashInDrawer: toUnitsText(cash),
    };
  }

  async openShift(cashier: string): Promise<FiscalParams> {
    const { shift } = this.#book.state;
    if (shift.isOpen) throw new FRDriverException('Смена на ККТ уже открыта.');
    const number = shift.number + 1;
    // A new shift starts with no receipts and zero totals. The cash in the drawer isn't part of
    // this change, so it carries over from the shift before.
    return this.#fiscalDocument('ОТКРЫТИЕ СМЕНЫ', [row(`Смена ${number}`, `Кассир ${cashier}`)], {
      shift: { isOpen: true, number, openedAt: Date.now(), receipts: 0 },
      totals: { in: 0 as Kopecks, out: 0 as Kopecks },
    });
  }

  async closeShift(cashier: string): Promise<FiscalParams> {
    const { shift } = this.#book.state;
    if (!shift.isOpen) throw ShiftAlreadyClosedException;
    // The totals are read before the entry is added and describe the shift being closed. Its
    // number and opening time stay in the state; a shift older than a day can still be closed.
    return this.#fiscalDocument('ОТЧЕТ О ЗАКРЫТИИ СМЕНЫ', [`Кассир ${cashier}`, ...this.#totals()], {
      shift: { ...shift, isOpen: false },
    });
  }

  async receipt(document: ReceiptDocument): Promise<ReceiptResult> {
    const { shift, cash, totals, documentNumber } = this.#book.state;
    // Comes to nothing for a closed shift, which the next check then refuses with its own
    // exception.
    if (this.#isShiftTooLong()) throw ShiftExceeds24Hours;
    if (!shift.isOpen) throw ShiftAlreadyClosedException;
    // In kopecks: 10000 in cash for a total of 9100 gives 900 change. Paying 9099 gives -1 and is
    // refused.
    const change = (document.cash + document.nonCash + document.prepaid - document.total) as Kopecks;
    if (change < 0) throw new FRDriverException('Сумма оплаты меньше суммы чека.');
    // Change is given in cash, so it can't exceed the cash received. 9200 without cash for a total
    // of 9100 would need 100 from nowhere; the same holds for a prepayment above the total.
    if (change > document.cash) throw new FRDriverException('Безналичная оплата больше суммы чека.');

    const { type, total } = document;
    const direction = type === 'sale' ? 'in' : 'out';
    // What stays in the drawer: 10000 - 900 = 9100 for a sale, and -9100 for every other type,
    // which pays out.
    const kept = (document.cash - change) * (direction === 'in' ? 1 : -1);
    // Built before the entry is added, while the state still has the old counters; hence the + 1
    // for both numbers. #fiscalDocument counts up from the same state and arrives at the same
    // document number.
    const lastReceipt = {
      num: String(shift.receipts + 1),
      fiscalDocumentNumber: String(documentNumber + 1),
      fiscalSign: fiscalSign(documentNumber + 1),
      fiscalDateTime: backendDateFormat(new Date()),
      fnNumber: FN_NUMBER,
      sum: toUnitsText(total),
    };
    const heading = row(`Чек ${lastReceipt.num}`, `Смена ${shift.number}`);
    // A paperless receipt loses its title and thereby its paper, but it still takes its numbers
    // and changes drawer and totals.
    const title = document.receipt?.isPaperless ? undefined : document.title;
    const fiscalParams = this.#fiscalDocument(title, [heading, ...receiptLines(document, change)], {
      shift: { ...shift, receipts: shift.receipts + 1 },
      cash: (cash + kept) as Kopecks,
      totals: { ...totals, [direction]: totals[direction] + total },
      lastReceipt,
    });
    return { lastdoc: lastReceipt, fiscalParams };
  }

  correction = (document: ReceiptDocument) => this.receipt(document);

  async cash(amount: Kopecks, cashier: string): Promise<void> {
    // A payout comes as a negative amount. The check stands before the entry, so a refused payout
    // leaves neither paper nor a changed drawer.
    const cash = (this.#book.state.cash + amount) as Kopecks;
    if (cash < 0) throw new FRDriverException('В ККТ нет такой суммы наличных.');
    const sum = money(Math.abs(amount) as Kopecks);
    const lines = [row('СУММА', sum), row('В ЯЩИКЕ', money(cash)), `Кассир ${cashier}`];
    this.#book.add(paper(amount < 0 ? 'ВЫПЛАТА' : 'ВНЕСЕНИЕ', lines), { cash });
  }

  async report(kind: 'x' | 'accounting', cashier: string): Promise<void> {
    const title = kind === 'x' ? 'X-ОТЧЕТ' : 'ОТЧЕТ О СОСТОЯНИИ РАСЧЕТОВ';
    // The empty change leaves the state as it is: a report takes no document number and resets no
    // totals.
    this.#book.add(paper(title, [`Кассир ${cashier}`, ...this.#totals()]), {});
  }

  async text(text: string): Promise<void> {
    this.#book.add(text, {});
  }

  qr = (data: string) => this.text(`[QR] ${data}`);

  async info(): Promise<void> {
    const { version, firmwareVersion, sn, fnNumber, fiscalValidityDate } = this.facts;
    const lines = [
      'ИНФОРМАЦИЯ О ККТ',
      `Заводской номер ${sn}`,
      `ФН ${fnNumber} до ${fiscalValidityDate}`,
      `Прошивка ${firmwareVersion}, драйвер ${version}`,
    ];
    await this.text(lines.join('\n'));
  }

  async continuePrint(): Promise<void> {}

  async checkMark(_request: MarkValidationRequest): Promise<MarkValidationStatus> {
    // Answers before #mark is touched, so in emergency mode there is no check to ask about or to
    // accept afterwards.
    if (this.#isEmergencyMode) return 'SUCCESS';
    if (this.#mark === 'checking') throw new FRDriverException('ККТ ещё проверяет другой код маркировки.');
    this.#mark = 'checking';
    return 'IN_PROGRESS';
  }

  async markStatus(): Promise<MarkValidationStatus> {
    if (this.#mark === 'none') throw new FRDriverException('ККТ не проверяет код маркировки.');
    // The second step always succeeds here. Asking again is allowed until the code is accepted or
    // cancelled.
    this.#mark = 'checked';
    return 'SUCCESS';
  }

  async acceptMark(): Promise<void> {
    this.#mark = 'none';
  }

  async cancelMark(): Promise<void> {
    this.#mark = 'none';
  }

  async clearMarks(): Promise<void> {
    this.#mark = 'none';
  }

  async setEmergencyMode(on: boolean): Promise<void> {
    this.#isEmergencyMode = on;
  }

  async keepConnection(): Promise<void> {}

  async close(): Promise<void> {}

  #isShiftTooLong(): boolean {
    const { isOpen, openedAt } = this.#book.state.shift;
    // Exactly 24 hours is still allowed; the shift is too long from the next millisecond on.
    return isOpen && Date.now() - openedAt > DAY;
  }

  #totals(): string[] {
    const { shift, totals, cash } = this.#book.state;
    return [
      row(`Смена ${shift.number}`, `Чеков ${shift.receipts}`),
      row('ПРИХОД', money(totals.in)),
      row('ВОЗВРАТЫ И РАСХОД', money(totals.out)),
      row('НАЛИЧНЫХ В ЯЩИКЕ', money(cash)),
    ];
  }

  #fiscalParams(): FiscalParams {
    const { shift, documentNumber } = this.#book.state;
    return {
      fiscalDocumentDateTime: shift.number > 0 ? backendDateFormat(new Date(shift.openedAt)) : undefined,
      shiftNumber: String(shift.number),
      registrationNumber: '0000000001000001',
      fiscalDocumentNumber: String(documentNumber),
      fiscalDocumentSign: fiscalSign(documentNumber),
      receiptsCount: shift.receipts,
      fnNumber: FN_NUMBER,
    };
  }

  /** Without a title it has no paper. */
  #fiscalDocument(
    title: string | undefined,
    lines: Parameters<typeof paper>[1],
    change: Partial<BookState>,
  ): FiscalParams {
    const documentNumber = this.#book.state.documentNumber + 1;
    const requisites = [
      row(backendDateFormat(new Date()), `ФН ${FN_NUMBER}`),
      row(`ФД ${documentNumber}`, `ФП ${fiscalSign(documentNumber)}`),
    ];
    // documentNumber comes last and can't be overwritten by the change. Number, changed state and
    // text go into the book as one entry, an empty text included, so a document without paper
    // still counts.
    this.#book.add(title ? paper(title, [...lines, ...requisites]) : '', { ...change, documentNumber });
    // Built after the entry is added, because the parameters describe the new document and read
    // its number from the book.
    return this.#fiscalParams();
  }
}

/** Ten digits that follow from the document's number, so that a test can tell them beforehand. */
const fiscalSign = (documentNumber: number): string =>
  String(Math.imul(documentNumber, 2_654_435_761) >>> 0).padStart(10, '0');
