/*
 * Drives a generation 10 register by sending JSON tasks and reading typed answers. `create`
 * gathers the facts once, and the device's format among them decides whether marking codes are
 * checked at all. A check runs from `checkMark` through `markStatus` to `acceptMark` or
 * `cancelMark`; accepted results are kept by code and go into the tasks of later receipts until
 * `clearMarks`. Shifts and receipts take their fiscal data straight from the answer, while
 * `memory` asks the register and remembers the last receipt it found.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { type Kopecks, toUnits, toUnitsText } from '#shared/domain/money.ts';
import { NativeLibraryError } from '../../errors.ts';
import type { MarkValidationRequest, MarkValidationStatus } from '../../operations.ts';
import type { FiscalParams, LastReceipt, MemoryState, ReceiptResult } from '../../records.ts';
import type { Atol10NativeDriver } from '../native/atol10.ts';
import type { Remote } from '../native/process.ts';
import { NativeRegister } from '../native/register.ts';
import type { ReceiptDocument } from '../register/document.ts';
import type { Register, RegisterState } from '../register/register.ts';
import { formatFiscalDateTime, toText } from '../viki/fiscal-params.ts';
import {
  type Atol10Tasks,
  DOCUMENT_FIELDS,
  type FiscalParamsAnswer,
  type MarkCheckAnswer,
  RECEIPT_DOCUMENT_TYPES,
} from './codes.ts';
import { correctionTask, markParams, receiptTask, textItems } from './receipt.ts';

type Driver = Remote<Atol10NativeDriver>;

/**
 * The name of the task picks the type of the answer. This is a cast only: nothing checks at run
 * time that the answer has that shape.
 */
const run = async <Name extends keyof Atol10Tasks>(driver: Driver, type: Name, task: object = {}) =>
  (await driver.run({ type, ...task })) as Atol10Tasks[Name];

const operator = (name: string) => ({ operator: { name } });

/**
 * The count of receipts falls back to the receipt's own number when the answer has no count; a
 * count of 0 is kept.
 */
const fiscalParams = (answer: FiscalParamsAnswer): FiscalParams => ({
  fiscalDocumentDateTime: formatFiscalDateTime(answer.fiscalDocumentDateTime),
  shiftNumber: toText(answer.shiftNumber),
  registrationNumber: answer.registrationNumber,
  fiscalDocumentNumber: toText(answer.fiscalDocumentNumber),
  fiscalDocumentSign: answer.fiscalDocumentSign,
  receiptsCount: answer.receiptsCount ?? answer.fiscalReceiptNumber,
  fnNumber: answer.fnNumber,
});

/** An ATOL register of generation 10: each command is a task in JSON. */
export class Atol10Register extends NativeRegister<Driver> implements Register {
  /** The codes that wait for the next receipt. Only registers of the format 1.20 check any. */
  readonly #checked = this.facts.ffd.device === '1.20' ? new Map<string, MarkCheckAnswer>() : undefined;
  /**
   * The code of the check that was started last. `acceptMark` needs it, since the register's
   * answer holds the result but not the code.
   */
  #inCheck = '';
  /** The last receipt as of a document number: looking for it reads document after document. */
  #known: { documentNumber: number; lastReceipt: LastReceipt | undefined } | undefined;

  /**
   * The format of the device is taken from its registration, not from `deviceInfo`, which names
   * one too. It settles for the life of the object whether marks are checked.
   */
  static async create(driver: Driver) {
    const { deviceInfo } = await run(driver, 'getDeviceInfo');
    const { device, organization } = await run(driver, 'getRegistrationInfo');
    const { fnInfo } = await run(driver, 'getFnInfo');
    const register = new Atol10Register(
      driver,
      {
        version: await driver.version(),
        firmwareVersion: deviceInfo.firmwareVersion,
        sn: deviceInfo.serial,
        fiscal: fnInfo.livePhase === 'fiscalMode',
        fnNumber: fnInfo.serial,
        fiscalValidityDate: formatFiscalDateTime(fnInfo.validityDate) ?? null,
        isOfflineMode: device.offlineMode,
        taxationTypes: organization.taxationTypes,
        ffd: { device: device.ffdVersion, memory: fnInfo.fnFfdVersion, vatFlag: true },
      },
      device.registrationNumber,
    );
    return { register, model: deviceInfo.modelName };
  }

