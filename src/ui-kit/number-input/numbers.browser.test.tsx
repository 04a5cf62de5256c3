/*
 * Types into the number fields in a real browser and compares three things: the text shown, the
 * number last reported and the text left after the field is quitted. Most tests go through show,
 * which puts a field into a caller with state, so a reported number comes back as the field's
 * value as it would on a screen. The tables hold one case per row, and their expected texts follow
 * the Russian way of writing numbers.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button } from '../button/index.ts';
import { UiKitProvider } from '../config/index.ts';
import { Held } from '../gallery/Held.tsx';
import { NumberInput } from './index.ts';

type FieldProps = { value: number; onChange: (value: number) => void; ariaLabel: string };
type Field = (props: FieldProps) => React.ReactNode;

/**
 * Stores what report returns, not what the field reported, so a test can play a caller that
 * insists on its own number.
 */
function Caller(props: { Field: Field; initial: number; report: (value: number) => number }) {
  const [value, setValue] = useState(props.initial);
  return <props.Field ariaLabel="field" value={value} onChange={(next) => setValue(props.report(next))} />;
}

/** The field in the hands of a caller that keeps every reported number; gives what was reported last. */
async function show(Field: Field, initial: number, keep = (value: number) => value) {
  // Stays undefined until the field reports something, which tells 'nothing reported' from a
  // reported 0.
  let reported: number | undefined;
  const report = (value: number) => {
    reported = value;
    return keep(value);
  };
  // The provider gives the price field its configuration, and the extra button gives Tab somewhere
  // to go.
  await render(
    <UiKitProvider country="ru">
      <Caller Field={Field} initial={initial} report={report} />
      <button type="button">next</button>
    </UiKitProvider>,
  );
  const element = page.getByRole('textbox', { name: 'field' }).element() as HTMLInputElement;
  return { element, reported: () => reported };
}

/**
 * Defined once, outside the tests, so that a render of the caller meets the same component and
 * does not mount the field anew.
 */
const Plain: Field = (props) => <NumberInput {...props} />;
const EmptyZero: Field = (props) => <NumberInput {...props} emptyZero />;
const FromOne: Field = (props) => <NumberInput {...props} min={1} />;
const Price: Field = (props) => <NumberInput.Price {...props} />;
const Percent: Field = (props) => <NumberInput.Percent {...props} />;
const Weight: Field = ({ ariaLabel, ...props }) => (
  <NumberInput.Quantity {...props} ariaLabel={ariaLabel} fractional max={99999.999} />
);
const Pieces: Field = (props) => <NumberInput.Quantity {...props} />;

/**
 * From 0.1 the second step would go past the max, which is what the last test needs.
 */
const Steps: Field = (props) => <NumberInput.Quantity {...props} fractional showStepper step={0.2} max={0.4} />;

const ALL = '{Control>}a{/Control}';

// The keys arrive one by one, so a refused text may follow accepted ones. '1,2,3' reports 1 and
// 1.2 on the way, and the third part takes the caller back to the initial 0. For '-5' in a price
// even the first key is refused, so nothing is reported at all.
test.each<
  [name: string, Field, initial: number, keys: string, text: string, reported: number | undefined, left: string]
>([
  ['a comma at the end', Plain, 0, `${ALL}12,`, '12,', 12, '12'],
  ['groups and a comma', Plain, 0, `${ALL}1 000,5`, '1 000,5', 1000.5, '1 000,5'],
  ['a point', Plain, 0, `${ALL}12.5`, '12.5', 12.5, '12,5'],
  ['a lone minus', Plain, 5, `${ALL}-`, '-', 0, '0'],
  ['a letter where the other layout has its comma', Plain, 0, `${ALL}1б5`, '1б5', 0, '1б5'],
  ['a second separator', Plain, 0, `${ALL}1,2,3`, '1,2,3', 0, '1,2,3'],
  ['cleared', Plain, 5, `${ALL}{Backspace}`, '', 0, '0'],
  ['cleared with an empty zero', EmptyZero, 5, `${ALL}{Backspace}`, '', 0, ''],
  ['not below its least', FromOne, 5, `${ALL}{Backspace}`, '', undefined, '5'],
  ['a price with a comma', Price, 0, `${ALL}12,34`, '12,34', 1234, '12,34'],
  ['a price with a point', Price, 0, `${ALL}12.`, '12.', 1200, '12,00'],
  ['a price with a minus', Price, 100, `${ALL}-5`, '-5', undefined, '-5'],
  ['the greatest price', Price, 0, `${ALL}999999990`, '999999990', 0, '999999990'],
  ['a price cleared', Price, 500, `${ALL}{Backspace}`, '', 0, '0,00'],
  ['a percent up to 100', Percent, 0, `${ALL}101`, '101', 0, '101'],
  ['a weight with a code behind it', Weight, 0, `${ALL}1,23456`, '1,23456', 0, '1,23456'],
  ['whole pieces only', Pieces, 0, `${ALL}1,5`, '1,5', 0, '1,5'],
])('%s', async (_name, Field, initial, keys, text, reported, left) => {
  const field = await show(Field, initial);
  field.element.focus();
  await userEvent.keyboard(keys);
  // Checked before Tab, while the text is as typed; leaving the field then formats an accepted
  // number, as '12.5' to '12,5', and leaves a refused text standing.
  expect([field.element.value, field.reported()]).toEqual([text, reported]);
  await userEvent.keyboard('{Tab}');
  expect(field.element.value).toBe(left);
});

