/*
 * Types into the phone, date and number fields in a real browser and checks the text, the caret
 * and what is reported. The phone cases run uncontrolled, while the date and number cases sit in
 * `Held`, which feeds each reported value back as a caller would.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Held } from '../../gallery/Held.tsx';
import { DateInput, PhoneInput, useNumericFilter } from './index.ts';

/**
 * Looks the field up anew at each call, by its accessible name.
 */
const field = (name: string) => page.getByRole('textbox', { name }).element() as HTMLInputElement;
const press = (keys: string) => userEvent.keyboard(keys);

test.each([
  ['89161234567', '8 916 123 45 67'],
  ['+79161234567', '+7 916 123 45 67'],
  ['+998901234567', '+998 901 23 45 67'],
  ['8(916)123', '8(916)123'],
])('a phone is grouped while it is typed: %s', async (typed, shown) => {
  const onChange = vi.fn();
  await render(<PhoneInput aria-label="phone" onChange={({ target }) => onChange(target.value)} />);
  const phone = field('phone');
  phone.focus();
  await press(typed);
  expect([phone.value, phone.selectionStart]).toEqual([shown, shown.length]);
  expect(onChange).toHaveBeenLastCalledWith(shown);
});

test('a phone is mended in its middle; what is no phone is refused', async () => {
  const onChange = vi.fn();
  await render(
    <PhoneInput aria-label="phone" defaultValue="8916123" onChange={({ target }) => onChange(target.value)} />,
  );
  const phone = field('phone');
  phone.focus();
  // Sets a bare caret, then types. Calls build on each other: each starts from the text that the
  // one before it left.
  const edit = async (caret: number, keys: string) => {
    phone.setSelectionRange(caret, caret);
    await press(keys);
    return [phone.value, phone.selectionStart];
  };
  expect(phone.value).toBe('8 916 123');
  // The caret follows digits, not characters: after the 5 it has 8, 9 and 5 before it, which is
  // position 4 in the regrouped text.
  expect(await edit(3, '5')).toEqual(['8 951 612 3', 4]);
  expect(await edit(5, '0')).toEqual(['8 951 061 23', 7]);
  // The first Backspace takes the 0 and leaves the caret right behind the 1, not behind the space,
  // so the second one takes the 1.
  expect(await edit(7, '{Backspace}{Backspace}')).toEqual(['8 956 123', 4]);
  // Forgets the earlier reports, so that the check below is about the refused letter alone.
  onChange.mockClear();
  expect(await edit(4, 'a')).toEqual(['8 956 123', 4]);
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.clear(phone);
  expect(onChange).toHaveBeenLastCalledWith('');
});

test('a date gets its points, and no letters', async () => {
  await render(
    <Held start="">
      {(date, change) => <DateInput aria-label="date" value={date} onChange={({ target }) => change(target.value)} />}
    </Held>,
  );
  field('date').focus();
  await press('0a7');
  // The point may come with the second digit or only with the third; both are accepted.
  expect(field('date').value).toMatch(/^07\.?$/);
  // Two digits more than the mask has room for; the last 1 and 2 are dropped.
  await press('11199012');
  expect(field('date').value).toBe('07.11.1990');
});

type FilterOptions = Omit<Parameters<typeof useNumericFilter>[0], 'value' | 'onChange'>;
function Filtered({ value, onChange, ...options }: Parameters<typeof useNumericFilter>[0]) {
  const { inputValue, handleInputChange, handleInputBlur } = useNumericFilter({ value, onChange, ...options });
  return <input aria-label="points" value={inputValue} onChange={handleInputChange} onBlur={handleInputBlur} />;
}

// One report is expected per accepted key, so a space or comma repeats the number before it. A
// second comma is skipped over: "1,5,6" counts as 1.56. Without `fractional` the comma is refused
// and "1,5" becomes 15.
test.each<[string, FilterOptions, { typed: string; reported: number[]; left: string }]>([
  ['1 234,5', { fractional: true }, { typed: '1 234,5', reported: [1, 1, 12, 123, 1234, 1234, 1234.5], left: '100' }],
  ['1,5,6', { fractional: true }, { typed: '1,5,6', reported: [1, 1, 1.5, 1.5, 1.56], left: '1,56' }],
  ['1,5', {}, { typed: '15', reported: [1, 15], left: '15' }],
  ['150', {}, { typed: '150', reported: [1, 15, 150], left: '100' }],
])('a number typed as %s, %o', async (keys, options, expected) => {
  const reported: number[] = [];
  await render(
    <Held start={7} onChange={(value) => reported.push(value)}>
      {(points, change) => <Filtered {...options} value={points} onChange={change} max={100} />}
    </Held>,
  );
  // Selects the 7 so that the first key replaces it.
  field('points').select();
  await press(keys);
  const typed = field('points').value;
  field('points').blur();
  await expect.poll(() => field('points').value).toBe(expected.left);
  // Compared after the blur on purpose: the limit of 100 changes the text shown, but adds no
  // report.
  expect({ typed, reported }).toEqual({ typed: expected.typed, reported: expected.reported });
});
