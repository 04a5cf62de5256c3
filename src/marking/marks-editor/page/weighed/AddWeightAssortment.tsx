/*
 * Keeps one weight text in $weight, whoever tells it: the scales, the cashier or a marking code.
 * Weighing begins by itself when a product sold by weight has an open field and no weight yet, and
 * it stops as soon as the cashier types or a code locks the field. The field, the header and the
 * total all follow the same store. Unmounting empties that store for the next dialog.
 */
import { useUnit } from 'effector-react';
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { scalesBusClient } from '#devices/scales/page/client.ts';
import { followWeight } from '#devices/scales/page/follow-weight.ts';
import type { AssortmentImprint } from '#shared/domain/goods/imprint.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { fromKilograms } from '#shared/domain/weight.ts';
import { formatPrice } from '#shared/format/price.ts';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { searchAnew } from '#shared/page/focus.ts';
import type { LoadImage } from '#ui-kit/index.ts';
import { ModalSubmitButton } from '#ui-kit/legacy/dialogs/index.ts';
import { ErrorLabel } from '../ErrorLabel.tsx';
import { $isWeightDisabled, $weight, focusWeightEv, resetWeight, setStock, setWeight } from './add-weight.ts';
import { InputWeight } from './InputWeight.tsx';
import { SmallCartElement } from './SmallCartElement.tsx';
import { Total } from './Total.tsx';
import { addAssortmentTxt } from './texts.ts';
import { calcTotalPrice } from './total.ts';

export type WeighedAssortment = Pick<AssortmentImprint, 'name' | 'code' | 'uom' | 'packagingType' | 'image'> & {
  isBundle?: boolean;
};

type Props = {
  assortment: WeighedAssortment;
  /** What there is, in the product's unit; absent when nobody counts it. */
  stock?: number;
  quantityError?: string;
  autoFocus?: boolean;
  /**
   * Only an explicit false closes the field; when absent, it stays open.
   */
  allowDeleteReceiptPositions?: boolean;
  /**
   * Called on Enter and by the dialog's own button; without it Enter keeps its default behaviour.
   */
  doSelectQuantity?: () => void;
  onClose?: () => void;
  onFocus?: () => void;
  onBlur?: () => void;
  /** It was weighed before, and can be weighed again. */
  isKnown?: boolean;
  /** In kopecks; tells what the weight costs. */
  price?: number;
  /** As a dialog of its own it names the product and has a button. */
  own?: { loadImage: LoadImage; isSubmitting?: boolean };
};

