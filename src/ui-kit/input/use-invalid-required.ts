import {
  type ChangeEvent,
  type ChangeEventHandler,
  type FocusEvent,
  type FocusEventHandler,
  useRef,
  useState,
} from 'react';

type Options = {
  value?: unknown;
  required?: boolean;
  onBlur?: FocusEventHandler<HTMLInputElement>;
  onChange?: ChangeEventHandler<HTMLInputElement>;
};

/** A required field is wrong only after the user has edited it and left it, never for having been passed by. */
export function useInvalidRequired({ value, required = false, onBlur, onChange }: Options) {
  const [touched, setTouched] = useState(false);
  const changed = useRef(false);

  return {
    isInvalid: required && !value && touched && changed.current,
    handleBlur: (event: FocusEvent<HTMLInputElement>) => {
      setTouched(true);
      onBlur?.(event);
    },
    handleChange: (event: ChangeEvent<HTMLInputElement>) => {
      changed.current = true;
      onChange?.(event);
    },
  };
}
