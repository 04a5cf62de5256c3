/*
 * Lets the cashier find a buyer by typed text or a scanned card and hands the chosen one to the
 * caller. A typed text goes through the search bar to a lookup, whose rows come back from the
 * search hook and are drawn by the table; Enter, a click or a lone match then picks a buyer. When
 * nobody fits, the same component shows the creation form instead of the list. The text, the
 * marked position and the text last looked for are separate states, and comparing the first with
 * the last tells whether the rows on screen answer what is typed.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveCards } from '#shared/page/scanner.ts';
import { Button, Notification, Pager, Text } from '#ui-kit/index.ts';
import { Lightbox } from '#ui-kit/legacy/dialogs/index.ts';
import { IconButton } from '#ui-kit/legacy/primitives/index.ts';
import { SearchBar } from '#ui-kit/legacy/search-bar/index.ts';
import { CreateCounterpartyContainer } from '../../sale/counterparty/index.ts';
import styles from './CounterpartySearch.module.css';
import { CounterpartySearchTable } from './CounterpartySearchTable.tsx';
import type { FoundCounterparty } from './CounterpartySearchTableRow.tsx';
import { type CounterpartyParams, mapRequiredFields } from './creation.ts';
import { buyerSearchTxt } from './texts.ts';
import { PAGE_SIZE, type SearchCounterparties, useCounterpartySearch } from './use-counterparty-search.ts';

export type CounterpartySearchModalProps = {
  search: SearchCounterparties;
  /** Answers the new buyer as the receipt takes him. */
  create: (...params: CounterpartyParams) => Promise<DemandCounterparty>;
  /**
   * Reached from a row, from a lone match and from the creation form alike, so the receiver can't
   * tell a found buyer from a new one.
   */
  onSelect: (buyer: DemandCounterparty) => void;
  onClose: () => void;
  /** Absent where debts aren't paid off. */
  onPayOffDebt?: (row: FoundCounterparty) => void;
  /** They are shown all the same, and the cashier has to know where. */
  arePaidElsewhere?: boolean;
  /** The buyer's name who is chosen already, and the way to do without him. */
  chosen?: string;
  onClear?: () => void;
};

/** Whoever has typed nothing means none of the list, until he goes there. */
const NOBODY = -1;

