/*
 * Wraps a native checkbox in a label with a drawn box and a caption, so that a click on either
 * toggles the input. The input holds the state, controlled through checked or left free with
 * defaultChecked, and onChange passes on just the new boolean. Enter is turned into a click and so
 * takes the same path as the pointer.
 */
import { clsx } from 'clsx';
import type { ComponentPropsWithRef, KeyboardEvent } from 'react';
import { Flex } from '../flex/index.ts';
import hidden from '../styles/Hidden.module.css';
import { Text } from '../text/index.ts';
import styles from './Checkbox.module.css';

type NativeProps =
  'ref' | 'children' | 'checked' | 'defaultChecked' | 'disabled' | 'name' | 'value' | 'id' | 'className';
type Props = Pick<ComponentPropsWithRef<'input'>, NativeProps | 'aria-label' | 'aria-labelledby' | 'onKeyDown'> & {
  error?: boolean;
  onChange?: (checked: boolean) => void;
};

function toggleOnEnter(event: KeyboardEvent<HTMLInputElement>) {
  // With Ctrl it is the window's.
  if (event.key !== 'Enter' || event.ctrlKey) return;
  // Enter in a field would otherwise submit the form around it.
  event.preventDefault();
  // A click raises onChange as well; setting checked from code would not.
  event.currentTarget.click();
}

export function Checkbox({ children, error, className, onChange, onKeyDown, ...native }: Props) {
  // A disabled box shows no error, as it can't be corrected.
  const inError = Boolean(error) && !native.disabled;
  return (
    <label className={clsx(styles.label, native.disabled && styles.disabled, inError && styles.error, className)}>
      <input
        {...native}
        type="checkbox"
        className={hidden.native}
        aria-invalid={inError || undefined}
        onChange={(event) => onChange?.(event.target.checked)}
        onKeyDown={(event) => {
          onKeyDown?.(event);
          // The caller's handler goes first and can keep Enter for itself by preventDefault.
          if (!event.defaultPrevented) toggleOnEnter(event);
        }}
      />
      <Flex gap={12} alignItems="center">
        <span className={styles.box} aria-hidden="true">
          {/* biome-ignore lint/a11y/noSvgWithoutTitle: hidden with its box */}
          <svg viewBox="0 0 32 32">
            <path
              d="m8 17 6 6 11-13"
              fill="none"
              stroke="currentColor"
              strokeWidth="4.5"
              strokeLinecap="round"
              strokeLinejoin="round"
            />
          </svg>
        </span>
        {typeof children === 'string' ? (
          <Text variant="caption-s" wordBreak="break-word">
            {children}
          </Text>
        ) : (
          children
        )}
      </Flex>
    </label>
  );
}
