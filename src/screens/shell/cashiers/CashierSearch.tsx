/*
 * Shows the dialog in which a cashier is searched for, paged through and chosen by mouse or
 * keyboard. The text, page and results live in the model's stores, while the highlighted row is
 * local to the dialog. Clicks and Enter both end in choose, which updates the model and then the
 * sales core.
 */
import { useUnit } from 'effector-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { Pager } from '#ui-kit/index.ts';
import { Modal } from '#ui-kit/legacy/dialogs/index.ts';
import { SearchBar } from '#ui-kit/legacy/search-bar/index.ts';
import { CashiersList } from './CashiersList.tsx';
import * as model from './model.ts';
import { CASHIER_MESSAGES } from './texts.ts';

export type SetActiveCashierInCore = (row: NonNullable<model.ListedCashier['rawData']>) => void;

/** Enter ends a text with a line feed. */
const plain = (text: string) => text.replaceAll('\n', '');

export function CashierSearch({ setActiveCashierInCore }: { setActiveCashierInCore: SetActiveCashierInCore }) {
  const { search, listedSearch, offset, cashiers, totalCount } = useUnit({
    search: model.$search,
    listedSearch: model.$listedSearch,
    offset: model.$offset,
    cashiers: model.$cashiers,
    totalCount: model.$totalCount,
  });
  // An index within the current page, undefined until an arrow key is used.
  const [selected, setSelected] = useState<number>();
  const list = useRef<HTMLDivElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another page or text begins at its top
  useEffect(() => {
    list.current?.scrollTo(0, 0);
  }, [offset, search]);
  // Does nothing on mounting; the returned function runs when the dialog goes away.
  useEffect(() => () => model.unmount(), []);
  useEffect(() => {
    const rows = list.current?.querySelectorAll('tr') ?? [];
    if (selected !== undefined) rows[selected]?.scrollIntoView({ block: 'nearest' });
  }, [selected]);

  function choose(cashier: model.ListedCashier) {
    model.setActiveCashier(cashier);
    // The core is told only when the row carries its raw record; the model is updated either way.
    if (cashier.rawData) setActiveCashierInCore(cashier.rawData);
  }

  function handleKeyDown(event: KeyboardEvent) {
    const { code } = event;
    // From no selection the first press gives row 0; with three rows it then goes 1, 2 and stays
    // at 2. ArrowUp stops at 0 and leaves no selection as it is.
    if (code === 'ArrowDown' && cashiers.length > 0) setSelected((row = -1) => Math.min(row + 1, cashiers.length - 1));
    else if (code === 'ArrowUp') setSelected((row) => (row ? row - 1 : row));
    else if (code === 'Enter' || code === 'NumpadEnter') {
      // A list of the older text would sign the receipt with another's name.
      const cashier = plain(search) === plain(listedSearch) ? (cashiers[selected ?? 0] ?? cashiers[0]) : undefined;
      // While the list lags behind the text, or is empty, Enter chooses nobody and keeps its
      // default action.
      if (!cashier) return;
      event.preventDefault();
      choose(cashier);
    }
  }
  return (
    <Modal
      id="cashier-search-modal"
      title={CASHIER_MESSAGES['cashier-title-modal']}
      closeButton
      onClose={() => model.closeModal()}
    >
      <SearchBar
        value={search}
        onChange={model.setSearch}
        doSearch={() => model.runSearch()}
        onKeyDown={handleKeyDown}
      />
      <CashiersList ref={list} cashiers={cashiers} selected={selected} totalCount={totalCount} onSelect={choose} />
      <Pager
        className=""
        pageSize={model.CASHIERS_PER_PAGE}
        total={totalCount}
        offset={offset}
        setOffset={(next) => model.setOffset(next)}
      />
    </Modal>
  );
}
