/*
 * Draws the slot to the left or right of a text field that holds an add-on or the clear button.
 */
import { clsx } from 'clsx';
import type { MouseEventHandler, ReactNode } from 'react';
import styles from './Input.module.css';

export type InputSize = 'small' | 'large';
type Props = {
  placement: 'left' | 'right';
  size: InputSize;
  onClick?: MouseEventHandler<HTMLSpanElement>;
  className?: string;
  children: ReactNode;
};

export function AddOn({ placement, size, onClick, className, children }: Props) {
  // `placement` is both a key of the style module and the end of the test id: `left` gives
  // `styles.left` and `inp-addOn-left`.
  const look = clsx(
    styles.addOn,
    styles[placement],
    size === 'large' ? styles.addOnLarge : styles.addOnSmall,
    className,
  );
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: a shortcut for the mouse; the field itself takes the keys
    <span className={look} data-test={`inp-addOn-${placement}`} onClick={onClick}>
      {children}
    </span>
  );
}
