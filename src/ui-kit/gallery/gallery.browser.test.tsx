/*
 * Runs the gallery in a real browser and checks what needs layout, focus and real key presses:
 * accessible names, overflowing text, toggling and typing an address. Each test renders the
 * gallery itself, mostly narrowed to one section.
 */
import { beforeAll, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { Gallery } from './Gallery.tsx';

// The first test looks up a group by its Russian name, so the language must be set before
// rendering.
beforeAll(() => updateAppLanguage('ru'));

const ROLES = ['button', 'link', 'textbox', 'combobox', 'checkbox', 'switch', 'radio', 'option', 'menuitem'] as const;

test('every control has a role and a name', async () => {
  await render(<Gallery />);
  for (const role of ROLES) {
    const all = page.getByRole(role).elements();
    // The pattern asks for at least one visible character, so a name of spaces counts as missing.
    const named = new Set(page.getByRole(role, { name: /\S/ }).elements());
    expect(all.filter((element) => !named.has(element)).map((element) => element.outerHTML)).toEqual([]);
  }
  // A name for the whole row doesn't hide what each segment says.
  const row = page.getByRole('radiogroup', { name: 'Наименование организации' });
  await expect.element(row.getByRole('radio', { name: 'UZ' })).toBeInTheDocument();
});

test('no text leaves its control, however long its words are', async () => {
  const { container } = await render(<Gallery sections={['Notices']} />);
  // Content wider than its box has left it. Inline elements are skipped because their clientWidth
  // is 0, which would report them all.
  const wide = Array.from(container.querySelectorAll<HTMLElement>('*')).filter(
    (element) => element.scrollWidth > element.clientWidth && getComputedStyle(element).display !== 'inline',
  );
  expect(wide.map((element) => element.outerHTML)).toEqual([]);
});

test.each(['checkbox', 'switch'] as const)('a %s turns once by Space, Enter and a click', async (role) => {
  await render(<Gallery sections={['Choices']} />);
  const box = page.getByRole(role).first().element() as HTMLInputElement;
  const label = box.closest('label') as HTMLElement;
  // The two roles take focus in different places: the switch on its label, the checkbox on the box
  // itself.
  (role === 'switch' ? label : box).focus();
  // Records the state after each act. A key handled twice would flip the box back and break the
  // alternation.
  const states: boolean[] = [];
  // After the click the focus may stand in the box itself.
  for (const act of [' ', '{Enter}', label, ' ', '{Enter}']) {
    await (typeof act === 'string' ? userEvent.keyboard(act) : userEvent.click(act));
    states.push(box.checked);
  }
  expect(states).toEqual([true, false, true, false, true]);
});

test('an address is typed without dots and mended in its middle', async () => {
  await render(<Gallery sections={['Fields']} />);
  const field = page.getByRole('textbox', { name: 'IP' }).element() as HTMLInputElement;
  const port = page.getByRole('textbox', { name: 'port' }).element() as HTMLInputElement;
  // Without a caret the field is cleared first; with one, the keys are applied at that place in
  // the current text.
  const typed = async (keys: string, caret?: number) => {
    if (caret === undefined) await userEvent.clear(field);
    else field.setSelectionRange(caret, caret);
    await userEvent.keyboard(keys);
    return [field.value, field.selectionStart];
  };
  // A dot appears once another digit would push a part above 255 or follow a leading zero: 256
  // becomes 25.6.
  for (const [keys, text] of [
    ['1921681.1', '192.168.1.1'],
    ['192.168.1.1', '192.168.1.1'],
    ['05', '0.5'],
    ['260', '26.0'],
    ['2556', '255.6'],
    ['256', '25.6'],
    ['1..2', '1.2'],
    ['1.2.3.4.5', '1.2.3.45'],
  ] as const) {
    expect((await typed(keys))[0]).toBe(text);
  }
  await typed('192.1');
  // The 3 makes 1923, too large for one part, so it moves into its own and the caret follows it.
  expect(await typed('3', 3)).toEqual(['192.3.1', 5]);
  await typed('192.1');
  // Deleting the dot alone brings it back, as 1921 is split again; only the caret moves.
  expect(await typed('{Backspace}', 4)).toEqual(['192.1', 3]);
  expect(await typed('{Backspace}', 3)).toEqual(['19.1', 2]);

  port.focus();
  await userEvent.keyboard('0x80805123');
  expect(port.value).toBe('80805');
});
