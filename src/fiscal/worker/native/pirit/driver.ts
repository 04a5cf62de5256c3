/*
 * Turns operations on a cash register into calls of a vendor's native library. Public methods put
 * the arguments in the order the library takes and pass them to one private checked call, which
 * encodes texts, calls the function, examines the result code and logs a failure before throwing
 * it on. Answers that carry data are decoded afterwards, from a packet or from buffers that the
 * library has filled. The driver keeps no state but the library, so the order of operations, such
 * as opening a document before adding positions, is left to the caller.
 */
import type { CheckData } from '#shared/domain/check-record.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { TAG_VALUES } from '#shared/domain/receipt-rules.ts';
import { logger } from '#shared/logger/logger.ts';
import { FRDriverException, NativeLibraryError } from '../../../errors.ts';
import { PIRIT_ERROR_CODES } from '../../../pirit-codes.ts';
import {
  dataToPiritResponse,
  dataToStringArray,
  decodeWithEncoding,
  encodeString,
  type PiritResponse,
} from './answers.ts';
import { checkError } from './errors.ts';
import type { MData, PiritFunctionName, PiritNativeLibrary } from './library.ts';

/** The commands that go through the library's general functions. */
export const COMMAND = { finishDocument: 0x31, payment: 0x47 } as const;

/**
 * The three integers as the library wrote them; their bits aren't interpreted here.
 */
export interface PiritStatusFlags {
  fatalFlags: number;
  currentFlags: number;
  documentStatus: number;
}

type Opening = [docType: number, numDepart: number, nameCashier: string, docNumber: number];
type Goods = [
  goodsName: string,
  barcode: string,
  quantity: number,
  price: number,
  taxNumber: number,
  numGoodsPos: number,
  numDepart: number,
];

/**
 * Bytes set aside for the answer to one information request; the text in it ends at the first
 * zero.
 */
const INFO_LENGTH = 256;
/** Payments of higher types, such as advances, go without the data of a card's transaction. */
const LAST_TYPE_WITH_TRANSACTION = 12;

/**
 * Empty texts for places of a call that stay unused. They are encoded like other texts, so the
 * library gets a pointer to a single zero byte, not a null.
 */
const nothing = (count: number) => Array<string>(count).fill('');

/**
 * Refuses NaN and the infinities as well as other types, before they could reach native code as a
 * number.
 */
function validateNumber(name: string, value: unknown): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) throw new Error(`Invalid number value: ${name}`);
  return value;
}

/**
 * The sum as text with two decimals, rounded in decimal arithmetic: 10.005 gives "10.01". What
 * isn't a finite number gives "0.00" instead of a failure.
 */
function formatSum(sum: number): string {
  try {
    return new Decimal(String(validateNumber('sum', sum))).toFixed(2);
  } catch {
    return '0.00';
  }
}

/** A Pirit register through its vendor's library: one call an operation. Texts are encoded, numbers pass as they are. */
export class PiritNativeDriver {
  readonly lib: PiritNativeLibrary;

  constructor(lib: PiritNativeLibrary) {
    this.lib = lib;
  }

  /**
   * These fields are filled before the constructor's body sets the library. That works because the
   * function that command returns looks the library up only when called.
   */
  openPort = this.command<[port: string, speed: number]>('openPort');
  closePort = this.command<[]>('closePort');
  commandStart = this.command<[]>('commandStart');
  libOpenShift = this.command<[nameCashier: string]>('libOpenShift');
  libCancelDocument = this.command<[]>('libCancelDocument');
  libCashInOut = this.command<[info: string, sum: number]>('libCashInOut');

  libOpenDocument = this.command<Opening>('libOpenDocument');
  libOpenDocumentEx = this.command<[...Opening, taxN: number]>('libOpenDocumentEx');
  /**
   * The three ways to add a position share their first seven arguments and differ in what follows,
   * so the tuple types keep the order that the library expects.
   */
  libAddPosition = this.command<[...Goods, coefType: number, coefName: string, coefValue: number]>('libAddPosition');
  libAddPositionEx =
    this.command<[...Goods, signMethodCalculation: number, signCalculationObject: number]>('libAddPositionEx');
  libAddPositionLarge =
    this.command<
      [
        ...Goods,
        coefType: number,
        coefValue: number,
        signMethodCalculation: number,
        signCalculationObject: number,
        quantityName: string,
      ]
    >('libAddPositionLarge');
  libDoCheckCorrection =
    this.command<[nameCashier: string, cash: number, cashless: number, correctionFlags: number]>(
      'libDoCheckCorrection',
    );
  libPrintXReport = this.command<[nameCashier: string]>('libPrintXReport');
  libPrintZReport = this.command<[nameCashier: string, options: number]>('libPrintZReport');
  libCurrentStatusReport = this.command<[nameCashier: string]>('libCurrentStatusReport');

