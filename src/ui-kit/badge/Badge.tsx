/*
 * Draws a label in a tone and a size, and merges the caller's class with its own. It is memoized
 * by shallow comparison, so children made anew on each redraw of the parent, such as JSX, redraw
 * it too.
 */
import { clsx } from 'clsx';
import { memo, type ReactNode } from 'react';
import { Flex } from '../flex/index.ts';
import tone from '../styles/Tone.module.css';
import styles from './Badge.module.css';

export type BadgeSize = 'small' | 'medium' | 'tiny';
export type BadgeProps = {
  type?: 'transparent' | 'grey' | 'info' | 'notice' | 'success' | 'warning';
  /**
   * A tiny badge centres its children itself; the other sizes put them in an inner row with gaps.
   */
  size?: BadgeSize;
  /**
   * Set inline, so it wins over the background of the tone's class.
   */
  background?: string;
  frameless?: boolean;
  dataTestId?: string;
  className?: string;
  children?: ReactNode;
};

export const Badge = memo(function Badge(props: BadgeProps) {
  const { type = 'transparent', size = 'small', background, frameless, dataTestId, className, children } = props;
  return (
    <Flex
      centerContent={size === 'tiny'}
      style={background ? { background } : undefined}
      data-test={dataTestId}
      className={clsx(
        styles.badge,
        tone[type],
        styles[size],
        className,
        frameless && styles.frameless,
        background && styles.customBackground,
      )}
    >
      {size === 'tiny' ? (
        children
      ) : (
        <Flex gap={8} alignItems="center">
          {children}
        </Flex>
      )}
    </Flex>
  );
});
