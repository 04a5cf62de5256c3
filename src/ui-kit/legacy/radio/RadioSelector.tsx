/*
 * Offers a choice between options by handing them to `Segment`, renamed on the way: an option's
 * `name` becomes the `value`, its `value` becomes the `view`.
 */
import type { ReactNode } from 'react';
import { Segment } from '../../segment/index.ts';

type Props<Name extends string> = {
  options: readonly { name: Name; value: ReactNode }[];
  /** The name of the chosen option. */
  value: Name;
  onChange: (name: Name) => void;
};

export const RadioSelector = <Name extends string>({ options, value, onChange }: Props<Name>) => (
  <Segment
    scale="small"
    options={options.map((option) => ({ value: option.name, view: option.value }))}
    value={value}
    onChange={onChange}
  />
);
