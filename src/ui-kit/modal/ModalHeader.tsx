import type { ReactNode } from 'react';
import { IconButton } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import { Text } from '../text/index.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import styles from './Modal.module.css';
import { slotNode } from './slots.ts';

type Props = {
  actionButton?: ReactNode;
  closeButton?: ReactNode;
  closable?: boolean;
  title?: string;
  onClose?: () => void;
  onBack?: () => void;
};

export function ModalHeader({ actionButton, closeButton, closable, title, onClose, onBack = onClose }: Props) {
  const back = closable !== false && (
    <IconButton
      icon={Icons.ArrowLeft}
      dataTestId="modal-back-button"
      aria-label={sharedUiTxt('back-button.label')}
      onClick={() => onBack?.()}
    />
  );
  const close = closable && (
    <IconButton
      icon={Icons.Close}
      dataTestId="modal-close"
      aria-label={sharedUiTxt('close-button.label')}
      onClick={() => onClose?.()}
    />
  );
  return (
    <div className={styles.header}>
      <div className={styles.headerSide}>{slotNode(actionButton, back)}</div>
      <div className={styles.title} title={title}>
        <Text variant="header2" align="center" dataTestId="title-modal">
          {title}
        </Text>
      </div>
      <div className={styles.headerSide}>{closable !== false && slotNode(closeButton, close)}</div>
    </div>
  );
}
