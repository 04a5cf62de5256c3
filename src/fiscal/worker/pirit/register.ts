/*
 * Turns receipts, corrections, cash movements, shifts and reports into calls of the native Pirit
 * library. The facts of the register are read once when it is created, while its state and memory
 * are asked of the device each time. Receipts, cash and plain texts are built from several calls
 * inside `inDocument`, but a correction, a shift or a report takes a single library call. Marking
 * codes are checked before their receipt, and the verdicts wait in a shared map until the
 * positions are filled in. The result of a receipt or a correction is read back from the
 * register's memory.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { type Kopecks, toUnits, toUnitsText } from '#shared/domain/money.ts';
import { isBitSet } from '#shared/utils/objects.ts';
import { lastPrinted } from '../../complete-reference.ts';
import { InvalidVatException, NativeLibraryError } from '../../errors.ts';
import type { MarkValidationRequest, MarkValidationStatus } from '../../operations.ts';
import type { CorrectionRecord, FiscalParams, LastReceipt, MemoryState, ReceiptResult } from '../../records.ts';
import { partOfPack, paymentObjectNumber, SETTLEMENT_NUMBERS, unitNumber, vatNumber } from '../native/ffd.ts';
import type { PiritNativeDriver } from '../native/pirit/driver.ts';
import type { Remote } from '../native/process.ts';
import { NativeRegister } from '../native/register.ts';
import { paymentWays, type ReceiptDocument } from '../register/document.ts';
import { chargedPrice, type DocumentLine } from '../register/lines.ts';
import type { Register, RegisterFacts, RegisterState } from '../register/register.ts';
import { parseTaxationTypesFromInfoKkt, TAXATION_BY_BIT } from '../viki/fiscal-params.ts';
import {
  CHECK_BITS,
  CONFIRMATION,
  CORRECTION_FLAGS,
  DATA_REFUSED,
  DOCUMENT_TYPES,
  FLAGS,
  INFO,
  ITEM_STATES,
  PAYMENT_TYPES,
} from './codes.ts';

type Driver = Remote<PiritNativeDriver>;

/**
 * Documents opened here and their positions all carry this one department.
 */
const DEPARTMENT = 1;
const CUT = 1;

/** "ddMMyyHHmmss" as "yyyy-MM-dd HH:mm:ss". */
function momentOf(text: string): string | undefined {
  // "050324090700" gives "2024-03-05 09:07:00". Text of another shape leaves the parts undefined,
  // and so the result.
  const [, day, month, year, ...time] = /^(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)$/.exec(text) ?? [];
  return day && `20${year}-${month}-${day} ${time.join(':')}`;
}

/** The places of a correction's taxes, by the number of the rate: the main one, 10%, 0%, none, and both on prepayments. */
const CORRECTED_RATES: Readonly<Record<number, number>> = { 1: 0, 11: 0, 2: 1, 5: 2, 6: 3, 3: 4, 12: 4, 4: 5 };

/** The tax of each rate; without one the sum that it would be reckoned from. */
function correctedVats(lines: readonly DocumentLine[]) {
  const sums = [0, 0, 0, 0, 0, 0] as [number, number, number, number, number, number];
  for (const line of lines) {
    const place = CORRECTED_RATES[vatNumber(line)];
    // A rate without a place stops the correction before the library is called, since the taxes
    // are reckoned while the arguments of that call are put together.
    if (place === undefined) throw InvalidVatException;
    // "Vat120" is the same rate as "Vat20".
    const percent = Number(/\d+$/.exec(String(line.vat))?.[0] ?? 0) % 100;
    // The sum already includes the tax, which is taken out and rounded line by line: 12000 kopecks
    // at 20% give 12000 * 20 / 120 = 2000. At 0% or without tax the whole sum of the line is
    // added.
    sums[place]! += percent ? Math.round((line.sum * percent) / (100 + percent)) : line.sum;
  }
  // Added up in whole kopecks and turned into units only here, so that no fractions pile up.
  return sums.map((sum) => toUnits(sum as Kopecks)) as typeof sums;
}

