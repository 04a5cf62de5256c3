/*
 * Draws the button that empties a text field, out of the tab order and without taking the focus
 * when pressed.
 */
import type { MouseEventHandler } from 'react';
import { IconButton } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import { keepFocus } from '../keep-focus.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import type { InputSize } from './AddOn.tsx';

type Props = { onClear: MouseEventHandler<HTMLButtonElement>; size: InputSize };

/**
 * The fixed view box scales the 20-unit cross down to 16 in a small field.
 */
export function Clear({ onClear, size }: Props) {
  return (
    <IconButton
      icon={Icons.Close20}
      variant="onlyIcon"
      dataTestId="inp-clear"
      iconProps={{ size: size === 'small' ? 16 : 20, viewBox: '0 0 20 20' }}
      tabIndex={-1}
      aria-label={sharedUiTxt('input.clear')}
      onMouseDown={keepFocus}
      onClick={onClear}
    />
  );
}
