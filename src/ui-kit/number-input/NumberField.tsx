/*
 * Keeps the typed text apart from the number the caller holds. Typing goes through
 * useNumberInputProps, which gives the raw text, the formatted number and the reason for a
 * refusal; a refusal marks the field and shows the hint.
 */
import { useMergeRefs } from '@floating-ui/react';
import { type ClipboardEvent, type FocusEvent, useLayoutEffect, useRef } from 'react';
import { refusedEntry } from '#shared/page/refused-entry.ts';
import { Input, type InputProps } from '../input/index.ts';
import { LimitHint } from './LimitHint.tsx';
import { useCaret } from './use-caret.ts';
import { type NumberInputOptions, useNumberInputProps } from './use-number-input-props.ts';
import { useOverwrite } from './use-overwrite.ts';
import { validatePositiveDecimal } from './validators.ts';

export type NumberFieldProps = NumberInputOptions &
  Omit<InputProps, keyof NumberInputOptions | 'type' | 'defaultValue'> & {
    onlyPositive?: boolean;
  };

/** A text field for a number that its caller holds. */
export function NumberField(props: NumberFieldProps) {
  // onlyPositive merely chooses the default validator, so a validate passed by the caller wins
  // over it.
  const {
    ref,
    value,
    min,
    max,
    onlyPositive,
    validate = onlyPositive ? validatePositiveDecimal : undefined,
    emptyZero,
    format,
    parse,
    normalizeInput,
    onChange,
    whileRefused,
    isError,
    onBlur,
    onPaste,
    autoFocus,
    ...inputProps
  } = props;
  const field = useRef<HTMLInputElement>(null);
  const mergedRef = useMergeRefs([field, ref]);
  const keepCaret = useCaret(field);
  const options = { value, min, max, emptyZero, format, parse, validate, normalizeInput, onChange, whileRefused };
  const { raw, setRaw, formatted, refusal, handleChange, handleBlur, markPaste } = useNumberInputProps(options);
  useOverwrite(field, raw);

  // A new number rewrites the text only while the field is not focused. Otherwise typing '12,'
  // would become '12' at once and the comma could not be typed.
  useLayoutEffect(() => {
    if (document.activeElement !== field.current) setRaw(formatted);
  }, [formatted, setRaw]);

  useLayoutEffect(() => {
    if (autoFocus) field.current?.focus();
  }, [autoFocus]);

  return (
    <>
      <Input
        {...inputProps}
        {...refusedEntry(refusal !== undefined)}
        ref={mergedRef}
        isError={isError || refusal !== undefined}
        type="text"
        autoComplete="off"
        value={raw}
        onChange={(text) => {
          // Called first, while the field still has the caret where the typing left it.
          keepCaret();
          handleChange(text);
        }}
        onBlur={(event: FocusEvent<HTMLInputElement>) => {
          handleBlur();
          onBlur?.(event);
        }}
        onPaste={(event: ClipboardEvent<HTMLInputElement>) => {
          // The caller goes first: if it cancels the paste, no pasted text follows and nothing
          // must be marked.
          onPaste?.(event);
          if (!event.defaultPrevented) markPaste();
        }}
      />
      {refusal && <LimitHint field={field.current}>{refusal}</LimitHint>}
    </>
  );
}
