import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { FINISHES } from '#shared/page/refused-entry.ts';
import './dialogs.css';

type Props = {
  id: string;
  title?: string;
  tabIndex?: number;
  disabled?: boolean;
  onClick: () => void;
  children?: ReactNode;
};

/** The bar along the bottom of a modal window; its tooltip names the key that does the same. */
export function ModalSubmitButton({ id, title = 'Enter', tabIndex, disabled, onClick, children }: Props) {
  return (
    <button
      {...FINISHES}
      type="button"
      id={id}
      data-test={id}
      data-log-id={id}
      title={title}
      tabIndex={tabIndex}
      disabled={disabled}
      className={clsx('back-link', { disabled })}
      onClick={() => onClick()}
    >
      {children}
    </button>
  );
}