const refusalOf = (name: string) => `ККТ не принимает товар «${name}». Уберите его из чека.`;

/** A Pirit register: a document is opened, filled and finished, one call each. */
export class PiritRegister extends NativeRegister<Driver> implements Register {
  /** What was asked of each code that waits for the next receipt, and the register's verdict. */
  readonly #checked = new Map<string, [state: number, unit: number, verdict: number]>();

  /**
   * A constructor can't await, so the facts are read here one after another and handed over
   * complete. An empty registration number makes the register a non-fiscal one.
   */
  static async create(driver: Driver) {
    const text = (name: keyof typeof INFO) => driver.getKKTInfoStringParam(INFO[name]);
    const registrationNumber = await text('registrationNumber');
    // A register that names no format counts as 1.05, and `checkMark` then lets codes through
    // without a check.
    const version = (await text('formatVersion')) || '1.05';
    const facts: RegisterFacts = {
      version: await text('firmwareVersion'),
      firmwareVersion: await text('firmwareVersion'),
      sn: await text('sn'),
      fiscal: registrationNumber !== '',
      fnNumber: await text('fnNumber'),
      fiscalValidityDate: momentOf(await text('fnValidity')) ?? null,
      isOfflineMode: false,
      taxationTypes: parseTaxationTypesFromInfoKkt(await driver.getKKTInfoNumberParam(INFO.taxationMask)),
      ffd: { device: version, memory: version, vatFlag: true },
    };
    return { register: new PiritRegister(driver, facts, registrationNumber), model: await text('model') };
  }