  libPrintString(textStr: string, attribute = 0): void {
    this.callMethod('libPrintString', textStr, attribute);
  }

  libPrintRequsit(codeReq = 0, attributeText = 0, str = ''): void {
    this.callMethod('libPrintRequsit', codeReq, attributeText, str, ...nothing(3));
  }

  getStatusFlags(): PiritStatusFlags {
    // Cells of one integer each, passed as output arguments. They hold the flags only after the
    // call has returned without a failure.
    const cells = Array.from({ length: 3 }, () => new Int32Array(1));
    this.callMethod('getStatusFlags', ...cells);
    const [fatalFlags, currentFlags, documentStatus] = cells.map(([value]) => value!) as [number, number, number];
    return { fatalFlags, currentFlags, documentStatus };
  }

  getKKTInfoStringParam(requestNum: number): string {
    const buffer = Buffer.alloc(INFO_LENGTH);
    this.callMethod('getKKTInfo', requestNum, buffer);
    return decodeWithEncoding(buffer);
  }

  getKKTInfoNumberParam(requestNum: number): number {
    const text = this.getKKTInfoStringParam(requestNum);
    // An empty answer counts as 0. Otherwise the leading digits are taken, "12 " giving 12, and a
    // text that doesn't start with a number throws, because parseInt then gives NaN.
    return text === '' ? 0 : validateNumber('requestNum', Number.parseInt(text, 10));
  }

  libSetBuyerAddress(buyerAddress: string): void {
    try {
      // The library's own failure is already in the log when it is replaced here, so the caller
      // gets one fixed code whatever the cause was.
      this.callMethod('libSetBuyerAddress', buyerAddress);
    } catch {
      throw new NativeLibraryError(PIRIT_ERROR_CODES.BUYER_ADDRESS_ERROR, 'Ошибка при указании адреса покупателя');
    }
  }

  /** The names change places here: the library wants the extra requisite before the unit. */
  libSetExtraRequisiteEx(nomenclatureCode = '', measureName = '', exReq = '', chzData?: CheckData): void {
    const { chzFois, chzDatePirit, chzNumber, getIndustryAttribute } = TAG_VALUES;
    // The last four places are filled together or left empty together, so the number of arguments
    // is 18 either way: three, eleven and four.
    const checked = chzData ? [chzFois, chzDatePirit, chzNumber, getIndustryAttribute(chzData)] : nothing(4);
    this.callMethod('libSetExtraRequisiteEx', nomenclatureCode, exReq, measureName, ...nothing(11), ...checked);
  }

  libMarkCodeValidation(markCode: string, quantity: string, itemState: number, quantityMode: number): string[] {
    // Asked for before the checked call, so that an older build gives its exception without an
    // error line in the log.
    this.requireFunction('libMarkCodeValidation');
    const answer = this.callMethod('libMarkCodeValidation', markCode, quantity, itemState, quantityMode, 1);
    // The packet's first and last pieces are cut off; an answer without inner fields gives one
    // empty text, not an empty list.
    return dataToStringArray(answer as MData);
  }

  libConfirmMarkCode(mode: number): void {
    this.requireFunction('libConfirmMarkCode');
    this.callMethod('libConfirmMarkCode', mode);
  }

  libAddMarkCode(markCode: string, itemState: number, quantityMode: number, validationResult: number): unknown {
    this.requireFunction('libAddMarkCode');
    return this.callMethod('libAddMarkCode', markCode, itemState, quantityMode, validationResult);
  }

  libAddPayment(
    typePayment: number,
    sum: number,
    infoStr: string,
    isNonCashOperation: number | string = 1,
    transactionId = '',
    additionalTransactionData = '',
  ): void {
    // The short call has no place for the non-cash sign or the transaction's data, so both are
    // dropped on this way. Here the sum goes as a number, below as text.
    if (typePayment > LAST_TYPE_WITH_TRANSACTION || !transactionId) {
      this.callMethod('libAddPaymentD', typePayment, sum, infoStr);
      return;
    }
    const fields = [String(typePayment), formatSum(sum), infoStr, String(isNonCashOperation), transactionId];
    // Tells the library how many of the ten fields count. For type 1, sum 10.005 and the id "T1"
    // it is 5, and the other five are empty; with additional data it is 6.
    const count = additionalTransactionData ? 6 : 5;
    this.callMethod('libSendCommandAsync', COMMAND.payment, count, ...fields, additionalTransactionData, ...nothing(4));
  }

