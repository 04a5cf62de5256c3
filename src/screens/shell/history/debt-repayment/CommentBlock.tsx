/*
 * Renders the comment on a repayment as a table of its own, shortened with an ellipsis and with
 * its full text in the hover title when it is long.
 */
import { Text } from '#ui-kit/index.ts';
import { historyTxt } from '../texts.ts';
import styles from './DebtRepayment.module.css';
import { MAX_COMMENT_TITLE_SIZE, titleFor } from './title-for.ts';

export function CommentBlock({ comment = '' }: { comment?: string }) {
  // Spaces alone count as no comment; any other text is shown untrimmed.
  if (comment.trim() === '') return null;
  return (
    <table className={styles.payment}>
      <tbody>
        <tr>
          <td colSpan={2}>
            <Text variant="body-l">{historyTxt('debt-repayment-info.comment')}</Text>
          </td>
        </tr>
        <tr data-test="debt-repayment-info-comment">
          <td colSpan={2} title={titleFor(comment, MAX_COMMENT_TITLE_SIZE)}>
            <Text ellipsis>{comment}</Text>
          </td>
        </tr>
      </tbody>
    </table>
  );
}
