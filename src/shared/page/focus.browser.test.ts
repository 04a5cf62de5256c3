/*
 * Walks the focus round a small area with real Tab presses, then marks a modal window as open and
 * checks that the browser's own order takes over.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { processTabKey } from './focus.ts';

afterEach(() => document.body.replaceChildren());

test('Tab walks round an area and is left alone under a modal window', async () => {
  document.body.innerHTML = `
    <div id="area">
      <button tabindex="2">last</button>
      <button tabindex="1">first</button>
      <input tabindex="1" readonly>
      <button tabindex="1" disabled>off</button>
      <a href="#left" tabindex="-1">left out</a>
      <button>without an index</button>
      <div tabindex="1">middle</div>
    </div>
    <button id="outside">outside</button>`;
  const area = document.getElementById('area')!;
  area.addEventListener('keydown', (event) => event.key === 'Tab' && processTabKey(event, 'area'));
  const focused = () => document.activeElement?.textContent;
  // Starts on "first". The walk sorts by tab index, so "middle" (1) comes before "last" (2), and
  // it wraps round at both ends.
  area.querySelectorAll('button')[1]!.focus();
  const walk: unknown[] = [];
  for (const key of ['{Tab}', '{Tab}', '{Tab}', '{Shift>}{Tab}{/Shift}', '{Shift>}{Tab}{/Shift}']) {
    await userEvent.keyboard(key);
    walk.push(focused());
  }
  expect(walk).toEqual(['middle', 'last', 'first', 'last', 'middle']);

  // This marks a direct child of the body as a window's focus trap, so processTabKey returns
  // before preventDefault. From "middle" the browser goes to "last", then to the button without an
  // index.
  document.getElementById('outside')!.dataset.focusLock = 'modalComponent-1';
  await userEvent.keyboard('{Tab}{Tab}');
  expect(focused()).toBe('without an index');
});
