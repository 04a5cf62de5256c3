import { useRef, useState } from 'react';
import { Flex } from '../../flex/index.ts';
import { InputGroup } from '../../input-group/index.ts';
import { NumberInput } from '../../number-input/index.ts';
import { NumberTextField } from '../../number-input/NumberTextField.tsx';
import { useCaret } from '../../number-input/use-caret.ts';
import { uiTxt } from '../dialogs/ui-txt.ts';

type Props = {
  countProduct: number;
  onChangeCountProduct: (count: number) => void;
  min?: number;
  uom?: string;
  fractional?: boolean;
  showStepper?: boolean;
  quantityError?: string;
  /** The product's own price, in currency units. */
  price: string;
  /** What the cashier has typed instead. */
  customPrice?: string;
  onSelectPrice: (text: string) => void;
  validatePriceBlur?: () => void;
  allowCustomPrice?: boolean;
  allowDeleteReceiptPositions?: boolean;
  isEdit?: boolean;
  /** The price was settled with the prepayment. */
  hasPrepayment?: boolean;
};

/** How much of a product, and at what price. */
export function ProductCountBar(props: Props) {
  const { countProduct, isEdit, allowDeleteReceiptPositions, uom, onSelectPrice, validatePriceBlur } = props;
  const [countBefore] = useState(countProduct);
  // Whoever may not delete from the receipt may not make less of it either.
  const min = isEdit && !allowDeleteReceiptPositions ? countBefore : props.min;
  const field = useRef<HTMLInputElement>(null);
  const keepCaret = useCaret(field);
  const selectPrice = (text: string) => {
    keepCaret();
    onSelectPrice(text);
  };
  return (
    <Flex gap={24}>
      <InputGroup
        name="count"
        label={uiTxt('product-count-bar.quantity')}
        ariaLabel={uiTxt('product-count-bar.quantity')}
        errorText={props.quantityError}
        InputComponent={(input) => (
          <NumberInput.Quantity
            {...input}
            value={countProduct}
            onChange={props.onChangeCountProduct}
            min={min}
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
          <NumberTextField
            {...input}
            ref={field}
            inputMode="decimal"
            disabled={!props.allowCustomPrice || props.hasPrepayment}
            value={(props.customPrice ?? props.price).replace('.', ',')}
            onChange={selectPrice}
            onBlur={() => validatePriceBlur?.()}
          />
        )}
      />
    </Flex>
  );
}