  async state(): Promise<RegisterState> {
    const { currentFlags } = await this.driver.getStatusFlags();
    return {
      isOpenedShift: isBitSet(currentFlags, FLAGS.isShiftOpened),
      shiftExceeds24Hours: isBitSet(currentFlags, FLAGS.isShiftTooLong),
      shiftNumber: await this.#text('shiftNumber'),
      frDate: momentOf(await this.#text('moment')) ?? null,
      docqueue: await this.#number('unsentDocuments'),
    };
  }

  async memory(): Promise<MemoryState> {
    // Zero means that there is no last receipt: its fields are not asked for and it stays
    // undefined.
    const receiptDocument = await this.#number('lastReceiptDocument');
    return this.memoryOf({
      documentNumber: await this.#number('newestDocument'),
      lastReceipt: receiptDocument === 0 ? undefined : await this.#readLastReceipt(receiptDocument),
      shiftNumber: await this.#text('shiftNumber'),
      cashInDrawer: await this.#text('cashInDrawer'),
    });
  }

  async openShift(cashier: string): Promise<FiscalParams> {
    await this.driver.libOpenShift(cashier);
    return (await this.memory()).fiscalParams;
  }

  async closeShift(cashier: string): Promise<FiscalParams> {
    // Afterwards the register speaks of the next shift.
    const shiftNumber = await this.#text('shiftNumber');
    await this.driver.libPrintZReport(cashier, 0);
    // The number kept from before the report comes last, so it overrides the one that the memory
    // gives afterwards.
    return { ...(await this.memory()).fiscalParams, shiftNumber };
  }

  /**
   * The numbers are dropped: what counts is a failure of `vatNumber`, which comes up here before a
   * shift or a document is opened.
   */
  check = ({ lines }: ReceiptDocument) => lines.forEach(vatNumber);

  async receipt(document: ReceiptDocument): Promise<ReceiptResult> {
    await this.inDocument(() => this.#fill(document));
    // The closing call returns nothing that is used here; the receipt's number and sign come from
    // the memory, read after the document is finished.
    return lastPrinted(await this.memory(), toUnitsText(document.total));
  }

  async correction(document: ReceiptDocument): Promise<ReceiptResult> {
    const { type, cashier, total, nonCash, prepaid, lines } = document;
    const { date, documentNumber = '', byOrderOfAuthority } = (document.receipt as CorrectionRecord).correction;
    // Five places for payments, the last two unused. Cash is what the others leave of the total:
    // 10000 with 3000 by card and 2000 prepaid leaves 5000, so the places always add up to the
    // total.
    const paid = [total - nonCash - prepaid, nonCash, prepaid, 0, 0] as Kopecks[];
    // The bits are joined: a sale by order gives 2, a return by order 3. Whatever is no sale
    // counts as a return.
    const flags =
      (type === 'sale' ? 0 : CORRECTION_FLAGS.isReturn) | (byOrderOfAuthority ? CORRECTION_FLAGS.isByOrder : 0);
    // The arguments go by place alone: five payments before the flags, six taxes at the end. The
    // tuple types keep those counts, and a change in either would shift what follows.
    await this.driver.libDoCheckCorrectionEx(
      cashier,
      ...(paid.map(toUnits) as [number, number, number, number, number]),
      flags,
      // Its day, whatever the zone.
      new Date(`${date}T12:00`).getTime(),
      documentNumber,
      '',
      ...correctedVats(lines),
    );
    return lastPrinted(await this.memory(), toUnitsText(total));
  }

  cash(amount: Kopecks, cashier: string): Promise<void> {
    return this.inDocument(async () => {
      // The sign chooses the document and the sum goes without it: -5000 kopecks become a cash-out
      // of 50 units. Zero counts as cash-in.
      const type = amount < 0 ? DOCUMENT_TYPES.cashOut : DOCUMENT_TYPES.cashIn;
      await this.driver.libOpenDocument(type, DEPARTMENT, cashier, 0);
      await this.driver.libCashInOut('', toUnits(Math.abs(amount) as Kopecks));
      // The last call of a document, here as in `text` and `#fill`. The three texts are the
      // buyer's contact, INN and name, empty where there is no buyer.
      await this.driver.libSendCommand(CUT, '', '', '');
    });
  }

  async report(kind: 'x' | 'accounting', cashier: string): Promise<void> {
    if (kind === 'x') await this.driver.libPrintXReport(cashier);
    else await this.driver.libCurrentStatusReport(cashier);
  }

  text(text: string): Promise<void> {
    return this.inDocument(async () => {
      await this.driver.libOpenDocument(DOCUMENT_TYPES.service, DEPARTMENT, '', 0);
      // One call for each line, awaited in turn to keep their order; an empty line is sent too.
      for (const line of text.split('\n')) await this.driver.libPrintString(line, 0);
      await this.driver.libSendCommand(CUT, '', '', '');
    });
  }

  /** A finished document is printed to its end by the register itself; one that was left open stands in the way. */
  async continuePrint(): Promise<void> {
    const { documentStatus } = await this.driver.getStatusFlags();
    // Zero means that no document is open, and then there is nothing to cancel.
    if (documentStatus !== 0) await this.driver.libCancelDocument();
  }

  async checkMark({
    mark,
    quantity,
    isRefund,
    uom,
    packQuantity,
  }: MarkValidationRequest): Promise<MarkValidationStatus> {
    // Before the format 1.20 a register only prints a code: the marking system alone knows it.
    if (this.facts.ffd.device !== '1.20') return 'SUCCESS';
    // A piece sold gives 1, a part of a pack returned gives 4. The same number is needed again
    // when the code is added to the receipt.
    const state = ITEM_STATES[isRefund ? 'return' : 'sale'][packQuantity ? 'part' : 'piece'];
    const amount = packQuantity ? partOfPack(quantity, packQuantity) : String(quantity);
    const [verdict] = await this.driver.libMarkCodeValidation(mark, amount, state, unitNumber(uom));
    // Taken over whatever the verdict is, so a code that failed also waits in the register until
    // `clearMarks` drops it.
    await this.driver.libConfirmMarkCode(CONFIRMATION.accept);
    const bits = Number(verdict);
    // `#add` finds this by the text of the code and passes the same state, unit and verdict on
    // with it. A second check of a code replaces the first.
    this.#checked.set(mark, [state, unitNumber(uom), bits]);
    // The order matters, as the second bit means something only when the first is set: 3 is a
    // success, 1 a failure, and 0 leaves the code unknown.
    if (!isBitSet(bits, CHECK_BITS.isChecked)) return 'UNKNOWN';
    return isBitSet(bits, CHECK_BITS.isGood) ? 'SUCCESS' : 'FAILED';
  }

  /** A check ends at once, and its code is taken over with it. */
  async acceptMark(): Promise<void> {}
  async cancelMark(): Promise<void> {}

  async clearMarks(): Promise<void> {
    this.#checked.clear();
    // Only with the format 1.20 does `checkMark` hand codes to the register, so only then is there
    // anything to drop.
    if (this.facts.ffd.device === '1.20') await this.driver.libConfirmMarkCode(CONFIRMATION.drop);
  }

  close(): Promise<void> {
    return this.driver.closePort();
  }

  async #fill(document: ReceiptDocument): Promise<void> {
    const { type, cashier, taxationType, lines, receipt, comment } = document;
    const { emailOrPhone = '', inn = '', name = '' } = receipt?.counterparty ?? {};
    // The place of the tax system in the list is the number that the library gets.
    const taxation = TAXATION_BY_BIT.indexOf(taxationType);
    await this.driver.libOpenDocumentEx(DOCUMENT_TYPES[type], DEPARTMENT, cashier, 0, taxation);
    for (const [index, line] of lines.entries()) {
      // Positions are numbered from one in the order of the receipt. The first that fails ends the
      // filling, and no payment is sent.
      await this.#add(line, index + 1).catch((failure: unknown) => {
        // Else the cashier would look for it among all the goods.
        const isRefused = failure instanceof NativeLibraryError && failure.code === DATA_REFUSED;
        // The code stays and only the text changes, now naming the goods. Other failures pass
        // untouched, because `finishingCutDocuments` knows the end of the paper by its message.
        throw isRefused ? new NativeLibraryError(DATA_REFUSED, refusalOf(line.name)) : failure;
      });
    }
    if (comment) await this.driver.libPrintString(comment, 0);
    // At least one payment is sent: a document without money gives a cash payment of zero.
    for (const way of paymentWays(document)) {
      await this.driver.libAddPayment(PAYMENT_TYPES[way], toUnits(document[way]), '');
    }
    await this.driver.libSendCommand(CUT, emailOrPhone, inn, name);
  }

  async #add(line: DocumentLine, number: number): Promise<void> {
    const { mark, uom, position } = line;
    // Nothing is found for a line without a code or for a code that `checkMark` let through
    // unasked.
    const checked = mark && this.#checked.get(mark.value);
    // What belongs to the code is sent ahead of its position: first the stored state, unit and
    // verdict, then the extra requisite, which goes with an unchecked code as well.
    if (checked) await this.driver.libAddMarkCode(mark.value, ...checked);
    if (mark) await this.driver.libSetExtraRequisiteEx(mark.value, uom, '', mark.chzCheckResult?.data);
    await this.driver.libAddPositionLarge(
      line.name,
      position?.article ?? '',
      line.quantity.toNumber(),
      chargedPrice(line),
      vatNumber(line),
      number,
      DEPARTMENT,
      0,
      0,
      SETTLEMENT_NUMBERS[line.settlement],
      paymentObjectNumber(line),
      uom,
    );
  }

  /**
   * The number of the document comes from `memory`, which has just asked for it. The sum gets two
   * decimals: "12.5" becomes "12.50".
   */
  async #readLastReceipt(document: number): Promise<LastReceipt> {
    return {
      num: await this.#text('lastReceiptNumber'),
      fiscalDocumentNumber: String(document),
      fiscalSign: await this.#text('lastReceiptSign'),
      fiscalDateTime: momentOf(await this.#text('lastReceiptMoment')),
      fnNumber: this.facts.fnNumber,
      sum: new Decimal(await this.#text('lastReceiptSum')).toFixed(2),
    };
  }

  #text(name: keyof typeof INFO): Promise<string> {
    return this.driver.getKKTInfoStringParam(INFO[name]);
  }

  #number(name: keyof typeof INFO): Promise<number> {
    return this.driver.getKKTInfoNumberParam(INFO[name]);
  }
}
