/*
 * A select for the width of the receipt tape, which shows the new width at once and reports it to
 * the owner.
 */
import { useState } from 'react';
import { Option, Select } from '../../legacy/inputs/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';

/** The width of the receipt tape in millimetres. */
type TapeWidth = '58' | '80';
const WIDTHS: readonly TapeWidth[] = ['58', '80'];

type Props = { value: TapeWidth; onChange: (width: TapeWidth) => void };

export function SelectSizeCheck({ value, onChange }: Props) {
  // `value` is read on the first render only; after that the select follows its own state, so a
  // later change of the prop does not move it.
  const [chosen, setChosen] = useState(value);
  return (
    <Select
      name="size-check"
      aria-label={uikitTxt('size-check-select.paper-size-label')}
      id="select-size-check"
      data-test="select-size-check"
      tabIndex={0}
      css={{ w: 316 }}
      value={chosen}
      onChange={({ target }) => {
        // The cast holds because the options are made from `WIDTHS` alone.
        const width = target.value as TapeWidth;
        setChosen(width);
        onChange(width);
      }}
    >
      {WIDTHS.map((width) => (
        <Option key={width} value={width}>
          {uikitTxt(`select-size-check.option-${width}mm`)}
        </Option>
      ))}
    </Select>
  );
}
