/*
 * Drives an older ATOL register with batches of steps, each followed where needed by readings of
 * what the last command left in the driver. The facts are read once, in `create`, and decide
 * afterwards how receipts are built. Commands return no fiscal data, so opening or closing a shift
 * and printing a receipt are followed by `memory`, which reads the outcome back from the register.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { type Kopecks, toUnits, toUnitsText } from '#shared/domain/money.ts';
import { lastPrinted } from '../../complete-reference.ts';
import type { MarkValidationStatus } from '../../operations.ts';
import type { FiscalParams, LastReceipt, MemoryState, ReceiptResult } from '../../records.ts';
import type { AtolNativeDriver, AtolReading, AtolStep } from '../native/atol.ts';
import type { Remote } from '../native/process.ts';
import { NativeRegister } from '../native/register.ts';
import type { ReceiptDocument } from '../register/document.ts';
import type { Register, RegisterFacts, RegisterState } from '../register/register.ts';
import { parseTaxationTypesFromInfoKkt } from '../viki/fiscal-params.ts';
import { FORMAT_VERSIONS, PROPERTIES, REGISTERS, REPORTS } from './codes.ts';
import { enter, receiptSteps } from './steps.ts';

type Driver = Remote<AtolNativeDriver>;

/**
 * Appended as the last two readings of a batch, the date as day, month, year. `momentOf` puts them
 * in order and pads them: a time of [9, 7, 0] ends as `09:07:00`.
 */
const MOMENT: readonly AtolReading[] = [
  ['decodeToIntTuple', 'get_Date'],
  ['decodeToIntTuple', 'get_Time'],
];
const twoDigits = (value: number) => String(value).padStart(2, '0');
const momentOf = ([day = 0, month = 0, year = 0]: number[], time: number[]) =>
  `${year}-${twoDigits(month)}-${twoDigits(day)} ${time.map(twoDigits).join(':')}`;

/**
 * The number must be put before `GetRegister`, which fills the fields that the readings then
 * fetch. The results come in the order of the readings.
 */
const readRegister = (driver: Driver, name: keyof typeof REGISTERS, ...readings: AtolReading[]) =>
  driver.read([['put_RegisterNumber', REGISTERS[name]], ['GetRegister']], readings);

/**
 * Each property arrives as text, whatever it means: the taxation types are turned into a number by
 * the caller, while the format version stays a key such as '4'.
 */
async function readProperty(driver: Driver, name: keyof typeof PROPERTIES): Promise<string> {
  const steps: AtolStep[] = [['put_FiscalPropertyNumber', PROPERTIES[name]], ['ReadFiscalProperty']];
  return String((await driver.read(steps, [['stringifyResult', 'get_FiscalPropertyValue']]))[0]);
}

/** An ATOL register of an earlier generation. It checks no marking codes: it prints them. */
export class AtolRegister extends NativeRegister<Driver> implements Register {
  /**
   * `GetStatus` goes first, since the getters that are called without a command of their own tell
   * what the driver already holds.
   */
  static async create(driver: Driver) {
    await driver.run([['GetStatus']]);
    const taxationTypes = parseTaxationTypesFromInfoKkt(Number(await readProperty(driver, 'taxationTypes')));
    // A number that the table doesn't know counts as 1.05, and then parts of packs aren't told on
    // receipts.
    const version = FORMAT_VERSIONS[await readProperty(driver, 'formatVersion')] ?? '1.05';
    const facts: RegisterFacts = {
      version: await driver.stringifyResult('get_Version'),
      firmwareVersion: null,
      sn: await driver.stringifyResult('get_SerialNumber'),
      fiscal: (await driver.decodeToInt('get_Fiscal')) === 1,
      fnNumber: await readProperty(driver, 'fnNumber'),
      fiscalValidityDate: null,
      isOfflineMode: false,
      taxationTypes,
      ffd: { device: version, memory: version, vatFlag: true },
    };
    const register = new AtolRegister(driver, facts, await readProperty(driver, 'registrationNumber'));
    return { register, model: await driver.stringifyResult('get_DeviceDescription') };
  }

  /**
   * The count of unsent documents lies in a memory register and takes a batch of its own; the rest
   * comes from one `GetStatus`. The cast relies on the order of the readings, so a new one must be
   * added in both places.
   */
  async state(): Promise<RegisterState> {
    const [unsent] = await readRegister(this.driver, 'unsentDocuments', ['decodeToInt', 'get_Count']);
    const [isOpened, isTooLong, shift, date, time] = (await this.driver.read(
      [['GetStatus']],
      [
        ['decodeToInt', 'get_SessionOpened'],
        ['decodeToInt', 'get_SessionExceedLimit24'],
        ['decodeToInt', 'get_Session'],
        ...MOMENT,
      ],
    )) as [number, number, number, number[], number[]];
    return {
      isOpenedShift: isOpened === 1,
      shiftExceeds24Hours: isTooLong === 1,
      shiftNumber: String(shift),
      frDate: momentOf(date, time),
      docqueue: Number(unsent),
    };
  }

