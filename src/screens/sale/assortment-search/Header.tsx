/*
 * Draws the top of the search panel and turns keys and clicks in the search field into events of
 * the model. The text is held in the model's $search, so the field only shows it and sends changes
 * back. The handlers read the stores at the moment of the event and need no render to be up to
 * date.
 */
import { useUnit } from 'effector-react';
import { type KeyboardEvent, type MouseEvent, memo } from 'react';
import { GS } from '#shared/domain/marks/code-text.ts';
import { isSingleKeyPressed } from '#shared/keyboard/events.ts';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { searchAnew } from '#shared/page/focus.ts';
import { SearchBar } from '#ui-kit/legacy/search-bar/index.ts';
import { MainMenuButton } from '#ui-kit/widgets/frames/index.ts';
import { demandTxt } from '../texts/demand-txt.ts';
import styles from './AssortmentSearch.module.css';
import { CreateAssortmentButton } from './CreateAssortmentButton.tsx';
import { ModeSwitcher } from './ModeSwitcher.tsx';
import * as model from './model.ts';

type Props = {
  mode: model.SearchMode;
  alerts: boolean;
  allowCreateAssortment: boolean;
  showMainMenu: () => void;
  createAssortment: () => void;
};

function handleKey(event: KeyboardEvent) {
  const { code, ctrlKey } = event;
  const search = model.$search.getState();
  // Keys are gathered until enterPressed logs and empties them, so this has to come first for the
  // Enter itself to be in the log.
  model.setSearchKeysForLogging(code);
  switch (code) {
    case KeyboardKeys.ArrowUp:
      return model.setPreviousPosition();
    case KeyboardKeys.ArrowDown:
      return model.setNextPosition();
    case KeyboardKeys.Enter:
    case KeyboardKeys.NumpadEnter:
      if (!isSingleKeyPressed(event)) return;
      // Decides by the present query what to add; the search after it refreshes the list. While a
      // search for the same query is running, its promise is shared and no second one starts.
      model.enterPressed();
      return model.runSearch();
    case KeyboardKeys.Escape:
      // One step back at a time: the page's own comes when nothing is left to leave here.
      if (search || model.$folder.getState().path !== model.ROOT.path) event.preventDefault();
      model.clearSearchBar();
      // At the root this changes nothing: the path never gets shorter than one folder.
      model.goPreviousFolder();
      return model.runSearch();
    case KeyboardKeys.F8:
    case KeyboardKeys.BracketRight:
      // F8 works alone, the bracket only with Ctrl. GS goes to the end of the text, and never into
      // an empty field.
      if (search && (ctrlKey || code === KeyboardKeys.F8)) model.setSearch(search + GS);
  }
}

/** The text stays selected, as if nobody had clicked. */
function handleMouseDown(event: MouseEvent<HTMLTextAreaElement>) {
  // Until something was chosen, a click places the caret as usual. After a choice the first click
  // is taken over here, and pressedAfterChoice resets $hasServed, so the next one is an ordinary
  // click again.
  if (!model.$hasServed.getState()) return;
  event.preventDefault();
  searchAnew(event.currentTarget);
  model.pressedAfterChoice();
}

export const Header = memo(function Header(props: Props) {
  const { mode, alerts, allowCreateAssortment, showMainMenu, createAssortment } = props;
  const [text, setSearch, setMode] = useUnit([model.$search, model.setSearch, model.setMode]);
  return (
    <header className={styles.header}>
      <MainMenuButton hasAlerts={alerts} tabIndex={0} onClick={showMainMenu} />
      <SearchBar
        ref={model.searchBarElement}
        value={text}
        placeholder={demandTxt('demand-assortment-search.search-input-placeholder')}
        className={{ [styles.searchBeforeButton!]: allowCreateAssortment }}
        doSearch={model.runSearch}
        onChange={setSearch}
        onKeyDown={handleKey}
        onMouseDown={handleMouseDown}
      />
      <CreateAssortmentButton allowCreateAssortment={allowCreateAssortment} onClick={createAssortment} />
      <ModeSwitcher mode={mode} setMode={setMode} />
    </header>
  );
});
