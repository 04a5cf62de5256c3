/*
 * Draws the buttons that choose how the goods are listed, marks the current one and reports each
 * press to analytics. Header passes the model's setMode, which also leads back to the root folder
 * and starts a search, so nothing more has to be called here.
 */
import { analyticsClient } from '#api/page/clients.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { ButtonSelector } from '#ui-kit/legacy/components/ButtonSelector.ts';
import { Icon, keepFocus } from '#ui-kit/legacy/primitives/index.ts';
import { demandTxt } from '../texts/demand-txt.ts';
import styles from './AssortmentSearch.module.css';
import type { SearchMode } from './model.ts';

/**
 * Mode, test id, title key, icon and place in the row, in the order of the buttons. Without "as
 * const" the modes would be plain strings, which setMode does not accept.
 */
const MODES = [
  ['LIST', 'viewmode-list', 'demand.mode-switcher.list-button-title', 'list', 'left'],
  ['TREE', 'viewmode-tree', 'assortment-search.groups-button-title', 'tree', undefined],
  ['TILE', 'viewmode-tile', 'demand-assortment-search.tile-view-button', 'tile', 'right'],
] as const;

type Props = { mode: SearchMode; setMode: (mode: SearchMode) => void };

export function ModeSwitcher({ mode: current, setMode }: Props) {
  return (
    <div className={styles.modes}>
      {MODES.map(([mode, testId, title, icon, position]) => (
        <ButtonSelector
          key={mode}
          type="button"
          tabIndex={0}
          active={mode === current}
          position={position}
          title={demandTxt(title)}
          aria-label={demandTxt(title)}
          aria-pressed={mode === current}
          data-test={testId}
          onMouseDown={keepFocus}
          onClick={() => {
            // The view changes at once and does not wait for the report.
            setMode(mode);
            runInBackground(analyticsClient.send('product_view_type', { view: mode }), 'Вид списка товаров не учтён');
          }}
        >
          <Icon name={icon} />
        </ButtonSelector>
      ))}
    </div>
  );
}
