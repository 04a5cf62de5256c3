import { ReturnedOperationBadge } from '#screens/sale/returned-operation-badge/ReturnedOperationBadge.tsx';
import { Flex } from '#ui-kit/index.ts';
import type { InformationItem } from './dialogs/actions.ts';
import { HistoryOperationDialog } from './dialogs/variants.tsx';
import { HistoryOperationButtons } from './HistoryOperationButtons.tsx';
import styles from './OperationCard.module.css';
import { historyTxt } from './texts.ts';

export interface CardPosition {
  readonly name: string;
  /** Where it was poured. */
  readonly tap?: string;
  /** "2 × 45,00". */
  readonly quantity: string;
  readonly sum: string;
  /** What it would have cost more. */
  readonly discount?: string;
  /** How much of it came back. */
  readonly returned?: string;
}

type Props = {
  title: string;
  positions: readonly CardPosition[];
  information: readonly InformationItem[];
  /** Pictures of the codes by which a buyer checks his fiscal receipts. */
  qrCodes: readonly string[];
  /** What can be done with it; absent for what is no receipt. */
  receipt?: { isReturnAvailable: boolean; isAllReturned: boolean; onReturn: () => void; onPrint: () => Promise<void> };
  /** Its money has still to be sent to the customer. */
  owed?: { at: 'bank' | 'terminal' | 'module'; onGivenBack: () => void };
  /** The service won't take its document as it is. */
  isRefused: boolean;
  onClose: () => void;
};

/** All that is known of one operation. */
export const OperationCard = ({ title, positions, information, qrCodes, receipt, owed, isRefused, onClose }: Props) => (
  <HistoryOperationDialog
    id="operation-view"
    title={title}
    information={information}
    qrCodes={qrCodes}
    warnings={[
      ...(owed ? [historyTxt(`operation-view.owed-at-${owed.at}`)] : []),
      ...(isRefused ? [historyTxt('operation-view.refused')] : []),
    ]}
    actions={
      owed && [{ label: historyTxt('operation-view.given-back'), testId: 'given-back', onClick: owed.onGivenBack }]
    }
    closesOnEnter
    onClose={onClose}
    headerContent={
      receipt && (
        <HistoryOperationButtons
          isReturnAvailable={receipt.isReturnAvailable}
          onReturn={receipt.onReturn}
          onPrintGoodCheck={receipt.onPrint}
        />
      )
    }
  >
    {receipt?.isAllReturned && (
      <Flex alignItems="center" gap={12} className={styles.note}>
        <ReturnedOperationBadge />
        {historyTxt('operation-view.all-returned')}
      </Flex>
    )}
    {positions.length > 0 && (
      <ol className={styles.positions}>
        {positions.map(({ name, tap, quantity, sum, discount, returned }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place in the receipt
          <li key={index} data-test="operation-position">
            <span className={styles.name}>
              {name}
              {tap && <small>{tap}</small>}
              {discount && <small>{`${historyTxt('operation-view.discount')} ${discount}`}</small>}
              {returned && <em>{historyTxt('operation-view.returned', { quantity: returned })}</em>}
            </span>
            <span className={styles.quantity}>{quantity}</span>
            <span className={styles.sum}>{sum}</span>
          </li>
        ))}
      </ol>
    )}
  </HistoryOperationDialog>
);
