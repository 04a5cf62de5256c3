/*
 * Draws the burger button and lets Ctrl+Q do the same as a click on it.
 */
import type { ComponentProps } from 'react';
import { isForWindow } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { wayOut } from '#shared/page/page-work.ts';
import { BurgerMenu } from '../../burger-menu/index.ts';

type Props = Omit<ComponentProps<typeof BurgerMenu>, 'onClick'> & { onClick: () => void };

/** Opens the main menu, also by Ctrl+Q, wherever the focus is. */
export function MainMenuButton({ onClick, ...button }: Props) {
  useDocumentKeyDown((event) => {
    // `code` names the physical key, so the shortcut also works under a Russian layout, where
    // `key` would be another letter. Held-down repeats are dropped below, or one long press would
    // call `onClick` many times.
    if (!event.ctrlKey || event.code !== 'KeyQ') return;
    if (button.disabled || event.defaultPrevented || event.repeat || isForWindow(event)) return;
    event.preventDefault();
    onClick();
  });
  return <BurgerMenu {...button} {...wayOut(button.disabled)} onClick={() => onClick()} />;
}
