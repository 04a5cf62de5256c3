/*
 * Takes a quantity, whole or with up to three decimals, and can put minus and plus buttons around
 * the field. Typing goes through NumberField with the quantity's own format, parse and validator,
 * while the buttons compute the next number and report it straight to the caller. Both ways use
 * the same bounds and the same onChange.
 */
import { useMergeRefs } from '@floating-ui/react';
import { useRef } from 'react';
import { parseDecimal } from '#shared/format/number.ts';
import { Button } from '../button/index.ts';
import { Flex } from '../flex/index.ts';
import { Icon } from '../icon/index.ts';
import { Icons } from '../icons/Icons.tsx';
import { keepFocus } from '../keep-focus.ts';
import { sharedUiTxt } from '../texts/shared-ui-txt.ts';
import { NumberField, type NumberFieldProps } from './NumberField.tsx';
import { formatQuantityInput, normalizeQuantityInput, stepQuantity } from './quantity.ts';
import { validateInteger, validateQuantity } from './validators.ts';

type Props = Omit<NumberFieldProps, 'format' | 'parse' | 'validate' | 'onlyPositive' | 'normalizeInput'> & {
  /** Up to three decimals; otherwise only whole quantities. */
  fractional?: boolean;
  /**
   * When set, this replaces the caller's own addOnRightClick.
   */
  focusInputOnAddOnClick?: boolean;
  showStepper?: boolean;
  step?: number;
  dataTestAttr?: string;
  decrementButtonDataTestAttr?: string;
  incrementButtonDataTestAttr?: string;
};

export function QuantityInput(props: Props) {
  const {
    ref,
    fractional = false,
    focusInputOnAddOnClick,
    showStepper,
    step = 1,
    dataTestAttr,
    decrementButtonDataTestAttr,
    incrementButtonDataTestAttr,
    ...fieldProps
  } = props;
  // Read here for the buttons but left in fieldProps, so NumberField gets them too. The default
  // min is not in there, which is why min is passed again below.
  const { value, min = 0, max, disabled, readOnly, inputSize, onChange } = fieldProps;
  const field = useRef<HTMLInputElement>(null);
  const mergedRef = useMergeRefs([field, ref]);

  const format = (quantity: number) => formatQuantityInput(quantity, fractional);
  // The precision agrees with the validator chosen below: three decimals for fractional
  // quantities, none otherwise.
  const parse = (text: string) => parseDecimal(text, { precision: fractional ? 3 : 0 });

  const input = (
    <NumberField
      inputMode={fractional ? 'decimal' : 'numeric'}
      {...fieldProps}
      ref={mergedRef}
      min={min}
      format={format}
      parse={parse}
      validate={fractional ? validateQuantity : validateInteger}
      normalizeInput={(text, { fromPaste }) =>
        normalizeQuantityInput(text, { trimFraction: fractional, parse, format, fromPaste })
      }
      dataTestId={dataTestAttr}
      addOnRightClick={focusInputOnAddOnClick ? () => field.current?.focus() : fieldProps.addOnRightClick}
    />
  );
  if (!showStepper) return input;

  const stepButton = (change: number, label: string, testId?: string) => {
    // Worked out on render, so a button that could change nothing is disabled: at 0.4 with a step
    // of 0.2 and a max of 0.4 the next number is 0.4 again.
    const next = stepQuantity(value, change, { min, max });
    return (
      <Button
        view="secondary"
        size={inputSize === 'large' ? 'medium' : 'small'}
        aria-label={label}
        testId={testId}
        // The keyboard types the number.
        tabIndex={-1}
        disabled={disabled || readOnly || next === value}
        onMouseDown={keepFocus}
        onClick={() => onChange(next)}
      >
        <Icon data={change < 0 ? Icons.Minus24 : Icons.Plus24} size={24} />
      </Button>
    );
  };
  return (
    <Flex alignItems="center" gap={8}>
      {stepButton(-step, sharedUiTxt('number-input.decrement'), decrementButtonDataTestAttr)}
      {input}
      {stepButton(step, sharedUiTxt('number-input.increment'), incrementButtonDataTestAttr)}
    </Flex>
  );
}
