import { useState } from 'react';

const NUMBER = /^(?:\d+(?:[.,]\d*)?)?$/;
const WHOLE = /^\d*$/;

/** A number while it is being typed: it stays as the cashier writes it until he leaves the field. */
export function useDraftInput(value: string, onChange: (text: string) => void, fractional = true) {
  const [draft, setDraft] = useState<string>();
  return {
    value: draft ?? value,
    onFocus: () => setDraft(value),
    onBlur: () => setDraft(undefined),
    onChange(text: string) {
      const plain = text.replace(/\s/g, '');
      if (!(fractional ? NUMBER : WHOLE).test(plain)) return;
      setDraft(text);
      onChange(plain);
    },
  };
}
