import { useEffect, useRef, useState } from 'react';
import { type Counter, kegOf } from '#receipt/counters.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import type { DiscountType } from '#shared/domain/discount.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import type { AssortmentImprint } from '#shared/domain/goods/imprint.ts';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { isSamePiece } from '#shared/domain/marks/service.ts';
import { formatFrDecimal } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveOwn } from '#shared/page/scanner.ts';
import { showAlert } from '#ui-kit/alert/index.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Flex, Icon, IconButton, Notification, Text } from '#ui-kit/index.ts';
import { discountAmount, discountedPrice } from '#ui-kit/widgets/discount-select/conversion.ts';
import { DiscountSelect, type FieldDiscount } from '#ui-kit/widgets/discount-select/index.ts';
import { MarksCheckStatus } from '../../../marks-check/views/MarksCheckStatus.tsx';
import { createKegStore } from '../../create-keg-store.ts';
import { countIn, storeAssortmentDispensing as store } from '../../dispensing-store.ts';
import type { BeerKeg } from '../../keg-dao.ts';
import { newQuantity } from '../../new-quantity.ts';
import { beerKegsTxt } from '../../texts.ts';
import { CreateKeg, type KegCreation } from '../screens/CreateKeg.tsx';
import { AddAssortmentOnTapLightbox } from './AddAssortmentOnTapLightbox.tsx';
import { KegList } from './KegList.tsx';
import { NoPackBeer, SelectVolume } from './Volume.tsx';

type AddPosition = (markCode: string, quantity: Counter, packId?: string) => Promise<void>;
type UpdatePosition = (
  quantity: Counter,
  /** Of a litre, in currency units. */
  price: Decimal,
  pack: Pack | undefined,
  discount: { type: DiscountType; value: Decimal },
) => Promise<void>;

/** What both dialogs get from their host, which tells the cashier what it refuses. */
export type DispensingHost = KegCreation & {
  assortment: AssortmentImprint;
  isDemand: boolean;
  /** Of a litre, in currency units. */
  price: Decimal;
  /** In litres; empty when nobody knows. */
  availableQuantity: string;
  /** No more may be sold than there is. */
  controlShippingStock: boolean;
  /** Whether a scanned code can be that of a keg with this beer. */
  isKegCode: (code: string) => boolean;
  /** Why a keg with this code may not be sold, as far as the receipt knows. */
  refusalOf: (code: string) => string | undefined;
  onClose: () => void;
  /** Learns how to save what stands in the dialog; answers how to forget that. */
  onNext: (save: () => Promise<unknown>) => () => void;
};

type Props = DispensingHost & {
  kegsList: readonly BeerKeg[];
  /** Brings the list up to date. */
  readKegs: () => Promise<readonly BeerKeg[]>;
  /** The dialog has begun with the scan of its keg. */
  isKegScanned?: boolean;
  btnText: string;
  title?: string;
  hasPrepayment?: boolean;
  addPosition?: AddPosition;
  updatePosition?: UpdatePosition;
  isEdit?: boolean;
  /** Of an edited position. */
  counter?: Counter;
  /** Its keg is on no tap any more: no glass can be added to it. */
  isKegGone?: boolean;
  /** Absent: the position takes none. */
  discount?: FieldDiscount;
  maxPercentDiscount?: number;
  allowCustomPrice?: boolean;
  allowDeleteReceiptPositions?: boolean;
};

export type { AddPosition, UpdatePosition };

const NO_DISCOUNT: FieldDiscount = { type: 'PERCENT', value: 0 };

/** In currency units, rounded once. */
const toDiscount = ({ type, value }: FieldDiscount) => ({
  type: value === 0 ? ('ZERO' as const) : type,
  value: type === 'ABSOLUTE' ? new Decimal(value).div(100).round(2) : new Decimal(value),
});

