import type { CSSProperties } from 'react';

/** Of the buttons that edit a part of the receipt. */
export type RowButtonProps = {
  isActive?: boolean;
  tabIndex?: number;
  className?: string;
  display?: CSSProperties['display'];
  onClick: () => void;
};
