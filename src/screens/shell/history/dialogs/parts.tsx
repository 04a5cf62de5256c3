/*
 * Holds the stateless pieces that a history dialog is made of: action buttons, the information
 * table, messages, warnings, alerts and the operation banner. They draw what they are given and,
 * with nothing to show, leave no empty frame behind. Nothing is run here: a pressed action goes up
 * whole through onAction, and a wish to delete goes up through requestDelete.
 */
import { clsx } from 'clsx';
import { pictures } from '#ui-kit/images/pictures.ts';
import { Button, type ButtonProps, Icon, Notification } from '#ui-kit/index.ts';
import { Alert } from '#ui-kit/legacy/components/SyncAlert.tsx';
import { historyTxt } from '../texts.ts';
import { type HistoryAction, type InformationItem, MAX_DESCRIPTION_LENGTH } from './actions.ts';
import styles from './HistoryDialog.module.css';

type ActionButtonProps = {
  action: HistoryAction;
  iconOnly?: boolean;
  /**
   * Gets the whole action instead of its onClick, so that the receiver can look at disabled and
   * notice first.
   */
  onAction: (action: HistoryAction) => void;
  buttonProps?: ButtonProps;
};

/**
 * The precedence differs by prop: for the view the shared buttonProps win over the action, while
 * for the test id the action wins, with 'button' as the last resort.
 */
export function HistoryActionButton({ action, iconOnly, onAction, buttonProps }: ActionButtonProps) {
  const { label, icon, view, testId, disabled } = action;
  // Without an icon the label stays even in icon-only mode, or the button would be empty.
  const isOnlyIcon = Boolean(iconOnly && icon);
  return (
    <Button
      {...buttonProps}
      view={buttonProps?.view ?? view}
      testId={testId ?? buttonProps?.testId ?? 'button'}
      disabled={disabled}
      alwaysShowFocusRing
      {...(iconOnly && { title: label, 'aria-label': label })}
      onClick={() => onAction(action)}
    >
      {icon && <Icon data={icon} size={24} aria-hidden="true" />}
      {!isOnlyIcon && label}
    </Button>
  );
}

/**
 * Rows are keyed by label, so two items of one table can't share a label.
 */
export const InformationTable = ({ information }: { information: readonly InformationItem[] }) =>
  information.length > 0 && (
    <table className={styles.information}>
      <tbody>
        {information.map((item) => (
          <InformationRow key={item.label} item={item} />
        ))}
      </tbody>
    </table>
  );

function InformationRow({ item }: { item: InformationItem }) {
  const { label, value, prominent, spaceBefore, separatorBefore, className, testId } = item;
  // Only a string can be measured: 44 characters are not long, 45 are. A string of any length gets
  // a title, other nodes get none.
  const isLong = typeof value === 'string' && value.length > MAX_DESCRIPTION_LENGTH;
  return (
    <>
      {separatorBefore && (
        // biome-ignore lint/a11y/noAriaHiddenOnFocusable: a row takes no focus
        <tr aria-hidden="true" className={styles.separator}>
          <td colSpan={2} />
        </tr>
      )}
      <tr data-test={testId} className={clsx(prominent && styles.prominent, spaceBefore && styles.spaceBefore)}>
        <td className={className}>{label}</td>
        <td className={clsx(className, isLong && styles.long)} title={typeof value === 'string' ? value : undefined}>
          {value}
        </td>
      </tr>
    </>
  );
}

export type MessageStatus = 'ready' | 'loading' | 'success' | 'error';

type MessagesProps = { messages: readonly string[]; status: MessageStatus };

export function HistoryMessages({ messages, status }: MessagesProps) {
  if (messages.length === 0) return null;
  const isSuccess = status === 'success';
  // Loading and success use the status role, which screen readers announce politely; ready and
  // error use alert, which interrupts. Only success and error come with a picture.
  return (
    <div
      role={isSuccess || status === 'loading' ? 'status' : 'alert'}
      data-test={isSuccess ? 'return-success-alert-modal' : 'alert'}
      className={styles.messages}
    >
      {status !== 'ready' && status !== 'loading' && (
        <img src={pictures[`payment-modal-alert-${isSuccess ? 'success' : 'error'}.svg`]} alt="" />
      )}
      {messages.join('\n')}
    </div>
  );
}

/**
 * The text is the key, so the same warning given twice would clash.
 */
export const HistoryWarnings = ({ warnings }: { warnings: readonly string[] }) =>
  warnings.map((text) => (
    <Notification key={text} type="warning" dataTestId="alert">
      {text}
    </Notification>
  ));

export const HistoryAlerts = ({ alerts }: { alerts: readonly string[] }) =>
  alerts.map((text) => <Alert key={text}>{text}</Alert>);

type BannerProps = {
  banner?: { title: string; text: string };
  /**
   * Only its presence counts here, as it decides whether the button is drawn. The click calls
   * requestDelete, so that the question comes before the deletion.
   */
  onDelete?: () => void;
  requestDelete: () => void;
};

export function HistoryOperationBanner({ banner, onDelete, requestDelete }: BannerProps) {
  if (!banner) return null;
  return (
    <div data-test="operation-warning" className={styles.banner}>
      <div role="alert">
        <b>{banner.title}</b>
        <p>{banner.text}</p>
      </div>
      {onDelete && (
        <Button view="secondary" onClick={requestDelete}>
          {historyTxt('operation-view-elements.delete-button')}
        </Button>
      )}
    </div>
  );
}