/** Chooses the keg of a product, or of a position, and how much of it is sold. */
export function AssortmentDispensingView(props: Props) {
  const { assortment, kegsList, isDemand, isEdit, hasPrepayment, counter, onClose, onNext } = props;
  const state = useSelector(store, (current) => current);
  const { step, keg, selectedPack, countProduct, currentAmount, price } = state;
  const [discount, setDiscount] = useState(props.discount ?? NO_DISCOUNT);
  const [isTried, setTried] = useState(false);
  const [isConnecting, setConnecting] = useState(false);
  /** By the cashier, and not by the register. */
  const [isKegChosen, setKegChosen] = useState(props.isKegScanned === true);

  const isMarked = isDemand || hasPrepayment === true;
  const quantity = newQuantity({ count: countProduct, pack: selectedPack, keg, counter, isMarked });
  const litrePrice = state.pricePerItem.div(100);
  const subAmount = litrePrice.times(quantity.quantity).times(100).round(0).toNumber();

  const refusal = isDemand ? quantity.marks.map(({ value }) => props.refusalOf(value)).find(Boolean) : undefined;
  const isOtherKeg = quantity.marks.some((mark) => !counter?.marks.includes(mark));

  const notValidQuantity = quantity.quantity.lte(0) || quantity.quantity.gt(CONSTANTS.maxQuantity);
  const { maxPercentDiscount = 100 } = props;
  const isDiscountChanged = discount !== (props.discount ?? NO_DISCOUNT);
  const taken = discountAmount(discount, subAmount);
  const isDiscountTooBig =
    taken > subAmount || (isDiscountChanged && taken * 100 > subAmount * maxPercentDiscount + Number.EPSILON);

  const running = useRef<Promise<void>>(undefined);
  async function save() {
    if (step === 'SELECT_KEG') return;
    setTried(true);
    if (notValidQuantity || isDiscountTooBig || (refusal && isOtherKeg)) return;
    try {
      if (props.updatePosition) {
        await props.updatePosition(quantity, litrePrice, selectedPack, toDiscount(discount));
      } else await props.addPosition?.(keg?.markCode ?? '0', quantity, selectedPack?.id);
    } catch {
      // The host has said why, and what was entered stays.
      return;
    }
    onClose();
  }
  function submit() {
    running.current ??= save().finally(() => {
      running.current = undefined;
    });
    return running.current;
  }
  const latest = useLatest(submit);
  // Nothing is added behind the window of a new keg.
  useEffect(() => (isConnecting ? undefined : onNext(() => latest.current())), [onNext, latest, isConnecting]);

  const showVolume = () => store.onChangeStep(assortment.packs.length > 0 ? 'SELECT_VOLUME' : 'NO_PACK_BEER');
  const showKegs = () => store.onChangeStep('SELECT_KEG');
  const selectKeg = (chosen: BeerKeg) => {
    setKegChosen(true);
    store.onSelectKeg(chosen);
    showVolume();
  };
  const isBackShown = !isEdit && step !== 'SELECT_KEG' && keg !== undefined && kegsList.length > 1 && isDemand;
  const isChangingKeg = isEdit && step === 'SELECT_KEG';
  const goBack = isChangingKeg ? showVolume : isBackShown ? showKegs : undefined;
  const leave = goBack ?? onClose;

  /** Whether a scanned keg is for the beer in this dialog: it lacks one, or can't be sold from the one it has. */
  const isKegAwaited = step === 'SELECT_KEG' || refusal !== undefined || (!isEdit && !isKegChosen);

  /** Takes a keg that is awaited, and connects it first where it is on no tap yet. Any other scan is the next beer. */
  async function takeKeg(code: string): Promise<boolean> {
    if (!props.isKegCode(code)) return false;
    if (isConnecting) {
      const isOther = !isSamePiece(createKegStore.state.keg.mark, code);
      if (isOther) showAlert({ type: 'info', content: beerKegsTxt('create-keg.finish-first') });
      return true;
    }
    if (!isKegAwaited) return false;
    if (!isMarked) {
      setKegChosen(true);
      return true;
    }
    const scanned = kegsList.find(({ markCode }) => isSamePiece(markCode, code));
    if (scanned) selectKeg(scanned);
    else {
      setConnecting(true);
      createKegStore.setSearchAssortment(props.searchAssortment);
      await createKegStore.takeCode(code, assortment);
    }
    return true;
  }
  const scan = useLatest(takeKeg);
  useEffect(() => receiveOwn((code) => scan.current(code)), [scan]);
  async function pourFromNew() {
    try {
      const added = (await props.readKegs()).find(({ id }) => !kegsList.some((known) => known.id === id));
      if (added) selectKeg(added);
    } finally {
      setConnecting(false);
    }
  }

  const { availableQuantity, controlShippingStock } = props;
  const volume = {
    keg,
    isEdit,
    isDemand,
    hasPrepayment,
    price,
    countProduct,
    // More than that the cashier is told, and nothing is sold until the count is put right.
    max: controlShippingStock && isDemand ? countIn(availableQuantity, selectedPack) : undefined,
    quantityError: isTried && notValidQuantity ? beerKegsTxt('dispensing.quantity-missing') : undefined,
    allowCustomPrice: props.allowCustomPrice,
    allowDeleteReceiptPositions: props.allowDeleteReceiptPositions,
    onChangeCountProduct: (count: number) =>
      store.onCalcQuantityChangeCount(count, availableQuantity, controlShippingStock, selectedPack, isDemand),
    onSelectPrice: (text: string) => store.onSelectPrice(text),
    validatePriceBlur: () => store.onSelectPrice(store.onValidatePrice()),
  };
  const facts = [
    props.title,
    isEdit && (kegOf(quantity) ?? keg)?.note,
    currentAmount && beerKegsTxt('dispensing.left', { amount: currentAmount }),
  ];
  const total = priceInText(discountedPrice(discount, subAmount));
  const wayOut = (
    <IconButton
      icon={goBack ? Icons.ArrowLeft : Icons.Close}
      dataTestId={goBack ? 'modal-previous-step' : 'modal-close-button'}
      title="Escape"
      aria-label={beerKegsTxt(
        isChangingKeg ? 'dispensing.back' : isBackShown ? 'dispensing.other-keg' : 'dispensing.close',
      )}
      onClick={leave}
    />
  );
  const isChoosing = step === 'SELECT_KEG';
  const remove = props.onDelete && props.allowDeleteReceiptPositions && (
    <Button
      view="secondary-danger"
      size="medium"
      fullWidth={isChoosing}
      testId="dispensing-delete"
      title={beerKegsTxt('dispensing.delete')}
      aria-label={beerKegsTxt('dispensing.delete')}
      style={{ flexGrow: 0 }}
      onClick={props.onDelete}
    >
      {isChoosing ? beerKegsTxt('dispensing.delete') : <Icon data={Icons.Delete} />}
    </Button>
  );
  if (isConnecting) return <CreateKeg {...props} onDelete={undefined} beer={assortment} onClose={pourFromNew} />;
  return (
    <AddAssortmentOnTapLightbox
      price={formatFrDecimal(price)}
      count={countProduct}
      title={assortment.name}
      imageUrl={assortment.image?.miniature}
      subtitle={facts.filter(Boolean).join(' · ')}
      textButton={isChoosing ? undefined : `${props.btnText} ${total}`}
      besideButton={remove}
      onSubmit={() => void submit()}
      onDelete={props.onDelete}
      onClose={leave}
      actionButton={goBack && wayOut}
      closeButton={!goBack && wayOut}
    >
      {refusal && (
        <Notification type="warning" dataTestId="keg-refused">
          {beerKegsTxt('dispensing.keg-refused', { reason: refusal })}
        </Notification>
      )}
      {step === 'SELECT_KEG' && (
        <KegList
          kegsList={kegsList}
          refusalOf={props.refusalOf}
          onSelect={selectKeg}
          onCount={volume.onChangeCountProduct}
        />
      )}
      {step === 'NO_PACK_BEER' && <NoPackBeer {...volume} />}
      {step === 'SELECT_VOLUME' && (
        <SelectVolume
          {...volume}
          packs={assortment.packs}
          selectedPack={selectedPack}
          onSelectPack={(pack) => {
            store.onSelectPack(pack);
            store.onCalcQuantityChangeCount(countProduct, availableQuantity, controlShippingStock, pack, isDemand);
          }}
        />
      )}
      {props.isKegGone && !isOtherKeg && counter?.quantity.lt(quantity.quantity) && (
        <Notification type="warning" dataTestId="keg-gone">
          {beerKegsTxt('dispensing.keg-gone')}
        </Notification>
      )}
      {!refusal &&
        !isOtherKeg &&
        counter?.marks.map((mark) => (
          <MarksCheckStatus.Mark key={mark.value} mark={mark} refund={!isDemand} withErrorDetails />
        ))}
      {step !== 'SELECT_KEG' && props.discount && (
        <DiscountSelect subAmount={subAmount} discount={discount} onChangeDiscount={setDiscount} />
      )}
      {isTried && isDiscountTooBig && (
        <Text role="alert" color="var(--color-danger-text)">
          {beerKegsTxt('dispensing.discount-too-big', { max: maxPercentDiscount })}
        </Text>
      )}
      <Flex gap={16}>
        {isEdit && isMarked && step !== 'SELECT_KEG' && kegsList.length > 1 && (
          <Button view="secondary" size="medium" fullWidth testId="dispensing-other-keg" onClick={showKegs}>
            {beerKegsTxt('dispensing.other-keg')}
          </Button>
        )}
        {isChoosing && remove}
      </Flex>
    </AddAssortmentOnTapLightbox>
  );
}
