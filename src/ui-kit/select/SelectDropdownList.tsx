/*
 * Draws the popup of a select as a listbox and its rows as options. The container swaps its
 * children for a loader or an empty-list message when told to. The rows keep no state: the
 * selected, active and disabled flags come from the caller and end up as ARIA and data attributes.
 */
import { clsx } from 'clsx';
import type { ComponentPropsWithRef, ReactNode } from 'react';
import floating from '../floating/Floating.module.css';
import { Loader } from '../loader/index.ts';
import { Text } from '../text/index.ts';
import styles from './Select.module.css';

type ListProps = ComponentPropsWithRef<'div'> & { loading?: boolean; isEmpty?: boolean; emptyMessage?: ReactNode };

export function SelectDropdownList(props: ListProps) {
  const { loading = false, isEmpty = false, emptyMessage, className, children, ...attributes } = props;
  const message = isEmpty && <Text variant="body-s">{emptyMessage}</Text>;
  // The spread comes first, so a caller's own role cannot replace listbox, while className is
  // merged with the list's classes. Loading wins over empty: with both true the loader shows.
  return (
    <div {...attributes} role="listbox" className={clsx(floating.floating, styles.list, className)}>
      {loading || isEmpty ? <div className={styles.centred}>{loading ? <Loader /> : message}</div> : children}
    </div>
  );
}

type ItemProps = Omit<ComponentPropsWithRef<'span'>, 'title'> & {
  title: ReactNode;
  label: string;
  value: string;
  selected: boolean;
  active: boolean;
  disabled?: boolean;
};

export function SelectDropdownListItem(props: ItemProps) {
  // value is taken out under another name so that it does not land on the element as an attribute.
  // A className left in the attributes is replaced by the item's own.
  const { title, label, value: _value, selected, active, disabled, tabIndex, ...attributes } = props;
  return (
    <Text
      variant="body-s"
      {...attributes}
      role="option"
      aria-selected={selected}
      aria-disabled={disabled || undefined}
      aria-label={label}
      data-active={active || undefined}
      tabIndex={disabled ? undefined : tabIndex}
      className={styles.item}
    >
      {title}
    </Text>
  );
}
