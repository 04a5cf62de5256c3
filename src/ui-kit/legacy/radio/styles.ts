/*
 * Holds the looks shared by the radio controls: the round mark, in a size of choice, and the row
 * label around it. `circle` gives a plain style, so another component can spread it and override
 * single properties, while the other two exports are already passed through `css`.
 */
import { css, type Style, tokens } from '../styles/index.ts';

const { colorActive, colorDefault, backgroundDisabled } = tokens.radioButton;

/** A round mark of this size; the native input draws it itself. */
export const circle = (size: number): Style => ({
  appearance: 'none',
  flexShrink: 0,
  boxSizing: 'border-box',
  w: size,
  h: size,
  m: 0,
  border: `2px solid ${colorDefault}`,
  borderRadius: tokens.borderRadius.circle,
  background: tokens.color.backgroundDefault,
  cursor: 'inherit',
  '&:checked': {
    borderColor: colorActive,
    background: `radial-gradient(circle, ${colorActive} 45%, transparent 50%) ${tokens.color.backgroundDefault}`,
  },
  '&:focus-visible': { outline: 'var(--focus-outline)', outlineOffset: 2, boxShadow: tokens.boxShadow.radioBlock },
  '&:disabled': { background: backgroundDisabled, cursor: tokens.cursor.disabled },
});

export const radioStyle = css(circle(34));

/**
 * The mark inherits its cursor from here, and `:has` lets a disabled input change the cursor over
 * the whole row, text included.
 */
export const labelStyle = css({
  display: 'flex',
  alignItems: 'center',
  g: 16,
  w: '100%',
  minH: 56,
  cursor: tokens.cursor.select,
  '&:has(:disabled)': { cursor: tokens.cursor.disabled },
});
