/*
 * Draws the codes of a position as a table, one row for each, with optional columns for the check
 * status and the delete button. The wrapper sets up the inner table and translates between two
 * ways to name a code: a row reports the code itself, while the parent expects its index. The
 * switches for the columns apply to the header and the rows alike, which keeps the cells aligned.
 */
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { IconButton } from '#ui-kit/index.ts';
import type { CheckedMark } from '../../marks-check/status.ts';
import { MarksCheckStatus } from '../../marks-check/views/MarksCheckStatus.tsx';
import { marksTxt } from '../../texts.ts';
import { Mark } from '../Mark.tsx';
import styles from './MarksEditor.module.css';

type Shared = { marks: readonly CheckedMark[]; allowDeleteReceiptPositions: boolean; refund: boolean };

type TableProps = Shared & { isStatusVisible: boolean; onDelete: (code: string) => void };

function MarksTable({ marks, allowDeleteReceiptPositions, refund, isStatusVisible, onDelete }: TableProps) {
  return (
    <table className={styles.table} data-test="marks-table">
      <thead>
        <tr>
          <th>{marksTxt('marks-table.code')}</th>
          {isStatusVisible && <th>{marksTxt('marks-table.status')}</th>}
          {allowDeleteReceiptPositions && <td />}
        </tr>
      </thead>
      <tbody>
        {marks.map((mark) => (
          <tr key={mark.value} data-test="mark-code">
            <td>
              <Mark mark={mark.value} data-test="mark-code-value" />
            </td>
            {isStatusVisible && (
              <td>
                <MarksCheckStatus.Mark mark={mark} refund={refund} withErrorDetails />
              </td>
            )}
            {allowDeleteReceiptPositions && (
              <td>
                <IconButton
                  icon={Icons.Delete}
                  dataTestId="mark-code-clear"
                  aria-label={`${marksTxt('marks-editor.delete')} ${mark.value}`}
                  onClick={() => onDelete(mark.value)}
                />
              </td>
            )}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

type Props = Shared & { isFfdV120: boolean; onDelete: (index: number) => void };

/** The codes in a table, for positions that hold many. */
export function MarksTableWrapper({ isFfdV120, onDelete, ...table }: Props) {
  // The index is looked up at the click, in the same marks that the rows were drawn from, so the
  // code is found; were it there twice, the first would be meant.
  return (
    <MarksTable
      {...table}
      isStatusVisible={isFfdV120}
      onDelete={(code) => onDelete(table.marks.findIndex(({ value }) => value === code))}
    />
  );
}
