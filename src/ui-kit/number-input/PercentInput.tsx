/*
 * Takes a percentage from 0 to 100 unless the caller sets other bounds, with the sign shown beside
 * the field. The format and parse functions come after the props and so cannot be replaced.
 */
import { formatPercent, parsePercent } from '#shared/format/number.ts';
import { Flex } from '../flex/index.ts';
import { Text } from '../text/index.ts';
import { NumberField, type NumberFieldProps } from './NumberField.tsx';

type Props = Omit<NumberFieldProps, 'format' | 'parse'>;

export function PercentInput({ min = 0, max = 100, ...props }: Props) {
  return (
    <Flex alignItems="center" gap={8}>
      <NumberField inputMode="decimal" {...props} min={min} max={max} format={formatPercent} parse={parsePercent} />
      <Text variant="body-s" dataTestId="discount-percent-type">
        %
      </Text>
    </Flex>
  );
}
