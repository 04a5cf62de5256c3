/*
 * Builds one constant object of style values, grouped by the part of the screen that uses them.
 * Nearly all values come from token, called once when the module loads; the vendor backgrounds,
 * the cursors and the circle radius are written out here. Several names share a token:
 * borderDefault, delimiter and backgroundBaseGrey50 all take color-border, and
 * backgroundBaseGrey45 mixes it in, so a change to that one token reaches them all. The object is
 * read-only for the type checker, not frozen at run time.
 */
import { type Token, token } from '../../styles/tokens.ts';

/**
 * Gives a CSS expression, not a finished colour: the browser does the mixing when the style is
 * applied. The percentage belongs to the first colour and the second fills up the rest, so the
 * spinner's shadow is 20% color-accent and 80% color-surface. Swapping the two names changes the
 * result unless the share is 50.
 */
const mix = (name: Token, percent: number, other: Token) =>
  `color-mix(in srgb, ${token(name)} ${percent}%, ${token(other)})`;

/** The older screens' names for the one set of colours and sizes. */
export const tokens = {
  color: {
    backgroundDefault: token('color-surface'),
    backgroundSecondary: token('color-surface-muted'),
    backgroundHover: token('color-surface-hover'),
    backgroundOverlay: token('color-overlay'),
    backgroundBaseGrey10: token('color-surface-muted'),
    backgroundBaseGrey40: token('color-page'),
    backgroundBaseGrey45: mix('color-page', 50, 'color-border'),
    backgroundBaseGrey50: token('color-border'),
    baseGrey20: token('color-surface-disabled'),
    borderDefault: token('color-border'),
    delimiter: token('color-border'),
    iconDanger: token('color-danger'),
    textPrimary: token('color-text'),
    textSecondary: token('color-text-secondary'),
    textGray: token('color-text-disabled'),
    textLink: token('color-accent'),
    warning: token('color-warning-text'),
  },
  borderRadius: {
    buttonSelector: token('radius-m'),
    circle: '50%',
    input: token('radius-m'),
    radioButton: token('radius-m'),
    rounded: token('radius-m'),
    tag: token('radius-s'),
    vendor: token('radius-m'),
  },
  boxShadow: {
    product: token('shadow-raised'),
    productGrid: token('shadow-raised'),
    radioBlock: token('focus-halo'),
  },
  buttonSecondary: { backgroundDefault: token('color-accent'), textDefault: token('color-text-on-solid') },
  buttonDanger: { backgroundPressed: token('color-danger-pressed') },
  cursor: { select: 'pointer', disabled: 'not-allowed' },
  errorHeader: { background: token('color-warning-soft'), textColor: token('color-warning-text') },
  input: {
    backgroundDefault: token('color-surface'),
    backgroundDisabled: token('color-surface-disabled'),
    backgroundError: token('color-danger-soft'),
    backgroundBlink: token('color-notice-soft'),
    borderDefault: token('color-border-control'),
    borderHover: token('color-text-secondary'),
    borderFocus: token('color-accent'),
    borderDisabled: token('color-border'),
    borderError: token('color-danger'),
    textDisabled: token('color-text-disabled'),
  },
  lightbox: { border: token('color-border'), title: token('color-text') },
  radioButton: {
    colorDefault: token('color-border-control'),
    colorActive: token('color-accent'),
    backgroundDisabled: token('color-surface-disabled'),
  },
  select: { borderFocus: token('color-accent') },
  spinner: { shadow: mix('color-accent', 20, 'color-surface') },
  tag: { background: token('color-info-soft'), textColor: token('color-info-text') },
  vendor: {
    colorGrey: token('color-text-secondary'),
    backgroundUnitodi: '#dcebff',
    backgroundSber: '#dff3e4',
    backgroundKaspi: '#fde3e1',
    backgroundInpas: '#e8e4fb',
    backgroundIngenico: '#fdf0d2',
  },
} as const;
