/*
 * Draws a native radio input and its text inside one label, so a click on the text chooses it
 * without an id to link them.
 */
import type { ComponentProps, ReactNode } from 'react';
import { Text } from '../primitives/index.ts';
import { styled } from '../styles/index.ts';
import { labelStyle, radioStyle } from './styles.ts';

const Label = styled('label', labelStyle);
const RadioInner = styled('input', radioStyle);

export type RadioProps = Omit<ComponentProps<'input'>, 'type'> & { dataAttr?: string; label: ReactNode };

/** One row: the mark and its text. */
export function Radio({ dataAttr = '', label, tabIndex = 0, ...input }: RadioProps) {
  // The type stands after the spread, so nothing passed in can turn the input into another kind.
  return (
    <Label>
      <RadioInner {...input} type="radio" data-test={dataAttr} tabIndex={tabIndex} />
      <Text variant="settingsSubTitle">{label}</Text>
    </Label>
  );
}
