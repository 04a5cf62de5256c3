import type { OfflinePosition, OnlinePosition } from '#receipt/positions.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import type { SaleContext } from '../receipt-store.ts';
import type { SaleDesk } from '../sale-desk.ts';
import { AddWindow } from './AddWindow.tsx';
import { PositionWindow } from './PositionWindow.tsx';

type Props = { desk: SaleDesk; receipt: Receipt; context: SaleContext };

/** The window that is open over the page, if any. */
export function DeskWindows({ desk, receipt, context }: Props) {
  const { editor: host } = desk;
  const open = useSelector(host.windows, (state) => state.open);
  if (!open) return null;
  const common = { host, context, onClose: () => host.close(open.id) };
  switch (open.kind) {
    case 'editor':
      return <div key={open.id}>{open.view}</div>;
    case 'weight':
    case 'mark':
      return <AddWindow key={open.id} {...common} kind={open.kind} item={open.item} mark={open.mark} />;
    case 'position': {
      const row = (receipt.positions as readonly (OfflinePosition | OnlinePosition)[]).find(
        ({ id }) => id === open.positionId,
      );
      return row ? <PositionWindow key={open.id} {...common} row={row} isDemand={receipt.isDemand} /> : null;
    }
  }
}
