/*
 * Draws two views of one dialog store and changes its parts in turn, to see that each view shows
 * its own part.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { useSelector } from './use-dialog-store.ts';

const store = new DialogStore({ goods: ['tea', 'salt'], open: false });
let drawn = 0;

function Open() {
  drawn += 1;
  return <p>{String(useSelector(store, (state) => state.open))}</p>;
}

function ShortNames() {
  // filter answers a new list at every call, which React would take for endless change if
  // useSelector didn't keep the result for each state.
  return <b>{useSelector(store, (state) => state.goods.filter((name) => name.length < 4)).join()}</b>;
}

test('a view follows its part of a dialog store, also through a selector that makes new lists', async () => {
  const screen = await render(
    <>
      <Open />
      <ShortNames />
    </>,
  );
  const before = drawn;
  store.updateState((state) => {
    state.goods.push('oil');
  });
  await expect.element(screen.getByText('tea,oil')).toBeVisible();
  // The other view already shows the new goods, so the update has gone through, and Open was not
  // drawn for it.
  expect(drawn).toBe(before);
  store.updateState((state) => {
    state.open = true;
  });
  await expect.element(screen.getByText('true')).toBeVisible();
});
