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
}

export function css<Variants extends VariantTable = {}>(style: RuleStyle<Variants>): RuleSet<Variants> {
  const level = compile(style);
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
export function styled(inner: ElementType | StyledElement<ElementType, {}>, style: object) {
  const from = typeof inner === 'function' && 'levels' in inner ? inner : { element: inner as ElementType, levels: [] };
  const levels = [
    ...from.levels,
    compile(typeof style === 'function' ? (style as RuleSet<{}>).style : style, from.levels.length),
  ];
  const variants = new Set(levels.flatMap((level) => Object.keys(level.variants)));

  function Styled({ as: Element = from.element, css: own, className, ...props }: ElementProps<'div', { css?: Style }>) {
    const attributes = Object.fromEntries(Object.entries(props).filter(([name]) => !variants.has(name)));
    const classes = levels.flatMap((level) => classesOf(level, props));
    return <Element {...attributes} className={clsx(classes, own && ownClass(own), className) || undefined} />;
  }
  return Object.assign(Styled, { element: from.element, levels });
}
