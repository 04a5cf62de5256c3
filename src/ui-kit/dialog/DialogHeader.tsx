/*
 * Draws a dialog's title and, if asked, a cross that calls onClose; without onClose a press on the
 * cross does nothing.
 */
import { IconButton } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import { WindowHeader } from '../modal/WindowParts.tsx';
import { Text } from '../text/index.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import styles from './Dialog.module.css';

/**
 * Closable has no default here: left out, it gives no cross. Dialog passes true unless its caller
 * says otherwise.
 */
type Props = { title?: string; closable?: boolean; onClose?: () => void };

export const DialogHeader = ({ title, closable, onClose }: Props) => (
  <WindowHeader
    close={
      closable && (
        <IconButton
          icon={Icons.Close}
          dataTestId="dialog-close"
          aria-label={sharedUiTxt('close-button.label')}
          onClick={() => onClose?.()}
        />
      )
    }
  >
    <Text as="span" variant="header1" dataTestId="dialog-title" className={styles.title}>
      {title}
    </Text>
  </WindowHeader>
);
