/*
 * Feeds typed values through the customer schema and compares what comes out, or the first error
 * with its path. One table covers both, since the helper turns a validation error into a string.
 * The cases about dates carry a name too, so that the rule asking for something to identify the
 * buyer is met.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ValidationError } from 'yup';
import { getCounterpartySchema } from './schema.ts';
import { getFormDefaults, type RequiredFields } from './values.ts';

// Months count from 0, so this is 20 May 2026, 15:00: that day's date passes and the 21st fails.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 4, 20, 15) }));
afterEach(() => void vi.useRealTimers());

/**
 * One letter over the limit of 255; cut by one it just fits, even with spaces around, as they are
 * trimmed before the length is checked.
 */
const LONG = 'я'.repeat(256);
const fio = (lastName: string) => ({ fio: { lastName, firstName: '', middleName: '' } });

/** What the form hands on of the typed fields, or the first field that fails and why. */
function submit(typed: object, required: RequiredFields = []) {
  try {
    // The defaults fill in what a case doesn't type, but a field given as undefined overrides its
    // default and so tests the missing value.
    const values = getCounterpartySchema(required).validateSync({ ...getFormDefaults(), ...typed });
    return Object.fromEntries(Object.keys(typed).map((name) => [name, values[name as keyof typeof values]]));
  } catch (failure) {
    // Any other error is a broken test, not a refused value.
    if (!(failure instanceof ValidationError)) throw failure;
    return `${failure.path}: ${failure.message}`;
  }
}

// The third item lists the required fields, none if left out. The long address has 60 + 1 + 195 +
// 2 = 258 characters.
test.each<[object, object | string, RequiredFields?]>([
  [{ phone: ' +7 (912) 345-67-89 ' }, { phone: '+7(912)345-67-89' }],
  [{ phone: '+7(912)-345' }, expect.stringContaining('phone: ')],
  [{ phone: '1234' }, expect.stringContaining('phone: ')],
  [{ phone: '12345' }, { phone: '12345' }],
  [{ ...fio('Ким'), phone: ' ' }, expect.stringMatching(/^phone: .*required/), ['phone']],
  [{ email: 'a@bc' }, 'email: to have at least one dot'],
  [{ email: `${'a'.repeat(60)}@${'bc.'.repeat(65)}ru` }, expect.stringContaining('email: ')],
  [
    { ...fio('Ким'), birthDate: '15.03.1990' },
    { ...fio('Ким'), birthDate: '1990-03-15 00:00:00' },
  ],
  [{ ...fio('Ким'), birthDate: '15.03.90' }, 'birthDate: is valid date'],
  [{ ...fio('Ким'), birthDate: '31.02.2000' }, 'birthDate: is valid date'],
  [
    { ...fio('Ким'), birthDate: '20.05.2026' },
    { ...fio('Ким'), birthDate: '2026-05-20 00:00:00' },
  ],
  [{ ...fio('Ким'), birthDate: '21.05.2026' }, 'birthDate: is valid date'],
  [{ ...fio('Ким'), birthDate: '' }, 'birthDate: is required', ['birthDate']],
  [fio(LONG), expect.stringContaining('fio.lastName: ')],
  [fio(` ${LONG.slice(1)} `), fio(LONG.slice(1))],
  [{ phone: '12345', ...fio(' ') }, 'fio: fio is required', ['fio']],
  [{ description: 'Ждёт звонка' }, ': Укажите имя, телефон, карту или почту'],
  [
    { phone: '12345', sex: undefined, birthDate: undefined, statusCheck: undefined },
    { phone: '12345', sex: '', birthDate: '', statusCheck: 'IGNORE' },
  ],
])('%o becomes %o', (typed, expected, required) => {
  expect(submit(typed, required)).toEqual(expected);
});
