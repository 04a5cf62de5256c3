import type { ReactNode } from 'react';
import FocusLock from 'react-focus-lock';
import { MODAL_GROUP_NAME } from '#shared/page/focus.ts';

type Props = {
  /** Tells this window's trap from the others; a floating layer of the window carries the same group. */
  id: string;
  /** The first control takes the focus when nothing inside has asked for it. */
  autoFocus?: boolean;
  onActivation?: () => void;
  className?: string;
  children: ReactNode;
};

/** Holds the focus inside a window while it is the newest, and gives it back to where it was. */
export function FocusTrap({ id, autoFocus = false, onActivation, className, children }: Props) {
  return (
    <FocusLock
      group={`${MODAL_GROUP_NAME}-${id}`}
      autoFocus={autoFocus}
      hasPositiveIndices
      returnFocus={{ preventScroll: true }}
      onActivation={onActivation}
      className={className}
    >
      {children}
    </FocusLock>
  );
}
