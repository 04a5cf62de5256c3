import type { MaskitoOptions } from '@maskito/core';
import { formatPhone } from '#shared/format/phone.ts';
import { type InputProps, MaskedInput } from './MaskedInput.tsx';

/** Where the caret stands once the spaces have moved: behind the same digits. */
function moveCaret(caret: number, typed: string, shown: string): number {
  if (caret === typed.length) return shown.length;
  const before = typed.slice(0, caret).replace(/\s/g, '').length;
  let position = 0;
  for (let passed = 0; passed < before && position < shown.length; position++) {
    if (shown.charAt(position).trim()) passed++;
  }
  return position;
}

/** Takes nothing but what a phone number is written with, so that what is shown is what is reported. */
const PHONE: MaskitoOptions = {
  mask: /^[\d\s()+-]*$/,
  postprocessors: [
    ({ value, selection: [start, end] }) => {
      const shown = formatPhone(value);
      return { value: shown, selection: [moveCaret(start, value, shown), moveCaret(end, value, shown)] };
    },
  ],
};

type Props = Omit<InputProps, 'defaultValue' | 'value'> & {
  defaultValue?: string;
  /** Its caller may hold the number; the field shows its own text. */
  value?: string;
};

/** A phone number, grouped while it is typed. */
export function PhoneInput({ defaultValue, value: _held, ...input }: Props) {
  return <MaskedInput type="tel" {...input} defaultValue={formatPhone(defaultValue)} mask={PHONE} />;
}
