/*
 * Draws a label and its value as one table row in a shared text variant.
 */
import { Text, type TextVariant } from '#ui-kit/index.ts';
import { MAX_LINE_SIZE, titleFor } from './title-for.ts';

type Props = { label: string; value: string; className?: string; dataTestId?: string; variant?: TextVariant };

/**
 * Only the value can get a title: 33 characters do, 32 don't.
 */
export const InfoRow = ({ label, value, className, dataTestId, variant = 'body-m' }: Props) => (
  <tr className={className} data-test={dataTestId}>
    <td>
      <Text variant={variant}>{label}</Text>
    </td>
    <td title={titleFor(value, MAX_LINE_SIZE)}>
      <Text variant={variant} ellipsis>
        {value}
      </Text>
    </td>
  </tr>
);
