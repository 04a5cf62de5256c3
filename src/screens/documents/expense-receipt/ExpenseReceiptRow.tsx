/*
 * Draws one position of the receipt as a table row. The row holds no values itself: it passes its
 * index to the fields, and each of them finds its own value in the form by that index.
 */
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Button, Icon, Text } from '#ui-kit/index.ts';
import { FieldName } from './fields/FieldName.tsx';
import { FieldPrice } from './fields/FieldPrice.tsx';
import { FieldQuantity } from './fields/FieldQuantity.tsx';
import { FieldType } from './fields/FieldType.tsx';
import { FieldUoM } from './fields/FieldUoM.tsx';
import { PositionSum } from './fields/sums.tsx';
import { expenseReceiptTxt } from './texts.ts';

/**
 * `rowIndex` counts from 0, as the form does; the button's spoken name counts from 1, so index 0
 * is read out as 1.
 */
type RemoveProps = { rowIndex: number; onClick: (rowIndex: number) => void; disabled: boolean };

const RemoveButton = ({ rowIndex, onClick, disabled }: RemoveProps) => (
  <Button
    view="secondary-danger"
    type="button"
    aria-label={expenseReceiptTxt('remove-button.delete-item-aria-label', { rowNumber: rowIndex + 1 })}
    disabled={disabled}
    onClick={() => onClick(rowIndex)}
  >
    <Icon data={Icons.Delete} size={24} aria-hidden="true" />
  </Button>
);

type Props = {
  rowIndex: number;
  /**
   * True for the last remaining row, so that the receipt keeps at least one.
   */
  isDisableRemove: boolean;
  onRemove: (rowIndex: number) => void;
  className?: string;
};

/**
 * The cells follow the order of `COLUMNS` in the form. Price also has to hold the first `input` of
 * the row, since Enter in the name moves to whichever comes first.
 */
export const ExpenseReceiptRow = ({ rowIndex, isDisableRemove, onRemove, className }: Props) => (
  <tr className={className}>
    <td>
      <Text variant="body-m">{rowIndex + 1}</Text>
    </td>
    <td>
      <FieldName rowIndex={rowIndex} />
    </td>
    <td>
      <FieldType rowIndex={rowIndex} />
    </td>
    <td>
      <FieldPrice rowIndex={rowIndex} />
    </td>
    <td>
      <FieldQuantity rowIndex={rowIndex} />
    </td>
    <td>
      <FieldUoM rowIndex={rowIndex} />
    </td>
    <td>
      <PositionSum rowIndex={rowIndex} />
    </td>
    <td>
      <RemoveButton rowIndex={rowIndex} disabled={isDisableRemove} onClick={onRemove} />
    </td>
  </tr>
);
