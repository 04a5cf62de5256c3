/*
 * Defines small styled elements for composing the contents of windows, with colours and corner
 * radius from the shared tokens. OutlinePrimaryButton extends Button, so a change to Button's
 * size, padding or focus ring reaches it too.
 */
import { styled, tokens } from '../styles/index.ts';

const radius = tokens.borderRadius.rounded;

export const PaymentModal = styled('div', { p: 24, borderRadius: radius, background: tokens.color.backgroundDefault });
export const Container = styled('div', { display: 'flex', flexDirection: 'column', g: 16 });
export const Title = styled('div', { fontSize: 24, fontWeight: 700, lh: '30px' });
/**
 * Browsers give a textarea a font of its own; this takes the surrounding one.
 */
export const Textarea = styled('textarea', { font: 'inherit' });
/**
 * The outline depends on :focus-visible, so a mouse press normally doesn't show it.
 */
export const Button = styled('button', {
  minH: 40,
  px: 16,
  border: 'none',
  borderRadius: radius,
  background: tokens.buttonSecondary.backgroundDefault,
  color: tokens.buttonSecondary.textDefault,
  font: 'inherit',
  cursor: 'pointer',
  '&:focus-visible': { outline: 'var(--focus-outline)', outlineOffset: 2, boxShadow: 'var(--focus-halo)' },
});
export const OutlinePrimaryButton = styled(Button, {
  border: `1px solid ${tokens.color.textLink}`,
  background: 'transparent',
  color: tokens.color.textLink,
});
/** Frames the amount on a payment button. */
export const PaymentInformationWithValue = styled('div', {
  display: 'inline-flex',
  flexWrap: 'wrap',
  columnGap: 12,
  justifyContent: 'flex-end',
  fontWeight: 600,
  textAlign: 'right',
  whiteSpace: 'normal',
});