  /**
   * The newest document may be a report, so its number is read apart from the last receipt, which
   * has its own memory register.
   */
  async memory(): Promise<MemoryState> {
    const [documentNumber] = await readRegister(this.driver, 'newestDocument', ['decodeToInt', 'get_DocNumber']);
    const [cash] = await readRegister(this.driver, 'cashInDrawer', ['decodeToAmount', 'get_Summ']);
    return this.memoryOf({
      documentNumber: Number(documentNumber),
      lastReceipt: await this.#readLastReceipt(),
      shiftNumber: (await this.state()).shiftNumber,
      cashInDrawer: Number(cash),
    });
  }

  async openShift(cashier: string): Promise<FiscalParams> {
    await this.driver.run([...enter('sales', cashier), ['OpenSession']]);
    return (await this.memory()).fiscalParams;
  }

  /**
   * The number of the shift has to be read before the report.
   */
  async closeShift(cashier: string): Promise<FiscalParams> {
    // Afterwards the register speaks of the next shift.
    const { shiftNumber } = await this.state();
    await this.driver.run([...enter('closing', cashier), ['put_ReportType', REPORTS.z], ['Report']]);
    // The earlier number stands after the spread and so replaces the one from memory.
    return { ...(await this.memory()).fiscalParams, shiftNumber };
  }

  /**
   * Builds the steps and drops them: a document that can't be turned into steps throws here,
   * before the register has received anything.
   */
  check = (document: ReceiptDocument) => void this.#stepsOf(document);

  /**
   * The total handed to `lastPrinted` is the document's own, not one read from the register.
   */
  async receipt(document: ReceiptDocument): Promise<ReceiptResult> {
    await this.inDocument(() => this.driver.run(this.#stepsOf(document)));
    return lastPrinted(await this.memory(), toUnitsText(document.total));
  }

  /** The same steps: the document itself says what it corrects. */
  correction = (document: ReceiptDocument) => this.receipt(document);

  /**
   * The sign only chooses the command, and the sum is sent without it: -50000 kopecks become 500
   * with `CashOutcome`. Zero goes the way of `CashIncome`.
   */
  async cash(amount: Kopecks, cashier: string): Promise<void> {
    const sum = toUnits(Math.abs(amount) as Kopecks);
    await this.driver.run([...enter('sales', cashier), ['put_Summ', sum], [amount < 0 ? 'CashOutcome' : 'CashIncome']]);
  }

  /**
   * A `z` report isn't accepted here, as it closes the shift and needs another mode.
   */
  async report(kind: 'x' | 'accounting', cashier: string): Promise<void> {
    await this.driver.run([...enter('reports', cashier), ['put_ReportType', REPORTS[kind]], ['Report']]);
  }

  /**
   * Two lines give four steps and one footer. An empty text still prints one empty line, because
   * `split` returns a single empty string.
   */
  async text(text: string): Promise<void> {
    const lines = text.split('\n').flatMap((line): AtolStep[] => [['put_Caption', line], ['PrintString']]);
    await this.driver.run([...lines, ['PrintFooter']]);
  }

  /** A closed receipt is printed to its end by the register itself; one that was left open stands in the way. */
  async continuePrint(): Promise<void> {
    const [state] = await this.driver.read([['GetStatus']], [['decodeToInt', 'get_CheckState']]);
    // With state 0 nothing is open and no command is sent.
    if (state !== 0) await this.driver.run([['CancelCheck']]);
  }

  /** There is nothing to ask: the marking system alone knows the code. */
  async checkMark(): Promise<MarkValidationStatus> {
    // The answer is final at once, so no check is left running that would have to be polled.
    return 'SUCCESS';
  }
  /**
   * As `checkMark` keeps nothing, there is nothing to accept, cancel or clear.
   */
  async acceptMark(): Promise<void> {}
  async cancelMark(): Promise<void> {}
  async clearMarks(): Promise<void> {}

  async close(): Promise<void> {
    await this.driver.run([['put_DeviceEnabled', 0]]);
  }

  /**
   * Both `check` and `receipt` come through here, so what is tried is what gets printed. Only the
   * format 1.20 tells parts of packs.
   */
  #stepsOf(document: ReceiptDocument) {
    return receiptSteps(document, this.facts.ffd.device === '1.20');
  }

  /**
   * Reads the fields of the last receipt in one batch, and its sign separately, as that is a
   * property.
   */
  async #readLastReceipt(): Promise<LastReceipt | undefined> {
    const [document, number, sum, date, time] = (await readRegister(
      this.driver,
      'lastReceipt',
      ['decodeToInt', 'get_DocNumber'],
      ['decodeToInt', 'get_CheckNumber'],
      ['decodeToAmount', 'get_Summ'],
      ...MOMENT,
    )) as [number, number, number, number[], number[]];
    // Document number 0 means that there is no receipt yet; the sign isn't asked for then.
    if (document === 0) return undefined;
    return {
      num: String(number),
      fiscalDocumentNumber: String(document),
      sum: new Decimal(String(sum)).toFixed(2),
      fiscalDateTime: momentOf(date, time),
      fiscalSign: await readProperty(this.driver, 'documentSign'),
      fnNumber: this.facts.fnNumber,
    };
  }
}
