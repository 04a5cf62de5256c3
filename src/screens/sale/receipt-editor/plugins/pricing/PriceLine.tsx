/*
 * Draws the row with the unit price, the discount when it is asked for, and the total. It computes
 * nothing and holds no state: typed values go out through onPriceChange and onDiscountChange, and
 * the row changes when the caller passes new values in.
 */
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { MAX_PRICE_IN_KOPECKS, priceInText } from '#shared/format/price.ts';
import { Flex, InputGroup, NumberInput, Text } from '#ui-kit/index.ts';
import type { FieldDiscount } from './amounts.ts';
import { DiscountSelect } from './DiscountSelect.tsx';

export type PriceLineProps = {
  /** This one and every other sum in kopecks. */
  total?: number;
  /**
   * The sum before the discount. DiscountSelect converts between percent and sum with it and takes
   * it as the upper bound of a typed sum.
   */
  fullPositionPrice: number;
  price: number;
  onPriceChange: (price: number) => void;
  /**
   * Left out, it disables the price field.
   */
  allowCustomPrice?: boolean;
  /** The next key types it. */
  isPriceMeant?: boolean;
  min?: number;
  max?: number;
  showDiscount?: boolean;
  /**
   * Matters only with showDiscount; left out, it counts as false and the discount can be edited.
   */
  discountReadonly?: boolean;
  /**
   * An absolute one is in currency units here, while onDiscountChange reports it in kopecks: a
   * discount of 5 comes in as 5 and goes out as 500.
   */
  discount?: Discount;
  discountError?: string;
  onDiscountChange: (discount: FieldDiscount) => void;
  customPriceInputTabIndex?: number;
  discountSelectTabIndex?: number;
  discountAmountTabIndex?: number;
};

type Props = PriceLineProps & { texts: { price: string; total: string; placeholder: string } };

/** What a unit costs, what is taken off, what is to be paid. */
export function PriceLine(props: Props) {
  // A missing total is shown as 0, and without bounds of its own the price may run from 0 to
  // MAX_PRICE_IN_KOPECKS.
  const { texts, total = 0, price, onPriceChange, allowCustomPrice, min = 0, max = MAX_PRICE_IN_KOPECKS } = props;
  const { showDiscount, discountReadonly = false, discount = ZeroDiscount } = props;
  return (
    <Flex gap={12} alignItems="flex-end" justifyContent="space-between">
      <div style={{ width: 186 }}>
        <InputGroup
          name="price"
          label={texts.price}
          InputComponent={(field) => (
            <NumberInput.Price
              {...field}
              dataTestId="price"
              placeholder={texts.placeholder}
              emptyZero
              autoFocus={props.isPriceMeant}
              disabled={!allowCustomPrice}
              min={min}
              max={max}
              value={price}
              onChange={onPriceChange}
              tabIndex={props.customPriceInputTabIndex}
            />
          )}
        />
      </div>
      {showDiscount && (
        <DiscountSelect
          readonly={discountReadonly}
          errorText={props.discountError}
          fullPositionPrice={props.fullPositionPrice}
          discount={discount}
          onChange={props.onDiscountChange}
          selectorTabIndex={props.discountSelectTabIndex}
          inputTabIndex={props.discountAmountTabIndex}
        />
      )}
      <Flex direction="column" alignItems="flex-end">
        <Text variant="header3" dataTestId="total-edit-label">
          {texts.total}
        </Text>
        <Text variant="header3" dataTestId="total-edit-amount">
          {priceInText(total)}
        </Text>
      </Flex>
    </Flex>
  );
}
