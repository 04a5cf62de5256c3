/*
 * Shows the title of the page that was asked for and a notice in place of its content. There are
 * two ways out: the main menu, by the burger button or Ctrl+Q, and the sale page, by a button that
 * has the focus from the start.
 */
import { BurgerMenu, Button, Text } from '#page/bridge/kit.ts';
import { getMenuPages } from '#page/bridge/shell-screens.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/useDocumentKeyDown.ts';
import { coreTxt } from '../../texts/core-txt.ts';
import type { PageProps } from '../page-props.ts';
import styles from './ComingPage.module.css';

/** Stands in for a page that this version doesn't have yet. */
export function ComingPage({ page, hasAlerts, showMainMenu, openPage }: PageProps) {
  useDocumentKeyDown((event) => {
    // `code` means the physical key, so the shortcut also works in a Russian layout. An event that
    // was already handled elsewhere is left alone.
    if (event.code !== 'KeyQ' || !event.ctrlKey || event.defaultPrevented) return;
    event.preventDefault();
    showMainMenu();
  });
  return (
    <div className={styles.page}>
      <header className={styles.header}>
        <BurgerMenu hasAlerts={hasAlerts} onClick={showMainMenu} />
        <Text variant="header2">{getMenuPages().find(({ id }) => id === page)?.title}</Text>
      </header>
      <main className={styles.empty}>
        <Text variant="header3">{coreTxt('page.not-there')}</Text>
        <Button size="medium" autoFocus onClick={() => openPage('DemandPage')}>
          {coreTxt('page.to-sale')}
        </Button>
      </main>
    </div>
  );
}
