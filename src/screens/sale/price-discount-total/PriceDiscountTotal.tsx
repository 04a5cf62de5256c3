import type { ComponentProps } from 'react';
import { type Discount, ZeroDiscount } from '#shared/domain/discount.ts';
import { formatPrice, MAX_PRICE_IN_KOPECKS } from '#shared/format/price.ts';
import { Flex, InputGroup, NumberInput, Text } from '#ui-kit/index.ts';
import { DiscountSelect } from '../receipt-editor/plugins/pricing/DiscountSelect.tsx';
import { demandTxt } from '../texts/demand-txt.ts';

type Props = {
  /** This one and every other sum in kopecks. */
  total?: number;
  price: number;
  onPriceChange: (price: number) => void;
  allowCustomPrice?: boolean;
  min?: number;
  max?: number;
  priceLabel?: string;
  showDiscount?: boolean;
  discountReadonly?: boolean;
  discount?: Discount;
  discountError?: string;
  onDiscountChange: ComponentProps<typeof DiscountSelect>['onChange'];
  fullPositionPrice: number;
  customPriceInputTabIndex?: number;
  discountSelectTabIndex?: number;
  discountAmountTabIndex?: number;
};

/** The line of a position that the receipt editor doesn't take: weighed and marked goods. */
export function PriceDiscountTotal(props: Props) {
  const { total = 0, price, onPriceChange, allowCustomPrice, min = 0, max = MAX_PRICE_IN_KOPECKS } = props;
  const { showDiscount = false, discountReadonly = false, discount = ZeroDiscount, discountError } = props;
  return (
    <Flex gap={12} alignItems="flex-end" justifyContent="space-between">
      <div style={{ width: 186 }}>
        <InputGroup
          name="price"
          label={props.priceLabel ?? demandTxt('price-discount-total.price-label')}
          InputComponent={() => (
            <NumberInput.Price
              dataTestId="price"
              placeholder="0"
              emptyZero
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
          errorText={discountError}
          fullPositionPrice={props.fullPositionPrice}
          discount={discount}
          onChange={props.onDiscountChange}
          selectorTabIndex={props.discountSelectTabIndex}
          inputTabIndex={props.discountAmountTabIndex}
        />
      )}
      <Flex direction="column" alignItems="flex-end">
        <Text variant="header3" dataTestId="total-edit-label">
          {demandTxt('price-discount-total.total-label')}
        </Text>
        <Text variant="header3" dataTestId="total-edit-amount">
          {formatPrice(total).replaceAll(' ', '\u00a0')}
        </Text>
      </Flex>
    </Flex>
  );
}
