/*
 * Pins down how the register's status and the marking system's record combine into what the views
 * show. The table covers single codes, where each failed check counts separately. The last test
 * covers rows of codes, where a code counts once however many of its checks failed, and the order
 * in which the worst codes are picked.
 */
import { expect, test } from 'vitest';
import type { ChzStatus } from '#shared/domain/check-record.ts';
import { getMarkCheckStatus, getMarksCheckStatus, worstMarks } from './status.ts';

/**
 * Without a record the field stays undefined, as for a code that the marking system wasn't asked
 * about.
 */
const mark = (status: string, record?: ChzStatus) => ({
  value: 'code',
  status,
  chzCheckResult: record && { mark: 'code', status: record },
});
const failed = (errorCount: number, errorType: string) => ({ status: 'FAILED', errorCount, errorType });

// Checking in progress outranks a failure already known. When both checks failed the count is 2,
// and INVALID decides the type: TIMEOUT_ERROR with INVALID gives FAILED, but with UNKNOWN it stays
// TIMEOUT_ERROR.
test.each<[register: string, record: ChzStatus | undefined, view: object]>([
  ['IN_PROGRESS', 'INVALID', { status: 'IN_PROGRESS' }],
  ['INITIAL', undefined, { status: 'IN_PROGRESS' }],
  ['SUCCESS', 'INITIAL', { status: 'IN_PROGRESS' }],
  ['SUCCESS', 'UNKNOWN', failed(1, 'UNKNOWN')],
  ['SUCCESS', 'INVALID', failed(1, 'FAILED')],
  ['TIMEOUT_ERROR', 'UNKNOWN', failed(2, 'TIMEOUT_ERROR')],
  ['TIMEOUT_ERROR', 'INVALID', failed(2, 'FAILED')],
  ['FAILED', undefined, failed(1, 'FAILED')],
  ['UNKNOWN', 'OK', failed(1, 'UNKNOWN')],
  ['SUCCESS', 'EMERGENCY_MODE', { status: 'EMERGENCY' }],
  ['SUCCESS', 'OK', { status: 'SUCCESS' }],
  ['SUCCESS', 'NOT_CHECKING', { status: 'SUCCESS' }],
  ['SUCCESS', undefined, { status: 'SUCCESS' }],
])('register %s, marking system %s', (register, record, view) => {
  expect(getMarkCheckStatus(mark(register, record))).toEqual(view);
});

test('a row shows its worst code, and counts each that failed once', () => {
  const good = mark('SUCCESS', 'OK');
  expect(getMarksCheckStatus([])).toEqual({ status: null });
  expect(getMarksCheckStatus([good, good])).toEqual({ status: 'SUCCESS' });
  // Three checks failed here on two codes, hence 2. A row gives no error type, as its codes may
  // differ in it.
  expect(getMarksCheckStatus([good, mark('FAILED', 'INVALID'), mark('UNKNOWN')])).toEqual({
    status: 'FAILED',
    errorCount: 2,
    errorType: null,
  });
  expect(getMarksCheckStatus([mark('FAILED'), mark('IN_PROGRESS')])).toEqual({ status: 'IN_PROGRESS' });
  const refused = mark('SUCCESS', 'INVALID');
  // This name hides the view helper above throughout the test, so the expected view is spelled out
  // there.
  const failed = mark('FAILED', 'UNKNOWN');
  const missed = mark('SUCCESS', 'UNKNOWN');
  expect(worstMarks([good, missed, failed, refused])).toMatchObject({ worst: [refused], isRefused: true });
  expect(worstMarks([good, missed, failed])).toMatchObject({ worst: [failed], isUnchecked: false });
  expect(worstMarks([good, missed])).toMatchObject({ worst: [missed], isUnchecked: true });
});
