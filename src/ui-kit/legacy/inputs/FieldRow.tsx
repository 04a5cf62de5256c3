/*
 * Joins a label, an input and an optional hint into one horizontal row, with `FormInput` doing the
 * layout and `Input` the field. The same `id` goes to both, which ties the label to its input. An
 * error sets both the look and `aria-invalid`.
 */
import type { ComponentProps, CSSProperties, ReactNode } from 'react';
import type { TextVariant } from '../primitives/index.ts';
import { tokens } from '../styles/index.ts';
import { FormInput } from './FormInput.tsx';
import { Input } from './Input.ts';

type Props = Pick<
  ComponentProps<'input'>,
  'value' | 'tabIndex' | 'onChange' | 'onBlur' | 'maxLength' | 'inputMode' | 'pattern'
> & {
  id: string;
  fieldName: string;
  label: ReactNode;
  info?: ReactNode;
  infoVariant?: TextVariant;
  width?: CSSProperties['width'];
  isError?: boolean;
  isDisable?: boolean;
  dataTest?: string;
};

/** One row of a form. */
export function FieldRow(props: Props) {
  // What is left in `field` is the set of native attributes picked in `Props`, and it goes to the
  // input unchanged.
  const { id, fieldName, label, info, infoVariant, width, isError, isDisable, dataTest, ...field } = props;
  return (
    <FormInput
      id={id}
      label={label}
      info={info}
      infoVariant={infoVariant}
      variant="horizontal"
      colorLabel={tokens.color.textPrimary}
    >
      <Input
        {...field}
        id={id}
        name={fieldName}
        data-test={dataTest}
        disabled={isDisable}
        aria-invalid={isError || undefined}
        state={isError ? 'error' : 'default'}
        css={{ width }}
      />
    </FormInput>
  );
}
