/*
 * Lets the cashier find the customer, add a new one or go on without. The search is the parent's:
 * typed text goes out, and the rows found come back as `counterpartyList`. By keyboard the way
 * leads from the search field into the list, where the rows handle the arrows themselves.
 */
import { type KeyboardEvent, useRef } from 'react';
import { keepKeys } from '#shared/keyboard/events.ts';
import { Button, Flex } from '#ui-kit/index.ts';
import { Lightbox } from '#ui-kit/legacy/dialogs/index.ts';
import { IconButton } from '#ui-kit/legacy/primitives/index.ts';
import { CounterpartyList } from './CounterpartyList.tsx';
import { SearchInput } from './SearchInput.tsx';
import { advanceTxt, type CounterpartyRow } from './state/index.ts';
import { SListContainer } from './styles.ts';

type Props = {
  /**
   * Already filtered; the window does not compare the rows with the text.
   */
  counterpartyList: readonly CounterpartyRow[];
  onClose: () => void;
  onSkipButtonClick: () => void;
  onSearchInputChange: (text: string) => void;
  /**
   * Its button has `keepKeys`, so the Enter that presses it does not reach handlers round the
   * window.
   */
  onCreateCounterpartyButtonClick: () => void;
  onSelectCounterparty: (row: CounterpartyRow) => void;
};

/** Whose money it is. */
export function SelectCounterpartyModal(props: Props) {
  const { counterpartyList, onClose, onSkipButtonClick, onSelectCounterparty } = props;
  const list = useRef<HTMLDivElement>(null);
  // Looked up at each key press, because the rows change with the search. An empty list gives
  // undefined, and the focus then stays where it is.
  const firstRow = () => list.current?.querySelector<HTMLElement>('[role=button]');
  const pressKey = (event: KeyboardEvent<HTMLInputElement>) => {
    // Enter has three outcomes, tried in this order: an empty field goes on without a customer, a
    // single row is taken, and otherwise the first row gets the focus. With two rows it takes a
    // second Enter to choose. If the empty field were not asked about first, a list of one would
    // choose that customer unasked.
    if (event.key === 'ArrowDown') firstRow()?.focus();
    else if (event.key !== 'Enter') return;
    else if (event.currentTarget.value === '') onSkipButtonClick();
    else if (counterpartyList.length === 1) onSelectCounterparty(counterpartyList[0]!);
    else firstRow()?.focus();
    // Keys other than ArrowDown and Enter have returned by now, so typing keeps its default.
    event.preventDefault();
  };
  return (
    <Lightbox
      id="select-counterparty-modal"
      data-test="select-counterparty-modal"
      title={advanceTxt('select-counterparty-modal.title')}
      actionButton={<IconButton icon="arrowLeft" title="Escape" onClick={() => onClose()} />}
      onClose={onClose}
      closeByOutsideClick
      height={640}
      textButton={advanceTxt('select-counterparty-modal.continue-without-buyer-button')}
      onConfirm={onSkipButtonClick}
    >
      <Flex gap={12} alignItems="center">
        <SearchInput
          autoFocus
          tabIndex={1}
          placeholder={advanceTxt('select-counterparty-modal.search-input-placeholder')}
          dataTestId="advance-search"
          onChange={props.onSearchInputChange}
          onKeyDown={pressKey}
        />
        <Button
          view="secondary"
          tabIndex={2}
          style={{ flexShrink: 0 }}
          testId="advance-new-customer"
          onKeyDown={keepKeys}
          onClick={() => props.onCreateCounterpartyButtonClick()}
        >
          {advanceTxt('select-counterparty-modal.new-customer-button')}
        </Button>
      </Flex>
      <SListContainer ref={list}>
        <CounterpartyList rows={counterpartyList} onSelect={onSelectCounterparty} />
      </SListContainer>
    </Lightbox>
  );
}
