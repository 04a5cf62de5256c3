/*
 * Draws a labelled button that passes its text to copyToClipboard on a press, then shows one of
 * two alerts, depending on which callback is called.
 */
import { clsx } from 'clsx';
import type { Ref } from 'react';
import { copyToClipboard } from '#shared/page/clipboard.ts';
import { showAlert } from '../alert/index.ts';
import { Icon } from '../icon/index.ts';
import { Icons } from '../icons/Icons.tsx';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import styles from './CopyToClipboardButton.module.css';

const DEFAULT_ALERT_DURATION = 3000;

type Props = { ref?: Ref<HTMLButtonElement>; text: string; className?: string };

export function CopyToClipboardButton({ ref, text, className }: Props) {
  // The outcome is the tail of the text key, so 'error' reads copy-to-clipboard-button.error,
  // while the alert's type becomes 'warning'. Another outcome would need its own text under the
  // same prefix.
  const tell = (outcome: 'success' | 'error') => {
    showAlert({
      content: sharedUiTxt(`copy-to-clipboard-button.${outcome}`),
      type: outcome === 'success' ? 'success' : 'warning',
      duration: DEFAULT_ALERT_DURATION,
    });
  };
  return (
    <button
      ref={ref}
      type="button"
      data-log-id="copy"
      className={clsx(styles.button, className)}
      onClick={() =>
        copyToClipboard(
          text,
          () => tell('success'),
          () => tell('error'),
        )
      }
    >
      <Icon data={Icons.Copy20} size={20} aria-hidden="true" />
      {sharedUiTxt('copy-to-clipboard-button.label')}
    </button>
  );
}
