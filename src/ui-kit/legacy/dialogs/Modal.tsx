import type { ReactNode } from 'react';
import { IconButton } from '../../icon-button/index.ts';
import { Icons } from '../../icons/Icons.tsx';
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
  closeButton?: boolean;
  /** A way back instead of the cross. */
  closeButtonIcon?: 'payment-modal-back';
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
  return (
    <OlderFrame
      id={id}
      data-test={id}
      aria-label={title}
      className={`b-payment-modal ${styles.modal}`}
      onClose={onClose}
    >
      <div className={styles.header}>
        <div className={styles.side}>{closeButton && closeButtonIcon && close(true)}</div>
        <div className={styles.heading}>
          <Text variant="header2">{title}</Text>
          {subheader}
        </div>
        <div className={styles.side}>
          {actionButton}
          {closeButton && !closeButtonIcon && close(false)}
        </div>
      </div>
      <div className={styles.body}>{children}</div>
    </OlderFrame>
  );
}
