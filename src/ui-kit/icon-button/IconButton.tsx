/*
 * Draws a button whose only content is an icon, styled by size and variant, and gives it a name
 * for the action log.
 */
import { clsx } from 'clsx';
import type { ComponentPropsWithRef } from 'react';
import { actionLogProps } from '#shared/page/action-log.ts';
import { Icon, type IconProps } from '../icon/index.ts';
import type { Drawing } from '../icons/drawing.tsx';
import tone from '../styles/Tone.module.css';
import styles from './IconButton.module.css';

type IconButtonVariant = 'regular' | 'onlyIcon' | 'grey' | 'info' | 'warning' | 'danger' | 'notice';

/**
 * Children are left out because the icon takes their place.
 */
export type IconButtonProps = Omit<ComponentPropsWithRef<'button'>, 'children'> & {
  icon: Drawing;
  size?: 'small' | 'medium';
  variant?: IconButtonVariant;
  dataTestId?: string;
  /**
   * The drawing is excluded here, since these props are spread after it and could replace it.
   */
  iconProps?: Omit<IconProps, 'data'>;
};

/** The look of a notice's close button. */
export const getIconButtonVariant = <Type extends string>(type: Type) =>
  type === 'transparent' ? 'grey' : (type as Exclude<Type, 'transparent'>);

/**
 * The log name is the aria-label, else the title, else the test id. Spread order matters: the
 * caller's attributes override the log's, but type comes later, so the button can't submit a form.
 */
export function IconButton(props: IconButtonProps) {
  const { icon, size = 'small', variant = 'regular', dataTestId, iconProps, className, ...attributes } = props;
  return (
    <button
      {...actionLogProps(attributes['aria-label'] ?? attributes.title ?? dataTestId ?? '')}
      {...attributes}
      type="button"
      data-test={dataTestId}
      className={clsx(styles.iconButton, tone[variant], styles[size], styles[variant], className)}
    >
      <Icon data={icon} {...iconProps} />
    </button>
  );
}
