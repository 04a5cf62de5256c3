/*
 * Draws one input of a connection form. Its name picks the label, mask and width from a fixed
 * table, while react-hook-form keeps the value and the error. A new kind of field therefore starts
 * with an entry in that table.
 */
import { useMergeRefs } from '@floating-ui/react';
import type { MaskitoOptions } from '@maskito/core';
import { type Control, type FieldValues, type Path, useController } from 'react-hook-form';
import { Input, InputGroup, ipMask, portMask, useMaskedInput } from '#ui-kit/index.ts';
import { pinpadTxt } from '../texts.ts';

type Field = { label: string; mask: MaskitoOptions; width?: number };

/** Nothing is typed that a mask has no place for. */
const FIELDS = {
  kassaName: { label: pinpadTxt('connect-pinpad-form.kassa-name-label'), mask: { mask: /.*/ } },
  ipAddress: { label: pinpadTxt('connect-pinpad-form.ip-address-label'), mask: ipMask },
  port: { label: pinpadTxt('connect-pinpad-form.port-input-label'), mask: portMask, width: 100 },
} satisfies Record<string, Field>;

type Props<Values extends FieldValues> = {
  control: Control<Values>;
  /**
   * The name must be both a field of the form's values and a key of `FIELDS`, so a lookup that
   * would find nothing doesn't compile.
   */
  name: Path<Values> & keyof typeof FIELDS;
  testId: string;
  isFirst?: boolean;
};

/** A field of a connection's form, with its reason when what stands in it can't be. */
export function AddressField<Values extends FieldValues>({ control, name, testId, isFirst }: Props<Values>) {
  // Without the wider type `width` couldn't be read here, as only the port's entry has one. For
  // the others it is undefined, and the style sets no width.
  const { label, mask, width }: Field = FIELDS[name];
  const { field, fieldState } = useController({ control, name });
  // The mask and the form need the same element: the mask to control the typing, the form to focus
  // the field when it is wrong. An input takes one ref, so the two are merged.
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