  /** Finishes the document. The buyer's name and tax number change places on the way. */
  libSendCommand(cutPaper: number | string, customerAddress: string, customerInn: string, customerName: string): void {
    // Ten fields: the cut sign, the address, six empty ones, then the name before the tax number.
    // The count is taken from this list, so a field added here changes it too.
    const fields = [String(cutPaper), customerAddress, ...nothing(6), customerName, customerInn];
    this.callMethod('libSendCommand', COMMAND.finishDocument, fields.length, ...fields);
  }

  /** `docDate` in milliseconds; the register gets the day that this workstation's clock had then. */
  libDoCheckCorrectionEx(
    nameCashier: string,
    cash: number,
    cashless: number,
    sum1: number,
    sum2: number,
    sum3: number,
    correctionFlags: number,
    docDate: number,
    docNumber: string,
    correctionName: string,
    ...sumsByVat: [
      sum_18: number,
      sum_10: number,
      sum_0: number,
      sum_WT: number,
      sum_18_118: number,
      sum_10_110: number,
    ]
  ): void {
    // Checked first, since a Date made of NaN would give NaN for year, month and day.
    const date = new Date(validateNumber('docDate', docDate));
    // getMonth counts from 0 and the structure from 1: March is 2 there and 3 here.
    const day = { year: date.getFullYear(), month: date.getMonth() + 1, day: date.getDate() };
    const sums = [cash, cashless, sum1, sum2, sum3];
    this.callMethod(
      'libDoCheckCorrectionEx',
      nameCashier,
      ...sums,
      correctionFlags,
      day,
      docNumber,
      correctionName,
      ...sumsByVat,
    );
  }

  libReadSettingsTable(tableNum: number, tableIndex: number): PiritResponse {
    // A call that gives no data, or no more than a packet's head, becomes a response with empty
    // codes and no fields.
    return dataToPiritResponse(this.callMethod('libReadSettingsTable', tableNum, tableIndex) as MData | undefined);
  }

  libWriteSettingsTable(tableNum: number, tableIndex: number, data: string): unknown {
    return this.callMethod('libWriteSettingsTable', tableNum, tableIndex, data);
  }

  /**
   * Makes a method that passes its arguments on unchanged and drops the answer; a failure still
   * throws. The type argument alone fixes the order and number of the arguments.
   */
  private command<Args extends (number | string)[]>(method: PiritFunctionName) {
    return (...args: Args): void => void this.callMethod(method, ...args);
  }

  /** The checked call. Each failed one leaves one line in the log. */
  private callMethod(method: PiritFunctionName, ...args: unknown[]): unknown {
    try {
      const call = this.lib[method];
      if (!call) return this.throwNotImplementedForVersion(method);
      // Buffers, typed arrays and the day's structure pass untouched, so the library can write
      // into the caller's own memory.
      const answer = call(...args.map((arg) => (typeof arg === 'string' ? encodeString(arg) : arg)));
      // A function answers with a bare code or with a structure that holds one. An answer with
      // neither isn't checked.
      const code = typeof answer === 'number' ? answer : (answer as MData | undefined)?.errCode;
      // The details are read only if the check asks for them, and by a direct call: through
      // callMethod, a failing read would start another check. A build without that function gives
      // undefined.
      if (code !== undefined) checkError(code, () => this.lib.libGetExErrorInfo?.(1) as MData | undefined);
      return answer;
    } catch (error) {
      logger.error(`Непредвиденная ошибка в методе ${method}: ${error}`);
      throw error;
    }
  }

  /** The older build of the library lacks what marking codes need. */
  private requireFunction(method: PiritFunctionName): void {
    // callMethod makes the same test, but inside its try, where the refusal would be logged.
    if (!this.lib[method]) this.throwNotImplementedForVersion(method);
  }

  private throwNotImplementedForVersion(method: string): never {
    throw new FRDriverException(`Функция ${method} не поддерживается этой версией библиотеки ККТ.`);
  }
}
