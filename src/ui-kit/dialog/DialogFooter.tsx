/*
 * Lays out a dialog's answers: the caller's cancel button first, then a main button that needs
 * both onOk and a non-empty okText.
 */
import type { ReactNode } from 'react';
import { Button, type ButtonProps, type ButtonView } from '../button/index.ts';
import { WindowFooter } from '../modal/WindowParts.tsx';

/**
 * Used when the caller names no view. Such a button isn't focused by default: that takes an
 * explicit 'primary' and no cancel button.
 */
const DEFAULT_OK_BUTTON_VIEW: ButtonView = 'primary-danger';

type Props = {
  okText?: string;
  onOk?: () => void;
  cancelButton?: ReactNode;
  /**
   * Spread over the defaults, so a caller's size, testId or autoFocus wins.
   */
  okButtonProps?: Omit<ButtonProps, 'onClick' | 'children'>;
};

/** The one way on that takes nothing away has the focus from the start. */
export function DialogFooter({ okText, onOk, cancelButton, okButtonProps }: Props) {
  return (
    <WindowFooter data-answers="">
      {cancelButton}
      {onOk && okText && (
        <Button
          size="medium"
          testId="ok-btn"
          autoFocus={!cancelButton && okButtonProps?.view === 'primary'}
          {...okButtonProps}
          view={okButtonProps?.view ?? DEFAULT_OK_BUTTON_VIEW}
          onClick={() => onOk()}
        >
          {okText}
        </Button>
      )}
    </WindowFooter>
  );
}
