/*
 * Edits a number held as text. A refused text stays visible here, while the caller is given back
 * the value it had when the field got the focus.
 */
import { useMergeRefs } from '@floating-ui/react';
import { useRef, useState } from 'react';
import { refusedEntry } from '#shared/page/refused-entry.ts';
import { Input, type InputProps } from '../input/index.ts';
import { LimitHint } from './LimitHint.tsx';
import { useOverwrite } from './use-overwrite.ts';
import type { NumberValidator } from './validators.ts';
import { whyRefused } from './why-refused.ts';

type Props = Omit<InputProps, 'value' | 'onChange'> & {
  value: string;
  onChange: (text: string) => void;
  validate?: NumberValidator;
};

/** For a caller that holds a number as it is typed. A text that is none stays readable, and the caller's is what it was before. */
export function NumberTextField({ ref, value, onChange, validate, isError, onFocus, ...input }: Props) {
  const field = useRef<HTMLInputElement>(null);
  const mergedRef = useMergeRefs([field, ref]);
  // The refusal holds only while the caller's value is the one stored with it. When the caller
  // sets another value, the refused text gives way without an effect.
  const [lastRefusal, setRefusal] = useState<{ text: string; value: string }>();
  const refusal = lastRefusal?.value === value ? lastRefusal.text : undefined;
  const reason = refusal === undefined ? undefined : whyRefused(refusal, { validate });
  const text = refusal ?? value;
  const before = useRef(value);
  useOverwrite(field, text);
  return (
    <>
      <Input
        {...input}
        {...refusedEntry(refusal !== undefined)}
        ref={mergedRef}
        isError={isError || refusal !== undefined}
        value={text}
        onFocus={(event) => {
          // Remembered once per visit, not per key: starting from '5', typing '57' and then a
          // refused text returns the caller to '5', not '57'.
          before.current = value;
          onFocus?.(event);
        }}
        onChange={(typed) => {
          const isRefused = whyRefused(typed, { validate }) !== undefined;
          // The refused text and the value reported below are set together, so they match on the
          // next render.
          setRefusal(isRefused ? { text: typed, value: before.current } : undefined);
          onChange(isRefused ? before.current : typed);
        }}
      />
      {reason && <LimitHint field={field.current}>{reason}</LimitHint>}
    </>
  );
}
