/*
 * Shows one repayment in a modal: a table of its facts that ends with the total, then the comment.
 * The facts are drawn from a fixed list of names, where a name serves as the field of the
 * repayment, as the end of the text key and as the end of the test id. No state is kept here, so
 * the owner opens and closes the window.
 */
import { Modal } from '#ui-kit/index.ts';
import { historyTxt } from '../texts.ts';
import { CommentBlock } from './CommentBlock.tsx';
import styles from './DebtRepayment.module.css';
import { DebtRepaymentInfoModalHeader } from './DebtRepaymentInfoModalHeader.tsx';
import { InfoRow } from './InfoRow.tsx';

/**
 * The order here is the order of the rows, and each name needs its text under
 * `debt-repayment-info.`.
 */
const ROWS = ['number', 'time', 'cashier', 'customer', 'cash', 'card'] as const;

/** As the cashier reads it; what is absent has no row. */
export type DebtRepaymentInfo = Partial<Record<(typeof ROWS)[number], string>> & { total: string };

type Props = { open: boolean; onClose: () => void; repayment: DebtRepaymentInfo; comment?: string };

/** How a debt was paid off, or a part of it. */
export function DebtRepaymentInfoModal({ open, onClose, repayment, comment }: Props) {
  const title = historyTxt('debt-repayment-info.title');
  return (
    <Modal
      open={open}
      title={title}
      dataTestId="debt-repayment-info"
      onClose={onClose}
      options={{ header: <DebtRepaymentInfoModalHeader title={title} onClose={onClose} />, footer: null }}
    >
      <table className={styles.payment}>
        <tbody>
          {ROWS.map((name) => {
            const value = repayment[name];
            // An empty string is skipped like an absent value, but the text '0' keeps its row.
            if (!value) return null;
            const label = historyTxt(`debt-repayment-info.${name}`);
            return <InfoRow key={name} label={label} value={value} dataTestId={`debt-repayment-info-${name}`} />;
          })}
          <InfoRow
            label={historyTxt('debt-repayment-info.total')}
            value={repayment.total}
            variant="header3"
            className={styles.total}
            dataTestId="debt-repayment-info-total"
          />
        </tbody>
      </table>
      <CommentBlock comment={comment} />
    </Modal>
  );
}
