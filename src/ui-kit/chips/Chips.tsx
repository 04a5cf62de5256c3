/*
 * Draws a container for chips and the chips themselves: a value, optional trailing content and a
 * cross for removal. Neither keeps state, so a chip disappears only when the parent stops
 * rendering it.
 */
import { clsx } from 'clsx';
import type { ComponentPropsWithRef, ReactNode } from 'react';
import { Icon } from '../icon/index.ts';
import { Icons } from '../icons/Icons.tsx';
import styles from './Chips.module.css';

export function Chips({
  dataTestId,
  className,
  ...attributes
}: ComponentPropsWithRef<'div'> & { dataTestId?: string }) {
  return <div {...attributes} data-test={dataTestId} className={clsx(styles.chips, className)} />;
}

type ChipProps = {
  children: ReactNode;
  title?: string;
  className?: string;
  dataTestId?: string;
  valueDataTestId?: string;
  /** Shown after the value, such as a status badge. */
  trailingContent?: ReactNode;
  /**
   * Its presence draws the cross. The click isn't stopped, so a handler around the chip hears it
   * too.
   */
  onRemove?: () => void;
  /**
   * Also names the cross in the action log.
   */
  removeDataTestId?: string;
  /**
   * The cross has no text, so this is its name for a screen reader.
   */
  removeLabel?: string;
  /**
   * Concerns the cross alone; without onRemove it changes nothing.
   */
  disabled?: boolean;
};

export function Chip(props: ChipProps) {
  const { children, title, className, dataTestId, valueDataTestId, trailingContent } = props;
  const { onRemove, removeDataTestId, removeLabel, disabled } = props;
  return (
    <span className={clsx(styles.chip, onRemove && styles.removable, className)} data-test={dataTestId} title={title}>
      <span className={styles.value} data-test={valueDataTestId}>
        {children}
      </span>
      {trailingContent}
      {onRemove && (
        <button
          type="button"
          className={styles.remove}
          data-test={removeDataTestId}
          data-log-id={removeDataTestId}
          aria-label={removeLabel}
          disabled={disabled}
          onClick={() => onRemove()}
        >
          <Icon data={Icons.Close12} size={12} viewBox="-1 -1 14 14" />
        </button>
      )}
    </span>
  );
}
