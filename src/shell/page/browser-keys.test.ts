/*
 * Checks `isBrowserKey` against shortcuts written as text, each turned into the fields of a key
 * event.
 */
import { expect, it } from 'vitest';
import { isBrowserKey } from './browser-keys.ts';

const isTaken = (keys: string) => {
  // The code must come last: "Ctrl+Shift+KeyT" gives KeyT with `ctrlKey` and `shiftKey` set.
  const parts = keys.split('+');
  const has = (name: string) => parts.includes(name);
  return isBrowserKey({
    code: parts.at(-1)!,
    ctrlKey: has('Ctrl'),
    metaKey: false,
    altKey: has('Alt'),
    shiftKey: has('Shift'),
  });
};

it('knows the keys that a browser takes for itself, and leaves it those of the menus', () => {
  const search = ['F3', 'F5', 'Ctrl+F5', 'Ctrl+KeyF', 'Ctrl+KeyP', 'Ctrl+KeyS', 'Ctrl+KeyD', 'Ctrl+KeyE', 'Ctrl+KeyW'];
  const zoom = ['Ctrl+Equal', 'Ctrl+Minus', 'Ctrl+NumpadAdd', 'Ctrl+Shift+KeyT'];
  // Comparing the misjudged keys with an empty list makes a failure name them.
  expect([...search, ...zoom].filter((keys) => !isTaken(keys))).toEqual([]);
  const edit = ['Ctrl+KeyZ', 'Ctrl+Shift+KeyZ', 'Ctrl+KeyY', 'Ctrl+KeyX', 'Ctrl+KeyC', 'Ctrl+KeyV', 'Ctrl+KeyA'];
  const view = ['Ctrl+KeyR', 'Ctrl+Shift+KeyR', 'Ctrl+Shift+KeyI', 'F11', 'Ctrl+Digit0'];
  // Ctrl+KeyE is taken above, but Alt rules Ctrl+Alt+KeyE out first; KeyF without Ctrl is plain
  // typing.
  const text = ['KeyF', 'Ctrl+ArrowLeft', 'Ctrl+Backspace', 'Ctrl+Alt+KeyE', 'Alt+F4'];
  expect([...edit, ...view, ...text].filter(isTaken)).toEqual([]);
});
