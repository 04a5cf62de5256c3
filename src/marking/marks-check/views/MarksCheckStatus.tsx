import { clsx } from 'clsx';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Icon } from '#ui-kit/index.ts';
import {
  type CheckedMark,
  getMarkCheckStatus,
  getMarksCheckStatus,
  hasMarkingSystemFailed,
  hasRegisterFailed,
  type MarksCheckView,
} from '../status.ts';
import { MarkCheckResult } from './MarkCheckResult.tsx';
import styles from './MarksCheck.module.css';
import { markViewsTxt } from './texts.ts';

const LINES = {
  IN_PROGRESS: ['marks-check-status.in-progress', Icons.Sync24],
  EMERGENCY: ['marks-check-status.emergency', Icons.AlertWarningTriangle],
  SUCCESS: ['marks-check-status.success', Icons.CheckFilled24],
} as const;
const ERRORS = {
  FAILED: 'marks-check-status.failed-one',
  TIMEOUT_ERROR: 'marks-check-status.timeout',
  UNKNOWN: 'marks-check-status.unknown',
} as const;

function textOf(view: MarksCheckView): string {
  if (view.status !== 'FAILED') return view.status ? markViewsTxt(LINES[view.status][0]) : '';
  if (view.errorType) return markViewsTxt(ERRORS[view.errorType]);
  return view.errorCount === 1
    ? markViewsTxt(ERRORS.FAILED)
    : markViewsTxt('marks-check-status.failed', { count: view.errorCount });
}

function StatusLine({ view }: { view: MarksCheckView }) {
  if (!view.status) return null;
  return (
    <span className={clsx(styles.line, styles[view.status])} data-test="marks-check-status" data-status={view.status}>
      <Icon data={view.status === 'FAILED' ? Icons.CrossFilled24 : LINES[view.status][1]} size={16} />
      {textOf(view)}
    </span>
  );
}

/** How the checks of a row's codes stand, in one line. */
export function MarksCheckStatus({ marks }: { marks: readonly CheckedMark[] }) {
  return <StatusLine view={getMarksCheckStatus(marks)} />;
}

type MarkProps = { mark: CheckedMark; refund: boolean; withErrorDetails?: boolean };

/** How the checks of one code stand. A returned code is out of circulation: the marking system has nothing to say of it. */
MarksCheckStatus.Mark = function MarkStatus({ mark, refund, withErrorDetails }: MarkProps) {
  const checked = refund ? { value: mark.value, status: mark.status } : mark;
  const view = getMarkCheckStatus(checked);
  if (view.status !== 'FAILED' || !withErrorDetails) return <StatusLine view={view} />;
  const { chzCheckResult: record } = checked;
  return (
    <>
      {hasRegisterFailed(checked) && (
        <MarkCheckResult
          source="FR"
          status="INVALID"
          description={textOf(getMarkCheckStatus({ value: mark.value, status: mark.status }))}
        />
      )}
      {record && hasMarkingSystemFailed(checked) && (
        <MarkCheckResult
          source={record.source ?? 'CHZ'}
          status="INVALID"
          mode={record.mode}
          description={record.description ?? markViewsTxt('marks-check-status.unknown')}
        />
      )}
    </>
  );
};
