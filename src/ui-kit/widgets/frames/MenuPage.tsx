import { clsx } from 'clsx';
import type { ComponentPropsWithRef, ReactNode } from 'react';
import { Text } from '../../text/index.ts';
import styles from './Frames.module.css';
import { MainMenuButton } from './MainMenuButton.tsx';

/** A page of the main menu: its header, and below it what takes the rest of the height. */
export const MenuPage = ({ className, ...page }: ComponentPropsWithRef<'div'>) => (
  <div {...page} className={clsx(styles.menuPage, className)} />
);

type HeaderProps = {
  id?: string;
  title: string;
  hasAlerts: boolean;
  disabled?: boolean;
  onMenuClick: () => void;
  /** What the page is added to or loaded anew with. */
  children?: ReactNode;
};

export const MenuPageHeader = ({ id, title, hasAlerts, disabled, onMenuClick, children }: HeaderProps) => (
  <header id={id} className={styles.header}>
    <MainMenuButton hasAlerts={hasAlerts} disabled={disabled} onClick={onMenuClick} />
    <Text variant="header2" dataTestId="screen-title">
      {title}
    </Text>
    {children}
  </header>
);

/** The field that searches the page, above its sheet. */
export const MenuPageSearch = ({ children }: { children: ReactNode }) => (
  <search className={styles.search}>{children}</search>
);

/** The one sheet of a page that is a list. */
export const MenuPageSheet = (main: Omit<ComponentPropsWithRef<'main'>, 'className'>) => (
  <main {...main} className={styles.sheet} />
);
