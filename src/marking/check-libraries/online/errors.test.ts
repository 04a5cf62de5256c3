/*
 * Pins how status and body together decide the failure kind: 403 means a refused token only when
 * its body reads as JSON, and 408, 429 and 503 outweigh the error word they carry.
 */
import { expect, test } from 'vitest';
import { failureOfStatus } from './errors.ts';

const word = '{"code":5,"description":"Нет"}';
const page = '<html>Access denied</html>';

test.each([
  [401, page, 'Unauthorized'],
  [403, '{}', 'Unauthorized'],
  [403, page, 'ChestnyZnakNoConnectionException'],
  [400, word, 'ChestnyError'],
  [400, '{}', 'ChestnyZnakNoConnectionException'],
  [404, page, 'ChestnyZnakNoConnectionException'],
  [408, word, 'ChestnyZnakNoConnectionException'],
  [429, word, 'ChestnyZnakNoConnectionException'],
  [503, word, 'ChestnyZnakNoConnectionException'],
])('%s %s', (status, text, kind) => {
  expect(failureOfStatus(status, text).kind).toBe(kind);
});
