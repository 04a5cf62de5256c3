/*
 * Renders one element of a chosen tag, a div by default: spacing and overflow become classes, the
 * sizes and the position an inline style, and the rest reaches the element as attributes.
 */
import { clsx } from 'clsx';
import type { CSSProperties, ElementType } from 'react';
import type { ElementProps } from '../element-props.ts';
import { type SpacingProps, useSpacingClassnames } from '../spacing/index.ts';
import styles from './Box.module.css';

type Sizes = Pick<CSSProperties, 'width' | 'height' | 'minWidth' | 'minHeight' | 'maxWidth' | 'maxHeight' | 'position'>;
type OwnProps = SpacingProps &
  Sizes & {
    /** "x" cuts off what is too wide and scrolls up and down, "y" the other way round. */
    overflow?: 'hidden' | 'auto' | 'x' | 'y';
    style?: CSSProperties;
    className?: string;
  };
export type BoxProps<Tag extends ElementType = 'div'> = ElementProps<Tag, OwnProps>;

export function Box<Tag extends ElementType = 'div'>(props: BoxProps<Tag>) {
  // The spacing props are taken out after they are read: left in, mt would land on the element as
  // an attribute.
  const { spacingClassnames, filterSpacingProps } = useSpacingClassnames(props);
  const {
    as: Element = 'div' as ElementType,
    width,
    height,
    minWidth,
    minHeight,
    maxWidth,
    maxHeight,
    position,
    overflow,
    style,
    className,
    ...attributes
  } = filterSpacingProps(props as BoxProps);
  // The caller's style comes last: width={10} with style={{ width: 20 }} gives 20.
  return (
    <Element
      {...attributes}
      style={{ width, height, minWidth, minHeight, maxWidth, maxHeight, position, ...style }}
      className={clsx(styles.box, overflow && styles[overflow], spacingClassnames, className)}
    />
  );
}
