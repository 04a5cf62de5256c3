/*
 * Draws the cash field of the payment window and, beside it, either the change or what is wrong.
 * The typed text belongs to the parent: it comes in as `value`, and edits go out through
 * `onChange`. A refusal of the text itself is worked out here on each render, while a shortfall
 * arrives from outside as `error`.
 */
import { type KeyboardEvent, useRef } from 'react';
import { priceInText } from '#shared/format/price.ts';
import { refusedEntry } from '#shared/page/refused-entry.ts';
import { Text } from '#ui-kit/index.ts';
import { FormInput, Input } from '#ui-kit/legacy/inputs/index.ts';
import { useOverwrite } from '#ui-kit/number-input/use-overwrite.ts';
import { validateCash } from '#ui-kit/number-input/validators.ts';
import { whyRefused } from '#ui-kit/number-input/why-refused.ts';
import { TextWithIcon } from '#ui-kit/widgets/small/index.ts';
import { advanceTxt } from './state/index.ts';

type Props = {
  /** As it was typed; empty means the exact sum. */
  value: string;
  /**
   * Gets the text unparsed, also when it is refused here.
   */
  onChange: (typed: string) => void;
  /** In kopecks. */
  change?: number;
  /** Why it is not enough. */
  error?: string;
  /**
   * Called even while the field shows a trouble, so the receiver has to check before it pays.
   */
  onEnter: () => void;
};

const FIELD_ID = 'pay-cash';

/** The cash that the customer gave, and what he gets back of it. */
export function CashInput({ value, onChange, change = 0, error, onEnter }: Props) {
  const refusal = whyRefused(value, { validate: validateCash });
  // The refusal goes first: a shortfall means nothing for a text that is not a number. While
  // either is set, it takes the place of the change.
  const trouble = refusal ?? error;
  const field = useRef<HTMLInputElement>(null);
  useOverwrite(field, value);
  const pressEnter = (event: KeyboardEvent) => {
    // Other keys keep their default, so typing goes on as usual.
    if (event.key !== 'Enter') return;
    // The next screen's button would be pressed by the same key.
    event.preventDefault();
    onEnter();
  };
  return (
    <FormInput
      id={FIELD_ID}
      label={<TextWithIcon iconName="cash">{advanceTxt('payment-modal.cash-payment-label')}</TextWithIcon>}
      info={
        <Text as="div" variant="header2" align="right" role={trouble && 'alert'} dataTestId="advance-change">
          {trouble ?? advanceTxt('cash-input.change-label', { change: priceInText(change) })}
        </Text>
      }
      variant="horizontal"
      colorLabel="inherit"
    >
      <Input
        {...refusedEntry(refusal !== undefined)}
        ref={field}
        id={FIELD_ID}
        data-test="advance-cash"
        size="big"
        state={trouble ? 'error' : 'default'}
        type="decimal"
        inputMode="decimal"
        autoComplete="off"
        autoFocus
        css={{ textAlign: 'right' }}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={pressEnter}
      />
    </FormInput>
  );
}
