/*
 * Gives PriceLine its texts and adds a second place for an error. The price label names the unit
 * of measure when there is one; a caller's priceLabel replaces it.
 */
import { Flex, Text } from '#ui-kit/index.ts';
import { receiptEditorTxt } from '../../texts.ts';
import { PriceLine, type PriceLineProps } from './PriceLine.tsx';

type Props = PriceLineProps & { uom?: string; priceLabel?: string };

const perUnit = (uom: string | undefined) =>
  uom
    ? receiptEditorTxt('price-discount-total.price-per-unit', { value: uom })
    : receiptEditorTxt('price-discount-total.price-label');

/** The editor's line, which also tells what is wrong with a price that has no discount beside it. */
export function PriceDiscountTotal({ uom, priceLabel = perUnit(uom), ...line }: Props) {
  const texts = {
    price: priceLabel,
    total: receiptEditorTxt('price-discount-total.total-label'),
    placeholder: '0,00',
  };
  // DiscountSelect shows the error under its own field, so it is drawn here only when that field
  // is hidden; otherwise it would appear twice.
  return (
    <Flex direction="column" gap={4}>
      <PriceLine {...line} texts={texts} />
      {line.discountError && !line.showDiscount && (
        <Text role="alert" variant="caption-s" color="var(--color-danger-text)">
          {line.discountError}
        </Text>
      )}
    </Flex>
  );
}
