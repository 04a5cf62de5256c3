/*
 * Runs each known status through its mapper and compares the whole row of results.
 */
import { expect, test } from 'vitest';
import { mapChzStatus, mapFRStatus } from './mark-status.ts';

test('the statuses of both checks become what the cashier is shown', () => {
  const register = ['SUCCESS', 'FAILED', 'UNKNOWN', 'TIMEOUT_ERROR', 'INITIAL', 'IN_PROGRESS', undefined] as const;
  expect(register.map(mapFRStatus)).toEqual(['OK', 'INVALID', 'INVALID', 'INVALID', undefined, undefined, undefined]);
  const markingSystem = ['OK', 'UNKNOWN', 'INVALID', 'EMERGENCY_MODE'] as const;
  expect(markingSystem.map(mapChzStatus)).toEqual(['OK', 'INVALID', 'INVALID', 'EMERGENCY_MODE']);
  // `as never` gets a status outside the type past the compiler, to reach the default branch. The
  // message begins with a space, and the pattern is anchored on it.
  expect(() => mapChzStatus('NOT_CHECKING' as never)).toThrow(/^ Неизвестный статус проверки в ЧЗ NOT_CHECKING$/);
});
