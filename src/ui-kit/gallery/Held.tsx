import { type ReactNode, useState } from 'react';

type Props<Value> = {
  start: Value;
  onChange?: (value: Value) => void;
  children: (value: Value, change: (value: Value) => void) => ReactNode;
};

/** Holds the value of a control, as a screen does. */
export function Held<Value>({ start, onChange, children }: Props<Value>) {
  const [value, setValue] = useState(start);
  return children(value, (next) => {
    setValue(next);
    onChange?.(next);
  });
}
