import { useState } from 'react';
import type { Discount } from '#shared/domain/discount.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { useUniqueId } from '#shared/page/hooks/use-unique-id.ts';
import { Flex, NumberInput, Segment, Text } from '#ui-kit/index.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import type { FieldDiscount } from './amounts.ts';

type Props = {
  className?: string;
  readonly: boolean;
  errorText?: string;
  /** The position's sum before the discount, in kopecks. */
  fullPositionPrice: number;
  /** An absolute one in currency units. */
  discount: Discount;
  /** Gets an absolute one in kopecks. */
  onChange: (discount: FieldDiscount) => void;
  selectorTabIndex?: number;
  inputTabIndex?: number;
};

/** A discount as a percent or as a sum; a change of the kind leaves the price as it is. */
export function DiscountSelect(props: Props) {
  const { className, readonly, errorText, fullPositionPrice, discount, onChange } = props;
  const id = useUniqueId();
  // No discount has no kind of its own: the one that the cashier chose stays.
  const [chosen, setChosen] = useState<'PERCENT' | 'ABSOLUTE'>('PERCENT');
  const type = discount.type === 'ZERO' ? chosen : discount.type;
  const value = type === 'ABSOLUTE' ? toKopecks(discount.value) : discount.value.toNumber();

  const changeType = (next: 'PERCENT' | 'ABSOLUTE') => {
    setChosen(next);
    const converted =
      next === 'ABSOLUTE' ? Math.round((value * fullPositionPrice) / 100) : (value * 100) / (fullPositionPrice || 1);
    onChange({ type: next, value: Number(converted.toFixed(6)) });
  };
  const label = uikitTxt('discount-select.discount-label');
  const field = {
    id,
    value,
    emptyZero: true,
    placeholder: '0',
    readOnly: readonly,
    isError: Boolean(errorText),
    dataTestId: 'discount-input',
    tabIndex: props.inputTabIndex,
    onChange: (changed: number) => onChange({ type, value: changed }),
  };
  return (
    <Flex direction="column" gap={4} className={className} data-test="discount">
      <Text as="label" htmlFor={id} variant="body-s">
        {label}
      </Text>
      <Flex gap={8} alignItems="center">
        <Segment
          aria-label={label}
          scale="small"
          options={[
            { value: 'PERCENT', view: uikitTxt('discount-type-radio.percent-option') },
            { value: 'ABSOLUTE', view: uikitTxt('discount-type-radio.amount-option') },
          ]}
          value={type}
          onChange={changeType}
          disabled={readonly}
          inputTabIndex={props.selectorTabIndex}
        />
        <div style={{ width: 128 }}>
          {type === 'PERCENT' ? (
            <NumberInput.Percent {...field} />
          ) : (
            <NumberInput.Price {...field} max={fullPositionPrice} />
          )}
        </div>
      </Flex>
      {errorText && (
        <Text as="p" role="alert" variant="caption-s" color="var(--color-danger-text)">
          {errorText}
        </Text>
      )}
    </Flex>
  );
}