  /**
   * An expired shift is still open: `expired` sets both flags, `opened` only the first.
   */
  async state(): Promise<RegisterState> {
    const { shiftStatus } = await run(this.driver, 'getShiftStatus');
    const { deviceStatus } = await run(this.driver, 'getDeviceStatus');
    const { status } = await run(this.driver, 'ofdExchangeStatus');
    return {
      isOpenedShift: shiftStatus.state !== 'closed',
      shiftExceeds24Hours: shiftStatus.state === 'expired',
      shiftNumber: toText(shiftStatus.number),
      frDate: formatFiscalDateTime(deviceStatus.currentDateTime) ?? null,
      docqueue: status.notSentCount,
    };
  }

  async memory(): Promise<MemoryState> {
    const { fnStatus } = await run(this.driver, 'getFnStatus');
    const { shiftStatus } = await run(this.driver, 'getShiftStatus');
    const { counters } = await run(this.driver, 'getCashDrawerStatus');
    const documentNumber = fnStatus.fiscalDocumentNumber;
    // Each new document raises the number, so an unchanged one means that the last receipt is
    // still the same and the search can be skipped. If the search fails, the earlier finding
    // stays, because the field is assigned only after it.
    if (this.#known?.documentNumber !== documentNumber) {
      this.#known = { documentNumber, lastReceipt: await this.#findLastReceipt(documentNumber) };
    }
    return this.memoryOf({
      ...this.#known,
      shiftNumber: toText(shiftStatus.number),
      cashInDrawer: counters.cashSum,
    });
  }

  /**
   * Undefined means that the register doesn't tell, which is not the same as false.
   */
  async hasPaper(): Promise<boolean | undefined> {
    return (await run(this.driver, 'getDeviceStatus')).deviceStatus.paperPresent;
  }

  async openShift(cashier: string): Promise<FiscalParams> {
    return fiscalParams((await run(this.driver, 'openShift', operator(cashier))).fiscalParams);
  }

  /**
   * The answer describes the closing report itself, so its shift number needs no reading
   * beforehand.
   */
  async closeShift(cashier: string): Promise<FiscalParams> {
    return fiscalParams((await run(this.driver, 'closeShift', operator(cashier))).fiscalParams);
  }

