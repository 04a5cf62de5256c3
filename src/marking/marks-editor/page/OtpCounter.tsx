/*
 * Lets the user choose how many items of an opened pack are sold or come back. The field keeps the
 * text as it was typed, and a quantity within the limits is derived from it; that number, not the
 * text, is reported to the parent. The parent hears of each change at once, and gets undefined
 * when the counter leaves the page. The buttons, a scan of another code and leaving the field
 * write back into the text.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { refusedEntry } from '#shared/page/refused-entry.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { IconButton, Notification, Text } from '#ui-kit/index.ts';
import { LimitHint } from '#ui-kit/number-input/LimitHint.tsx';
import { useOverwrite } from '#ui-kit/number-input/use-overwrite.ts';
import { validateInteger } from '#ui-kit/number-input/validators.ts';
import { whyRefused } from '#ui-kit/number-input/why-refused.ts';
import { marksTxt } from '../../texts.ts';
import type { EditorPack } from '../judge-mark.ts';
import styles from './MarksEditor.module.css';

type Props = {
  mark: string;
  initialQuantity?: number | null;
  pack: EditorPack;
  /** Nothing when the counter goes: the whole position is sold as it is. */
  onChange?: (quantity: number | undefined) => void;
  onSubmit?: () => void;
  isOrder?: boolean;
  allowDeleteReceiptPositions?: boolean;
  refund?: boolean;
  /** How many may still be sold, or come back, where it is known. */
  left?: number;
};

/** How many items of an opened pack are sold. */
export function OtpCounter(props: Props) {
  const { mark, initialQuantity = 1, pack, onChange, isOrder = false, allowDeleteReceiptPositions = true } = props;
  const [text, setText] = useState(initialQuantity === null ? '' : String(initialQuantity));
  // An order can be cut but not raised: with 3 ordered from a pack of 20 the limit is 3, otherwise
  // it is 20.
  const max = isOrder ? Math.min(initialQuantity ?? pack.quantity, pack.quantity) : pack.quantity;
  const shownMax = Math.round(max);
  // Parsing stops at the first character that is no digit, so 12,5 gives 12, and an empty field
  // gives 0, which is raised to 1. In a pack of 20, a typed 25 sells 20 while the refusal explains
  // the text.
  const wished = Number.parseInt(text, 10) || 0;
  const quantity = Math.min(Math.max(wished, 1), max);
  const refusal = text ? whyRefused(text, { min: 1, max: shownMax, validate: validateInteger }) : undefined;
  const field = useRef<HTMLInputElement>(null);
  useOverwrite(field, text);

  const report = useLatest(onChange);
  // At once: the Enter that follows saves it.
  useLayoutEffect(() => {
    report.current?.(quantity);
  }, [quantity, report]);
  // A separate effect, since its cleanup must wait until the counter goes: in the one above it
  // would report undefined between two quantities.
  useLayoutEffect(() => () => void report.current?.(undefined), [report]);

  const counted = useRef(mark);
  // The code that the counter opened with keeps the initial quantity. Another one with the pack's
  // barcode in it means the whole pack, except in an order.
  useLayoutEffect(() => {
    if (counted.current === mark) return;
    counted.current = mark;
    if (!isOrder && pack.barcode && mark.includes(pack.barcode)) setText(String(shownMax));
  }, [mark, isOrder, pack.barcode, shownMax]);

  // Steps start from the quantity, not from the text: minus after a typed 25 in a pack of 20 gives
  // 19.
  const step = (type: 'minus' | 'plus', change: number, disabled: boolean) => (
    <IconButton
      icon={type === 'minus' ? Icons.Minus24 : Icons.Plus24}
      dataTestId={`otp-counter-${type}`}
      aria-label={marksTxt(`otp-counter.${type}`)}
      disabled={disabled}
      onClick={() => setText(String(quantity + change))}
    />
  );
  const label = marksTxt(props.refund ? 'otp-counter.label-items-back' : 'otp-counter.label-items-from-pack');
  const counter = (
    <div className={styles.counter} data-test="otp-counter">
      {label}
      {step('minus', -1, quantity <= 1 || !allowDeleteReceiptPositions)}
      <label data-test="otp-counter-label">
        <input
          {...refusedEntry(refusal !== undefined)}
          ref={field}
          type="text"
          inputMode="numeric"
          autoComplete="off"
          aria-label={label}
          data-test="otp-counter-input"
          disabled={!allowDeleteReceiptPositions}
          style={{ width: Math.min(40, 10 * (text.length + 1)) }}
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || !props.onSubmit) return;
            event.preventDefault();
            props.onSubmit();
          }}
          onBlur={() => refusal || setText(String(quantity))}
        />{' '}
        {marksTxt('otp-counter.of-label')} {shownMax}
      </label>
      {refusal && <LimitHint field={field.current}>{refusal}</LimitHint>}
      {step('plus', 1, quantity >= max)}
    </div>
  );
  // An unknown rest counts as enough. A known one informs but doesn't limit: with 15 left of 20, a
  // quantity of 16 is still reported, and the hint becomes a warning.
  const { left = max } = props;
  if (left >= max) return counter;
  const hint = marksTxt(props.refund ? 'otp-counter.returnable' : 'otp-counter.left', { left, max: shownMax });
  return (
    <>
      {counter}
      {quantity > left ? <Notification type="warning">{hint}</Notification> : <Text variant="body-s">{hint}</Text>}
    </>
  );
}
