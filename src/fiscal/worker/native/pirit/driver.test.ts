/*
 * Drives the Pirit driver against a played library, so that the arguments which reach the native
 * side can be compared byte for text. The first tests feed the error check and the packet readers
 * directly; the later ones build a whole driver from a few named functions, and whatever isn't
 * named counts as lacking in the loaded build.
 */
import koffi from 'koffi';
import { expect, it, vi } from 'vitest';
import { logger } from '#shared/logger/logger.ts';
import { type PlayedFunctions, playLibrary, readBytes } from '../../../../../stand-ins/native/library.ts';
import { DeviceNotFound, NativeLibraryError, OutOfPaperException, ShiftExceeds24Hours } from '../../../errors.ts';
import { dataToPiritResponse, dataToStringArray, encodeString } from './answers.ts';
import { PiritNativeDriver } from './driver.ts';
import { checkError } from './errors.ts';
import { PiritNativeLibrary } from './library.ts';

const log = vi.spyOn(logger, 'error').mockImplementation(() => {});

/**
 * encodeString ends the text with a zero byte; dataLength leaves it out, as a register's answer
 * counts only its content.
 */
const answer = (text: string, errCode = 0) => {
  const data = encodeString(text);
  return { errCode, data, dataLength: data.length - 1 };
};
const parts = (...texts: string[]) => texts.join('\x1c');
/**
 * Gives back what was thrown, so that a failure can be compared like a value. Work that doesn't
 * throw gives its result, which then fails the comparison.
 */
const failureOf = (work: () => unknown) => {
  try {
    return work();
  } catch (failure) {
    return failure;
  }
};
const driverOf = (functions: PlayedFunctions) =>
  new PiritNativeDriver(
    new PiritNativeLibrary('/lib/PiritLib', { platform: 'linux', load: () => playLibrary(functions) }),
  );

// For code 20 the text comes from the extended answer: four fields are joined by underscores,
// while three fields, or four that report no error, give the general message. If reading that
// answer fails itself, its own code takes the place of 20, and a missing answer leaves the code
// undefined.
it.each([
  [2001, DeviceNotFound],
  [1009, DeviceNotFound],
  [10, ShiftExceeds24Hours],
  [86, ShiftExceeds24Hours],
  [8, OutOfPaperException],
  [9, OutOfPaperException],
  [97, new NativeLibraryError(97, 'Нет соединения с ФН')],
  [1007, new NativeLibraryError(1007, 'Данные отправлены не полностью')],
  [20, new NativeLibraryError(20, 'Смена_закрыта_1_2'), answer(parts('Смена', 'закрыта', '1', '2'))],
  [20, new NativeLibraryError(20, 'Ошибка ККТ 20'), answer(parts('Смена', 'закрыта', '1'))],
  [20, new NativeLibraryError(20, 'Ошибка ККТ 20'), answer(parts('Ошибок не было', '0', '0', '0'))],
  [20, new NativeLibraryError(5, 'Не удалось прочитать данные об ошибке : 5'), answer('', 5)],
  [20, new NativeLibraryError(undefined, 'Не удалось прочитать данные об ошибке : ')],
])('code %i', (code, error, extended = undefined) => {
  expect(failureOf(() => checkError(code, () => extended))).toEqual(error);
});

it('reads an answer packet', () => {
  const read = (text: string) => dataToPiritResponse(answer(text));
  // The head takes six bytes: the start byte, "!" as the id 0x21, two characters of command and
  // two of error code. The empty field between the two texts is dropped.
  expect(read(`\x02!2E01${parts('', 'Касса', '', '5')}\x03A7`)).toEqual({
    id: 0x21,
    cmdCode: '2E',
    errorCode: '01',
    data: ['Касса', '5'],
  });
  // Without a separator in the payload there are no fields, even though text is there.
  expect(read('\x02!2E00Касса\x03A7').data).toEqual([]);
  // With no end byte the payload runs to the end of the data.
  expect(read(`\x02!2E00${parts('a', 'b')}`).data).toEqual(['a', 'b']);
  // A head alone, exactly six bytes, counts as no answer.
  expect(read('\x02!2E00')).toEqual({ id: 0, cmdCode: '', errorCode: '', data: [] });
  // The first piece holds the head and the last the checksum, so only the two between them remain.
  expect(dataToStringArray(answer(parts('\x02!5000first', 'second', 'third', '\x03A7')))).toEqual(['second', 'third']);
  expect(dataToStringArray(answer('one'))).toEqual(['']);
});

