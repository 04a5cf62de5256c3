import { useEffect, useLayoutEffect, useState } from 'react';
import type { Counter } from '#receipt/counters.ts';
import type { MarkQueue } from '#receipt/host.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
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

/** Null when it is on no tap any more. */
async function findKeg(mark: string, leftInKeg: LeftInKeg) {
  try {
    const row = await beerKegsDao.selectByMark(mark);
    const [keg] = convertBeerKegDaoFromBeerKeg(row ? [row] : []);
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
    return { mark: isDemand ? counter.marks[0]?.value : undefined, leftInKeg: props.leftInKeg };
  });
  useLayoutEffect(() => {
    let isCurrent = true;
    const { mark, leftInKeg } = open.current();
    const show = (keg: BeerKeg | null | undefined) => {
      if (!isCurrent) return;
      store.onSelectKeg(keg ?? undefined);
      setKegGone(keg === null);
    };
    if (mark) void findKeg(mark, leftInKeg).then(show);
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
      pouredFromGone={isKegGone ? counter.quantity : undefined}
      discount={discountVal}
      marks={counter.marks}
      maxPercentDiscount={applicationContextService.ac?.remoteSettings.moneySettings?.discountSettings?.maxPercent}
      onClose={onClose}
    />
  );
}
