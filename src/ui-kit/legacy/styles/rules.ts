/*
 * Turns style objects into CSS rules in one shared sheet and gives back their class names.
 * `compile` does this once for a component's base, variants and compounds; `classesOf` then only
 * picks names for the values chosen. Which rule wins is settled by cascade layers, not by the
 * order of insertion or of class names. Shorthands are expanded while the text is written.
 */
import type { CSSProperties } from 'react';
import { adoptStyles } from '../../styles/adopt-styles.ts';
import '../../styles/tokens.css';
import { gridTemplate, legacyLineHeights, legacySizes, legacySpaces } from './shorthands.ts';

export const config = {
  theme: {},
  media: { bp1: '(max-width: 1200px)' },
  utils: { ...legacySizes, ...legacySpaces, ...gridTemplate, ...legacyLineHeights },
};

type Shorthands = { [Name in keyof typeof config.utils]?: Parameters<(typeof config.utils)[Name]>[0] };
type Nested = { [selector: `&${string}`]: Style | undefined } & {
  [Name in keyof typeof config.media as `@${Name}`]?: Style;
};
/** CSS properties in camel case, the shorthands, nested selectors and media conditions. A number is a length in pixels. */
export type Style = CSSProperties & Shorthands & Nested & { [variable: `--${string}`]: string | number };

export type VariantTable = Record<string, Record<string, Style>>;
/**
 * A table with the keys `true` and `false` is chosen from with a boolean, not with a string.
 */
type Value<Key> = Key extends 'true' | 'false' ? boolean : Key;
/** One value of each variant; a value that its table doesn't have doesn't compile. */
export type Chosen<Variants> = { [Name in keyof Variants]?: Value<keyof Variants[Name]> };
export type RuleStyle<Variants extends VariantTable> = Style & {
  variants?: Variants;
  compoundVariants?: readonly (Chosen<Variants> & { css: Style })[];
  defaultVariants?: Chosen<Variants>;
};

/**
 * A numeric property missing here gets `px`: `fontSize: 18` becomes `18px`, while `lineHeight:
 * 1.25` stays a factor. Names are in camel case, as they are looked up before conversion.
 */
const UNITLESS = new Set([
  'flex',
  'flexGrow',
  'flexShrink',
  'fontWeight',
  'lineHeight',
  'opacity',
  'order',
  'WebkitLineClamp',
  'zIndex',
]);

const isStyle = (value: unknown): value is Style =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function declaration(property: string, value: unknown): string {
  const name = property.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
  return `${name}:${value}${typeof value === 'number' && !UNITLESS.has(property) ? 'px' : ''};`;
}

function toCss(style: object): string {
  let declarations = '';
  let nested = '';
  for (const [name, value] of Object.entries(style)) {
    if (value === undefined) continue;
    const shorthand = config.utils[name as keyof typeof config.utils] as ((value: unknown) => object) | undefined;
    const condition = config.media[name.slice(1) as keyof typeof config.media];
    if (shorthand) declarations += toCss(shorthand(value));
    else if (isStyle(value)) nested += `${condition ? `@media ${condition}` : name}{${toCss(value)}}`;
    else declarations += declaration(name, value);
  }
  return declarations + nested;
}

// What a styled element adds wins over all of the element it is made from; what its caller adds, over both.
const DEPTHS = 4;
const KINDS = ['base', 'variant', 'compound'] as const;
/**
 * Gives base0, variant0, compound0, base1 and so on up to compound3. A later layer wins whatever
 * the specificity, so the order of this list is the order of precedence.
 */
const LAYERS = Array.from({ length: DEPTHS }, (_, depth) => KINDS.map((kind) => `${kind}${depth}`)).flat();
const sheet = adoptStyles(`@layer legacy{@layer ${LAYERS.join()},own;}`);
const names = new Map<string, string>();

/**
 * The text is the key, so a repeated rule is inserted once. Names count up in base 36: the first
 * is `legacy-0`, the 37th `legacy-10`. Without a sheet the names are still given out.
 */
function insert(text: string, rule: (name: string) => string): string {
  const known = names.get(text);
  if (known) return known;
  const name = `legacy-${names.size.toString(36)}`;
  names.set(text, name);
  sheet?.insertRule(rule(name), sheet.cssRules.length);
  return name;
}

/** The class of a style: equal styles of one layer share it. */
function classOf(layer: string, style: Style): string {
  const text = toCss(style);
  // An empty style makes no rule and gives an empty name, which `classesOf` drops. The layer is
  // part of the key, because a class belongs to the layer it was inserted in.
  return text && insert(`${layer}{${text}`, (name) => `@layer legacy.${layer}{.${name}{${text}}}`);
}

/** Rules stay for the page's life: a value that keeps changing belongs in `style`. */
export const ownClass = (style: Style) => classOf('own', style);

export function keyframes(frames: Record<string, Style>): string {
  const text = toCss(frames);
  return insert(text, (name) => `@keyframes ${name}{${text}}`);
}

/** A style turned into classes, ready to be chosen from. */
export type Level = {
  base: string;
  variants: Record<string, Record<string, string>>;
  compounds: { when: [name: string, value: unknown][]; name: string }[];
  defaults: Record<string, unknown>;
};

/**
 * `depth` says how many styled elements lie beneath this one. Depths from 3 up share the last
 * level, and there the order of insertion decides between rules of equal specificity.
 */
export function compile<Variants extends VariantTable>(style: RuleStyle<Variants>, depth = 0): Level {
  // The three tables are taken out so that `base` holds nothing but CSS.
  const { variants = {} as Variants, compoundVariants = [], defaultVariants = {}, ...base } = style;
  const level = Math.min(depth, DEPTHS - 1);
  const classes = (values: Record<string, Style>) =>
    Object.fromEntries(Object.entries(values).map(([value, css]) => [value, classOf(`variant${level}`, css)]));
  return {
    base: classOf(`base${level}`, base as Style),
    variants: Object.fromEntries(Object.entries(variants).map(([name, values]) => [name, classes(values)])),
    compounds: compoundVariants.map(({ css, ...when }) => ({
      when: Object.entries(when),
      name: classOf(`compound${level}`, css),
    })),
    defaults: defaultVariants,
  };
}

export function classesOf({ base, variants, compounds, defaults }: Level, chosen: Record<string, unknown>): string[] {
  // A value that is undefined or null falls back to the default.
  const value = (name: string) => chosen[name] ?? defaults[name];
  // Variants are looked up by text, so `true` finds the key `true`; compounds compare strictly, so
  // their conditions need the boolean itself. A value without a class adds nothing.
  return [
    base,
    ...Object.entries(variants).map(([name, classes]) => classes[String(value(name))] ?? ''),
    ...compounds.filter(({ when }) => when.every(([name, wanted]) => value(name) === wanted)).map(({ name }) => name),
  ].filter(Boolean);
}
