/*
 * Shows a quantity field and a price field side by side in equal columns. It holds neither value:
 * the count goes out as a number through `onChangeCountProduct`, the price as text through
 * `onSelectPrice`, and the caller has to hand both back as props. Price text is parsed into a
 * number for the field and formatted back into text on change. Who may change what is settled here
 * too: the price field can be disabled, and the quantity can get a floor.
 */
import { useState } from 'react';
import { formatPrice, parsePrice } from '#shared/format/price.ts';
import { InputGroup } from '../../input-group/index.ts';
import { NumberInput } from '../../number-input/index.ts';
import { uiTxt } from '../dialogs/ui-txt.ts';
import { Grid } from '../primitives/index.ts';

type Props = {
  countProduct: number;
  onChangeCountProduct: (count: number) => void;
  min?: number;
  max?: number;
  uom?: string;
  fractional?: boolean;
  showStepper?: boolean;
  quantityError?: string;
  /** The product's own price, in currency units. */
  price: string;
  /** What the cashier has typed instead. */
  customPrice?: string;
  /**
   * Gets the text that `formatPrice` makes of the new number, not the number itself.
   */
  onSelectPrice: (text: string) => void;
  validatePriceBlur?: () => void;
  /**
   * Left out, it counts as no, and the price field is disabled.
   */
  allowCustomPrice?: boolean;
  /**
   * Matters only together with `isEdit`; left out, it counts as not allowed.
   */
  allowDeleteReceiptPositions?: boolean;
  isEdit?: boolean;
  /** The price was settled with the prepayment. */
  hasPrepayment?: boolean;
};

/** How much of a product, and at what price. */
export function ProductCountBar(props: Props) {
  const { countProduct, isEdit, allowDeleteReceiptPositions, uom, onSelectPrice, validatePriceBlur } = props;
  // Keeps the count of the first render, so the floor stays put while the count changes: opened at
  // 3 and raised to 5, it may go back to 3 but not to 2.
  const [countBefore] = useState(countProduct);
  // Whoever may not delete from the receipt may not make less of it either.
  const min = isEdit && !allowDeleteReceiptPositions ? countBefore : props.min;
  return (
    <Grid css={{ g: 24, gridAutoFlow: 'column', gridAutoColumns: 'minmax(0, 1fr)' }}>
      <InputGroup
        name="count"
        label={uiTxt('product-count-bar.quantity')}
        ariaLabel={uiTxt('product-count-bar.quantity')}
        errorText={props.quantityError}
        InputComponent={(input) => (
          <NumberInput.Quantity
            {...input}
            inputSize="large"
            value={countProduct}
            onChange={props.onChangeCountProduct}
            min={min}
            max={props.max}
            fractional={props.fractional}
            showStepper={props.showStepper}
            addOnRight={uom}
          />
        )}
      />
      <InputGroup
        name="price"
        label={uiTxt('product-count-bar.price')}
        ariaLabel={uiTxt('product-count-bar.price')}
        InputComponent={(input) => (
          <NumberInput.Price
            {...input}
            inputSize="large"
            disabled={!props.allowCustomPrice || props.hasPrepayment}
            value={parsePrice(props.customPrice ?? props.price)}
            onChange={(price) => onSelectPrice(formatPrice(price))}
            onBlur={() => validatePriceBlur?.()}
          />
        )}
      />
    </Grid>
  );
}
