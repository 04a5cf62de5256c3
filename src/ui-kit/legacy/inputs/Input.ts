/*
 * Defines the look of a text input: its frame, its states and its variants for size, error and
 * search. The style is kept apart from the `Input` element so that a select can be built on it as
 * well, which means that a change here reaches both.
 */
import { css, styled, tokens } from '../styles/index.ts';

/** The frame of every older input. */
export const inputStyle = css({
  boxSizing: 'border-box',
  w: '100%',
  m: 0,
  px: 12,
  border: `1px solid ${tokens.input.borderDefault}`,
  borderRadius: tokens.borderRadius.input,
  background: tokens.input.backgroundDefault,
  color: tokens.color.textPrimary,
  fontFamily: 'inherit',
  fontVariantNumeric: 'tabular-nums',
  '&:hover': { borderColor: tokens.input.borderHover },
  '&:focus': {
    borderColor: tokens.input.borderFocus,
    outline: `2px solid ${tokens.input.borderFocus}`,
    boxShadow: '0 0 0 5px rgb(26 91 196 / 0.22)',
  },
  '&:disabled': {
    borderColor: tokens.input.borderDisabled,
    background: tokens.input.backgroundDisabled,
    color: tokens.input.textDisabled,
    cursor: tokens.cursor.disabled,
  },
  variants: {
    size: { small: { h: 40, fontSize: 16 }, big: { h: 56, fontSize: 24 } },
    state: {
      default: {},
      error: { borderColor: tokens.input.borderError, background: tokens.input.backgroundError },
      blink: { background: tokens.input.backgroundBlink },
    },
    isSearch: { true: { px: 40 } },
  },
  defaultVariants: { size: 'small', state: 'default' },
});

/**
 * Without variants it is the small, 40px high one in its default state. `isSearch` widens the
 * padding on both sides from 12 to 40.
 */
export const Input = styled('input', inputStyle);
