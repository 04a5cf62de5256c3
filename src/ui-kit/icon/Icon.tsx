/*
 * Turns a `Drawing` into an svg element with a role, test ids and a box worked out by `iconBox`.
 * The box is spread after the caller's attributes, so its width, height and view box win.
 */
import { clsx } from 'clsx';
import type { SVGProps } from 'react';
import type { Drawing } from '../icons/drawing.tsx';
import styles from './Icon.module.css';

type Length = number | string;
export type IconProps = Omit<SVGProps<SVGSVGElement>, 'width' | 'height' | 'ref'> & {
  data: Drawing;
  /** Side of the square; `width`, then `height`, change it, and the view box with it. */
  size?: Length;
  width?: Length;
  height?: Length;
  testId?: string;
};

export function iconBox({ size = '24', width, height, viewBox }: Omit<IconProps, 'data'>) {
  // The view box follows the size, so a width of 16 alone gives `0 0 16 16`; scaling a drawing
  // takes an explicit `viewBox`.
  const side = height ?? width ?? size;
  return { width: width ?? size, height: height ?? size, viewBox: viewBox ?? `0 0 ${side} ${side}` };
}

export function Icon({ data: Picture, size, width, height, viewBox, className, testId, ...attributes }: IconProps) {
  return (
    <Picture
      xmlns="http://www.w3.org/2000/svg"
      xmlnsXlink="http://www.w3.org/1999/xlink"
      role="img"
      fill="none"
      stroke="none"
      {...attributes}
      {...iconBox({ size, width, height, viewBox })}
      className={clsx(styles.icon, className)}
      data-testid={testId}
      data-test={testId}
    />
  );
}
