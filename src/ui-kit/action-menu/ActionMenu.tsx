/*
 * Draws a button that opens a popover of actions, and gives the focus back when the popover
 * closes. Popover and list both follow isOpen, while a click on the button, a dismissal or a
 * chosen entry changes only the wish to be open.
 */
import { FloatingOverlay } from '@floating-ui/react';
import { clsx } from 'clsx';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { IconButton } from '../icon-button/index.ts';
import { Icons } from '../icons/Icons.tsx';
import { keepFocus } from '../keep-focus.ts';
import { Popover } from '../popover/index.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import styles from './ActionMenu.module.css';
import type { MenuItemData } from './MenuItem.tsx';
import { MenuList } from './MenuList.tsx';

type Props = {
  /** The button that opens the menu. */
  ref?: RefObject<HTMLButtonElement | null>;
  items: readonly MenuItemData[];
  dataTestId?: string;
  menuListClassname?: string;
};

export function ActionMenu({ ref, items, dataTestId, menuListClassname }: Props) {
  const [wanted, setWanted] = useState(false);
  const ownAnchor = useRef<HTMLButtonElement>(null);
  const anchor = ref ?? ownAnchor;
  const focusedBefore = useRef<Element>(null);
  // An empty list disables the button too, for "every" is true of no items.
  const disabled = items.every((item) => item.disabled);
  const isOpen = wanted && !disabled;

  // Drops the wish as well: otherwise a menu closed because its entries became disabled would open
  // by itself once one is enabled again.
  useEffect(() => {
    if (disabled) setWanted(false);
  }, [disabled]);

  useEffect(() => {
    if (!isOpen) return;
    // Taken now, because the ref may already be null when the cleanup runs.
    const button = anchor.current;
    return () => {
      button?.blur();
      const before = focusedBefore.current;
      // An action may have opened a window that has the focus now.
      const isFree = document.activeElement === document.body;
      // The button is left out, since it has just been blurred on purpose.
      if (isFree && before instanceof HTMLElement && before !== button) before.focus();
    };
  }, [isOpen, anchor]);

  function change(isWanted: boolean) {
    // Noted before the list is drawn, which takes the focus on opening.
    if (isWanted) focusedBefore.current = document.activeElement;
    setWanted(isWanted);
  }

  return (
    <Popover
      open={isOpen}
      onOpenChange={change}
      anchorComponent={
        <IconButton
          ref={anchor}
          icon={Icons.MoreActions}
          dataTestId={dataTestId}
          disabled={disabled}
          aria-label={sharedUiTxt('action-menu.label')}
          onMouseDown={keepFocus}
          className={clsx(isOpen && styles.anchorActive)}
        />
      }
    >
      <FloatingOverlay lockScroll className={styles.scrollLock} />
      <MenuList
        items={items}
        isOpen={isOpen}
        menuListClassname={menuListClassname}
        onSelectItem={() => setWanted(false)}
      />
    </Popover>
  );
}
