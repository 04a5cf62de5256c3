/*
 * Wraps a native textarea that grows with its text. The hook writes a height in pixels onto the
 * element, and minHeight and maxHeight bound it through CSS.
 */
import { useMergeRefs } from '@floating-ui/react';
import { clsx } from 'clsx';
import { type ComponentPropsWithRef, useRef } from 'react';
import field from '../styles/Field.module.css';
import styles from './TextArea.module.css';
import { useAutoResizeTextArea } from './use-auto-resize-text-area.ts';

/**
 * onChange is replaced by one that gets the text instead of the event, and style is left out
 * because the component sets it for the two height limits.
 */
type Props = Omit<ComponentPropsWithRef<'textarea'>, 'onChange' | 'style'> & {
  onChange?: (text: string) => void;
  isError?: boolean;
  minHeight?: number;
  /** Beyond it the text scrolls. */
  maxHeight?: number;
  fullWidth?: boolean;
  dataTestId?: string;
  ariaLabel?: string;
};

export function TextArea(props: Props) {
  const {
    ref,
    onChange,
    isError,
    minHeight = 80,
    maxHeight = 180,
    fullWidth,
    dataTestId,
    ariaLabel,
    className,
    ...attributes
  } = props;
  const area = useRef<HTMLTextAreaElement>(null);
  const mergedRef = useMergeRefs([area, ref]);
  // The hook sets the height directly on the element. The style object below names no height, so a
  // new render does not undo it.
  useAutoResizeTextArea(area);
  // The two ARIA attributes stand before the spread, so a caller's own aria-label wins over
  // ariaLabel. The ref, style and onChange stand after it and cannot be replaced that way.
  return (
    <textarea
      aria-label={ariaLabel}
      aria-invalid={isError || undefined}
      {...attributes}
      ref={mergedRef}
      style={{ minHeight, maxHeight }}
      data-test={dataTestId}
      onChange={(event) => onChange?.(event.target.value)}
      className={clsx(
        field.field,
        styles.textArea,
        isError && field.error,
        attributes.disabled && field.disabled,
        fullWidth && styles.fullWidth,
        className,
      )}
    />
  );
}