  /**
   * Builds the task and throws it away, so that a document that can't be expressed fails before
   * anything is sent.
   */
  check = (document: ReceiptDocument) => void receiptTask(document, this.#checked);

  receipt(document: ReceiptDocument): Promise<ReceiptResult> {
    return this.#print(document, receiptTask(document, this.#checked));
  }

  correction(document: ReceiptDocument): Promise<ReceiptResult> {
    return this.#print(document, correctionTask(document, this.#checked));
  }

  /**
   * The direction lies in the name of the task and the sum is positive: -50000 kopecks become
   * `cashOut` with 500.
   */
  async cash(amount: Kopecks, cashier: string): Promise<void> {
    const cashSum = toUnits(Math.abs(amount) as Kopecks);
    await run(this.driver, amount < 0 ? 'cashOut' : 'cashIn', { ...operator(cashier), cashSum });
  }

  /**
   * `accounting` is printed as the report on the exchange with the data operator.
   */
  async report(kind: 'x' | 'accounting', cashier: string): Promise<void> {
    await run(this.driver, kind === 'x' ? 'reportX' : 'reportOfdExchangeStatus', operator(cashier));
  }

  async text(text: string): Promise<void> {
    await run(this.driver, 'nonFiscal', { items: textItems(text) });
  }

  async qr(data: string): Promise<void> {
    await run(this.driver, 'nonFiscal', {
      items: [{ type: 'barcode', barcode: data, barcodeType: 'QR', alignment: 'center', scale: 6 }],
    });
  }

  continuePrint(): Promise<void> {
    return this.driver.continuePrint();
  }

  /**
   * Only starts the check. The result must be asked for with `markStatus` and then taken over with
   * `acceptMark`.
   */
  async checkMark({ mark, isRefund, quantity, packQuantity }: MarkValidationRequest): Promise<MarkValidationStatus> {
    // Before the format 1.20 a register only prints a code: the marking system alone knows it.
    if (!this.#checked) return 'SUCCESS';
    const params = markParams(mark, isRefund, quantity, packQuantity);
    await run(this.driver, 'beginMarkingCodeValidation', { params });
    // Set after the task has succeeded, so a check that didn't start leaves the earlier code in
    // place.
    this.#inCheck = mark;
    return 'IN_PROGRESS';
  }

  /**
   * Three questions in turn: whether the check has ended, whether it took place, and what it
   * found. An answer without online validation counts as not checked and gives `UNKNOWN`.
   */
  async markStatus(): Promise<MarkValidationStatus> {
    const { ready, onlineValidation } = await run(this.driver, 'getMarkingCodeValidationStatus');
    if (!ready) return 'IN_PROGRESS';
    const result = onlineValidation?.itemInfoCheckResult;
    if (!result?.imcCheckFlag) return 'UNKNOWN';
    // Both must hold: a genuine code whose status doesn't fit the sale is `FAILED` as well.
    return result.imcCheckResult && result.imcEstimatedStatusCorrect ? 'SUCCESS' : 'FAILED';
  }

  async acceptMark(): Promise<void> {
    if (!this.#checked) return;
    const { itemInfoCheckResult } = await run(this.driver, 'acceptMarkingCode');
    // `receiptTask` later finds the result under the same code. Accepting a code again replaces
    // its result.
    this.#checked.set(this.#inCheck, itemInfoCheckResult);
  }

  async cancelMark(): Promise<void> {
    if (this.#checked) await run(this.driver, 'cancelMarkingCodeValidation');
  }

  async clearMarks(): Promise<void> {
    if (!this.#checked) return;
    // The register forgets first. If this task fails, the map keeps its entries too, and the two
    // still agree.
    await run(this.driver, 'clearMarkingCodeValidationResult');
    this.#checked.clear();
  }

  close(): Promise<void> {
    return this.driver.close();
  }

  /**
   * Shared by receipts and corrections, which differ only in their task.
   */
  async #print(document: ReceiptDocument, task: object): Promise<ReceiptResult> {
    const answer = ((await this.driver.run(task)) as { fiscalParams?: FiscalParamsAnswer }).fiscalParams;
    // The task itself has gone through by now; without fiscal data, though, there is nothing to
    // report as the printed document, so this counts as a failure.
    if (!answer) throw new NativeLibraryError(undefined, 'ККТ не сообщила фискальные данные чека.');
    const params = fiscalParams(answer);
    // The answer holds no total, so the sum comes from the document.
    return {
      lastdoc: {
        num: String(answer.fiscalReceiptNumber),
        fiscalDocumentNumber: String(answer.fiscalDocumentNumber),
        fiscalSign: answer.fiscalDocumentSign,
        fiscalDateTime: params.fiscalDocumentDateTime!,
        fnNumber: answer.fnNumber,
        sum: toUnitsText(document.total),
      },
      fiscalParams: params,
    };
  }

  /** Between it and the newest document stand at most the reports of a few shifts. */
  async #findLastReceipt(newest: number): Promise<LastReceipt | undefined> {
    // Goes back over ten documents at most: from 57 down to 48, or from 4 down to 1. With 0
    // nothing is read. Each step is a task of its own, which is why `memory` keeps the result.
    for (let number = newest; number > Math.max(0, newest - 10); number--) {
      const { documentTLV } = await run(this.driver, 'getFnDocument', { fiscalDocumentNumber: number });
      if (!RECEIPT_DOCUMENT_TYPES.includes(documentTLV.fiscalDocumentType)) continue;
      // The fields are looked up by their numbers in the law, and the total gets two decimals: 150
      // becomes '150.00'.
      return {
        num: String(documentTLV[DOCUMENT_FIELDS.receiptNumber]),
        fiscalDocumentNumber: String(number),
        fiscalSign: String(documentTLV[DOCUMENT_FIELDS.sign]),
        fiscalDateTime: formatFiscalDateTime(documentTLV[DOCUMENT_FIELDS.dateTime]),
        fnNumber: this.facts.fnNumber,
        sum: new Decimal(documentTLV[DOCUMENT_FIELDS.total]!).toFixed(2),
      };
    }
    // No receipt among them, which `memory` remembers just like a found one.
    return undefined;
  }
}
