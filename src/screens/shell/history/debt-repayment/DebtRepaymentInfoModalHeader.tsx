import { Icons } from '#ui-kit/icons/Icons.tsx';
import { IconButton, Text } from '#ui-kit/index.ts';
import { historyTxt } from '../texts.ts';
import styles from './DebtRepayment.module.css';

export const DebtRepaymentInfoModalHeader = ({ title, onClose }: { title: string; onClose: () => void }) => (
  <div className={styles.header}>
    <Text variant="header2" title={title} dataTestId="title-modal">
      {title}
    </Text>
    <IconButton
      icon={Icons.Close}
      dataTestId="modal-close"
      title="Escape"
      aria-label={historyTxt('demand-view.close-window-button')}
      onClick={() => onClose()}
    />
  </div>
);
