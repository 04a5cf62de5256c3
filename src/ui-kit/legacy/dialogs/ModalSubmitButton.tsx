import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { Button } from '../../button/index.ts';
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
export function ModalSubmitButton({ id, title = 'Enter', disabled, onClick, ...props }: Props) {
  return (
    <Button
      {...props}
      size="medium"
      fullWidth
      id={id}
      testId={id}
      data-log-id={id}
      title={title}
      disabled={disabled}
      className={clsx('back-link', { disabled })}
      onClick={() => onClick()}
    />
  );
}
