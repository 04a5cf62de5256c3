/*
 * Checks how both generations of ATOL drivers turn the codes of their library into errors. Played
 * functions take the place of the real library, so each test chooses the code, the text and the
 * status that the driver meets. The tests compare the thrown value and, in places, the log lines,
 * for which the logger is replaced by a spy that is emptied after each test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { FR_COMMON_ERROR_TEXT } from '#shared/domain/fiscal-registers.ts';
import { logger } from '#shared/logger/logger.ts';
import { type PlayedFunctions, playLibrary, writeNumber, writeText } from '../../../../stand-ins/native/library.ts';
import {
  DeviceNotFound,
  NativeLibraryError,
  OutOfPaperException,
  ShiftAlreadyClosedException,
  ShiftExceeds24Hours,
} from '../../errors.ts';
import { AtolNativeDriver } from './atol.ts';
import { Atol10NativeDriver } from './atol10.ts';

const log = vi.spyOn(logger, 'error').mockImplementation(() => {});
afterEach(() => void log.mockClear());

const foreign = (functions: PlayedFunctions) => ({ platform: process.platform, load: () => playLibrary(functions) });
/**
 * Gives back what was thrown, so that `toBe` can compare it by identity. Work that doesn't fail
 * gives its result instead, which then doesn't match the expected error.
 */
const failureOf = (work: () => unknown) => {
  try {
    return work();
  } catch (failure) {
    return failure;
  }
};

/** A library of generation 10 in which every command ends in the given state. */
function atol10(code: number, text: string, status = -1) {
  // Shared by the functions below: resetting clears the code and text, and `readings` notes the
  // room offered at each request for the description.
  const state = { code, text, readings: [] as number[] };
  const driver = new Atol10NativeDriver(
    '/lib/libfptr10',
    foreign({
      libfptr_create: () => 0,
      libfptr_open: () => status,
      libfptr_error_code: () => state.code,
      libfptr_error_description(_: unknown, buffer: unknown, capacity: number) {
        state.readings.push(capacity);
        return writeText(buffer, capacity, state.text);
      },
      libfptr_reset_error: () => void Object.assign(state, { code: 0, text: '' }),
      libfptr_set_settings: () => 0,
      // Returns undefined, which the driver takes as a reason to ask for the error state.
      libfptr_set_param_str: () => {},
      libfptr_process_json: () => 0,
    }),
  );
  return { driver, state };
}

it.each([
  [1, DeviceNotFound],
  [2, DeviceNotFound],
  [3, DeviceNotFound],
  [4, DeviceNotFound],
  [44, OutOfPaperException],
  [68, ShiftExceeds24Hours],
  [73, ShiftAlreadyClosedException],
])('generation 10: code %i is an error that everybody knows; one line tells of it, none is left', (code, error) => {
  const { driver, state } = atol10(code, 'x');
  // The same object, not an equal one: the common errors are shared values, and the library's text
  // "x" is left out of them.
  expect(failureOf(() => driver.open({}))).toBe(error);
  expect(log.mock.calls).toEqual([[`Непредвиденная ошибка при вызове метода libfptr_open : ${error}`]]);
  expect(state.code).toBe(0);
});

it('generation 10: any other code keeps the words of the library, however long', () => {
  const text = 'Смена открыта. '.repeat(10);
  const { driver, state } = atol10(83, text);
  expect(failureOf(() => driver.open({}))).toEqual(new NativeLibraryError(83, text));
  // The text has 150 characters. The first attempt offers room for 64, the second for 151, which
  // is the text and its end.
  expect(state.readings).toEqual([64, text.length + 1]);
  // Status -1 makes the driver ask, but code 0 then says that nothing went wrong.
  expect(() => atol10(0, '').driver.open({})).not.toThrow();
  // A command without an answer of its own is always asked about.
  expect(failureOf(() => atol10(9, 'Неверно', 0).driver.run({}))).toEqual(new NativeLibraryError(9, 'Неверно'));
});

/** An older library in which every command ends with a result; `status` is that of the question for it. */
const atol = (code: number, status = 0) =>
  new AtolNativeDriver(
    '/lib/libfptr',
    foreign({
      CreateFptrInterface: () => 7n,
      // Below 0, so each call of it makes the driver ask for the result code.
      GetStatus: () => -1,
      get_ResultCode(_: unknown, cell: unknown) {
        writeNumber(cell, 'int', code);
        return status;
      },
      get_ResultDescription: (_: unknown, buffer: unknown, capacity: number) => writeText(buffer, capacity, 'Описание'),
      get_BadParamDescription: (_: unknown, buffer: unknown, capacity: number) =>
        writeText(buffer, capacity, 'Параметр'),
      get_Date(_: unknown, ...cells: unknown[]) {
        // Fills the cells with 1, 2, 3 in the order in which they are passed.
        for (const [index, cell] of cells.entries()) writeNumber(cell, 'int', index + 1);
        return 0;
      },
    }),
  );

// Result -6 is the one for which the driver takes the description of the parameter; -3837 has no
// common text and keeps the library's description.
it.each([
  [-1, FR_COMMON_ERROR_TEXT.DEVICE_NOT_FOUND],
  [-3, FR_COMMON_ERROR_TEXT.DEVICE_NOT_FOUND],
  [-14, FR_COMMON_ERROR_TEXT.DEVICE_NOT_FOUND],
  [-3822, FR_COMMON_ERROR_TEXT.SHIFT_EXCEEDED_24_HOURS],
  [-3828, FR_COMMON_ERROR_TEXT.SHIFT_ALREADY_CLOSED],
  [-3807, FR_COMMON_ERROR_TEXT.NO_PAPER],
  [-6, 'Параметр'],
  [-3837, 'Описание'],
])('older generation: result %i reads "%s"', (code, text) => {
  expect(failureOf(() => atol(code).run([['GetStatus']]))).toEqual(new NativeLibraryError(code, text));
  expect(log).toHaveBeenCalledOnce();
});

it('older generation: a library that can tell nothing ends the call', () => {
  const silent = new NativeLibraryError(-5, FR_COMMON_ERROR_TEXT.DEVICE_NOT_FOUND);
  // Here the question itself fails with -5, so that status becomes the code of the error and the
  // cell's 0 is not looked at.
  expect(failureOf(() => atol(0, -5).run([['GetStatus']]))).toEqual(silent);
  expect(() => atol(0).run([['GetStatus']])).not.toThrow();
  // `get_Date` answers 0, so the values are returned without a question about the result.
  expect(atol(0).decodeToIntTuple('get_Date')).toEqual([1, 2, 3]);
});
