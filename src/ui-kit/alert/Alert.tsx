/*
 * Draws a toast's body with a title, content, an optional action and countdown, and a close
 * button. The toast ends here in two ways, by the countdown or by the button; each dismisses it by
 * its id and then calls a callback of its own.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { toast } from 'react-hot-toast';
import { Countdown } from '../countdown/index.ts';
import { Flex } from '../flex/index.ts';
import { IconButton } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import tone from '../styles/Tone.module.css';
import { Text } from '../text/index.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import styles from './Alert.module.css';

/** "error" is what is "danger" elsewhere in the kit: the red one. */
export type AlertType = 'warning' | 'error' | 'success' | 'info';

type Props = {
  /**
   * Must be the id the toast was shown under, as both ways of closing dismiss by it.
   */
  toastId: string;
  type: AlertType;
  content: ReactNode;
  /**
   * Replaces the standard title of the type; null or undefined leaves the standard one.
   */
  customTitle?: ReactNode;
  actionButton?: ReactNode;
  /**
   * Called for the close button, not when the countdown runs out.
   */
  onClose?: () => void;
  /**
   * Without it no countdown is drawn, so the two props below have no effect.
   */
  attachCountdown?: boolean;
  /** In milliseconds. */
  countdown?: number;
  onCountdownExpired?: () => void;
};

/** The body of a toast. */
export function Alert(props: Props) {
  const { toastId, type, content, customTitle, actionButton, onClose, attachCountdown, countdown } = props;
  const expire = () => {
    toast.dismiss(toastId);
    props.onCountdownExpired?.();
  };
  return (
    <Flex
      gap={8}
      className={clsx(styles.alert, tone[type === 'error' ? 'danger' : type])}
      data-test={`alert-${type}`}
      // The focus stays where the cashier types: the toast goes, and would take it along.
      onMouseDown={(event) => event.preventDefault()}
    >
      <Flex direction="column" grow gap={4} minWidth={0}>
        <Text variant="subtitle" className={styles.title}>
          {customTitle ?? sharedUiTxt(`alert.title-${type}`)}
        </Text>
        <div className={styles.content}>{content}</div>
        {actionButton && <Flex mt={8}>{actionButton}</Flex>}
      </Flex>
      {attachCountdown && (
        <Text variant="subtitle" className={styles.countdown}>
          <Countdown timeoutCount={countdown} onExpired={expire} />
        </Text>
      )}
      <IconButton
        icon={Icons.Close}
        dataTestId="alert-close"
        aria-label={sharedUiTxt('close-button.label')}
        onClick={() => {
          // Dismissed before the callback, so that an error thrown there cannot keep the toast on
          // screen.
          toast.dismiss(toastId);
          onClose?.();
        }}
      />
    </Flex>
  );
}
