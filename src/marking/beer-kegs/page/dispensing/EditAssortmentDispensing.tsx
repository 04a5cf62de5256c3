/*
 * Runs the dialog that changes a position of beer already on the receipt. It first fills the
 * shared dispensing store from the position, synchronously, and only then lets the view render.
 * The keg is looked up afterwards and put into the store when found, unless one has been chosen by
 * then. While the dialog is open the queue of mark checks is paused, and on unmount the store is
 * reset.
 */
import { useEffect, useLayoutEffect, useState } from 'react';
import { type Counter, kegOf } from '#receipt/counters.ts';
import type { MarkQueue } from '#receipt/host.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { logger } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import type { FieldDiscount } from '#ui-kit/widgets/discount-select/index.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import { storeAssortmentDispensing as store } from '../../dispensing-store.ts';
import { type BeerKeg, findKegById } from '../../keg-dao.ts';
import { isPouredFrom } from '../../new-quantity.ts';
import { AssortmentDispensingView, type DispensingHost, type UpdatePosition } from './AssortmentDispensingView.tsx';
import { useAssortmentWithSortedPacks } from './use-assortment-with-sorted-packs.ts';

type Props = DispensingHost & {
  counter: Counter;
  selectedPack?: Pack;
  /** Absent: the position takes none. */
  discountVal?: FieldDiscount;
  updatePosition: UpdatePosition;
  onDelete: () => void;
  allowCustomPrice: boolean;
  allowDeleteReceiptPositions: boolean;
};

/** Changes a position of beer on tap. One whose keg may not be sold any more asks for another first: the beer is drunk. */
export function EditAssortmentDispensing(props: Props) {
  const { counter, selectedPack, discountVal, isDemand, price, availableQuantity, onClose } = props;
  const assortment = useAssortmentWithSortedPacks(props.assortment);
  const [isOpened, setOpened] = useState(false);
  const [isKegGone, setKegGone] = useState(false);
  const [kegsList, setKegsList] = useState<readonly BeerKeg[]>([]);

  async function readKegs() {
    const kegs = await findKegById(assortment.id);
    setKegsList(kegs);
    return kegs;
  }

  /** Null when it is on no tap any more. */
  async function findKeg(): Promise<BeerKeg | null | undefined> {
    try {
      const kegs = await readKegs();
      // A receipt that an older version has put aside doesn't know which of those without a code it was.
      const isKnown = kegOf(counter) !== undefined || counter.marks.some(({ value }) => value !== NO_CODE);
      // There are three answers: the keg itself, null when the position names a keg that is not in
      // the list, and undefined when it can't be told which one it was. A failed read also ends as
      // undefined, so it never claims that the keg is gone.
      return isKnown ? (kegs.find((keg) => isPouredFrom(keg, counter)) ?? null) : undefined;
    } catch (failure) {
      logger.error('Не удалось загрузить кегу по КМ', failure);
    }
  }

  const open = useLatest(() => {
    // A pack is kept only while the product still has packs; otherwise the count is in litres.
    const pack = assortment.packs.length > 0 ? selectedPack : undefined;
    // Comes before the setters below, which would otherwise add to what an earlier dialog left in
    // the store.
    store.resetState();
    store.setLitrePrice(price.times(100));
    store.onSelectPack(pack);
    // One refused mark is enough to start at the choice of a keg, and the view saves nothing
    // during that step. Returns are not checked.
    const isRefused = isDemand && counter.marks.some(({ value }) => props.refusalOf(value) !== undefined);
    store.onChangeStep(isRefused ? 'SELECT_KEG' : assortment.packs.length > 0 ? 'SELECT_VOLUME' : 'NO_PACK_BEER');
    // Turns litres back into packs: 1.5 litres with a pack of 0.5 shows 3, and without a pack it
    // shows 1.5.
    const count = counter.quantity.div(pack?.quantity ?? 1).toNumber();
    store.onCalcQuantityChangeCount(count, availableQuantity, false, pack, isDemand);
    setOpened(true);
    // The dialog doesn't wait for this search. For a return, or a position without marks, no kegs
    // are read and the list stays empty, so the view offers no other keg.
    return isDemand && counter.marks.length > 0 ? findKeg() : Promise.resolve(undefined);
  });
  // A layout effect, so that the store is filled and the view rendered before the browser paints.
  useLayoutEffect(() => {
    let isCurrent = true;
    const show = (keg: BeerKeg | null | undefined) => {
      // The cashier may have chosen another by now.
      if (!isCurrent || store.state.keg) return;
      store.onSelectKeg(keg ?? undefined);
      setKegGone(keg === null);
    };
    void open.current().then(show);
    return () => {
      // An answer that arrives after closing must not put its keg into the store, which may serve
      // another dialog by then.
      isCurrent = false;
      store.resetState();
    };
  }, [open]);

  // A check that ended now would tell of a quantity that is being changed.
  useEffect(() => {
    const queue = applicationContextService.ac?.validationQueue as MarkQueue | undefined;
    queue?.pause();
    // Each pause needs this resume, or the checks would stay stopped after the dialog is gone.
    return () => queue?.resume();
  }, []);

  // Holds the view back on the first render, when the store doesn't describe this position yet.
  if (!isOpened) return null;
  return (
    <AssortmentDispensingView
      {...props}
      assortment={assortment}
      kegsList={kegsList}
      readKegs={readKegs}
      title={uikitTxt('add-assortment-dispensing.edit-title')}
      btnText={uikitTxt('add-assortment-dispensing.save-button')}
      isEdit
      isKegGone={isKegGone}
      discount={discountVal}
      maxPercentDiscount={applicationContextService.ac?.remoteSettings.moneySettings?.discountSettings?.maxPercent}
      onClose={onClose}
    />
  );
}
