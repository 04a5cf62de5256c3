/*
 * Draws a native button in the shared looks and adds the attributes for the action log. While it
 * is loading it is disabled, and a layout effect remembers whether it had the focus, to give it
 * back afterwards. The children are flattened first: their strings name the button in the log, and
 * a lone picture switches it to the icon-only look.
 */
import { useMergeRefs } from '@floating-ui/react';
import { clsx } from 'clsx';
import { Children, type ComponentPropsWithRef, isValidElement, type ReactNode, useLayoutEffect, useRef } from 'react';
import { actionLogProps } from '#shared/page/action-log.ts';
import { isOfType } from '#shared/page/is-of-type.ts';
import { FINISHES } from '#shared/page/refused-entry.ts';
import { toCamelCase } from '#shared/utils/texts.ts';
import { Icon } from '../icon/index.ts';
import '../styles/tokens.css';
import styles from './Button.module.css';

export type OutlinedButtonView = `outlined-${'info' | 'notice' | 'danger' | 'grey' | 'warning'}`;
export type TransparentButtonView = 'transparent-light';
export type ButtonView =
  'primary' | 'secondary' | 'primary-danger' | 'secondary-danger' | OutlinedButtonView | TransparentButtonView;
export type ButtonSize = 'small' | 'medium' | 'big';

export type ButtonProps = ComponentPropsWithRef<'button'> & {
  view?: ButtonView;
  size?: ButtonSize;
  fullWidth?: boolean;
  loading?: boolean;
  testId?: string;
  /** The ring shows on any focus, also after a click or a focus set by code. */
  alwaysShowFocusRing?: boolean;
};

/**
 * A type that isn't listed gives undefined, and Button then takes its default view, primary.
 */
const BUTTON_VIEW_MAP: Readonly<Record<string, ButtonView>> = {
  danger: 'outlined-danger',
  info: 'outlined-info',
  transparent: 'outlined-grey',
  warning: 'outlined-warning',
};

/** The look of a notice's action button. */
export const getButtonView = (type: string) => BUTTON_VIEW_MAP[type];

const isIcon = isOfType(Icon);
const isPicture = (child: ReactNode) => isIcon(child) || (isValidElement(child) && child.type === 'svg');

/** The work disables the button, and so takes the focus away: whoever has pressed it finds it there again. */
function useFocusAfterWork(isWorking: boolean) {
  const element = useRef<HTMLButtonElement>(null);
  const wasPressed = useRef(false);
  // Runs right after the DOM has changed, while the button just disabled can still be the active
  // element; a later effect might find the body there.
  useLayoutEffect(() => {
    // The body being active means that nobody has taken the focus meanwhile; a field focused
    // during the work keeps it.
    if (isWorking) wasPressed.current = document.activeElement === element.current;
    else if (wasPressed.current && document.activeElement === document.body) element.current?.focus();
  }, [isWorking]);
  return element;
}

export function Button(props: ButtonProps) {
  const {
    view = 'primary',
    size = 'small',
    type = 'button',
    fullWidth,
    loading,
    disabled,
    testId,
    alwaysShowFocusRing,
    className,
    children,
    ref,
    ...attributes
  } = props;
  const mergedRef = useMergeRefs([useFocusAfterWork(loading ?? false), ref]);
  // An absent conditional caption doesn't count.
  const shown = Children.toArray(children);
  // Only direct strings count. A number or a caption inside an element adds nothing, and then
  // testId names the button.
  const words = shown.filter((child) => typeof child === 'string').join(' ');
  // A fragment counts as one child that is no picture, so an icon wrapped in it is treated as
  // text.
  const isOnlyIcon = shown.length === 1 && isPicture(shown[0]);
  // The caller's attributes can replace the log ones above them, but not what is set below, such
  // as disabled.
  return (
    <button
      {...((view.startsWith('primary') || type === 'submit') && FINISHES)}
      {...actionLogProps(words || testId || '')}
      {...attributes}
      ref={mergedRef}
      type={type}
      disabled={disabled || loading}
      aria-disabled={disabled || undefined}
      aria-busy={loading || undefined}
      data-test={testId}
      className={clsx(
        'retail',
        styles.button,
        styles[size],
        styles[toCamelCase(view)],
        fullWidth && styles.fullWidth,
        isOnlyIcon && styles.onlyIcon,
        isOnlyIcon && view === 'transparent-light' && styles.transparentLightOnlyIcon,
        loading && styles.loading,
        alwaysShowFocusRing && styles.alwaysShowFocusRing,
        className,
      )}
    >
      {Children.map(shown, (child) => (
        <span className={isOnlyIcon || isIcon(child) ? styles.icon : styles.text}>{child}</span>
      ))}
    </button>
  );
}
