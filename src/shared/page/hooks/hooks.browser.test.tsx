/*
 * Tests three hooks by drawing them again with new arguments: what they return or call must follow
 * the rule of each, be it the first map, the rested value or the latest handler.
 */
import { configureStore, createSlice } from '@reduxjs/toolkit';
import { Provider } from 'react-redux';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { renderHook } from 'vitest-browser-react';
import { useActions } from './use-actions.ts';
import { useDebouncedValue } from './use-debounced-value.ts';
import { useDocumentKeyDown } from './use-document-key-down.ts';

test('bound actions reach the nearest store, keep their types and the first map', async () => {
  const counter = createSlice({
    name: 'counter',
    initialState: 0,
    reducers: { add: (sum, { payload }: { payload: number }) => sum + payload },
  });
  const store = configureStore({ reducer: counter.reducer });
  // The spread makes a new map at each drawing, so the same result after rerender shows that the
  // hook holds on to its first one.
  const { result, rerender } = await renderHook(() => useActions({ ...counter.actions }), {
    wrapper: ({ children }) => <Provider store={store}>{children}</Provider>,
  });
  const first = result.current;
  first.add(2);
  await rerender();
  expect(store.getState()).toBe(2);
  expect([result.current === first, first.add.type]).toEqual([true, 'counter/add']);
});

test('a value counts once it has rested', async () => {
  const { result, rerender } = await renderHook((text?: string) => useDebouncedValue(text, 50), { initialProps: 'a' });
  await rerender('ab');
  await rerender('abc');
  // Each new text clears the timer of the one before, so "ab" never comes out; "a" stands until
  // "abc" has rested for 50 milliseconds.
  expect(result.current).toBe('a');
  await expect.poll(() => result.current).toBe('abc');
});

test('the latest handler hears the keys, in the capture phase before any control, until the view goes', async () => {
  const heard: string[] = [];
  const control = document.body.appendChild(document.createElement('input'));
  control.addEventListener('keydown', (event) => {
    heard.push('control');
    // A listener in the bubbling phase on the document would hear nothing after this, so "latest"
    // in the list proves the capture phase.
    event.stopPropagation();
  });
  const { rerender, unmount } = await renderHook((name = '') => useDocumentKeyDown(() => heard.push(name), true), {
    initialProps: 'first',
  });
  await rerender('latest');
  control.focus();
  await userEvent.keyboard('a');
  await unmount();
  await userEvent.keyboard('a');
  // The second press comes after unmount and leaves only the control's entry. "first" is missing
  // because the listener reads the handler from a ref that each drawing renews.
  expect(heard).toEqual(['latest', 'control', 'control']);
  control.remove();
});
