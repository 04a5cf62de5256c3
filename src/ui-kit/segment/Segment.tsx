/*
 * Draws a single choice as a row of native radio buttons, each wrapped in a label with the
 * option's view. The caller owns `value`; a click or an arrow key only reports the wished one
 * through `onChange`.
 */
import { clsx } from 'clsx';
import type { ComponentPropsWithoutRef, ReactNode } from 'react';
import { useUniqueId } from '#shared/page/hooks/use-unique-id.ts';
import { Flex } from '../flex/index.ts';
import hidden from '../styles/Hidden.module.css';
import styles from './Segment.module.css';

/**
 * `value` is the React key as well as what the choice is compared with, so it must be unique
 * within a row.
 */
type SegmentOption<Value extends string> = { value: Value; view: ReactNode; dataTestId?: string };
/**
 * The remaining input attributes, such as `disabled`, go to every radio button of the row.
 */
type Props<Value extends string> = Omit<ComponentPropsWithoutRef<'input'>, 'value' | 'onChange' | 'tabIndex'> & {
  options: readonly SegmentOption<Value>[];
  value?: Value;
  onChange?: (value: Value) => void;
  scale?: 'big' | 'small';
  fullWidth?: boolean;
  dataTestId?: string;
  inputTabIndex?: number;
};

export function Segment<Value extends string>(props: Props<Value>) {
  const { options, value, onChange, scale = 'big', fullWidth, dataTestId, inputTabIndex, ...attributes } = props;
  // On each radio button the row's name would hide what the segment says.
  const { 'aria-label': rowName, ...inputProps } = attributes;
  // Without a common name the arrow keys don't move between the segments.
  const ownName = useUniqueId();
  // The generated name stands before the spread, so a caller's `name` wins, while `type`,
  // `checked` and `onChange` come after it and can't be overridden. Without a `value` no segment
  // is checked.
  return (
    <Flex
      role="radiogroup"
      aria-label={rowName}
      className={clsx(styles.row, fullWidth && styles.fullWidth)}
      data-test={dataTestId}
    >
      {options.map((option) => (
        <label key={option.value} className={clsx(styles.segment, styles[scale])}>
          <input
            name={ownName}
            {...inputProps}
            type="radio"
            className={hidden.native}
            value={option.value}
            checked={value === option.value}
            tabIndex={inputTabIndex}
            data-test={option.dataTestId}
            onChange={(event) => onChange?.(event.target.value as Value)}
          />
          {option.view}
        </label>
      ))}
    </Flex>
  );
}
