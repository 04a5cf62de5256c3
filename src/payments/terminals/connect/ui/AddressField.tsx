import { useMergeRefs } from '@floating-ui/react';
import type { MaskitoOptions } from '@maskito/core';
import { type Control, type FieldValues, type Path, useController } from 'react-hook-form';
import { Input, InputGroup, useMaskedInput } from '#ui-kit/index.ts';

type Props<Values extends FieldValues> = {
  control: Control<Values>;
  name: Path<Values>;
  label: string;
  /** Nothing is typed that it has no place for. */
  mask?: MaskitoOptions;
  testId: string;
  width?: number;
  isFirst?: boolean;
};

const ANY_TEXT: MaskitoOptions = { mask: /.*/ };

/** A field of a connection's form, with its reason when what stands in it can't be. */
export function AddressField<Values extends FieldValues>(props: Props<Values>) {
  const { control, name, label, mask = ANY_TEXT, testId, width, isFirst } = props;
  const { field, fieldState } = useController({ control, name });
  const ref = useMergeRefs([useMaskedInput(mask), field.ref]);
  return (
    <InputGroup
      name={name}
      label={label}
      errorText={fieldState.error?.message}
      InputComponent={({ id, isError }) => (
        <Input
          ref={ref}
          id={id}
          name={name}
          hasClear
          autoFocus={isFirst}
          tabIndex={0}
          isError={isError}
          dataTestId={testId}
          style={{ width }}
          value={field.value}
          onChange={field.onChange}
          onBlur={field.onBlur}
        />
      )}
    />
  );
}
