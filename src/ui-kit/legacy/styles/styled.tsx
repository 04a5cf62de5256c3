/*
 * Turns style rules into React components and reusable class strings. css and styled both compile
 * rules into a Level; a styled component keeps an ordered list of levels, the innermost first, and
 * draw turns them into class names on each render. Building on a styled element adds a level to
 * its list, so one root element is drawn however deep the chain.
 */
import { clsx } from 'clsx';
import type { ElementType, ReactNode } from 'react';
import type { ElementProps } from '../../element-props.ts';
import {
  type Chosen,
  classesOf,
  compile,
  type Level,
  ownClass,
  type RuleStyle,
  type Style,
  type VariantTable,
} from './rules.ts';

/** A set of rules that several elements use: gives its classes for the chosen variants. */
export type RuleSet<Variants extends VariantTable> = ((chosen?: Chosen<Variants>) => string) & {
  readonly style: RuleStyle<Variants>;
};

export interface StyledElement<Tag extends ElementType, Variants> {
  <As extends ElementType = Tag>(props: ElementProps<As, Chosen<Variants> & { css?: Style }>): ReactNode;
  readonly element: Tag;
  readonly levels: readonly Level[];
  /** Only a type. */
  readonly variants?: Variants;
}

/** What a styled element takes. */
export type StyledProps<Element> =
  Element extends StyledElement<infer Tag, infer Variants>
    ? ElementProps<Tag, Chosen<Variants> & { css?: Style }>
    : never;

export function css<Variants extends VariantTable = {}>(style: RuleStyle<Variants>): RuleSet<Variants> {
  const level = compile(style);
  // The raw style stays on the function so that styled can compile it again at another depth.
  return Object.assign((chosen: Chosen<Variants> = {}) => classesOf(level, chosen).join(' '), { style });
}

/** An element with rules of its own; it also takes its variants, more rules as `css`, and another element as `as`. */
export function styled<Tag extends ElementType, Inner, Variants extends VariantTable = {}>(
  element: StyledElement<Tag, Inner>,
  style: RuleStyle<Variants> | RuleSet<Variants>,
): StyledElement<Tag, Inner & Variants>;
export function styled<Tag extends ElementType, Variants extends VariantTable = {}>(
  element: Tag,
  style: RuleStyle<Variants> | RuleSet<Variants>,
): StyledElement<Tag, Variants>;
export function styled(
  inner: ElementType | StyledElement<ElementType, {}>,
  style: RuleStyle<{}> | RuleSet<{}>,
): unknown {
  const from = typeof inner === 'function' && 'levels' in inner ? inner : { element: inner as ElementType, levels: [] };
  // The depth is the number of levels below: 0 over a plain tag, 1 over an element styled once.
  const own = compile(typeof style === 'function' ? style.style : style, from.levels.length);
  const levels = [...from.levels, own];
  const variants = new Set(levels.flatMap((level) => Object.keys(level.variants)));
  return Object.assign((props: Props) => draw(from.element, levels, variants, props), {
    element: from.element,
    levels,
  });
}

type Props = { as?: ElementType; css?: Style; className?: string; [attribute: string]: unknown };

function draw(element: ElementType, levels: readonly Level[], variants: ReadonlySet<string>, props: Props) {
  const { as: Element = element, css: own, className, ...rest } = props;
  // Variant names of every level are taken out here, while the classes below still need them from
  // rest.
  const attributes = Object.fromEntries(Object.entries(rest).filter(([name]) => !variants.has(name)));
  const classes = levels.flatMap((level) => classesOf(level, rest));
  // With no class at all the result is undefined, so the element gets no empty class attribute.
  return <Element {...attributes} className={clsx(classes, own && ownClass(own), className) || undefined} />;
}
