import { useRef } from 'react';
import { Button } from '../../button/index.ts';
import { Icon } from '../../icon/index.ts';
import { Icons } from '../../icons/Icons.tsx';
import { stepQuantity } from '../../number-input/quantity.ts';
import { useCaret } from '../../number-input/use-caret.ts';
import { sharedUiTxt } from '../../texts/shared-ui-txt.ts';
import { uiTxt } from '../dialogs/ui-txt.ts';
import { Flex, keepFocus } from '../primitives/index.ts';
import { Input } from './Input.ts';
import { useNumericFilter } from './use-numeric-filter.ts';

type Props = {
  value: number;
  onChange: (value: number) => void;
  min?: number;
  max?: number;
  formatValue?: (value: number) => string;
  parseValue?: (text: string) => number;
  /** A fraction may be typed. */
  fractional?: boolean;
  /** A number above `max` is reported as `max`. */
  correctMax?: boolean;
  disabled?: boolean;
  showStepper?: boolean;
  /** A button that asks for `max`. */
  showMax?: boolean;
  autoFocus?: boolean;
  'aria-label'?: string;
  dataTestAttr?: string;
};

export function NumericInput(props: Props) {
  const { value, onChange, min = 0, max, fractional, correctMax, disabled, showStepper, showMax } = props;
  const field = useRef<HTMLInputElement>(null);
  const keepCaret = useCaret(field);
  const { inputValue, handleInputChange, handleInputBlur } = useNumericFilter({
    value,
    fractional,
    max,
    parseValue: props.parseValue,
    formatValue: props.formatValue,
    onChange: (typed) => onChange(correctMax && max !== undefined ? Math.min(typed, max) : typed),
  });

  const stepper = (change: number, label: string) => {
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
      <Input
        ref={field}
        autoFocus={props.autoFocus}
        autoComplete="off"
        inputMode={fractional ? 'decimal' : 'numeric'}
        aria-label={props['aria-label']}
        data-test={props.dataTestAttr}
        disabled={disabled}
        value={inputValue}
        onChange={(event) => {
          keepCaret();
          handleInputChange(event);
        }}
        onBlur={handleInputBlur}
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
