/*
 * Types into each kind of number field and checks the text while typing, the last number reported
 * and the text after leaving. `Held` starts each field at 10 and feeds reports back.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Held } from '../../gallery/Held.tsx';
import { NumberInput, PercentInput, PriceInput } from './index.ts';

const FIELDS = {
  percent: PercentInput,
  price: PriceInput,
  'price up to 50': (props: Parameters<typeof PriceInput>[0]) => <PriceInput {...props} maxPrice={5000} />,
  'number from 5': (props: Parameters<typeof NumberInput>[0]) => <NumberInput {...props} min={5} />,
};

// Prices are reported in kopecks: "1234,5" is 123450, and "60" is 6000, over the limit of 5000.
// Refused text stays in the field after the blur, and the last report is the 10 from before the
// typing. Zero leaves an empty field.
test.each<[keyof typeof FIELDS, keys: string, typed: string, reported: number, left: string]>([
  ['percent', '150', '150', 10, '150'],
  ['percent', '12.3456789', '12.3456789', 12.345679, '12,345679'],
  ['percent', '12,50', '12,50', 12.5, '12,5'],
  ['percent', '-5', '-5', 10, '-5'],
  ['percent', ',', ',', 0, ''],
  ['price', '1234,5', '1234,5', 123450, '1 234,50'],
  ['price', '1 234', '1 234', 123400, '1 234,00'],
  ['price', '1a2', '1a2', 10, '1a2'],
  ['price', '12,3,4', '12,3,4', 10, '12,3,4'],
  ['price', '0', '0', 0, ''],
  ['price up to 50', '60', '60', 10, '60'],
  ['number from 5', '{Backspace}', '', Number.NaN, '10'],
])('%s, typed %s', async (kind, keys, typed, reported, left) => {
  const Field = FIELDS[kind];
  // Starts as NaN so that an expected 10 must have come through `onChange`.
  let held = Number.NaN;
  await render(
    <Held start={10} onChange={(value) => (held = value)}>
      {(value, change) => <Field ariaLabel="field" value={value} onChange={change} />}
    </Held>,
  );
  const field = page.getByRole('textbox', { name: 'field' }).element() as HTMLInputElement;
  field.focus();
  field.select();
  await userEvent.keyboard(keys);
  expect([field.value, held]).toEqual([typed, reported]);
  field.blur();
  await expect.poll(() => field.value).toBe(left);
});