/** Asks for the weight of a product: from the scales, from its code, or typed. */
export function AddWeightAssortment(props: Props) {
  const {
    assortment,
    stock,
    quantityError,
    autoFocus = true,
    doSelectQuantity,
    onClose,
    price,
    own,
    isKnown = false,
  } = props;
  const { name, code, uom, packagingType, image, isBundle = false } = assortment;
  const [weight, isDisabled] = useUnit([$weight, $isWeightDisabled]);
  const [isChecking, setChecking] = useState(false);
  // A new product is taken to have scales until weighing reports 'no-scales'; a known one starts
  // without them and asks, since it isn't weighed unless its weight is empty.
  const [hasScales, setHasScales] = useState(!isKnown);
  // True after the scales gave no answer; it puts an error on the field, which also brings up the
  // button to weigh again.
  const [isSilent, setSilent] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  // Starts as a function that does nothing, so it can be called before the first weighing.
  const stopWeighing = useRef(() => {});
  const soldByWeight = hasPackaging(packagingType, PackagingType.Weight);

  // A layout effect with nothing but a cleanup: the weight, the stock and the lock are shared
  // stores and would otherwise carry over.
  useLayoutEffect(() => () => resetWeight(), []);
  useLayoutEffect(() => {
    // An empty text means that the stock is unknown, which differs from '0', a stock that has run
    // out.
    setStock(stock === undefined ? '' : String(stock));
  }, [stock]);
  useEffect(() => {
    if (isKnown) runInBackground(scalesBusClient.checkScales().then(setHasScales), 'Не ясно, есть ли весы');
  }, [isKnown]);
  // watch returns its own unsubscribe function, which the effect hands back as the cleanup.
  useEffect(() => focusWeightEv.watch(() => searchAnew(field.current)), []);

  function weigh() {
    // Ends the former weighing first, so that two of them never write to $weight at once.
    stopWeighing.current();
    setChecking(true);
    setSilent(false);
    const stop = followWeight(
      (kilograms) => {
        // A reading ends the loader but not the following: later readings keep updating the weight
        // until stopWeighing is called.
        setChecking(false);
        // Converts to the product's unit, or keeps the kilograms when the conversion gives
        // nothing; 0.5 kg of a product in kilograms becomes '0.500'.
        setWeight((fromKilograms(kilograms, uom)?.toNumber() ?? kilograms).toFixed(3));
      },
      (reason) => {
        setChecking(false);
        // Without scales the button to weigh again disappears; any other reason keeps it possible.
        setHasScales(reason !== 'no-scales');
        setSilent(reason === 'no-answer');
      },
    );
    // Clears the loader too, as a stopped weighing may never report back to do so.
    stopWeighing.current = () => {
      stop();
      setChecking(false);
    };
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: the scales tell only what nobody has told before
  useEffect(() => {
    // Reads the store directly, so a changed weight doesn't rerun the effect. A weight that a
    // parent sets in a layout effect is already there, as these run before this one. When a code
    // locks the field, the cleanup stops the scales from overwriting its weight.
    if (soldByWeight && !isDisabled && $weight.getState() === '') weigh();
    return () => stopWeighing.current();
  }, [soldByWeight, isDisabled]);

  // Hears the keys that bubble up from the field. Enter of either key block submits and Escape
  // closes; a key without an action passes untouched.
  const handleKey = (event: KeyboardEvent) => {
    const isSubmit = event.code === KeyboardKeys.Enter || event.code === KeyboardKeys.NumpadEnter;
    const action = isSubmit ? doSelectQuantity : event.code === KeyboardKeys.Escape ? onClose : undefined;
    if (!action) return;
    event.preventDefault();
    action();
  };

  // Silent scales come before the caller's error, and the text goes to both the field and the
  // label below it.
  const error = isSilent ? addAssortmentTxt('add-weight-assortment.silent-scales') : quantityError;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of its field
    <div data-test="add-weight-assortment" onKeyDown={handleKey}>
      {own && (
        <SmallCartElement
          imgSrc={image?.miniature}
          loadImage={own.loadImage}
          price={price}
          itemName={name}
          label={code}
        />
      )}
      <InputWeight
        inputRef={field}
        weightFromScale={weight}
        setWeight={(typed) => {
          // The cashier knows better than the scales.
          stopWeighing.current();
          setSilent(false);
          setWeight(typed);
        }}
        onRepeatGetWeight={() => {
          // What is typed and entered next means the weight, not the button once more.
          field.current?.focus();
          weigh();
        }}
        error={error}
        disable={isDisabled || props.allowDeleteReceiptPositions === false}
        autoFocus={autoFocus}
        soldByWeight={soldByWeight}
        isBundle={isBundle}
        isCheckingScale={isChecking}
        hasScales={hasScales}
        isKnown={isKnown}
        uom={uom}
        onFocus={props.onFocus}
        onBlur={props.onBlur}
      />
      <ErrorLabel useSharedUi value={error} />
      {price !== undefined && <Total>{calcTotalPrice(formatPrice(price), weight)}</Total>}
      {own && (
        <ModalSubmitButton
          id="add-weight-assortment-ui/add"
          tabIndex={-1}
          disabled={own.isSubmitting}
          onClick={() => doSelectQuantity?.()}
        >
          {addAssortmentTxt('add-weight-assortment.add-button')}
        </ModalSubmitButton>
      )}
    </div>
  );
}