/** Finds a buyer by what he tells of himself or by his card, and creates one who isn't there yet. */
export function CounterpartySearchModal(props: CounterpartySearchModalProps) {
  const { search, create, onSelect, onClose, onPayOffDebt, chosen, onClear } = props;
  const { found, inProgress, find } = useCounterpartySearch(search);
  const [text, setText] = useState('');
  // An answer arrives after later renders, and a text captured in the closure would be out of date
  // by then.
  const typed = useLatest(text);
  const [selectedPos, setSelectedPos] = useState(NOBODY);
  const [isCreating, setCreating] = useState(false);
  // A ref and not a state, as the pending creation has to read the value of now, not that of the
  // render which began it.
  const isAwaited = useRef(false);
  useEffect(() => {
    isAwaited.current = isCreating;
    // Runs on unmounting as well as on leaving the form, so neither way lets a late answer choose
    // a buyer.
    return () => {
      isAwaited.current = false;
    };
  }, [isCreating]);
  const debtPaymentEnabled = useFeatureFlag('saleDebt');
  const hasDebtMenu = useFeatureFlag('counterpartyPayOffDebtMenu');
  const { rows, total, offset, version, isOffline, error } = found;

  // Keeps the search bar from repeating a lookup that Enter or a scan has already begun for the
  // same text.
  const [lookedFor, setLookedFor] = useState('');
  // False from the first changed letter, before the search has even started, so old rows are never
  // taken for the answer to a new text.
  const isSettled = !inProgress && lookedFor === text;

  // Every lookup goes through here, paging too, so the mark returns to the top whenever rows are
  // replaced. A page's positions begin at 0 again, whatever its offset.
  function look(sought: string, from = 0) {
    setLookedFor(sought);
    // With a text the first row is marked and Enter takes it at once; with an empty one an
    // accidental Enter must not choose a stranger.
    setSelectedPos(sought ? 0 : NOBODY);
    return find(sought, from);
  }
  /** Takes the buyer when he is the only one. */
  async function take(sought: string) {
    const answer = await look(sought);
    // If the text has changed while the answer was on its way, the lone buyer is no longer the one
    // asked for and is left alone.
    if (answer?.rows.length === 1 && sought === typed.current) onSelect(answer.rows[0]!.buyer);
  }
  // The card is put into the field first, so that it equals the typed text when the answer is
  // compared with it.
  const scan = useLatest((card: string) => {
    setText(card);
    void take(card);
  });
  // The subscription calls through the ref, so it needn't be renewed on each render to reach the
  // newest handler. What receiveCards returns serves as the effect's cleanup.
  useEffect(() => receiveCards((code) => scan.current(code), true), [scan]);

  function handleKey(event: KeyboardEvent) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    // The mark stays within the page: of 3 rows, down from 2 stays at 2, and down from nobody, -1,
    // goes to 0. An empty list gives 0 as well, a position without a row, which Enter has to allow
    // for.
    if (step) setSelectedPos((at) => Math.max(0, Math.min(at + step, rows.length - 1)));
    if (event.key === 'Delete' && event.ctrlKey) onClear?.();
    if (event.key !== 'Enter') return;
    event.preventDefault();
    // May be undefined, when nobody is marked or the list is empty. Enter then opens the creation
    // form for a list that is settled, empty and free of errors; after a failed search it does
    // nothing, since the buyer may exist.
    const row = rows[selectedPos];
    // What was typed just now has no row yet.
    if (!isSettled) void take(text);
    else if (row) onSelect(row.buyer);
    else if (!error && rows.length === 0) setCreating(true);
  }

  if (isCreating) {
    // Without a context there are no settings, and then no field is required.
    const { uiControl } = applicationContextService.getApplicationContext()?.remoteSettings ?? {};
    return (
      <CreateCounterpartyContainer
        searchedFor={text}
        requiredFields={mapRequiredFields(uiControl)}
        createCounterparty={async (...params) => {
          // The container may pass more arguments than the twelve that `create` is declared with;
          // the rest are cut off here. A rejection goes back to the container, and nobody is
          // selected.
          const buyer = await create(...(params.slice(0, 12) as CounterpartyParams));
          // Whoever has left meanwhile may serve the next customer by now.
          if (isAwaited.current) onSelect(buyer);
        }}
        onClose={() => setCreating(false)}
      />
    );
  }
  return (
    <Lightbox
      id="counterparty-search"
      data-test="counterparty-search"
      title={buyerSearchTxt('title')}
      closeButton={<IconButton icon="close" title="Escape" data-test="counterparty-close" onClick={onClose} />}
      headerBlock={chosen && <Text variant="body-s">{buyerSearchTxt('chosen', { name: chosen })}</Text>}
      onClose={onClose}
      width={1040}
      height={640}
    >
      <div className={styles.top}>
        <div className={styles.search}>
          <SearchBar
            value={text}
            placeholder={buyerSearchTxt('placeholder')}
            onChange={setText}
            doSearch={() => lookedFor !== text && void look(text)}
            onKeyDown={handleKey}
          />
        </div>
        {chosen && (
          <Button view="secondary" testId="counterparty-clear" onClick={onClear}>
            {buyerSearchTxt('clear')}
            <kbd>Ctrl+Del</kbd>
          </Button>
        )}
        <Button view="secondary" testId="counterparty-create" onClick={() => setCreating(true)}>
          {buyerSearchTxt('create')}
        </Button>
      </div>
      {isOffline && <Notification type="notice">{buyerSearchTxt('offline')}</Notification>}
      {error && <Notification type="warning">{buyerSearchTxt('failed', { reason: error })}</Notification>}
      {props.arePaidElsewhere && rows.some(({ counterparty }) => (counterparty.debt ?? 0) > 0) && (
        <Text variant="body-s" dataTestId="debts-elsewhere">
          {buyerSearchTxt('debts-elsewhere')}
        </Text>
      )}
      <div className={styles.found}>
        {rows.length === 0 && isSettled && !error ? (
          <Text as="p" className={styles.empty}>
            {buyerSearchTxt('not-found')}
          </Text>
        ) : (
          <CounterpartySearchTable
            batch={found}
            batchVersion={version}
            selectedPos={selectedPos}
            debtPaymentEnabled={debtPaymentEnabled}
            payOffDebtMenuEnabled={onPayOffDebt !== undefined && hasDebtMenu}
            inProgress={inProgress}
            selectCounterParty={(row) => onSelect(row.buyer)}
            onPayOffDebt={(row) => onPayOffDebt?.(row)}
          />
        )}
      </div>
      {total > PAGE_SIZE && (
        <Pager
          className={styles.pager}
          pageSize={PAGE_SIZE}
          total={total}
          offset={offset}
          setOffset={(next) => void look(text, next)}
        />
      )}
    </Lightbox>
  );
}
