/*
 * Maps an older set of button properties onto the kit's button: here `type` picks the look, and
 * `htmlType` is the type of the element.
 */
import { clsx } from 'clsx';
import type { MouseEventHandler, ReactNode } from 'react';
import { type ButtonView, Button as KitButton } from '../../button/index.ts';

type ButtonKind = 'primary' | 'secondary' | 'danger';
type Props = {
  testId?: string;
  tabIndex?: number;
  title?: string;
  type?: ButtonKind;
  outline?: boolean;
  className?: string;
  disabled?: boolean;
  htmlType?: 'button' | 'submit' | 'reset';
  onClick?: MouseEventHandler<HTMLButtonElement>;
  children?: ReactNode;
};

const VIEWS: Record<ButtonKind, [filled: ButtonView, outlined: ButtonView]> = {
  primary: ['primary', 'outlined-info'],
  secondary: ['secondary', 'outlined-grey'],
  danger: ['primary-danger', 'outlined-danger'],
};

/**
 * Without a `type` the view is that of `secondary`, but no `btn-` class is added. `danger` with
 * `outline` gives `outlined-danger`. The default `htmlType` keeps a press from submitting a form.
 */
export function Button({ type, outline, className, htmlType = 'button', ...button }: Props) {
  return (
    <KitButton
      {...button}
      type={htmlType}
      view={VIEWS[type ?? 'secondary'][outline ? 1 : 0]}
      className={clsx('btn', className, type && `btn-${type}`, outline && 'with-outline')}
    />
  );
}
