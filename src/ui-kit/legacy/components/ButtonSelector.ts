/*
 * Defines a styled button for use in a row, with variants for the chosen state, size, theme and
 * place in the row.
 */
import { styled, tokens } from '../styles/index.ts';

/**
 * The blue theme writes in the same colour that fills an active segment, so the compound variant
 * sets `textDefault` again when both apply; otherwise the text could vanish.
 */
const { backgroundDefault, textDefault } = tokens.buttonSecondary;
/**
 * Rounds only the outer corners, through `position`; a middle segment is given none.
 */
const radius = tokens.borderRadius.buttonSelector;

/** One segment of a row of buttons that share their borders. */
export const ButtonSelector = styled('button', {
  display: 'inline-flex',
  alignItems: 'center',
  justifyContent: 'center',
  g: 8,
  boxSizing: 'border-box',
  minW: 44,
  minH: 40,
  m: 0,
  px: 9,
  border: `1px solid ${tokens.input.borderDefault}`,
  background: tokens.color.backgroundDefault,
  color: tokens.color.textSecondary,
  font: 'inherit',
  cursor: 'pointer',
  '&:not(:last-child)': { borderRight: 'none' },
  '&:focus-visible': { position: 'relative', outline: 'var(--focus-outline)', boxShadow: 'var(--focus-halo)' },
  variants: {
    active: {
      true: { background: backgroundDefault, borderColor: backgroundDefault, color: textDefault },
      false: { '&:hover': { background: tokens.color.backgroundHover } },
    },
    size: { big: { px: 24, fontSize: 20 } },
    theme: { blue: { borderColor: backgroundDefault, color: backgroundDefault } },
    position: {
      left: { borderRadius: `${radius} 0 0 ${radius}` },
      right: { borderRadius: `0 ${radius} ${radius} 0` },
    },
  },
  compoundVariants: [{ theme: 'blue', active: true, css: { background: backgroundDefault, color: textDefault } }],
});
