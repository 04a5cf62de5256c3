/*
 * Draws the entries of an open menu and ties them to the keyboard navigation of useMenuList. Each
 * entry's ref fills the hook's two arrays under the entry's index, and the hook's activeIndex
 * comes back to mark the entry that can be reached by Tab.
 */
import { clsx } from 'clsx';
import { Flex } from '../flex/index.ts';
import styles from './ActionMenu.module.css';
import { MenuItem, type MenuItemData } from './MenuItem.tsx';
import { useMenuList } from './use-menu-list.ts';

type Props = {
  items: readonly MenuItemData[];
  isOpen: boolean;
  onSelectItem: (item: MenuItemData) => void;
  menuListClassname?: string;
};

/** Stands in a popover, which keeps the focus and the place. */
export function MenuList({ items, isOpen, onSelectItem, menuListClassname }: Props) {
  const { refs, itemElements, itemTexts, activeIndex, getFloatingProps, getItemProps } = useMenuList({ isOpen });
  // Stands after the hook, which React needs to be called on every render.
  if (!isOpen) return null;
  return (
    <Flex
      ref={refs.setFloating}
      role="menu"
      direction="column"
      gap={2}
      // Until an entry is active, the list itself hears the arrow keys.
      tabIndex={activeIndex === null ? 0 : -1}
      className={clsx(styles.list, menuListClassname)}
      {...getFloatingProps()}
    >
      {items.map((item, index) => (
        <MenuItem
          key={item.label}
          {...item}
          {...getItemProps()}
          ref={(element) => {
            itemElements.current[index] = element;
            // Null keeps a disabled entry from being found by its letters, yet holds its place:
            // with the second of three disabled, the third label stays at index 2.
            itemTexts.current[index] = item.disabled ? null : item.label;
          }}
          isActive={index === activeIndex}
          onSelectItem={onSelectItem}
        />
      ))}
    </Flex>
  );
}
