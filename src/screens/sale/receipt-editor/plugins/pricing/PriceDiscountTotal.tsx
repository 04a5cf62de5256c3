import type { Discount } from '#shared/domain/discount.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { formatPrice, MAX_PRICE_IN_KOPECKS } from '#shared/format/price.ts';
import { Flex, InputGroup, NumberInput, Text } from '#ui-kit/index.ts';
import { receiptEditorTxt } from '../../texts.ts';
import type { FieldDiscount } from './amounts.ts';
import { DiscountSelect } from './DiscountSelect.tsx';

type Props = {
  /** This one and every other sum in kopecks. */
  total?: number;
  fullPositionPrice: number;
  price: number;
  onPriceChange: (price: number) => void;
  allowCustomPrice?: boolean;
  min?: number;
  max?: number;
  uom?: string;
  priceLabel?: string;
  showDiscount?: boolean;
  discountReadonly?: boolean;
  discount?: Discount;
  discountError?: string;
  onDiscountChange: (discount: FieldDiscount) => void;
  customPriceInputTabIndex?: number;
  discountSelectTabIndex?: number;
  discountAmountTabIndex?: number;
};

const perUnit = (uom: string | undefined) =>
  uom
    ? receiptEditorTxt('price-discount-total.price-per-unit', { value: uom })
    : receiptEditorTxt('price-discount-total.price-label');

/** The editor's line: what a unit costs, what is taken off, what is to be paid. */
export function PriceDiscountTotal(props: Props) {
  const { total = 0, fullPositionPrice, price, onPriceChange, allowCustomPrice, uom } = props;
  const { min = 0, max = MAX_PRICE_IN_KOPECKS, priceLabel = perUnit(uom) } = props;
  const { showDiscount, discountReadonly = false, discount = ZeroDiscount, discountError, onDiscountChange } = props;
  return (
    <Flex direction="column" gap={4}>
      <Flex gap={12} alignItems="flex-end" justifyContent="space-between">
        <div style={{ width: 186 }}>
          <InputGroup
            name="price"
            label={priceLabel}
            InputComponent={(field) => (
              <NumberInput.Price
                {...field}
                dataTestId="price"
                placeholder="0,00"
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
            fullPositionPrice={fullPositionPrice}
            discount={discount}
            onChange={onDiscountChange}
            selectorTabIndex={props.discountSelectTabIndex}
            inputTabIndex={props.discountAmountTabIndex}
          />
        )}
        <Flex direction="column" alignItems="flex-end">
          <Text variant="header3" dataTestId="total-edit-label">
            {receiptEditorTxt('price-discount-total.total-label')}
          </Text>
          <Text variant="header3" dataTestId="total-edit-amount">
            {formatPrice(total).replaceAll(' ', '\u00a0')}
          </Text>
        </Flex>
      </Flex>
      {discountError && !showDiscount && (
        <Text role="alert" variant="caption-s" color="var(--color-danger-text)">
          {discountError}
        </Text>
      )}
    </Flex>
  );
}
