import { clsx } from 'clsx';
import { Flex } from '../flex/index.ts';
import { IconButton } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import { Text } from '../text/index.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import styles from './Dialog.module.css';

type Props = { title?: string; closable?: boolean; onClose?: () => void };

export function DialogHeader({ title, closable, onClose }: Props) {
  return (
    <Flex justifyContent="space-between" alignItems="baseline" gap={56}>
      <Text
        as="span"
        variant="header1"
        dataTestId="dialog-title"
        className={clsx(styles.title, !closable && styles.wide)}
      >
        {title}
      </Text>
      {closable && (
        <IconButton
          icon={Icons.Close}
          dataTestId="dialog-close"
          aria-label={sharedUiTxt('close-button.label')}
          onClick={() => onClose?.()}
        />
      )}
    </Flex>
  );
}
