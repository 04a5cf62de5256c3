/*
 * Follows failures from the place where they arise to the words on the cashier's screen. They are
 * flattened into records and rebuilt, told apart by class, looked up in the global scope, and
 * finally sorted into texts fit for people and texts replaced by advice.
 */
import { expect, test } from 'vitest';
import { RequiredSumByTaxValueException, TaxSystemHelperException, UzposError } from './application-exceptions.ts';
import { decodeError, encodeError, isCustomError } from './custom-error.ts';
import { FRErrors } from './device-catalogues.ts';
import { DriverError } from './driver-error.ts';
import { wordsForCashier } from './for-cashier.ts';

test('errors keep name, message and fields as a plain record', () => {
  // The name stands in `extra` too because the class sets it as a field of its own, which the
  // spread copies; the message isn't enumerable and stays out.
  const record = structuredClone(encodeError(new DriverError(-1, 'нет связи')));
  expect(record).toEqual({
    errorName: 'DriverError',
    message: '-1 нет связи',
    extra: { name: 'DriverError', code: -1, info: 'нет связи' },
  });
  expect(decodeError(record)).toMatchObject({ name: 'DriverError', message: '-1 нет связи', code: -1 });
  expect(new DriverError(-6, 'что угодно').message).toBe('Ошибка обмена данными с весами');
  // Only a missing `errorName` disqualifies a value, so an empty one still counts.
  expect([undefined, null, {}, { errorName: '' }].map(isCustomError)).toEqual([false, false, false, true]);
});

test('exceptions are told apart by class, and their texts may be put into other words', () => {
  const split = new RequiredSumByTaxValueException();
  expect(split).toBeInstanceOf(TaxSystemHelperException);
  // These classes set no name, so they inherit the standard one.
  expect([split.name, split.message]).toEqual(['Error', '']);
  const error = new UzposError('E_POS_ERROR', 'Нет ответа');
  error.msg = `Оплата не прошла: ${error.msg}`;
  expect(`${error}`).toBe('UzposError: Оплата не прошла: Нет ответа');
});

test('a device catalogue may be defined after its first reader', () => {
  const read = () => FRErrors.OutOfPaperException;
  // The property is read inside a function because the lookup itself throws while the global is
  // undefined.
  expect(read).toThrow(/^global\.OutOfPaperException не определена/);
  const noPaper = new Error('Нет бумаги');
  Object.assign(globalThis, { OutOfPaperException: noPaper });
  expect(read()).toBe(noPaper);
  // The global scope outlives this test, so the name is taken out again.
  Reflect.deleteProperty(globalThis, 'OutOfPaperException');
});

// Where no words are given, the general advice is expected. The register's prefix is cut off
// before the text is judged: "порт занят" passes for its Cyrillic letters, while "x is not a
// function" is left as a plain English error and refused.
test.each<[string, unknown, string | undefined]>([
  ['words for people', new Error('Нет бумаги'), 'Нет бумаги'],
  ["a device's own words", new DriverError(5, 'Paper jam'), '5 Paper jam'],
  ["the program's words", new TypeError("Cannot read properties of undefined (reading 'id')"), undefined],
  ['the same from another process', new Error('SqliteError: database is locked'), undefined],
  ["a programmer's words", new Error('Not a whole number of kopecks: 1.5'), undefined],
  ["the system's words", new Error('spawn lpstat ENOENT'), undefined],
  ["a register's words", new Error('Неизвестная ошибка метода readSn: порт занят'), 'порт занят'],
  ["a programmer's words from there", new Error('Неизвестная ошибка метода readSn: x is not a function'), undefined],
  ['of a full disk', new Error('SqliteError: database or disk is full'), expect.stringContaining('нет места') as never],
  ['no words', new Error(''), undefined],
  ['nothing', null, undefined],
])('the cashier reads %s or what to do', (_, failure, words) => {
  expect(wordsForCashier(failure)).toEqual(words ?? expect.stringContaining('закройте кассу и запустите снова'));
});
