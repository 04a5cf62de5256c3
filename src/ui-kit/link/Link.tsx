import { clsx } from 'clsx';
import { type ComponentPropsWithRef, type KeyboardEvent, type MouseEvent, memo } from 'react';
import styles from './Link.module.css';

type Props = Omit<ComponentPropsWithRef<'a'>, 'href' | 'onClick' | 'onKeyDown'> & {
  disabled?: boolean;
  onClick?: (event: MouseEvent<HTMLAnchorElement> | KeyboardEvent<HTMLAnchorElement>) => void;
  onKeyDown?: (event: KeyboardEvent<HTMLAnchorElement>) => void;
};

/** A button that looks like a link: it never leads anywhere by itself. */
export const Link = memo(function Link(props: Props) {
  const { disabled = false, onClick, onKeyDown, className, ...attributes } = props;
  const press = (event: MouseEvent<HTMLAnchorElement> | KeyboardEvent<HTMLAnchorElement>) => {
    event.preventDefault();
    if (!disabled) onClick?.(event);
  };
  return (
    // biome-ignore lint/a11y/useValidAnchor: a link by its look and role
    <a
      {...attributes}
      href="#"
      aria-disabled={disabled || undefined}
      className={clsx(styles.link, disabled && styles.disabled, className)}
      onClick={press}
      onKeyDown={(event) => {
        if (event.key === 'Enter') press(event);
        onKeyDown?.(event);
      }}
    />
  );
});
