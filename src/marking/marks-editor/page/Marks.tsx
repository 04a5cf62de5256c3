/*
 * Lists the codes of a position, each with the state of its check where there is one to show. The
 * entries are prepared once and then drawn in one of two layouts, shared chips or plain markup, so
 * both agree on statuses, labels and removal. Nothing is kept here: a removal goes to the parent
 * as an index into the marks of this render.
 */
import { Chip, Chips } from '#ui-kit/index.ts';
import type { CheckedMark } from '../../marks-check/status.ts';
import { MarksCheckStatus } from '../../marks-check/views/MarksCheckStatus.tsx';
import { Mark } from '../Mark.tsx';
import styles from './MarksEditor.module.css';

type Props = {
  marks: readonly CheckedMark[];
  /** The codes that the position holds already: the others aren't checked yet. */
  marksInPosition: ReadonlySet<string>;
  isFfdV120: boolean;
  refund: boolean;
  onDelete: (index: number) => void;
  allowDeleteReceiptPositions: boolean;
  useSharedUi?: boolean;
  deleteLabel?: string;
};

/** The codes of a position with the state of their checks. */
export function Marks(props: Props) {
  const { marks, marksInPosition, isFfdV120, refund, onDelete, allowDeleteReceiptPositions } = props;
  const { useSharedUi = false, deleteLabel = '' } = props;
  // The code is also the key of its entry, so the marks must not repeat one. Without the right to
  // delete, remove is undefined and the plain layout draws no button.
  const entries = marks.map((mark, index) => ({
    code: mark.value,
    status: isFfdV120 && marksInPosition.has(mark.value) && (
      <MarksCheckStatus.Mark mark={mark} refund={refund} withErrorDetails />
    ),
    remove: allowDeleteReceiptPositions ? () => onDelete(index) : undefined,
    label: `${deleteLabel} ${mark.value}`.trim(),
  }));
  if (useSharedUi) {
    return (
      <Chips dataTestId="marks-codes">
        {entries.map(({ code, status, remove, label }) => (
          <Chip
            key={code}
            dataTestId="mark-code"
            valueDataTestId="mark-code-value"
            trailingContent={status}
            onRemove={remove}
            removeDataTestId="mark-code-clear"
            removeLabel={label}
          >
            <Mark mark={code} />
          </Chip>
        ))}
      </Chips>
    );
  }
  // MarksEditor finds a remove button by its data-test name and by the place of the code in the
  // list: keep one button for each code, in the order of the marks.
  return (
    <div className={`serial-num serial-num-container ${styles.codes}`} data-test="marks-codes">
      {entries.map(({ code, status, remove, label }) => (
        <div key={code} className={`chosen-serial-num ${styles.code}`} data-test="mark-code">
          <Mark mark={code} className="chosen-serial-span" data-test="mark-code-value" />
          {status && <>{status}&nbsp;</>}
          {remove && (
            <button
              type="button"
              className={`clear-input ${styles.clear}`}
              data-test="mark-code-clear"
              data-log-id="mark-code-clear"
              aria-label={label}
              onClick={remove}
            >
              ×
            </button>
          )}
        </div>
      ))}
    </div>
  );
}
