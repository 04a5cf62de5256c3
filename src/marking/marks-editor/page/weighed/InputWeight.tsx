/*
 * Shows the weight or quantity field together with its unit, loader and button to weigh again. It
 * holds no value: the text comes in through weightFromScale, and each edit leaves through
 * setWeight as text with a fixed number of decimals. The parent decides when weighing runs and
 * tells about it by isCheckingScale and hasScales.
 */
import type { Ref } from 'react';
import { CONSTANTS } from '#shared/domain/limits.ts';
import { Button, Loader, NumberInput, Text } from '#ui-kit/index.ts';
import { addAssortmentTxt } from './texts.ts';
import styles from './Weighed.module.css';

type Props = {
  /**
   * The current value whatever its source, typed ones included; an empty text becomes 0 for the
   * field.
   */
  weightFromScale: string;
  onRepeatGetWeight: () => void;
  setWeight: (weight: string) => void;
  /**
   * Only marks the field and lets the button to weigh again appear; the text itself is shown by
   * the parent.
   */
  error?: string;
  disable?: boolean;
  inputRef?: Ref<HTMLInputElement>;
  autoFocus?: boolean;
  /**
   * Chooses between the weight and the quantity label; without it there is no loader, unit or
   * button to weigh again.
   */
  soldByWeight: boolean;
  /**
   * A bundle is sold whole: 2 is passed on as '2', where another product gives '2.000'. A zero
   * gives '0.000', not the empty text that lets weighing begin by itself.
   */
  isBundle?: boolean;
  isCheckingScale?: boolean;
  hasScales?: boolean;
  /** It stands in the receipt already: the scales tell another one only when they are asked. */
  isKnown?: boolean;
  /** The unit that the product is priced by; kilograms when absent. */
  uom?: string;
  onFocus?: () => void;
  onBlur?: () => void;
};

/** How much of a product is sold. */
export function InputWeight(props: Props) {
  const { weightFromScale, onRepeatGetWeight, setWeight, error, disable = false, inputRef, autoFocus = true } = props;
  const { soldByWeight, isBundle = false, isCheckingScale = false, hasScales = true, onFocus, onBlur } = props;
  // Stands beside the value only while the field of a product sold by weight is locked; the label
  // above names just a unit that was given.
  const unit = props.uom ?? addAssortmentTxt('input-weight.kilogram-unit');
  return (
    <div className={styles.weight}>
      <Text as="label" htmlFor="weight" variant="body-s">
        {addAssortmentTxt(soldByWeight ? 'add-weight-assortment.product-weight-label' : 'input-weight.quantity-label')}
        {props.uom && `, ${props.uom}`}
      </Text>
      <div className={styles.weightField}>
        <span aria-hidden="true">×</span>
        <NumberInput.Quantity
          id="weight"
          ref={inputRef}
          dataTestAttr="input-for-weight"
          inputSize="large"
          tabIndex={1}
          placeholder="0"
          emptyZero
          fractional={!isBundle}
          max={CONSTANTS.maxQuantity}
          readOnly={disable}
          disabled={disable}
          autoFocus={autoFocus}
          focusInputOnAddOnClick
          isError={Boolean(error)}
          addOnRight={soldByWeight && disable ? <span data-test="weight-addon-kilogram">&nbsp;{unit}</span> : undefined}
          value={Number(weightFromScale)}
          onChange={(weight) => setWeight(weight.toFixed(isBundle ? 0 : 3))}
          onFocus={onFocus}
          onBlur={onBlur}
        />
        {soldByWeight && hasScales && !isCheckingScale && (error || props.isKnown) && !disable && (
          <Button testId="btn-get-weight-again" size="medium" onClick={() => onRepeatGetWeight()}>
            {addAssortmentTxt('add-weight-assortment.reweigh-button')}
          </Button>
        )}
      </div>
      {soldByWeight && isCheckingScale && <Loader dataTestId="scales-connection-loader" className={styles.loader} />}
    </div>
  );
}
