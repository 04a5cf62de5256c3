/*
 * Puts a Maskito mask on the styled `Input`. The mask hook and the caller both need the element,
 * so their refs are merged into one.
 */
import { useMergeRefs } from '@floating-ui/react';
import type { MaskitoOptions } from '@maskito/core';
import { useMaskedInput } from '../../input/index.ts';
import type { StyledProps } from '../styles/index.ts';
import { Input } from './Input.ts';

/**
 * `as` is left out, so a caller can't swap the element for another.
 */
export type InputProps = Omit<StyledProps<typeof Input>, 'as'>;

/** An input that shapes what is typed into it. */
export function MaskedInput({ mask, ref, ...input }: InputProps & { mask: MaskitoOptions }) {
  const mergedRef = useMergeRefs([useMaskedInput(mask), ref]);
  return <Input {...input} ref={mergedRef} />;
}
