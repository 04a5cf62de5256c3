/*
 * Draws a Box with flex classes. Layout properties become class names, the switches such as grow
 * and wrap pick classes from the module, and the remaining attributes go on to Box. The caller's
 * className is joined last.
 */
import { clsx } from 'clsx';
import type { ElementType } from 'react';
import { toCamelCase } from '#shared/utils/texts.ts';
import { Box, type BoxProps } from '../box/index.ts';
import styles from './Flex.module.css';
import { type FlexProps as LayoutProps, useFlexContainerProps } from './flex-props.ts';

type OwnProps = LayoutProps & { grow?: boolean; wrap?: boolean; inline?: boolean; centerContent?: boolean };
export type FlexProps<Tag extends ElementType = 'div'> = OwnProps & Omit<BoxProps<Tag>, keyof OwnProps>;

export function Flex<Tag extends ElementType = 'div'>(props: FlexProps<Tag>) {
  const { flexClassnames, filterFlexProps } = useFlexContainerProps(props);
  // Read from the raw props, because filterFlexProps takes direction out of what is left for Box.
  // The default 'row' picks the module's class when the caller gives none.
  const { direction = 'row' } = props;
  const { grow, wrap, inline, centerContent, className, ...attributes } = filterFlexProps(props as FlexProps);
  return (
    <Box
      {...attributes}
      className={clsx(
        styles.flex,
        centerContent && styles.centerContent,
        inline && styles.inline,
        styles[toCamelCase(direction)],
        grow && styles.grow,
        wrap && styles.wrap,
        flexClassnames,
        className,
      )}
    />
  );
}
