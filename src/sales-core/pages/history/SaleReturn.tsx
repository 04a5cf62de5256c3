/*
 * Feeds the return dialog with the rows of a sale that can still come back, and turns what the
 * cashier picks into a return. `goods` is the list that everything refers to: the dialog names
 * rows by their index in it, and `findScanned` answers with the same indices. Both the live
 * reckoning and the start of the return go through `toBackRows`, so they work from the same
 * quantities and marks. Rows with a `glass` are counted in glasses inside the dialog and in the
 * row's own unit outside it.
 */
import { historyTxt, ReturnDialog } from '#screens/shell/history/index.ts';
import type { ReturnedParts } from '#screens/shell/history/returns/scanned-part.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { priceInText } from '#shared/format/price.ts';
import { findByCode } from '../../desk/goods-source.ts';
import { tryForCashier } from '../../tell-cashier.ts';
import { noticeText } from '../../till/returns/find-sale.ts';
import { isRecorded, type Known, planReturn, type ReturnPlan } from '../../till/returns/plan-return.ts';
import { type BackRow, glassOf, isCodeShared, packOfCodes } from '../../till/returns/return-receipt.ts';
import { returnTerminal } from '../../till/returns/return-terms.ts';
import { paidForOne, returnableRows } from '../../till/returns/take-back.ts';
import type { PageProps } from '../page-props.ts';
import type { OpenOperation } from './open-operation.ts';
import { startReturn } from './start-return.ts';

type Props = Pick<PageProps, 'workstation' | 'openPage'> & {
  open: OpenOperation;
  known: Known;
  onClose: () => void;
};

/**
 * `satisfies` makes a new way of the plan a type error until it has a label. Recorded and ordinary
 * card returns read the same to the cashier.
 */
const LABELS = {
  card: 'sales-return.to-card',
  'recorded-card': 'sales-return.to-card',
  'recorded-qr': 'sales-return.by-bank',
  eps: 'sales-return.to-app',
} as const satisfies Record<ReturnPlan['way'], string>;

/**
 * A way that gets no money is left out: 500 noncash and 0 cash give a single line.
 */
const waysOf = ({ cash, noncash, way }: ReturnPlan) =>
  [
    { label: historyTxt(LABELS[way]), sum: noncash },
    { label: historyTxt('sales-return.in-cash'), sum: cash },
  ]
    .filter(({ sum }) => sum > 0)
    .map(({ label, sum }) => ({ label, value: priceInText(sum) }));

/** Asks what of a sale comes back, and begins its return. */
export function SaleReturn({ workstation, openPage, open, known, onClose }: Props) {
  const { items, title } = open;
  // Items are matched to rows by position, so they have to be paired before the filter. If row 0
  // has come back in full and were dropped first, row 1 would get the item and the imprint of row
  // 0.
  const goods = returnableRows(known.sale, known.returns)
    .map((row, index) => ({ row, item: items[index]!, glass: glassOf(row, items[index]!.imprint) }))
    .filter(({ row }) => row.quantity > 0);
  const toBackRows = (parts: ReturnedParts): BackRow[] =>
    [...parts].map(([index, { quantity, codes }]) => {
      // The index counts in the filtered `goods`, not in `items`. Glasses are turned back into the
      // row's unit here: 3 glasses of 0.5 make 1.5.
      const { row, item, glass } = goods[index]!;
      return { row, item, quantity: glass ? glass.quantity.times(quantity).toNumber() : quantity, marks: codes };
    });
  return (
    <ReturnDialog
      title={`${historyTxt('sales-return.return-title')}: ${title}`}
      rows={goods.map(({ row, item: { name, imprint }, glass }) => {
        // The reverse of `toBackRows`: a quantity of 2 with a glass of 0.5 shows 4 glasses, and a
        // row sum of 800 then gives a price of 200 each. `Decimal` keeps the count whole where
        // plain numbers wouldn't: 0.3 / 0.1 is 2.9999999999999996.
        const quantity = glass ? new Decimal(row.quantity).div(glass.quantity).toNumber() : row.quantity;
        return {
          name: glass ? `${name} (${glass.name})` : name,
          tap: row.keg?.note,
          quantity,
          price: glass ? row.sum / quantity : paidForOne(row),
          codes: row.marks ?? [],
          piecesOfCode: packOfCodes(row, imprint)?.quantity.toNumber(),
          isCodeShared: isCodeShared(row, imprint),
          unit: glass ? undefined : imprint.uom,
          isFractional: !glass && !hasPackaging(imprint.packagingType, PackagingType.Piece),
        };
      })}
      reckon={(parts) => {
        // Planned anew for each choice, without starting anything. With the obstacle `part` the
        // split into ways is withheld, while the sum and the notice are still shown.
        const plan = planReturn(known, toBackRows(parts), returnTerminal(workstation.context));
        return {
          sum: priceInText(plan.sum),
          ways: plan.obstacle === 'part' ? [] : waysOf(plan),
          isRecorded: plan.obstacle !== 'part' && isRecorded(plan),
          cash: plan.cash > 0 ? priceInText(plan.cash) : undefined,
          notice: noticeText(plan),
        };
      }}
      findScanned={async (code) => {
        // One item may stand in several rows of the sale, so all their indices are returned. If
        // the code belongs to nothing in `goods`, `rows` is empty and `pieces` undefined.
        const found = await findByCode(code);
        const rows = goods.flatMap(({ item }, index) => (found.some((one) => one.item.id === item.id) ? index : []));
        const sold = found.find(({ item }) => goods.some((one) => one.item.id === item.id));
        const packRow = rows.find((index) => {
          const { row, item } = goods[index]!;
          return packOfCodes(row, item.imprint) && !findScannedPack(item.imprint, [code]);
        });
        // Looks at everything found, including goods that aren't in this sale, so a mark is
        // recognised even when `rows` is empty.
        const isMark = found.some(({ mark }) => mark !== undefined);
        return { rows, isMark, pieces: sold?.quantity.toNumber(), packRow };
      }}
      onReturn={(parts) =>
        tryForCashier(() => startReturn(workstation, known, toBackRows(parts), () => openPage('DemandPage')))
      }
      onClose={onClose}
    />
  );
}
