/*
 * Turns a table of font sizes and weights into the `variant` choices of a styled span. The names
 * that callers may pass come from the keys of the same table, so a new row is at once a new
 * allowed variant.
 */
import { type Style, styled } from '../styles/index.ts';

/** Size in pixels and weight. */
const FONTS = {
  navigationTitle: [18, 400],
  cardLabel: [10, 400],
  cardProperty: [20, 500],
  folderTitle: [20, 700],
  goodsTitle: [20, 400],
  goodsSubtitle: [16, 400],
  inputLabel: [16, 400],
  smallInputLabel: [12, 400],
  inputInfo: [14, 400],
  inputBig: [24, 400],
  totalPrice: [24, 700],
  inputRegular: [16, 400],
  title: [32, 400],
  description: [24, 400],
  settingsTitle: [22, 400],
  syncTitle: [24, 700],
  syncSubTitle: [16, 400],
  settingsSubTitle: [18, 400],
  settingsDescription: [14, 400],
  smsConfirmationTitle: [20, 700],
  inputErrorMsg: [12, 400],
  fieldLabel: [16, 400],
  textRegular: [16, 400],
  textRegularM: [22, 400],
  textRegularXL: [24, 400],
  price: [18, 700],
  lightboxText: [20, 400],
  lightboxTitle: [24, 700],
} as const;

export type TextVariant = keyof typeof FONTS;

/**
 * The row `cardLabel: [10, 400]` becomes `{ fontSize: 10, fontWeight: 400, lineHeight: 1.25 }`.
 * `Object.fromEntries` forgets the exact keys, so the cast brings them back for type checking.
 */
const variant = Object.fromEntries(
  Object.entries(FONTS).map(([name, [fontSize, fontWeight]]) => [name, { fontSize, fontWeight, lineHeight: 1.25 }]),
) as Record<TextVariant, Style>;

export const Text = styled('span', { variants: { variant } });
