import { type ChangeEvent, type RefObject, useLayoutEffect, useState } from 'react';

type Options = {
  /** Given for a field whose text its caller holds: only the caller changes it then, and may keep it. */
  value?: unknown;
  onChange?: (text: string) => void;
};

export function useInput(ref: RefObject<HTMLInputElement | null>, { value, onChange }: Options) {
  const [isInputEmpty, setInputEmpty] = useState(true);

  useLayoutEffect(() => {
    if (ref.current?.value) setInputEmpty(false);
  }, [ref]);

  const handleChange = (event: ChangeEvent<HTMLInputElement>) => {
    setInputEmpty(event.target.value.length === 0);
    onChange?.(event.target.value);
  };

  const handleClear = () => {
    if (ref.current && value === undefined) ref.current.value = '';
    onChange?.('');
    ref.current?.focus();
    setInputEmpty(true);
  };

  return { isInputEmpty, handleChange, handleClear };
}
