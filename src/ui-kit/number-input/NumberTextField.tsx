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

/** For a caller that holds a number as it is typed: he never hears of a text that is none, which stays readable. */
export function NumberTextField({ ref, value, onChange, validate, isError, ...input }: Props) {
  const field = useRef<HTMLInputElement>(null);
  const mergedRef = useMergeRefs([field, ref]);
  const [lastRefusal, setRefusal] = useState<{ text: string; value: string }>();
  const refusal = lastRefusal?.value === value ? lastRefusal.text : undefined;
  const reason = refusal === undefined ? undefined : whyRefused(refusal, { validate });
  const text = refusal ?? value;
  useOverwrite(field, text);
  return (
    <>
      <Input
        {...input}
        {...refusedEntry(refusal !== undefined)}
        ref={mergedRef}
        isError={isError || refusal !== undefined}
        value={text}
        onChange={(typed) => {
          const isRefused = whyRefused(typed, { validate }) !== undefined;
          setRefusal(isRefused ? { text: typed, value } : undefined);
          if (!isRefused) onChange(typed);
        }}
      />
      {reason && <LimitHint field={field.current}>{reason}</LimitHint>}
    </>
  );
}
