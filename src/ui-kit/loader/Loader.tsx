/*
 * Draws the loader icon at size 84 with a label from the shared texts; the caller's class is added
 * to the loader's own.
 */
import { clsx } from 'clsx';
import { Icon } from '../icon/index.ts';
import { Icons } from '../icons/Icons.tsx';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import styles from './Loader.module.css';

export function Loader({ dataTestId, className }: { dataTestId?: string; className?: string }) {
  return (
    <Icon
      data={Icons.Loader}
      size={84}
      aria-label={sharedUiTxt('loader.loading-indicator')}
      testId={dataTestId}
      className={clsx(styles.loader, className)}
    />
  );
}
