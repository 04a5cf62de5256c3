/*
 * Thin variants of one base dialog, each fixing a look or a few props. The form, mixed payment and
 * return variants are built on the bottom-action one, so they share its wide primary button. Where
 * a prop stands relative to the spread decides whether the caller or the variant wins.
 */
import { clsx } from 'clsx';
import styles from './HistoryDialog.module.css';
import { HistoryDialog, type HistoryDialogProps } from './HistoryDialog.tsx';

/**
 * The caller's button props merge over the defaults key by key: size 'medium' replaces 'big',
 * while the primary view and full width stay.
 */
export const HistoryBottomActionDialog = ({ actionButtonProps, ...props }: HistoryDialogProps) => (
  <HistoryDialog
    actionsClassName={styles.actions}
    {...props}
    actionButtonProps={{ view: 'primary', size: 'big', fullWidth: true, ...actionButtonProps }}
  />
);

export const HistoryFormDialog = ({ className, ...props }: HistoryDialogProps) => (
  <HistoryBottomActionDialog {...props} className={clsx(styles.form, className)} />
);

type Sum = { label: string; value: string };
type MixedPaymentProps = Omit<HistoryDialogProps, 'messages' | 'headerContent'> & {
  total: Sum;
  remaining: Sum;
  messages?: readonly string[];
};

export const HistoryMixedPaymentDialog = ({
  total,
  remaining,
  messages = [],
  children,
  ...props
}: MixedPaymentProps) => (
  <HistoryBottomActionDialog {...props} headerContent={`${total.label} ${total.value}`}>
    <h3 className={styles.heading}>{`${remaining.label} ${remaining.value}`}</h3>
    {children}
    {messages.length > 0 && (
      <div role="alert" className={styles.error}>
        {messages.join('\n')}
      </div>
    )}
  </HistoryBottomActionDialog>
);

/**
 * Actions move into the toolbar ahead of toolbarActions, and disabled ones are dropped, not shown
 * greyed.
 */
export const HistoryOperationDialog = ({
  actions = [],
  toolbarActions = [],
  className,
  ...props
}: HistoryDialogProps) => (
  <HistoryDialog
    {...props}
    className={clsx(styles.operation, className)}
    toolbarActions={[...actions, ...toolbarActions].filter(({ disabled }) => !disabled)}
  />
);

/**
 * Set after the spread, so going back does the same as closing, whatever onBack was passed.
 */
export const HistoryReturnDialog = (props: HistoryDialogProps) => (
  <HistoryBottomActionDialog {...props} fullWidth isMoneyOut onBack={props.onClose} />
);
