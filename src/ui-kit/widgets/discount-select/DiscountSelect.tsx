/*
 * Lets a discount be typed as a percent or as an amount and shows the price that is left. Nothing
 * is stored here: the discount comes from the caller, and each change of its number or type goes
 * back as a whole new discount through onChangeDiscount. The type decides which field is drawn and
 * in which unit the number is read, so a change of type has to convert the number too.
 */
import { formatPercent, parsePercent } from '#shared/format/number.ts';
import { formatPrice, parsePrice, priceInText } from '#shared/format/price.ts';
import { NumericInput } from '../../legacy/inputs/index.ts';
import { Flex, Text } from '../../legacy/primitives/index.ts';
import { RadioSelector } from '../../legacy/radio/index.ts';
import { Box, tokens } from '../../legacy/styles/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import { convertDiscount, type DiscountType, discountedPrice, type FieldDiscount } from './conversion.ts';

type TypeProps = { activeDiscountType: DiscountType; onChange: (type: DiscountType) => void };

export const DiscountTypeRadio = ({ activeDiscountType, onChange }: TypeProps) => (
  <RadioSelector<DiscountType>
    options={[
      { name: 'PERCENT', value: uikitTxt('discount-type-radio.percent-option') },
      { name: 'ABSOLUTE', value: uikitTxt('discount-type-radio.amount-option') },
    ]}
    value={activeDiscountType}
    onChange={onChange}
  />
);

/**
 * Both numbers and both handlers are passed at once, but only the pair of the active type is used.
 */
type InputProps = {
  activeDiscountType: DiscountType;
  /** In kopecks, as the amount. */
  subAmount: number;
  percentDiscount: number;
  amountDiscount: number;
  onChangePercentDiscount: (percent: number) => void;
  onChangeAmountDiscount: (amount: number) => void;
};

export function DiscountInput(props: InputProps) {
  const field = {
    dataTestAttr: 'discount-input',
    'aria-label': uikitTxt('discount-select.discount-label'),
    autoFocus: true,
    fractional: true,
  };
  // Another place in the tree for each type: a new field, whose text and focus follow the choice.
  if (props.activeDiscountType === 'ABSOLUTE') {
    // The amount can't exceed the sum it is taken from, hence subAmount as the maximum.
    return (
      <NumericInput
        {...field}
        value={props.amountDiscount}
        max={props.subAmount}
        formatValue={formatPrice}
        parseValue={parsePrice}
        onChange={props.onChangeAmountDiscount}
      />
    );
  }
  // The percent sign is a text beside the field and no part of what is parsed.
  return (
    <Flex align="center" backgroundColor="transparent" css={{ g: 8 }}>
      <NumericInput
        {...field}
        value={props.percentDiscount}
        max={100}
        formatValue={formatPercent}
        parseValue={parsePercent}
        onChange={props.onChangePercentDiscount}
      />
      <Text variant="inputRegular" css={{ color: tokens.color.textSecondary }}>
        %
      </Text>
    </Flex>
  );
}

type Props = {
  /** The sum before the discount, in kopecks. */
  subAmount: number;
  /**
   * Its value means a percent or kopecks depending on its type, so the two must change together.
   */
  discount: FieldDiscount;
  onChangeDiscount: (discount: FieldDiscount) => void;
};

/** A discount on a sum, as a percent or as an amount; the other type shows the same discount. */
export function DiscountSelect({ subAmount, discount, onChangeDiscount }: Props) {
  const { type, value } = discount;
  // Typing changes the number and keeps the type.
  const changeValue = (typed: number) => onChangeDiscount({ type, value: typed });
  // Picking a type sends the number through convertDiscount: passed on as it is, a discount of 10
  // percent would turn into one of 10 kopecks. The input gets the same value for both types, since
  // it reads only the one that is active.
  return (
    <Flex direction="column" backgroundColor="transparent" css={{ g: 8 }} data-test="discount">
      <Text variant="inputLabel" css={{ color: tokens.color.textSecondary }}>
        {uikitTxt('discount-select.discount-label')}
      </Text>
      <Flex align="center" backgroundColor="transparent" css={{ g: 16 }}>
        <DiscountTypeRadio
          activeDiscountType={type}
          onChange={(picked) => onChangeDiscount(convertDiscount(value, picked, subAmount))}
        />
        <Box css={{ w: 160 }}>
          <DiscountInput
            activeDiscountType={type}
            subAmount={subAmount}
            percentDiscount={value}
            amountDiscount={value}
            onChangePercentDiscount={changeValue}
            onChangeAmountDiscount={changeValue}
          />
        </Box>
      </Flex>
      <Text variant="totalPrice">
        {uikitTxt('discount-select.total-price-label')} {priceInText(discountedPrice(discount, subAmount))}
      </Text>
    </Flex>
  );
}
