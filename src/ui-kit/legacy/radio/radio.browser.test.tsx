/*
 * Checks in a browser that `RadioList` reports choices made by a click on the text and by an arrow
 * key, with `Held` keeping the chosen value between renders.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Held } from '../../gallery/Held.tsx';
import { RadioList } from './index.ts';

test('a bank is chosen by mouse and by the arrow keys', async () => {
  const onChange = vi.fn();
  const list = ['first', 'second', 'third'].map((name) => ({ name, label: name.toUpperCase() }));
  await render(
    <Held start="" onChange={onChange}>
      {(bank, choose) => <RadioList list={list} value={bank} onChange={({ target }) => choose(target.value)} />}
    </Held>,
  );
  // Reads the live `checked` state of the inputs and names the chosen ones by their `data-test`.
  const chosen = () =>
    (page.getByRole('radio').elements() as HTMLInputElement[])
      .filter((input) => input.checked)
      .map((input) => input.dataset.test);
  expect(chosen()).toEqual([]);
  await page.getByText('FIRST').click();
  // Moves from the first to the second only because the inputs share a name, which the list makes
  // up itself here.
  await userEvent.keyboard('{ArrowDown}');
  expect(chosen()).toEqual(['id-second']);
  expect(onChange.mock.calls).toEqual([['first'], ['second']]);
});
