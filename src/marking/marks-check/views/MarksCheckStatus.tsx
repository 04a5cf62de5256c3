import { clsx } from 'clsx';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Icon } from '#ui-kit/index.ts';
import {
  type CheckedMark,
  getMarkCheckStatus,
  getMarksCheckStatus,
  hasMarkingSystemFailed,
  hasRegisterFailed,
  worstMarks,
} from '../status.ts';
import { MarkCheckResult } from './MarkCheckResult.tsx';
import styles from './MarksCheck.module.css';
import { markViewsTxt } from './texts.ts';

const TEXTS = {
  IN_PROGRESS: 'marks-check-status.in-progress',
  EMERGENCY: 'marks-check-status.emergency',
  SUCCESS: 'marks-check-status.success',
  SUCCESS_OFFLINE: 'marks-check-status.success-offline',
} as const;
const ERRORS = {
  FAILED: 'marks-check-status.failed-one',
  TIMEOUT_ERROR: 'marks-check-status.timeout',
  UNKNOWN: 'marks-check-status.unknown',
} as const;
const ICONS = {
  IN_PROGRESS: Icons.Sync24,
  EMERGENCY: Icons.InfoSign,
  SUCCESS: Icons.CheckFilled24,
  UNCHECKED: Icons.InfoSign,
  REFUSED: Icons.CrossFilled24,
};

function errorOf(mark: CheckedMark): string {
  const view = getMarkCheckStatus(mark);
  return markViewsTxt(ERRORS[(view.status === 'FAILED' && view.errorType) || 'FAILED']);
}

/** What is wrong with a row's codes, and what the cashier does about it. */
function adviceOf(marks: readonly CheckedMark[], isOfKeg: boolean): string {
  const { worst, isRefused, isUnchecked } = worstMarks(marks);
  const mark = worst[0]!;
  if (isUnchecked && marks.length > 1) return markViewsTxt('marks-check-status.unchecked', { count: worst.length });
  // Where the marking system couldn't be asked, the register's verdict is the only one.
  const reason = (isRefused || isUnchecked) && hasMarkingSystemFailed(mark) && mark.chzCheckResult?.description;
  const sentences = [
    marks.length > 1 && markViewsTxt('marks-check-status.failed', { count: worst.length }),
    reason || errorOf(mark),
    isRefused && markViewsTxt(isOfKeg ? 'marks-check-status.other-keg' : 'marks-check-status.take-out'),
  ];
  return sentences.filter(Boolean).join('. ');
}

/** The local module knows the blocked codes alone: the cashier mustn't take its word for a full check. */
const isCheckedOffline = ({ chzCheckResult }: CheckedMark) =>
  chzCheckResult?.status === 'OK' && chzCheckResult.mode === 'OFFLINE';

/** `isOfKeg`: what was poured can't be taken out any more. */
type Props = { marks: readonly CheckedMark[]; isOfKeg?: boolean };

/** How the checks of a row's codes stand. */
export function MarksCheckStatus({ marks, isOfKeg = false }: Props) {
  const view = getMarksCheckStatus(marks);
  if (!view.status || marks.every(({ value }) => value === NO_CODE)) return null;
  const isOffline = view.status === 'SUCCESS' && marks.some(isCheckedOffline);
  const look = view.status === 'FAILED' ? (worstMarks(marks).isRefused ? 'REFUSED' : 'UNCHECKED') : view.status;
  return (
    <span className={clsx(styles.line, styles[look])} data-test="marks-check-status" data-status={view.status}>
      <Icon data={ICONS[look]} size={16} viewBox="0 0 24 24" />
      {view.status === 'FAILED'
        ? adviceOf(marks, isOfKeg)
        : markViewsTxt(TEXTS[isOffline ? 'SUCCESS_OFFLINE' : view.status])}
    </span>
  );
}

type MarkProps = { mark: CheckedMark; refund: boolean; withErrorDetails?: boolean };

/** How the checks of one code stand. A returned code is out of circulation: the marking system has nothing to say of it. */
MarksCheckStatus.Mark = function MarkStatus({ mark, refund, withErrorDetails }: MarkProps) {
  const checked = refund ? { value: mark.value, status: mark.status } : mark;
  if (getMarkCheckStatus(checked).status !== 'FAILED' || !withErrorDetails) {
    return <MarksCheckStatus marks={[checked]} />;
  }
  const { chzCheckResult: record } = checked;
  // What only wasn't checked can be sold.
  const look = worstMarks([checked]).isRefused ? 'INVALID' : 'EMERGENCY_MODE';
  return (
    <>
      {hasRegisterFailed(checked) && (
        <MarkCheckResult source="FR" status={look} description={errorOf({ value: mark.value, status: mark.status })} />
      )}
      {record && hasMarkingSystemFailed(checked) && (
        <MarkCheckResult
          source={record.source ?? 'CHZ'}
          status={look}
          mode={record.mode}
          description={record.description ?? markViewsTxt('marks-check-status.unknown')}
        />
      )}
    </>
  );
};
