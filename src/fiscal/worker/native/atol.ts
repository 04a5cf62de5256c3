import { FR_COMMON_ERROR_TEXT } from '#shared/domain/fiscal-registers.ts';
import { NativeLibraryError } from '../../errors.ts';
import { ATOL_FUNCTIONS, ATOL_INTERFACE_VERSION } from '../atol/codes.ts';
import { HandleDriver } from './handle-driver.ts';
import { type ForeignFunctions, NativeLibrary } from './library.ts';

export const ATOL_LIB_ERROR_CODES = {
  OK: 0,
  NO_CONNECTION: -1,
  COM_BLOCKED: -3,
  INVALID_PARAM: -6,
  NOT_SUPPORTED: -12,
  INTERNAL_BUSY: -14,
  INVALID_MODE: -16,
  CHECK_CLOSED: -3801,
  NO_PAPER: -3807,
  SHIFT_EXCEEDED_24_HOURS: -3822,
  SHIFT_ALREADY_CLOSED: -3828,
  SHIFT_OPENED: -3837,
  INVALID_FIELD_NUMBER: -3841,
  REPORT_CANCELLED: -3883,
  INVALID_REGISTER_NUMBER: -3901,
  INTERFACE_ERROR: -3910,
} as const;

/** Any other code keeps the library's own words. */
const COMMON_TEXTS: Readonly<Record<number, string>> = {
  [ATOL_LIB_ERROR_CODES.NO_CONNECTION]: FR_COMMON_ERROR_TEXT.DEVICE_NOT_FOUND,
  [ATOL_LIB_ERROR_CODES.COM_BLOCKED]: FR_COMMON_ERROR_TEXT.DEVICE_NOT_FOUND,
  [ATOL_LIB_ERROR_CODES.INTERNAL_BUSY]: FR_COMMON_ERROR_TEXT.DEVICE_NOT_FOUND,
  [ATOL_LIB_ERROR_CODES.SHIFT_EXCEEDED_24_HOURS]: FR_COMMON_ERROR_TEXT.SHIFT_EXCEEDED_24_HOURS,
  [ATOL_LIB_ERROR_CODES.SHIFT_ALREADY_CLOSED]: FR_COMMON_ERROR_TEXT.SHIFT_ALREADY_CLOSED,
  [ATOL_LIB_ERROR_CODES.NO_PAPER]: FR_COMMON_ERROR_TEXT.NO_PAPER,
};

export class AtolNativeLibrary extends NativeLibrary {
  /** The least status of a call that succeeded. */
  readonly okResultCode = ATOL_LIB_ERROR_CODES.OK;
  readonly functions = this.bind(ATOL_FUNCTIONS);
  readonly fptr: unknown;

  constructor(libPath: string, foreign?: ForeignFunctions) {
    super(libPath, { supportedOs: ['win32', 'linux'] }, foreign);
    this.fptr = this.functions.CreateFptrInterface?.(ATOL_INTERFACE_VERSION);
  }
}

type Method = keyof typeof ATOL_FUNCTIONS;
/** One call: its values follow the register's handle. */
export type AtolStep = readonly [method: Method, ...args: (number | string)[]];
/** One value, and how it is read. */
export type AtolReading = readonly [
  read: 'decodeToInt' | 'decodeToIntTuple' | 'decodeToAmount' | 'stringifyResult',
  method: Method,
];

/** ATOL's registers through the library before `libfptr10`: values are put in one by one, then a command takes them. */
export class AtolNativeDriver extends HandleDriver<typeof ATOL_FUNCTIONS> {
  constructor(libPath: string, foreign?: ForeignFunctions) {
    super(new AtolNativeLibrary(libPath, foreign));
  }

  /** Calls one function after the other; the first failure ends it. */
  run(steps: readonly AtolStep[]): void {
    for (const [method, ...args] of steps) this.callMethod(method, ...args);
  }

  /** Runs the steps and reads what they have left, at once: another reading in between would leave something else. */
  read(steps: readonly AtolStep[], readings: readonly AtolReading[]): unknown[] {
    this.run(steps);
    return readings.map(([read, method]) => this[read](method));
  }

  decodeToInt(method: Method): number {
    return this.decode(method, 1)[0]!;
  }

  decodeToIntTuple(method: Method): number[] {
    return this.decode(method, 3);
  }

  decodeToAmount(method: Method): number {
    const cell = new Float64Array(1);
    this.callMethod(method, cell);
    return cell[0]!;
  }

  stringifyResult(method: Method): string {
    return this.stringifyMethodResult(method);
  }

  private decode(method: Method, count: number): number[] {
    const cells = Array.from({ length: count }, () => new Int32Array(1));
    this.callMethod(method, ...cells);
    return cells.map((cell) => cell[0]!);
  }

  protected isSuspicious(status: unknown): boolean {
    return Number(status) < this.library.okResultCode;
  }

  protected checkLastResult(): void {
    const cell = new Int32Array(1);
    const status = Number(this.callDirectly('get_ResultCode', cell));
    if (status < this.library.okResultCode) {
      throw new NativeLibraryError(status, FR_COMMON_ERROR_TEXT.DEVICE_NOT_FOUND);
    }
    const code = cell[0]!;
    const isParameter = code === ATOL_LIB_ERROR_CODES.INVALID_PARAM;
    const description = this.stringifyMethodResult(isParameter ? 'get_BadParamDescription' : 'get_ResultDescription');
    if (code !== ATOL_LIB_ERROR_CODES.OK) throw new NativeLibraryError(code, COMMON_TEXTS[code] ?? description);
  }
}
