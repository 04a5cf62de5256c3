/*
 * Drives ATOL registers through `libfptr10`, whose commands are tasks written as JSON. The library
 * object binds the functions and creates one handle; the driver puts a task into a parameter, has
 * it processed and reads the answer from the same parameter. Answers that look like a failure lead
 * to `checkLastResult`, which reads the error state, clears it and throws either an error shared
 * by all makers or one with the library's own words.
 */
import {
  DeviceNotFound,
  type FRException,
  NativeLibraryError,
  OutOfPaperException,
  ShiftAlreadyClosedException,
  ShiftExceeds24Hours,
} from '../../errors.ts';
import { ATOL_10_FUNCTIONS } from '../atol10/codes.ts';
import { HandleDriver } from './handle-driver.ts';
import { type ForeignFunctions, NativeLibrary } from './library.ts';

export const LIBRARY_BASE_NAME = 'libfptr10';
/** The version of the library that this driver is built for. */
export const CURRENT_LIBRARY_VERSION = '10.10.8.0';
export const ATOL_10_LIBRARY_NAME = `${LIBRARY_BASE_NAME}_${CURRENT_LIBRARY_VERSION}`;

export const ATOL_10_PARAMETER_ID = {
  LIBFPTR_PARAM_JSON_DATA: 65645,
  LIBFPTR_PARAM_CUT_TYPE: 65552,
} as const;

export const ATOL10_LIB_ERROR_CODES = {
  OK: 0,
  ERROR_CONNECTION_DISABLED: 1,
  ERROR_NO_CONNECTION: 2,
  ERROR_PORT_BUSY: 3,
  ERROR_PORT_NOT_AVAILABLE: 4,
  ERROR_INVALID_SETTINGS: 9,
  ERROR_INVALID_MODE: 12,
  ERROR_NOT_LOADED: 14,
  ERROR_UNKNOWN: 15,
  ERROR_NO_PAPER: 44,
  ERROR_PRINTER_FAULT: 46,
  ERROR_SHIFT_EXPIRED: 68,
  ERROR_DENIED_IN_CLOSED_SHIFT: 73,
  ERROR_DENIED_IN_OPENED_SHIFT: 83,
  ERROR_FN_EXCHANGE: 115,
} as const;

/** Any other code keeps the library's own words. */
const SHARED_ERRORS: Readonly<Record<number, FRException>> = {
  [ATOL10_LIB_ERROR_CODES.ERROR_CONNECTION_DISABLED]: DeviceNotFound,
  [ATOL10_LIB_ERROR_CODES.ERROR_NO_CONNECTION]: DeviceNotFound,
  [ATOL10_LIB_ERROR_CODES.ERROR_PORT_BUSY]: DeviceNotFound,
  [ATOL10_LIB_ERROR_CODES.ERROR_PORT_NOT_AVAILABLE]: DeviceNotFound,
  [ATOL10_LIB_ERROR_CODES.ERROR_SHIFT_EXPIRED]: ShiftExceeds24Hours,
  [ATOL10_LIB_ERROR_CODES.ERROR_DENIED_IN_CLOSED_SHIFT]: ShiftAlreadyClosedException,
  [ATOL10_LIB_ERROR_CODES.ERROR_NO_PAPER]: OutOfPaperException,
};

export class Atol10NativeLibrary extends NativeLibrary {
  readonly okResultCode = ATOL10_LIB_ERROR_CODES.OK;
  readonly functions = this.bind(ATOL_10_FUNCTIONS);
  readonly fptr: unknown;

  /**
   * The bound `functions` are ready here, because field initialisers run right after `super`.
   */
  constructor(libPath: string, foreign?: ForeignFunctions) {
    super(libPath, { supportedOs: ['win32', 'linux', 'darwin'] }, foreign);
    // The library returns the handle through its argument, hence the array of one cell. If the
    // function is absent, the cell stays null.
    const handle = [null];
    this.functions.libfptr_create?.(handle);
    [this.fptr] = handle;
  }
}

/** ATOL's registers through `libfptr10`: whatever they do is a task in JSON. */
export class Atol10NativeDriver extends HandleDriver<typeof ATOL_10_FUNCTIONS> {
  constructor(libPath: string, foreign?: ForeignFunctions) {
    super(new Atol10NativeLibrary(libPath, foreign));
  }

  /**
   * Falls back to the expected version if the library can't tell its own.
   */
  version(): string {
    return String(this.library.functions.libfptr_get_version_string?.() ?? CURRENT_LIBRARY_VERSION);
  }

  /**
   * The settings have to be in place before the connection; if they are refused, the exception
   * keeps `libfptr_open` from being called.
   */
  open(settings: object): void {
    this.callMethod('libfptr_set_settings', JSON.stringify(settings));
    this.callMethod('libfptr_open');
  }

  close(): void {
    this.callMethod('libfptr_close');
  }

  /** Runs a task and answers what the library left in its place. */
  run(task: object): unknown {
    this.setParamStr(ATOL_10_PARAMETER_ID.LIBFPTR_PARAM_JSON_DATA, JSON.stringify(task));
    this.processJson();
    const { LIBFPTR_PARAM_JSON_DATA } = ATOL_10_PARAMETER_ID;
    // The answer replaces the task in the same parameter, so it must be read before another task
    // is set. An empty answer becomes an empty object, since `JSON.parse` would throw on it.
    return JSON.parse(this.stringifyMethodResult('libfptr_get_param_str', LIBFPTR_PARAM_JSON_DATA) || '{}');
  }

  continuePrint(): void {
    this.callMethod('libfptr_continue_print');
  }

  errorDescription(): string {
    return this.stringifyMethodResult('libfptr_error_description');
  }

  private setParamStr(paramId: number, value: string): void {
    this.callMethod('libfptr_set_param_str', paramId, value);
  }

  private processJson(): void {
    this.callMethod('libfptr_process_json');
  }

  /** A function without a result tells of a failure in the error state alone. */
  protected isSuspicious(answer: unknown): boolean {
    // 0 and texts pass; -1, null and undefined lead to a look at the error state, which alone
    // decides whether there was a failure.
    return answer == null || (typeof answer === 'number' && answer !== this.library.okResultCode);
  }

  /**
   * The description is read before the reset, which clears it along with the code. The reset comes
   * before the throw, so that an old error isn't blamed on the next command. Code 44 throws
   * `OutOfPaperException`; code 83 has no shared error and keeps its number and description.
   */
  protected checkLastResult(): void {
    const code = Number(this.callDirectly('libfptr_error_code'));
    const description = this.errorDescription();
    this.callDirectly('libfptr_reset_error');
    if (code !== ATOL10_LIB_ERROR_CODES.OK) throw SHARED_ERRORS[code] ?? new NativeLibraryError(code, description);
  }
}
