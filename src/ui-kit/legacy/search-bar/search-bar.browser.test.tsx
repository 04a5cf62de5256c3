/*
 * Drives the search bar with real keys and a faked clock to check when a search starts and with
 * what text. A small panel holds the text and records the searches. Typed text must rest first,
 * scanned text ending in Enter is searched for at once, and clearing the field counts as a change
 * too.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Held } from '../../gallery/Held.tsx';
import { SearchBar } from './index.ts';

// Only the timeouts are faked; the rest of the browser's clock keeps running for rendering and key
// presses.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
});

/** A panel that holds the text, as the sale screen does, and notes what was searched for. */
async function showBar() {
  const panel = { text: '', searched: [] as string[] };
  await render(
    <Held start="" onChange={(text) => (panel.text = text)}>
      {(text, change) => (
        <SearchBar
          value={text}
          onChange={change}
          doSearch={() => panel.searched.push(panel.text)}
          placeholder="Поиск"
        />
      )}
    </Held>,
  );
  const field = page.getByRole('textbox', { name: 'Поиск' }).element() as HTMLTextAreaElement;
  return { panel, searched: panel.searched, field };
}

const type = (keys: string) => userEvent.keyboard(keys);

test('the wait depends on the text and starts anew with each keystroke', async () => {
  const { searched, field } = await showBar();
  expect(document.activeElement).toBe(field);
  await vi.advanceTimersByTimeAsync(1000);
  expect(searched).toEqual([]);
  // The delay goes by length: 600, 400, 300 and 200 for one to four letters. Six letters have no
  // entry of their own and take the last, 200; the emptied text takes 100.
  for (const [keys, text, delay] of [
    ['м', 'м', 600],
    ['о', 'мо', 400],
    ['л', 'мол', 300],
    ['о', 'моло', 200],
    ['ко', 'молоко', 200],
    ['{Control>}a{/Control}{Delete}', '', 100],
  ] as const) {
    await type(keys);
    // One millisecond short of the delay nothing may have happened yet; the next one must start
    // the search.
    await vi.advanceTimersByTimeAsync(delay - 1);
    expect(searched).toEqual([]);
    await vi.advanceTimersByTimeAsync(1);
    // `splice(0)` also empties the record, so the next round starts from none.
    expect(searched.splice(0)).toEqual([text]);
  }
});

test('scan after scan is searched for whole and at once', async () => {
  const { panel, searched, field } = await showBar();
  await type('4600439930155{Enter}');
  expect(searched).toEqual(['4600439930155\n']);
  // Some scanners end a code with two Enters, and the cashier walks through what was found.
  await type('{Enter}{ArrowDown}{ArrowDown}{ArrowUp}');
  expect(panel.text).toBe('4600439930155\n');
  // The first code is still selected, so these digits replace it rather than follow it.
  await type('4600000000015{Enter}');
  expect(field.value).toBe('4600000000015');
  await vi.advanceTimersByTimeAsync(1000);
  // The digits had started timers, but Enter cancelled the last one, so no third search follows.
  expect(searched).toEqual(['4600439930155\n', '4600000000015\n']);
});

test('the cross empties the text and leaves the focus in it; 255 characters are all it takes', async () => {
  const { searched, field } = await showBar();
  // 254 letters leave room for one more, so only the first of the five typed next gets in.
  await userEvent.fill(field, 'м'.repeat(254));
  await type('олоко');
  expect(field.value.length).toBe(255);
  await page.getByRole('button', { name: 'Очистить' }).click();
  expect([field.value, document.activeElement]).toEqual(['', field]);
  await vi.advanceTimersByTimeAsync(100);
  expect(searched).toEqual(['']);
});
