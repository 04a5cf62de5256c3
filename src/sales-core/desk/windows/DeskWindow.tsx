/*
 * Picks the component for the kind of window it is given and ties its closing to `host.close` with
 * that window's id. A choice closes the same way, but passes the chosen goods along. For a
 * position, the row is looked up in the receipt at each render, so the window works on the row as
 * it is now.
 */
import type { ComponentProps } from 'react';
import type { EditorHost } from '../editor-host.tsx';
import type { OpenWindow } from '../open-window.ts';
import type { Editable } from '../row-price.ts';
import { AddWindow } from './AddWindow.tsx';
import { ChoiceWindow } from './ChoiceWindow.tsx';
import { DispensingWindow } from './DispensingWindow.tsx';
import { PositionWindow } from './PositionWindow.tsx';
import { PriceWindow } from './PriceWindow.tsx';

type Props = Pick<ComponentProps<typeof DispensingWindow>, 'receipt' | 'context' | 'kegs'> & {
  host: EditorHost;
  open: OpenWindow;
};

/** What the page has been asked to open over itself. */
export function DeskWindow({ host, open, receipt, context, kegs }: Props) {
  const onClose = () => host.close(open.id);
  const common = { host, context, receipt, onClose };
  // The id serves as key throughout, so a second window of the same kind starts with fresh state
  // instead of inheriting what was typed in the first.
  switch (open.kind) {
    case 'editor':
      return <div key={open.id}>{open.view}</div>;
    case 'add':
      return <AddWindow key={open.id} {...common} open={open} />;
    case 'dispensing':
      return <DispensingWindow key={open.id} {...common} kegs={kegs} item={open.item} mark={open.mark} />;
    case 'price':
      return <PriceWindow key={open.id} host={host} context={context} {...open} />;
    case 'choice':
      return (
        <ChoiceWindow
          key={open.id}
          found={open.found}
          context={context}
          onChoose={(chosen) => host.close(open.id, chosen)}
          onClose={onClose}
        />
      );
    case 'position': {
      const row = (receipt.positions as readonly Editable[]).find(({ id }) => id === open.positionId);
      // The position may have left the receipt while its window is open; then nothing is drawn,
      // though the host still counts the window as open.
      if (!row) return null;
      return row.item.isOnTapBeer ? (
        <DispensingWindow key={open.id} {...common} kegs={kegs} item={row.item} row={row} />
      ) : (
        <PositionWindow key={open.id} {...common} {...open} row={row} />
      );
    }
  }
}
