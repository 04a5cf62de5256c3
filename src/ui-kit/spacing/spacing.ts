/*
 * Builds a class for each pair of spacing name and value when the module loads and hands them to
 * the page as one style sheet. The functions turn spacing props into the names of those classes
 * and strip the same props from what is passed on. Both sides must agree on the form "name-value".
 */
import { adoptStyles } from '../styles/adopt-styles.ts';
import '../styles/tokens.css';

/**
 * A class exists just for these numbers. The functions below do not check the value, so the
 * SpacingValue type is what keeps other numbers out.
 */
export const SPACING_VALUES = [0, 2, 4, 8, 12, 16, 20, 24, 28, 32, 36, 40, 56, 68, 80, 104] as const;
export type SpacingValue = (typeof SPACING_VALUES)[number];

export const SPACING_ATTR_NAMES = [
  'mt',
  'mb',
  'ml',
  'mr',
  'mx',
  'my',
  'm',
  'pt',
  'pl',
  'pr',
  'pb',
  'p',
  'px',
  'py',
  'gap',
] as const;
type SpacingName = (typeof SPACING_ATTR_NAMES)[number];
export type SpacingProps = { [Name in SpacingName]?: SpacingValue };

/** From the widest to the narrowest, so that `mt` wins over `my` and `my` over `m`. */
const STYLES: Record<SpacingName, string> = {
  m: 'margin',
  mx: 'margin-inline',
  my: 'margin-block',
  mt: 'margin-top',
  mb: 'margin-bottom',
  ml: 'margin-left',
  mr: 'margin-right',
  p: 'padding',
  px: 'padding-inline',
  py: 'padding-block',
  pt: 'padding-top',
  pb: 'padding-bottom',
  pl: 'padding-left',
  pr: 'padding-right',
  gap: 'gap',
};

/**
 * 15 names by 16 values make 240 rules, such as .mt-8{margin-top:8px}. They all have equal
 * specificity, so the order of the entries in STYLES decides which one wins.
 */
const rules = Object.entries(STYLES).flatMap(([name, style]) =>
  SPACING_VALUES.map((value) => `.${name}-${value}{${style}:${value}px}`),
);
// Normal declarations outside any layer win over these rules, whatever their specificity.
adoptStyles(`@layer kit.spacing{${rules.join('')}}`);

/** The class "name-value" of each listed property that has a value, in the order of the properties. */
export function convertPropsToClassnames(props: object, propNames: readonly string[]): string[] {
  // The check is for undefined and null, not for falsy values, so that mt of 0 still gives mt-0
  // and can override a wider margin.
  return Object.entries(props)
    .filter(([name, value]) => propNames.includes(name) && value !== undefined && value !== null)
    .map(([name, value]) => `${name}-${value}`);
}

/**
 * Copies the remaining own properties into a new object and leaves props untouched. The cast
 * restores the key types that fromEntries loses.
 */
export function withoutProps<Props extends object, Name extends string>(props: Props, names: readonly Name[]) {
  const listed: readonly string[] = names;
  return Object.fromEntries(Object.entries(props).filter(([name]) => !listed.includes(name))) as Omit<Props, Name>;
}

/**
 * Defined once for the module, so the hook below returns the same function at each render.
 */
const filterSpacingProps = <Props extends object>(props: Props) => withoutProps(props, SPACING_ATTR_NAMES);

export function useSpacingClassnames(props: object) {
  return { spacingClassnames: convertPropsToClassnames(props, SPACING_ATTR_NAMES), filterSpacingProps };
}
