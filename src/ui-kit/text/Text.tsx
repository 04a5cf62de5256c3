/*
 * Renders text in one of a fixed set of variants. The variant picks both the default tag and the
 * typography class, while "as" changes the tag and leaves the look alone. Attributes that the
 * component does not use itself go on to the element.
 */
import { clsx } from 'clsx';
import type { CSSProperties, ElementType } from 'react';
import { toCamelCase } from '#shared/utils/texts.ts';
import type { ElementProps } from '../element-props.ts';
import '../styles/tokens.css';
import styles from './Text.module.css';

/**
 * The keys also make up the TextVariant type. A new variant needs its class in the CSS module as
 * well, looked up by the camel-cased key.
 */
const mapTagByVariant = {
  header1: 'h1',
  header2: 'h2',
  header3: 'h3',
  subtitle: 'span',
  'body-xl': 'span',
  'body-l': 'span',
  'body-m': 'span',
  'body-s': 'span',
  'caption-s': 'span',
  'caption-xs-cap': 'span',
} as const;

export type TextVariant = keyof typeof mapTagByVariant;

type OwnProps = Pick<CSSProperties, 'color' | 'whiteSpace' | 'wordBreak'> & {
  variant?: TextVariant;
  align?: 'initial' | 'left' | 'center' | 'right';
  /** One line, cut with an ellipsis. */
  ellipsis?: boolean;
  style?: CSSProperties;
  className?: string;
  dataTestId?: string;
};
export type TextProps<Tag extends ElementType = 'span'> = ElementProps<Tag, OwnProps>;

/**
 * Tag ties the accepted attributes to the chosen element. Inside, the props are treated as those
 * of a span, because the tag is known only to the caller.
 */
export function Text<Tag extends ElementType = 'span'>(props: TextProps<Tag>) {
  // The variant has to be read before "as", whose default is looked up from it: header2 gives an
  // h2, and no variant at all gives body-m in a span.
  const {
    variant = 'body-m',
    as: Element = mapTagByVariant[variant] as ElementType,
    align = 'initial',
    ellipsis,
    color,
    whiteSpace,
    wordBreak,
    style,
    className,
    dataTestId,
    ...attributes
  } = props as TextProps;
  // style is spread last, so a color in it wins over the color prop.
  return (
    <Element
      {...attributes}
      data-test={dataTestId}
      style={{ color, whiteSpace, wordBreak, ...style }}
      className={clsx(styles.text, styles[toCamelCase(variant)], styles[align], ellipsis && styles.ellipsis, className)}
    />
  );
}
