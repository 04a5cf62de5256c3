import { Quantity } from '#receipt/counters.ts';
import { type Item, LocalItem } from '#shared/domain/goods/items.ts';
import { hasPackaging, MarkType, PackagingType } from '#shared/domain/goods.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { fromKilograms } from '#shared/domain/weight.ts';
import { areCodesNeeded } from '#shared/page/check-rules.ts';
import { typeIntoNextWindow, writeEarly } from '#shared/page/keys-ahead.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { Arrival } from './arrivals.ts';
import type { FoundByCode } from './goods-source.ts';
import type { OpenWindow } from './open-window.ts';
import type { createReceiptEdits } from './receipt-edits.ts';
import type { ReceiptStore, SaleContext } from './receipt-store.ts';
import type { Editable } from './row-price.ts';

/** What a product can't be sold without. */
export type Needs = { readonly marks: boolean; readonly weight: boolean };
/** A product on its way into the receipt; `isChosen`: the cashier has taken it from the list. `code` finds it again. */
export type Newcomer = FoundByCode & { isChosen?: boolean; code?: string };

export function needsOf({ marked, imprint }: Item): Needs {
  return {
    marks: marked && areCodesNeeded(),
    weight: !hasPackaging(imprint.packagingType, PackagingType.Piece),
  };
}

type Edits = Pick<ReturnType<typeof createReceiptEdits>, 'add' | 'addMark' | 'addMarks' | 'refuseMark'>;

/** Puts products into the receipt, once the cashier has been asked for what they lack. */
export function createBringing(
  ac: SaleContext,
  receipt: Pick<ReceiptStore, 'getState' | 'inTurn'>,
  { add, addMark, addMarks, refuseMark }: Edits,
  show: (open: OpenWindow) => void,
  openForAdding: (product: Newcomer) => void,
) {
  /** What the shop has no price for costs what the cashier has said of the piece before; until then a window asks. */
  function pricedItem(found: Newcomer): Item | undefined {
    const { item, mark } = found;
    const priceType = ac.remoteSettings.moneySettings?.priceType ?? '';
    const { isDemand, positions } = receipt.getState();
    if (!isDemand || !(item instanceof LocalItem) || item.itemPrice(priceType) !== undefined) return item;
    // Tobacco has its price on the pack.
    if (mark && item.isTobacco && marksService.getMrc(mark, MarkType.TOBACCO).gt(0)) return item;
    const known = (positions as readonly Partial<Editable>[]).find((row) => row.item?.id === item.id)?.item;
    const paid = known?.itemPrice(priceType);
    if (paid) return item.priced(priceType, paid);
    typeIntoNextWindow();
    show({ kind: 'price', id: appRandomUUID(), item, found });
  }

  return async function bring(found: readonly Newcomer[]): Promise<Arrival> {
    const [first] = found;
    if (!first) return 'refused';
    if (found.length > 1) {
      show({ kind: 'choice', id: appRandomUUID(), found });
      return 'asked';
    }
    // A return that is about to begin needs no keg, and its window asks for none.
    if (first.item.isOnTapBeer) await receipt.inTurn(() => {});
    const item = pricedItem(first);
    if (!item) return 'asked';
    const { quantity, mark, pack, isChosen = false } = first;
    if (item.isOnTapBeer) {
      // Its kegs are read first, and the cashier types how much he pours.
      typeIntoNextWindow();
      show({ kind: 'dispensing', id: appRandomUUID(), item, mark });
      return 'asked';
    }
    const needs = needsOf(item);
    // The next code must not wait for a window, unless the cashier wants to be asked.
    const isAsked = isChosen || ac.localSettings.fastQuantityInput;
    if (mark && !needs.weight) {
      writeEarly();
      await addMark(item, mark);
    } else if (mark) {
      await receipt.inTurn((operations) => refuseMark(operations, item, mark));
      const weight = fromKilograms(marksService.getWeight(mark) ?? 0, item.imprint.uom);
      if (isAsked || !weight?.gt(0)) {
        show({ kind: 'add', id: appRandomUUID(), item, needs, mark });
        return 'asked';
      }
      await addMarks(item, [mark], { quantity: weight });
    } else if (needs.marks || needs.weight) {
      if (!needs.marks) typeIntoNextWindow();
      show({ kind: 'add', id: appRandomUUID(), item, needs, pack });
      return 'asked';
    } else if (isAsked) {
      openForAdding({ ...first, item });
      return 'asked';
    } else {
      // The register may take its time over a receipt's first product: what is typed meanwhile is the next one.
      writeEarly();
      await add(item, new Quantity(quantity));
    }
    return 'added';
  };
}
