/*
 * Checks the way from a failure to the sentence shown for it, in three tables: outcomes to text,
 * thrown values to a status with a message, and answer bodies to a description. The sentences are
 * matched by a telling fragment; the one beginning with "Не всё" is the general fallback.
 */
import { expect, test } from 'vitest';
import { type OrchestratorMethod, readBodyDescription, toCheckError } from './check-error.ts';
import { type CheckOutcomes, piotDiagnosticErrorToTextMapper } from './error-text.ts';

/**
 * Gives the error as a single object, while the next helper gives a list; the mapper has to take
 * both forms.
 */
const esm = (httpStatus: number): CheckOutcomes => ({ esm: { status: 'error', error: { httpStatus, message: '' } } });
const orchestrator = (httpStatus: number, method?: OrchestratorMethod, message = ''): CheckOutcomes => ({
  env: { status: 'ok' },
  orchestrator: { status: 'error', error: [{ httpStatus, method, message }] },
});

// Pairs of rows mark the borders: 204 means an unregistered register for "lm" but nothing special
// for "settings", and 500 is worth another try for "dkktList" but not for "settings".
test.each<[string, CheckOutcomes, RegExp | undefined]>([
  ['nothing', { env: { status: 'unavailable' }, esm: { status: 'ok' } }, undefined],
  ['the environment', { env: { status: 'error', error: { httpStatus: -1, message: '' } } }, /^Не всё/],
  ['an error without details', { orchestrator: { status: 'error', error: [] } }, /^Не всё/],
  ['two errors', { ...esm(-1), orchestrator: orchestrator(204, 'lm').orchestrator }, /^Не всё/],
  ['a silent ESM', esm(-1), /вовремя/],
  ['an ESM in trouble', esm(500), /Перезапустите ЕСМ/],
  ['an unknown path', esm(404), /^Не всё/],
  ['a silent orchestrator', orchestrator(-1, 'settings'), /вовремя/],
  ['an error of no method', orchestrator(204), /^Не всё/],
  ['a register that is not registered', orchestrator(204, 'lm'), /не зарегистрирована/],
  ['settings that are not there', orchestrator(204, 'settings'), /^Не всё/],
  ['an old ESM', orchestrator(400, 'settings'), /устарел/],
  ['a refused list', orchestrator(400, 'dkktList'), /^Не всё/],
  ['the ESP’s own words', orchestrator(500, 'status', ' нет ключа '), /ошибке: нет ключа$/],
  ['an ESP without words', orchestrator(500, 'status', ' '), /не называет/],
  ['an answer that may come later', orchestrator(500, 'dkktList'), /через минуту/],
  ['settings that fail', orchestrator(500, 'settings'), /^Не всё/],
])('tells of %s', (_name, outcomes, expected) => {
  const text = piotDiagnosticErrorToTextMapper(outcomes);
  if (expected) expect(text).toMatch(expected);
  else expect(text).toBeUndefined();
});

// In the Response row the inner text is blank, so the outer one is taken and trimmed to "занят". A
// thrown string has no message to offer.
test.each([
  [new DOMException('', 'TimeoutError'), -1, ''],
  [new TypeError('Failed to fetch'), 0, ''],
  [new Error(' odd '), 0, 'odd'],
  [new Response('{"error":{"text":" "},"text":" занят "}', { status: 500 }), 500, 'занят'],
  ['x', 0, ''],
])('%o is %s "%s"', async (failure, httpStatus, message) => {
  expect(await toCheckError(failure)).toEqual({ httpStatus, message });
});

// A body that isn't JSON is its own description, whereas JSON without a usable text, such as 5,
// describes nothing.
test.each([
  ['просто текст', 'просто текст'],
  ['5', ''],
  ['{"error":{"text":"первый"},"text":"второй"}', 'первый'],
  ['{"error":"текст"}', ''],
  ['', ''],
])('the description of %j', async (body, expected) => {
  expect(await readBodyDescription(new Response(body))).toBe(expected);
});
