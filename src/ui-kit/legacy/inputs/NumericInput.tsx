/*
 * A controlled number field with optional buttons for one step down, one step up and the maximum.
 * Typing goes through `NumberField`, the step buttons through `stepQuantity`, and all of them end
 * in the same `onChange`. No number is stored here, so nothing moves until the caller passes the
 * new `value`.
 */
import { Button } from '../../button/index.ts';
import { Icon } from '../../icon/index.ts';
import { Icons } from '../../icons/Icons.tsx';
import { NumberField } from '../../number-input/NumberField.tsx';
import { stepQuantity } from '../../number-input/quantity.ts';
import { validateInteger, validatePositiveDecimal } from '../../number-input/validators.ts';
import { sharedUiTxt } from '../../texts/shared-ui-txt.ts';
import { uiTxt } from '../dialogs/ui-txt.ts';
import { Flex, keepFocus } from '../primitives/index.ts';

type Props = {
  value: number;
  onChange: (value: number) => void;
  /**
   * Zero when left out, for typing and for the step buttons alike.
   */
  min?: number;
  /**
   * Left out, there is no "max" button, even with `showMax`.
   */
  max?: number;
  formatValue?: (value: number) => string;
  parseValue?: (text: string) => number;
  /** A fraction may be typed. */
  fractional?: boolean;
  disabled?: boolean;
  /**
   * Shows both step buttons; they are out of the tab order, as is the one for the maximum.
   */
  showStepper?: boolean;
  /** A button that asks for `max`. */
  showMax?: boolean;
  autoFocus?: boolean;
  'aria-label'?: string;
  dataTestAttr?: string;
};

export function NumericInput(props: Props) {
  const { value, onChange, min = 0, max, fractional, disabled, showStepper, showMax } = props;
  // `change` is -1 or 1; its sign also picks the icon.
  const stepper = (change: number, label: string) => {
    // Worked out before the click, so that a step which would leave the value as it is shows up as
    // a disabled button.
    const next = stepQuantity(value, change, { min, max });
    return (
      <Button
        view="secondary"
        tabIndex={-1}
        aria-label={label}
        disabled={disabled || next === value}
        onMouseDown={keepFocus}
        onClick={() => onChange(next)}
      >
        <Icon data={change < 0 ? Icons.Minus24 : Icons.Plus24} size={24} />
      </Button>
    );
  };
  return (
    <Flex align="center" backgroundColor="transparent" css={{ g: 8 }}>
      {showStepper && stepper(-1, sharedUiTxt('number-input.decrement'))}
      <NumberField
        autoFocus={props.autoFocus}
        inputMode={fractional ? 'decimal' : 'numeric'}
        ariaLabel={props['aria-label']}
        dataTestId={props.dataTestAttr}
        disabled={disabled}
        min={min}
        max={max}
        format={props.formatValue}
        parse={props.parseValue}
        validate={fractional ? validatePositiveDecimal : validateInteger}
        value={value}
        onChange={onChange}
      />
      {showStepper && stepper(1, sharedUiTxt('number-input.increment'))}
      {showMax && max !== undefined && (
        <Button
          view="transparent-light"
          tabIndex={-1}
          style={{ flexShrink: 0 }}
          disabled={disabled || value === max}
          onMouseDown={keepFocus}
          onClick={() => onChange(max)}
        >
          {uiTxt('numeric-input.max')}
        </Button>
      )}
    </Flex>
  );
}
