/*
 * Draws a text field in a frame with optional add-ons and a clear button, for text held either by
 * the caller or by the element itself. A change passes through `useInvalidRequired`, which notes
 * the edit, then through `useInput`, which notes whether the field is empty and hands the plain
 * text to `onChange`. The two hooks together decide the error look and whether the clear button
 * shows.
 */
import { useMergeRefs } from '@floating-ui/react';
import { clsx } from 'clsx';
import { type ComponentPropsWithRef, type CSSProperties, type MouseEventHandler, type ReactNode, useRef } from 'react';
import field from '../styles/Field.module.css';
import '../styles/tokens.css';
import { AddOn, type InputSize } from './AddOn.tsx';
import { Clear } from './Clear.tsx';
import styles from './Input.module.css';
import { useInput } from './use-input.ts';
import { useInvalidRequired } from './use-invalid-required.ts';

export type InputProps = Omit<ComponentPropsWithRef<'input'>, 'onChange' | 'style' | 'size'> & {
  inputSize?: InputSize;
  hasClear?: boolean;
  addOnLeft?: ReactNode;
  addOnLeftClassName?: string;
  addOnLeftClick?: MouseEventHandler<HTMLSpanElement>;
  /** Takes the place of the clear button, also when it is false or empty. */
  addOnRight?: ReactNode;
  addOnRightClassName?: string;
  addOnRightClick?: MouseEventHandler<HTMLSpanElement>;
  isError?: boolean;
  dataTestId?: string;
  ariaLabel?: string;
  /** Style of the frame around the field and its add-ons. */
  style?: CSSProperties;
  onChange?: (text: string) => void;
};

export function Input(props: InputProps) {
  const {
    ref,
    inputSize = 'small',
    hasClear,
    addOnLeft,
    addOnLeftClassName,
    addOnLeftClick,
    addOnRight,
    addOnRightClassName,
    addOnRightClick,
    isError,
    dataTestId,
    ariaLabel,
    style,
    className,
    onChange,
    onBlur,
    ...attributes
  } = props;
  // Only read here; they stay in `attributes` and so still reach the input element.
  const { value, disabled, required } = attributes;
  const element = useRef<HTMLInputElement>(null);
  // The hook needs the element to clear and focus it, and the caller's own `ref` has to keep
  // working beside that.
  const mergedRef = useMergeRefs([element, ref]);

  const input = useInput(element, { value, onChange });
  // Without a `value` the tracked flag decides. With one, `null` counts as empty and 0 as text,
  // since it becomes `'0'`.
  const hasText = value === undefined ? !input.isInputEmpty : String(value ?? '') !== '';
  // When the element holds the text, `hasText` stands in for the unknown value, as the hook only
  // asks whether there is one.
  const requirement = useInvalidRequired({
    value: value === undefined ? hasText : value,
    required,
    onBlur,
    onChange: input.handleChange,
  });

  const inError = isError || requirement.isInvalid;
  const clearButton = hasClear && !disabled && hasText && <Clear onClear={input.handleClear} size={inputSize} />;
  // Compared with `undefined` on purpose: `??` would bring the clear button back for `null`.
  const rightContent = addOnRight === undefined ? clearButton : addOnRight;

  return (
    <span
      className={clsx(
        styles.container,
        styles[inputSize],
        field.field,
        inError && field.error,
        disabled && field.disabled,
      )}
      style={style}
    >
      {addOnLeft && (
        <AddOn placement="left" size={inputSize} className={addOnLeftClassName} onClick={addOnLeftClick}>
          {addOnLeft}
        </AddOn>
      )}
      <input
        aria-label={ariaLabel}
        aria-invalid={inError || undefined}
        {...attributes}
        ref={mergedRef}
        onChange={requirement.handleChange}
        onBlur={requirement.handleBlur}
        data-test={dataTestId}
        className={clsx(
          styles.input,
          addOnLeft && styles.withLeft,
          rightContent && styles.withRight,
          inError && 'error',
          className,
        )}
      />
      {rightContent && (
        <AddOn placement="right" size={inputSize} className={addOnRightClassName} onClick={addOnRightClick}>
          {rightContent}
        </AddOn>
      )}
    </span>
  );
}
