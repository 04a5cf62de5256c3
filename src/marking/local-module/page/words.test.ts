/*
 * Table tests for the texts the page shows about the local module: the diagnostic report, the
 * host's address, the warning on the sale page and the message of the diagnostic screen. Each
 * calls a plain function and compares its result, with no server or store.
 */
import { expect, test } from 'vitest';
import { HttpCodeIsNotSuccess, Unknown } from '../../check-libraries/local-module/errors.ts';
import { formatDiagnosticResult } from './format.ts';
import { getDiagnosticScreenStatus, warningOf } from './notice.ts';
import { normalizeHost } from './settings.ts';

/**
 * The stack is replaced by a fixed text, since a real one would differ with the place the test
 * runs from.
 */
const broken = Object.assign(new SyntaxError('not JSON'), { stack: 'SyntaxError at x' });

// The kind of result decides the shape. A plain object is printed as JSON under host and status,
// while an error of the module gives its known text alone, or "Нет данных" when its code is
// unknown.
test.each<[string, unknown, string]>([
  ['an answer', { a: 1 }, 'Host: "http://10.0.0.5:5995" \nHTTP status: "200 OK"\n \n{\n  "a": 1\n}\n'],
  ['an error of the module', new HttpCodeIsNotSuccess(503, 5030, ''), 'Локальный модуль временно недоступен'],
  ['an error that nobody knows', new HttpCodeIsNotSuccess(500, 4999, ''), 'Нет данных'],
  ['no answer', new Unknown('x'), 'Host: "http://10.0.0.5:5995" \nHTTP status: "Unknown"\n \nНет данных'],
  [
    'an unreadable answer',
    broken,
    'Host: "http://10.0.0.5:5995" \nHTTP status: "500"\n \nSyntaxError: not JSON \nStacktrace: SyntaxError at x',
  ],
  ['nothing', undefined, 'Нет данных'],
])('the diagnostic of %s', (_name, result, expected) => {
  expect(formatDiagnosticResult(result, '10.0.0.5:5995')).toBe(expected);
});

test.each([
  ['http://localhost:5995/', 'http://localhost:5995'],
  ['localhost:5995', 'localhost:5995'],
  ['10.0.0.5:5995/', 'http://10.0.0.5:5995'],
])('the host %s is shown as %s', (host, expected) => {
  expect(normalizeHost(host)).toBe(expected);
});

const OUT_OF_DATE = 'offline-check-mark.chz-local-module-out-of-date-error-text';
const NOT_WORKING = 'offline-check-mark.chz-local-module-not-working-error-text';

// Versions compare part by part: 1.10.2 passes though as text it sorts before 1.3.1, and 1.3.0 is
// already too old. An old version outweighs a sync error, an unreadable one gives no warning, and
// without a status nothing is said.
test.each([
  ['ready', '1.3.1', undefined],
  ['ready', '1.10.2', undefined],
  ['ready', '1.3.0', OUT_OF_DATE],
  ['ready', 'без номера', undefined],
  ['sync_error', undefined, NOT_WORKING],
  ['sync_error', '1.2', OUT_OF_DATE],
  [undefined, '1.2', undefined],
] as const)('the sale page warns of a module that is %s %s: %s', (status, version, expected) => {
  expect(warningOf({ status, version })).toBe(expected);
});

test('a module that can’t be asked says why', () => {
  expect(getDiagnosticScreenStatus('internal_error', 4010).message).toMatch(/^Модуль не работает\. .*логин или пароль/);
  expect(getDiagnosticScreenStatus('unknown').message).toBe('Модуль не работает. Неизвестная ошибка');
});