// Each row breaks a different limit: the greatest number, the greatest with a fraction, the count
// of decimals, and the least.
test.each<[Field, keys: string, hint: string]>([
  [Percent, '101', 'Не больше 100'],
  [Weight, '100000', 'Не больше 99 999,999'],
  [Weight, '0,3460', 'Не больше трёх знаков после запятой'],
  [FromOne, '{Backspace}', 'Не меньше 1'],
])('a number beyond its limit is not taken, and the field says why', async (Field, keys, text) => {
  const { element } = await show(Field, 5);
  const hint = page.getByRole('alert');
  element.focus();
  await userEvent.keyboard(ALL + keys);
  await expect.element(hint).toHaveTextContent(text);
  // 7 is within the limits of all the fields in the table, so the hint must go.
  await userEvent.keyboard(`${ALL}7`);
  await expect.element(hint).not.toBeInTheDocument();
});

test('nothing is finished with another number than the typed one', async () => {
  const sold: number[] = [];
  const sell = (quantity: number) => sold.push(quantity);
  await render(
    <Held start={1}>
      {(quantity, change) => (
        <form
          onSubmit={(event) => {
            event.preventDefault();
            sell(quantity);
          }}
        >
          <NumberInput.Quantity ariaLabel="pieces" max={41} value={quantity} onChange={change} />
          <Button onClick={() => sell(quantity)}>Продать</Button>
        </form>
      )}
    </Held>,
  );
  const pieces = page.getByRole('textbox', { name: 'pieces' });
  (pieces.element() as HTMLInputElement).select();
  // '4' is accepted and '42' is over 41, so neither Enter nor the button may sell: not 42, and not
  // an earlier number the cashier no longer sees.
  await userEvent.keyboard('42{Enter}');
  await page.getByRole('button', { name: 'Продать' }).click();
  expect(sold).toEqual([]);
  await expect.element(pieces).toHaveValue('42');
  // The press on the button has brought the focus back to the field that needs correcting.
  await expect.element(pieces).toHaveFocus();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Не больше 41');
  // Backspace leaves '4' and the zero makes 40, which is allowed, so this Enter sells.
  await userEvent.keyboard('{Backspace}0{Enter}');
  expect(sold).toEqual([40]);
});

test('a caller that keeps its own number puts it back at once', async () => {
  // The caller answers every report with 500, so 7 is reported as 700 while the text returns to
  // '5,00' even with the focus in the field.
  const field = await show(Price, 500, () => 500);
  field.element.focus();
  await userEvent.keyboard(`${ALL}7`);
  expect([field.element.value, field.reported()]).toEqual(['5,00', 700]);
});

/**
 * A point in the field to the right of the short price, so that a click there puts the caret at
 * the end of the text.
 */
const behindIt = { position: { x: 120, y: 20 } };

// Coming to the field selects the whole price, so '5' replaces it. A click in a field that already
// has the focus only places the caret, and '3 990,00' becomes '3 990,005'.
test.each<[way: string, come: (element: HTMLInputElement) => unknown, text: string]>([
  ['a click behind it', (element) => userEvent.click(element, behindIt), '5'],
  ['a double click', (element) => userEvent.dblClick(element, behindIt), '5'],
  ['the focus', (element) => element.focus(), '5'],
  [
    'a further click',
    async (element) => {
      element.focus();
      await userEvent.click(element, behindIt);
    },
    '3 990,005',
  ],
])('whoever comes to a price by %s and types', async (_way, come, text) => {
  const { element } = await show(Price, 399000);
  // Leaves an old caret position inside the text, so that a replaced price is due to the way of
  // coming and not to an earlier selection.
  element.setSelectionRange(2, 2);
  await come(element);
  await userEvent.keyboard('5');
  expect(element.value).toBe(text);
});

test('the caret stays where the cashier works', async () => {
  const { element } = await show(Price, 123456);
  // Sets the caret by hand, types, and returns the text with the new caret position.
  const typeAt = async (position: number, keys: string) => {
    element.focus();
    element.setSelectionRange(position, position);
    await userEvent.keyboard(keys);
    return [element.value, element.selectionStart];
  };
  expect(element.value).toBe('1 234,56');
  // The caret stood after '1 2', so the digit lands there and the caret moves from 3 to 4. The
  // groups are not rebuilt while typing, which would shift it.
  expect(await typeAt(3, '9')).toEqual(['1 2934,56', 4]);
  // Shown, and not taken: a sum beyond the greatest price.
  expect(await typeAt(1, '00000')).toEqual(['100000 2934,56', 6]);
});

test('pasted numbers are read with their blanks', async () => {
  await render(<input aria-label="source" />);
  const source = page.getByRole('textbox', { name: 'source' });
  // Copies through a separate field, so the target gets a real paste event. The target's text is
  // selected first and is replaced as a whole.
  const paste = async (text: string, target: HTMLInputElement) => {
    await source.fill(text);
    await userEvent.keyboard(ALL);
    await userEvent.copy();
    target.focus();
    target.select();
    await userEvent.paste();
    return target.value;
  };
  const price = await show(Price, 0);
  expect([await paste(' 1 234,50 ', price.element), price.reported()]).toEqual([' 1 234,50 ', 123450]);
  // The refused '-5' stays in view, and the last reported number is still the one from the paste
  // before.
  expect([await paste('-5', price.element), price.reported()]).toEqual(['-5', 123450]);
});

test('steps never pass the bounds and add up exactly', async () => {
  const field = await show(Steps, 0.1);
  const plus = page.getByRole('button', { name: 'Увеличить' });
  await plus.click();
  // Plain addition would give 0.30000000000000004 for 0.1 + 0.2; the step has to report exactly
  // 0.3.
  expect([field.element.value, field.reported()]).toEqual(['0,300', 0.3]);
  await plus.click();
  // 0.3 + 0.2 would be 0.5, so the step stops at the max of 0.4, and the button has nothing left
  // to add.
  expect([field.element.value, field.reported()]).toEqual(['0,400', 0.4]);
  await expect.element(plus).toBeDisabled();
});