it('puts every text where the register prints it', () => {
  const sent: (string | number)[][] = [];
  // Numbers are kept as they came and buffers are read back into text. The answer 0 lets the call
  // pass the error check.
  const record = (...args: unknown[]) => {
    sent.push(args.map((arg) => (typeof arg === 'number' ? arg : readBytes(arg))));
    return 0;
  };
  const names = ['libSendCommand', 'libSendCommandAsync', 'libSetExtraRequisiteEx', 'libAddPaymentD', 'libPrintString'];
  const driver = driverOf(Object.fromEntries(names.map((name) => [name, record])));
  const empty = (count: number) => Array(count).fill('');

  driver.libSendCommand(1, 'a@b.ru', '7700000000', 'Ёлка «Юг» №1 ₽');
  // Ten fields follow the command. The quotation marks become plain ones, and the rouble sign,
  // which the code page lacks, becomes "?".
  expect(sent.pop()).toEqual([0x31, 10, '1', 'a@b.ru', ...empty(6), 'Ёлка "Юг" №1 ?', '7700000000']);
  driver.libAddPayment(1, 10.005, 'карта', undefined, 'T1');
  // The count is 5, yet ten fields are sent: five filled and five empty. The sum 10.005 arrives as
  // the text "10.01".
  expect(sent.pop()).toEqual([0x47, 5, '1', '10.01', 'карта', '1', 'T1', ...empty(5)]);
  driver.libAddPayment(1, Number.NaN, '', 0, 'T1', 'RRN');
  expect(sent.pop()).toEqual([0x47, 6, '1', '0.00', '', '0', 'T1', 'RRN', ...empty(4)]);
  driver.libAddPayment(13, 10, '', 1, 'T1');
  // Type 13 is above the last type with a transaction, so the short call is used in spite of the
  // id, and the sum stays a number.
  expect(sent.pop()).toEqual([13, 10, '']);
  driver.libSetExtraRequisiteEx('KM', 'шт', 'ещё', { reqId: 'a', reqTimestamp: 1 });
  expect(sent.pop()).toEqual(['KM', 'ещё', 'шт', ...empty(11), '030', '21112023', '1944', 'UUID=a&Time=1']);
});

it('names what the loaded build lacks, and gives the day of this clock to a correction', () => {
  let day: unknown;
  const driver = driverOf({
    libDoCheckCorrectionEx(...args: unknown[]) {
      // The day is the eighth argument: the cashier, five sums and the flags stand before it.
      day = koffi.decode(args[7] as never, 'MPiritDateStruct');
      return 0;
    },
    libSetBuyerAddress: () => 1009,
  });
  log.mockClear();
  expect(failureOf(() => driver.libConfirmMarkCode(1))).toMatchObject({
    message: expect.stringMatching(/libConfirmMarkCode не поддерживается/),
  });
  // The missing function is noticed before the checked call begins, so nothing is logged.
  expect(log).not.toHaveBeenCalled();
  expect(failureOf(() => driver.libSetBuyerAddress('a'))).toMatchObject({ code: 3001 });
  // The checked call logs the library's code 1009 before the driver replaces the failure with its
  // own code.
  expect(log).toHaveBeenCalledOnce();
  // Half an hour past local midnight: east of Greenwich the UTC day is still the 4th, so a day
  // taken in UTC would show. Month index 2 is March, sent as 3.
  const date = new Date(2024, 2, 5, 0, 30).getTime();
  driver.libDoCheckCorrectionEx('И', 1, 2, 3, 4, 5, 0, date, '1', '', 1, 2, 3, 4, 5, 6);
  expect(day).toEqual({ year: 2024, month: 3, day: 5 });
});
