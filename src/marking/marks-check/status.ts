import { type ChzValidationData, refusesSale } from '#shared/domain/check-record.ts';

/** What the views read of a marking code on the receipt. */
export interface CheckedMark {
  readonly value: string;
  /** How the register's check stands. */
  readonly status: string;
  /** What the marking system said; absent until it was asked. */
  readonly chzCheckResult?: ChzValidationData;
}

export type MarksCheckView =
  | { status: 'IN_PROGRESS' | 'EMERGENCY' | 'SUCCESS' | null }
  | { status: 'FAILED'; errorCount: number; errorType: 'FAILED' | 'TIMEOUT_ERROR' | 'UNKNOWN' | null };

const isChecking = ({ status, chzCheckResult }: CheckedMark) =>
  status === 'INITIAL' || status === 'IN_PROGRESS' || chzCheckResult?.status === 'INITIAL';

export const hasRegisterFailed = ({ status }: CheckedMark) => ['FAILED', 'UNKNOWN', 'TIMEOUT_ERROR'].includes(status);

export const hasMarkingSystemFailed = ({ chzCheckResult }: CheckedMark) =>
  chzCheckResult?.status === 'INVALID' || chzCheckResult?.status === 'UNKNOWN';

const isEmergency = ({ status, chzCheckResult }: CheckedMark) =>
  status === 'SUCCESS' && chzCheckResult?.status === 'EMERGENCY_MODE';

const isChecked = ({ status, chzCheckResult }: CheckedMark) =>
  status === 'SUCCESS' && (!chzCheckResult || ['OK', 'NOT_CHECKING'].includes(chzCheckResult.status));

function errorTypeOf({ status, chzCheckResult }: CheckedMark) {
  if (status === 'FAILED' || chzCheckResult?.status === 'INVALID') return 'FAILED';
  if (status === 'TIMEOUT_ERROR') return 'TIMEOUT_ERROR';
  return status === 'UNKNOWN' || chzCheckResult?.status === 'UNKNOWN' ? 'UNKNOWN' : null;
}

/** How the checks of a row's codes stand, the worst first. */
export function getMarksCheckStatus(marks: readonly CheckedMark[]): MarksCheckView {
  const errorCount = marks.filter((mark) => hasRegisterFailed(mark) || hasMarkingSystemFailed(mark)).length;
  if (marks.some(isChecking)) return { status: 'IN_PROGRESS' };
  if (errorCount > 0) return { status: 'FAILED', errorCount, errorType: null };
  if (marks.some(isEmergency)) return { status: 'EMERGENCY' };
  return { status: marks.length > 0 && marks.every(isChecked) ? 'SUCCESS' : null };
}

/** The same of one code: each of its two checks counts as an error of its own. */
export function getMarkCheckStatus(mark: CheckedMark): MarksCheckView {
  const view = getMarksCheckStatus([mark]);
  if (view.status !== 'FAILED') return view;
  const errorCount = Number(hasRegisterFailed(mark)) + Number(hasMarkingSystemFailed(mark));
  return { status: 'FAILED', errorCount, errorType: errorTypeOf(mark) };
}

/**
 * The codes that a row with failed ones tells about: those that must not be sold before those that the register has
 * failed, and these before those that merely couldn't be checked.
 */
export function worstMarks(marks: readonly CheckedMark[]) {
  const refused = marks.filter(({ chzCheckResult }) => chzCheckResult && refusesSale(chzCheckResult));
  if (refused.length > 0) return { worst: refused, isRefused: true, isUnchecked: false };
  const failed = marks.filter(({ status }) => status === 'FAILED');
  if (failed.length > 0) return { worst: failed, isRefused: false, isUnchecked: false };
  const unchecked = marks.filter((mark) => hasRegisterFailed(mark) || hasMarkingSystemFailed(mark));
  return { worst: unchecked, isRefused: false, isUnchecked: true };
}
