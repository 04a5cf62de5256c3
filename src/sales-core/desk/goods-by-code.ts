import { Decimal } from '#shared/domain/decimal.ts';
import type { Item } from '#shared/domain/goods/items.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import type { DialogStore } from '#shared/utils/dialog-store.ts';
import { tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import { piecesInPack } from '../till/returns/kept-by-code.ts';
import type { createArrivals } from './arrivals.ts';
import { type Newcomer, needsOf } from './bring-goods.ts';
import { isSameProduct } from './code-rules.ts';
import { findByCode, isCodeOf } from './goods-source.ts';
import type { OpenWindow } from './open-window.ts';
import type { createReceiptEdits } from './receipt-edits.ts';
import type { ReceiptStore } from './receipt-store.ts';

const ONE = new Decimal(1);

type Edits = Pick<ReturnType<typeof createReceiptEdits>, 'soldAs' | 'holdsOpened'>;

interface Desk {
  readonly windows: DialogStore<{ open?: OpenWindow }>;
  close(id: string): void;
  readonly come: ReturnType<typeof createArrivals<readonly Newcomer[]>>['come'];
}

/** Finds out which product a scanned code brings, also one that was meant for an open window. */
export function createGoodsByCode(
  receipt: Pick<ReceiptStore, 'getState'>,
  { soldAs, holdsOpened }: Edits,
  { windows, close, come }: Desk,
  /** Names the owner of a card as the buyer; false when it is nobody's. */
  takeCard: (code: string) => Promise<boolean>,
) {
  /**
   * Adds the product of a barcode or marking code, in the order of the scans; nothing when the shop doesn't have it, and
   * `takeOther` looks what else the code is.
   */
  const addByCode = (code: string, takeOther?: () => Promise<void>) =>
    come(async () => {
      const sold = await soldAs(code);
      const found = sold ? [{ item: sold, quantity: ONE, mark: code }] : await findByCode(code);
      if (found.length > 0) return found.map((one) => ({ ...one, code }));
      await takeOther?.();
    });

  /** True when the code was another product's, or a card. */
  async function addOtherByCode(code: string): Promise<boolean> {
    let isCard = false;
    const arrival = await addByCode(code, async () => {
      isCard = await takeCard(code);
    });
    return isCard || arrival !== undefined;
  }

  /** A piece comes back as what it was sold as, whatever was chosen: a window that holds no other code gives way. */
  async function addSold(sold: Item, code: string, entered: readonly string[]): Promise<true> {
    const { open } = windows.state;
    if (open?.kind === 'add' && entered.every((one) => one === code)) close(open.id);
    if ((await addByCode(code)) === 'added') {
      tellOfReceipt({ type: 'info', duration: 5000, content: salePageTxt('code.sold-as', { name: sold.name }) });
    }
    return true;
  }

  /**
   * A scan into the window that asks for a product's codes; true when it was another product's, the next piece, or a card.
   * `isPart`: the window holds a part of a pack.
   */
  function addOther(item: Item, code: string, entered: readonly string[], isPart = false): false | Promise<boolean> {
    const isOfList = isCodeOf(item, code);
    const isNext = entered.length > 0 && !entered.includes(code);
    // Pieces and whole packs are counted and priced apart.
    const isOtherPack = findScannedPack(item.imprint, [code]) !== findScannedPack(item.imprint, entered);
    const isNextPiece = isNext && (needsOf(item).weight || isPart || isOtherPack);
    const addUnlessOwn = (isOwn: boolean) => (isOwn && !isNextPiece ? false : addOtherByCode(code));
    // At once: the Enter that follows may close the window.
    if (receipt.getState().isDemand) {
      if (!isOfList || !isNext || isNextPiece || !piecesInPack(item)) return addUnlessOwn(isOfList);
      return holdsOpened(item, [...entered, code]).then((isApart) => isApart && addOtherByCode(code));
    }
    return soldAs(code).then((sold) =>
      sold && !isSameProduct(sold, item) ? addSold(sold, code, entered) : addUnlessOwn(isOfList || sold !== undefined),
    );
  }

  return { addByCode, addOther };
}
