/*
 * Draws one menu entry as a button that runs its action and then reports the choice. Attributes it
 * does not pick out, such as the navigation props and the ref from MenuList, go on to the button.
 */
import type { ComponentPropsWithRef } from 'react';
import { Flex } from '../flex/index.ts';
import { Icon } from '../icon/index.ts';
import type { Drawing } from '../icons/drawing.tsx';
import styles from './ActionMenu.module.css';

export type MenuItemData = {
  /** Also the entry's key: different from every other one of the menu. */
  label: string;
  action: () => void;
  disabled?: boolean;
  icon?: Drawing;
  dataTestId?: string;
};

/**
 * A caller cannot pass onClick: the button's own comes after the spread attributes and would
 * replace it.
 */
type Props = Omit<ComponentPropsWithRef<'button'>, 'onClick' | 'disabled'> &
  MenuItemData & { isActive: boolean; onSelectItem: (item: MenuItemData) => void };

export function MenuItem(props: Props) {
  const { label, action, disabled = false, icon, dataTestId, isActive, onSelectItem, ...attributes } = props;
  return (
    <button
      {...attributes}
      type="button"
      role="menuitem"
      disabled={disabled}
      tabIndex={isActive ? 0 : -1}
      data-test={dataTestId}
      data-log-id={label}
      className={styles.item}
      onClick={() => {
        // The action goes first, so if it throws, onSelectItem is not called.
        action();
        onSelectItem({ label, action, disabled, icon });
      }}
    >
      <Flex gap={12} alignItems="center">
        <span className={styles.iconSlot}>{icon && <Icon data={icon} aria-hidden="true" />}</span>
        {label}
      </Flex>
    </button>
  );
}
