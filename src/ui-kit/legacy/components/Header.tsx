/*
 * Renders a bar with the menu button first and the children as the screen title. `active` goes
 * straight to MenuButton, where it adds the `alert` class.
 */
import type { ReactNode } from 'react';
import { MenuButton } from './MenuButton.tsx';

type Props = { id?: string; active?: boolean; onMenuClick: () => void; children?: ReactNode };

export function Header({ id, active, onMenuClick, children }: Props) {
  return (
    <header id={id} className="b-header">
      <MenuButton active={active} onClick={onMenuClick} />
      <div data-test="screen-title" className="text-xs-center">
        {children}
      </div>
    </header>
  );
}
