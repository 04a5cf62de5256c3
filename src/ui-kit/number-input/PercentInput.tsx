import { formatPercent, parsePercent } from '#shared/format/number.ts';
import { Flex } from '../flex/index.ts';
import { Text } from '../text/index.ts';
import { NumberField, type NumberFieldProps } from './NumberField.tsx';
import { refuseKeys } from './refuse-keys.ts';

type Props = Omit<NumberFieldProps, 'format' | 'parse'>;

export function PercentInput({ min = 0, max = 100, onKeyDown, ...props }: Props) {
  return (
    <Flex alignItems="center" gap={8}>
      <NumberField
        inputMode="decimal"
        {...props}
        min={min}
        max={max}
        format={formatPercent}
        parse={parsePercent}
        onKeyDown={refuseKeys(['-'], onKeyDown)}
      />
      <Text variant="body-s" dataTestId="discount-percent-type">
        %
      </Text>
    </Flex>
  );
}
