/*
 * Presses real keys while a window is awaited, at a hand's pace and at a scanner's, and checks
 * where they land once it has come or been given up. Held keys reach no handler until then;
 * afterwards they go to whatever has the focus, while a scan goes to its receiver.
 */
import { expect, test, vi } from 'vitest';
import { commands, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { holdKeys, mindHeldKeys } from './held-keys.ts';
import { ENTER, type Key, pressKeys, scannerKeys, TAB } from './scanner.fixture.ts';
import { receiveScans } from './scanner.ts';

const press = (keys: readonly Key[], pace = 80) => pressKeys(commands.pressKeys, keys, pace);
const DOWN: Key = { key: 'ArrowDown', code: 'ArrowDown' };

test('keys that come before their window are pressed in it, and a scan stays a scan', async () => {
  // Comes before the scan receiver, because a key can only be held if no other listener has taken
  // it first.
  mindHeldKeys();
  const heard: string[] = [];
  const stop = receiveScans((code) => heard.push(code));
  await render(
    <>
      <input aria-label="search" onKeyDown={({ key }) => heard.push(`search ${key}`)} />
      <form
        onSubmit={(event) => {
          event.preventDefault();
          heard.push('paid');
        }}
      >
        <input
          aria-label="received"
          defaultValue="179"
          onKeyDown={({ key }) => key === 'ArrowDown' && heard.push(key)}
        />
      </form>
    </>,
  );
  const field = (name: string) => page.getByRole('textbox', { name }).element() as HTMLInputElement;
  field('search').focus();
  const release = holdKeys();
  await press([DOWN, ...scannerKeys('1 0-0')]);
  await press(scannerKeys('4600439930155'), 5);
  // Tab can't be replayed by a script, so it drops the keys behind it: this Enter must not add a
  // second "paid".
  await press([TAB, ENTER]);
  expect(heard).toEqual([]);

  release();
  // The replay waits until the page rests, so the field selected only now still gets the keys, and
  // they replace 179.
  field('received').select();
  await vi.waitFor(() => expect(heard).toEqual(['ArrowDown', 'paid', '4600439930155']));
  expect([field('search').value, field('received').value]).toEqual(['', '1 0-0']);

  // A window that doesn't come takes with it what was typed for it, but no scan.
  heard.length = 0;
  const giveUp = holdKeys();
  await press(scannerKeys('25'));
  await press(scannerKeys('4600439930155'), 5);
  giveUp(false);
  await vi.waitFor(() => expect(heard).toEqual(['4600439930155']));
  // Nothing is held any more, so this Enter passes straight to the browser and submits the form.
  await press([ENTER]);
  expect([heard.at(-1), field('received').value]).toEqual(['paid', '1 0-0']);
  stop();
});
