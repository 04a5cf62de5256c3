import { useEffect, useRef, useState } from 'react';
import { runInBackground } from '#shared/logger/logger.ts';
import { isForWindow } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { walkButtons } from '#shared/page/walk-buttons.ts';
import { Button } from '#ui-kit/index.ts';
import { MenuPage, MenuPageHeader, MenuPageSheet } from '#ui-kit/widgets/frames/index.ts';
import { createKegStore } from '../../create-keg-store.ts';
import type { BeerKeg } from '../../keg-dao.ts';
import { beerKegsTxt } from '../../texts.ts';
import { BeerKegsList } from './BeerKegsList.tsx';
import { CreateKeg, type KegCreation } from './CreateKeg.tsx';
import styles from './Kegs.module.css';

type Props = KegCreation & {
  hasAlerts: boolean;
  showMainMenu: () => void;
  onRunSync: (isFast: boolean) => void;
  kegs: readonly BeerKeg[];
  load: () => void;
  delete: (id: string) => void;
};

/** In milliseconds: a second press this soon is still meant for the window that has just closed. */
const DOUBLE_PRESS = 500;

/** The kegs on tap, and the way to a new one. */
export function BeerKegsPage(props: Props) {
  const { hasAlerts, showMainMenu, onRunSync, kegs, load, delete: remove, ...creation } = props;
  const [isCreating, setCreating] = useState(false);
  const addButton = useRef<HTMLButtonElement>(null);
  const closedAt = useRef(Number.NEGATIVE_INFINITY);

  useEffect(load, [load]);
  const { searchAssortment } = creation;
  // A code that is scanned here is a keg's; the window that opens has its own receiver.
  useEffect(() => {
    if (isCreating) return;
    return receiveScans((code) => {
      createKegStore.setSearchAssortment(searchAssortment);
      runInBackground(createKegStore.takeCode(code), 'Код кеги не прочитан');
      setCreating(true);
    });
  }, [isCreating, searchAssortment]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the button that had the focus may have gone with its keg
  useEffect(() => {
    if (document.activeElement === document.body) addButton.current?.focus();
  }, [kegs]);
  useDocumentKeyDown((event) => {
    if (event.defaultPrevented || event.repeat || !event.ctrlKey || event.key !== 'F5' || isForWindow(event)) return;
    event.preventDefault();
    onRunSync(true);
  });

  return (
    <MenuPage onKeyDown={walkButtons} data-test="beer-kegs-page">
      <MenuPageHeader title={beerKegsTxt('beer-kegs.title')} hasAlerts={hasAlerts} onMenuClick={showMainMenu}>
        <Button
          ref={addButton}
          className={styles.add}
          testId="beer-keg-add"
          alwaysShowFocusRing
          onClick={() => setCreating(performance.now() - closedAt.current > DOUBLE_PRESS)}
        >
          {beerKegsTxt('beer-kegs.add-button')}
        </Button>
      </MenuPageHeader>
      <MenuPageSheet>
        <BeerKegsList kegs={kegs} onDelete={remove} />
      </MenuPageSheet>
      {isCreating && (
        <CreateKeg
          {...creation}
          onClose={() => {
            closedAt.current = performance.now();
            setCreating(false);
            load();
          }}
        />
      )}
    </MenuPage>
  );
}
