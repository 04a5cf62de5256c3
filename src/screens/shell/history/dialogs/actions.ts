import type { ReactNode } from 'react';
import type { Drawing } from '#ui-kit/icons/drawing.tsx';
import type { ButtonView } from '#ui-kit/index.ts';

export type Shortcut = 'submit' | 'comment' | 'contact' | 'add';

export type HistoryAction = {
  label: string;
  icon?: Drawing;
  view?: ButtonView;
  testId?: string;
  disabled?: boolean;
  shortcut?: Shortcut;
  /** Shown instead of running the action. */
  notice?: string;
  onClick: () => unknown;
};

export type InformationItem = {
  label: string;
  value: ReactNode;
  /** Shown as the total. */
  prominent?: boolean;
  spaceBefore?: boolean;
  separatorBefore?: boolean;
  /** Of both cells. */
  className?: string;
  testId?: string;
};

/** The longest description that a row shows whole; a longer one is read in its title. */
export const MAX_DESCRIPTION_LENGTH = 44;
