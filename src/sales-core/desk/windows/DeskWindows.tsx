/*
 * Follows `host.windows` and draws the window that is open there, or nothing. Closing goes through
 * `host.close`, while a choice is answered through `host.settle` with the chosen goods; both name
 * the window by its id. A position's row comes from the receipt passed in, not from the window's
 * own data.
 */
import type { ComponentProps } from 'react';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import type { Editable } from '../receipt-edits.ts';
import type { SaleDesk } from '../sale-desk.ts';
import { AddWindow } from './AddWindow.tsx';
import { ChoiceWindow } from './ChoiceWindow.tsx';
import { DispensingWindow } from './DispensingWindow.tsx';
import { PositionWindow } from './PositionWindow.tsx';

type Props = Pick<ComponentProps<typeof DispensingWindow>, 'receipt' | 'context' | 'kegs'> & { desk: SaleDesk };

/** The window that is open over the page, if any. */
export function DeskWindows({ desk, receipt, context, kegs }: Props) {
  const { editor: host } = desk;
  const open = useSelector(host.windows, (state) => state.open);
  // Hooks have to stand above this return, since React needs the same ones in each render.
  if (!open) return null;
  const onClose = () => host.close(open.id);
  const common = { host, context, receipt, onClose };
  // Keyed by id, a window that follows another of its kind is mounted anew and keeps none of its
  // input.
  switch (open.kind) {
    case 'editor':
      return <div key={open.id}>{open.view}</div>;
    case 'add':
      return <AddWindow key={open.id} {...common} open={open} />;
    case 'dispensing':
      return <DispensingWindow key={open.id} {...common} kegs={kegs} item={open.item} mark={open.mark} />;
    case 'choice':
      return (
        <ChoiceWindow
          key={open.id}
          found={open.found}
          context={context}
          onChoose={(chosen) => host.settle(open.id, chosen)}
          onClose={onClose}
        />
      );
    case 'position': {
      const row = (receipt.positions as readonly Editable[]).find(({ id }) => id === open.positionId);
      // Covers a row that was removed while its window was still open.
      if (!row) return null;
      // Beer on tap is edited by keg, so this is asked of the item before the general window is
      // considered.
      return row.item.isOnTapBeer ? (
        <DispensingWindow key={open.id} {...common} kegs={kegs} item={row.item} row={row} />
      ) : (
        <PositionWindow key={open.id} {...common} row={row} />
      );
    }
  }
}
