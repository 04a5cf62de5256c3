/*
 * Runs the dialog that adds beer on tap to a receipt. On opening it reads the kegs of the product,
 * fills the shared dispensing store with price, pack and count, and picks the first step. Then it
 * shows either the creation of a keg or the dispensing view, which works on that same store. The
 * store is emptied on unmount, so nothing carries over to the next dialog.
 */
import { useEffect, useLayoutEffect, useState } from 'react';
import type { Decimal } from '#shared/domain/decimal.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import { isSamePiece } from '#shared/domain/marks/service.ts';
import { logger } from '#shared/logger/logger.ts';
import { isMarkingEnabled } from '#shared/page/check-rules.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { createKegStore } from '../../create-keg-store.ts';
import { storeAssortmentDispensing as store } from '../../dispensing-store.ts';
import { type BeerKeg, findKegById } from '../../keg-dao.ts';
import { beerKegsTxt } from '../../texts.ts';
import { CreateKeg } from '../screens/CreateKeg.tsx';
import { type AddPosition, AssortmentDispensingView, type DispensingHost } from './AssortmentDispensingView.tsx';
import { useAssortmentWithSortedPacks } from './use-assortment-with-sorted-packs.ts';

type Props = DispensingHost & {
  addPosition: AddPosition;
  allowDeleteReceiptPositions?: boolean;
  /** The scanned code of a keg, which says where the beer comes from. */
  mark?: string;
  /** What was paid for before, in litres, and the pack that it was ordered in. */
  count?: Decimal;
  pack?: Pack;
};

/** Pours beer: from which keg, into what, how often. A product without a keg gets one first, and so does a new keg's code. */
export function AddAssortmentDispensing(props: Props) {
  const { isDemand, price, availableQuantity, mark, count, pack, onClose } = props;
  const assortment = useAssortmentWithSortedPacks(props.assortment);
  const [kegsList, setKegsList] = useState<readonly BeerKeg[]>();
  const [isCreating, setCreating] = useState(false);
  const hasPrepayment = count !== undefined;
  // A return without prepayment is unmarked: it is neither asked which keg it came from nor made
  // to connect one.
  const isMarked = isDemand || hasPrepayment;

  const isScanned = ({ markCode }: BeerKeg) => mark !== undefined && isSamePiece(markCode, mark);

  function selectKeg(kegs: readonly BeerKeg[]) {
    const scanned = kegs.find(isScanned);
    // The question is put only when there is a real choice: several kegs, a marked sale and no
    // scanned keg among them. Otherwise the scanned or first keg is taken, which is undefined for
    // an empty list.
    if (kegs.length > 1 && isMarked && !scanned) return store.onChangeStep('SELECT_KEG');
    store.onSelectKeg(scanned ?? kegs[0]);
    store.onChangeStep(assortment.packs.length > 0 ? 'SELECT_VOLUME' : 'NO_PACK_BEER');
  }

  async function readKegs() {
    const kegs = await findKegById(assortment.id);
    setKegsList(kegs);
    return kegs;
  }

  async function begin() {
    const kegs = await readKegs();
    // The store counts in hundredths of a currency unit; the view divides by 100 again.
    store.setLitrePrice(price.times(100));
    const glass = count ? pack : assortment.packs[0];
    store.onSelectPack(glass);
    // A prepaid count comes in litres and is turned into packs: 1.5 litres in a pack of 0.5 gives
    // 3. Without prepayment it starts at 1 when there is a pack and at 0 when there is none.
    const first = count ? count.div(glass?.quantity ?? 1).toNumber() : Number(glass !== undefined);
    store.onCalcQuantityChangeCount(first, availableQuantity, false, glass, isDemand);
    selectKeg(kegs);
    return kegs;
  }

  const open = useLatest(async () => {
    try {
      const kegs = await begin();
      // A scanned code that no keg of this product carries counts as new, even if the product has
      // other kegs.
      const isNew = mark !== undefined && !kegs.some(isScanned);
      const isKegMissing = (isNew || kegs.length === 0) && isMarked && isMarkingEnabled();
      setCreating(isKegMissing);
      // A product that merely lacks a keg opens an empty creation window; only a scanned new code
      // is handed on to it.
      if (!isKegMissing || !isNew) return;
      createKegStore.setSearchAssortment(props.searchAssortment);
      await createKegStore.takeCode(mark, assortment);
    } catch (failure) {
      logger.error('Не удалось прочитать кеги товара', failure);
      onClose();
    }
  });
  useEffect(() => void open.current(), [open]);
  useLayoutEffect(() => () => store.resetState(), []);

  async function closeCreation() {
    // Who scans a keg has ordered none of its beer.
    if (mark === undefined) {
      try {
        // Read again, because a keg may have been created meanwhile. With one in the list, pouring
        // goes on from the first step; with none, the dialog closes.
        const kegs = await begin();
        if (kegs.length > 0) return setCreating(false);
      } catch (failure) {
        logger.error('Не удалось обновить список кег при закрытии', failure);
      }
    }
    onClose();
  }

  // Undefined means that the kegs are not read yet, while an empty list is a finished answer.
  if (!kegsList) return null;
  if (isCreating) return <CreateKeg {...props} beer={assortment} onClose={closeCreation} />;
  return (
    <AssortmentDispensingView
      {...props}
      assortment={assortment}
      kegsList={kegsList}
      readKegs={readKegs}
      hasPrepayment={hasPrepayment}
      isKegScanned={mark !== undefined}
      btnText={beerKegsTxt('dispensing.add')}
    />
  );
}
