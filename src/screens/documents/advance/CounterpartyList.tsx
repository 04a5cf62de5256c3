/*
 * Shows customers as rows that act as buttons and can be walked by keyboard. Enter and space go
 * through the row's own click, so a choice has one path to `onSelect`. Which row is current is
 * known only by the DOM focus, not by any state.
 */
import type { KeyboardEvent } from 'react';
import type { CounterpartyRow } from './state/index.ts';
import { SCounterpartyList, SCounterpartyListItem, SRecordText, SRecordTextContainer } from './styles.ts';

type Select = (row: CounterpartyRow) => void;

/** Enter takes the row, the arrows go to its neighbours. */
function pressKey(event: KeyboardEvent<HTMLElement>) {
  const { key, currentTarget } = event;
  // An arrow at the end of the list finds null: with rows A and B, ArrowDown on B falls through to
  // `return` and keeps its default.
  const neighbour = { ArrowDown: currentTarget.nextElementSibling, ArrowUp: currentTarget.previousElementSibling }[key];
  if (neighbour) (neighbour as HTMLElement).focus();
  else if (key === 'Enter' || key === ' ') currentTarget.click();
  else return;
  // Reached only when the key did something; an arrow or a space would otherwise scroll as well.
  event.preventDefault();
}

export function CounterpartyListItem({ row, onClick }: { row: CounterpartyRow; onClick?: Select }) {
  return (
    <SCounterpartyListItem role="button" tabIndex={0} onClick={() => onClick?.(row)} onKeyDown={pressKey}>
      {[row.name, row.phone ?? ''].map((text, cell) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two cells that never change places
        <SRecordTextContainer key={cell}>
          <SRecordText title={text}>{text}</SRecordText>
        </SRecordTextContainer>
      ))}
    </SCounterpartyListItem>
  );
}

export function CounterpartyList({ rows, onSelect }: { rows: readonly CounterpartyRow[]; onSelect?: Select }) {
  return (
    <SCounterpartyList data-test="advance-counterparties">
      {rows.map((row) => (
        <CounterpartyListItem key={row.id} row={row} onClick={onSelect} />
      ))}
    </SCounterpartyList>
  );
}
