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
import { type BeerKeg, beerKegsDao, convertBeerKegDaoFromBeerKeg, type LeftInKeg, withLeft } from '../../keg-dao.ts';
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

/** Null when it is on no tap any more. One that was taken off and connected again has its old code. */
async function findKeg(productId: string, counter: Counter, leftInKeg: LeftInKeg) {
  const [mark] = counter.marks;
  const poured = kegOf(counter);
  // A receipt that an older version has put aside doesn't know which of them it was.
  if (!mark || (mark.value === NO_CODE && !poured)) return undefined;
  try {
    const kegs = convertBeerKegDaoFromBeerKeg(await beerKegsDao.selectByProductId(productId));
    const keg = kegs.find(({ id, markCode }) => (mark.value === NO_CODE ? id === poured?.id : markCode === mark.value));
    return keg ? await withLeft(keg, leftInKeg) : null;
  } catch (failure) {
    logger.error('Не удалось загрузить кегу по КМ', failure);
  }
}

/** Changes a position of beer on tap; its keg stays. */
export function EditAssortmentDispensing(props: Props) {
  const { counter, selectedPack, discountVal, isDemand, price, availableQuantity, onClose } = props;
  const assortment = useAssortmentWithSortedPacks(props.assortment);
  const [isOpened, setOpened] = useState(false);
  const [isKegGone, setKegGone] = useState(false);

  const open = useLatest(() => {
    const pack = assortment.packs.length > 0 ? selectedPack : undefined;
    store.resetState();
    store.setLitrePrice(price.times(100));
    store.onSelectPack(pack);
    store.onChangeStep(assortment.packs.length > 0 ? 'SELECT_VOLUME' : 'NO_PACK_BEER');
    const count = counter.quantity.div(pack?.quantity ?? 1).toNumber();
    store.onCalcQuantityChangeCount(count, availableQuantity, false, pack, isDemand);
    setOpened(true);
    return isDemand ? findKeg(assortment.id, counter, props.leftInKeg) : Promise.resolve(undefined);
  });
  useLayoutEffect(() => {
    let isCurrent = true;
    const show = (keg: BeerKeg | null | undefined) => {
      if (!isCurrent) return;
      store.onSelectKeg(keg ?? undefined);
      setKegGone(keg === null);
    };
    void open.current().then(show);
    return () => {
      isCurrent = false;
      store.resetState();
    };
  }, [open]);

  // A check that ended now would tell of a quantity that is being changed.
  useEffect(() => {
    const queue = applicationContextService.ac?.validationQueue as MarkQueue | undefined;
    queue?.pause();
    return () => queue?.resume();
  }, []);

  if (!isOpened) return null;
  return (
    <AssortmentDispensingView
      {...props}
      assortment={assortment}
      kegsList={[]}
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
