/*
 * Puts a titled header and a body into OlderFrame, which keeps the window on the shared modal
 * stack while it is rendered. The leaving button is either a cross at the closing side of the
 * header or an arrow at the back side, and both call onClose. The caller then has to stop
 * rendering the window.
 */
import type { ReactNode } from 'react';
import { IconButton } from '../../icon-button/index.ts';
import { Icons } from '../../icons/Icons.tsx';
import { WindowBody, WindowHeader } from '../../modal/WindowParts.tsx';
import { Text } from '../../text/index.ts';
import { sharedUiTxt } from '../../texts/shared-ui-txt.ts';
import styles from './Dialogs.module.css';
import { OlderFrame } from './OlderFrame.tsx';

type Props = {
  id: string;
  title: string;
  /** Stands under the title: the sum to pay. */
  subheader?: ReactNode;
  actionButton?: ReactNode;
  /**
   * Without it neither the cross nor the arrow is drawn, even when `closeButtonIcon` is set.
   */
  closeButton?: boolean;
  /** A way back instead of the cross. */
  closeButtonIcon?: 'payment-modal-back';
  width?: number;
  /** Its main button gives money away. */
  isMoneyOut?: boolean;
  onClose: () => void;
  children?: ReactNode;
};

export function Modal(props: Props) {
  const { id, title, subheader, actionButton, closeButton, closeButtonIcon, onClose, children } = props;
  const close = (isBack: boolean) => (
    <IconButton
      icon={isBack ? Icons.ArrowLeft : Icons.Close}
      dataTestId="modal-close"
      title="Escape"
      aria-label={sharedUiTxt(isBack ? 'back-button.label' : 'close-button.label')}
      onClick={() => onClose()}
    />
  );
  // `closeByOutsideClick` isn't passed, so a press beside the window does nothing. `isMoneyOut`
  // turns false into undefined because React would write a false data attribute out as "false",
  // and a selector for its presence would still match.
  return (
    <OlderFrame
      id={id}
      data-test={id}
      data-money-out={props.isMoneyOut || undefined}
      aria-label={title}
      style={{ width: props.width }}
      className="b-payment-modal"
      onClose={onClose}
    >
      <WindowHeader
        back={closeButton && closeButtonIcon && close(true)}
        close={
          <>
            {actionButton}
            {closeButton && !closeButtonIcon && close(false)}
          </>
        }
      >
        <Text variant="header2">{title}</Text>
        {subheader}
      </WindowHeader>
      <WindowBody className={styles.body}>{children}</WindowBody>
    </OlderFrame>
  );
}
