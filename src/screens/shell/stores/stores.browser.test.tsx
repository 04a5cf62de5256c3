/*
 * Checks the choice of a store against the real effector model, with only the login request
 * replaced. Each sign-in makes a scope of its own, so no choice leaks from one test into another.
 * The component gets that scope through `Provider`, and the tests read the result from the same
 * scope.
 */
import { allSettled, fork } from 'effector';
import { Provider } from 'effector-react';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ServiceStore } from '#api/contract.ts';
import { loginFx } from '../login/model.ts';
import { $selectedStore } from './model.ts';
import { StoreSelection } from './StoreSelection.tsx';

/**
 * Ids count on while names start over after 50, so only the id shows which of two stores with one
 * name was chosen.
 */
const stores = (count: number): ServiceStore[] =>
  Array.from({ length: count }, (_, number) => ({
    id: String(number),
    name: `Точка ${number % 50}`,
    state: {},
    environment: {},
  }));

async function signIn(count: number) {
  const scope = fork({ handlers: [[loginFx, () => stores(count)]] });
  // Waits until the login and everything it sets off in the scope have settled, so the list is
  // complete before the first drawing.
  await allSettled(loginFx, { scope, params: { username: 'demo', password: 'demo' } });
  return scope;
}

it('opens the right store of the third page, though names repeat', async () => {
  const scope = await signIn(120);
  const onSelect = vi.fn();
  await render(
    <Provider value={scope}>
      <StoreSelection error="" loading={false} onSelect={onSelect} cancelText="Выйти" onCancel={() => {}} />
    </Provider>,
  );
  const forward = page.getByRole('button', { name: 'Следующая страница' });
  await forward.click();
  await forward.click();
  // 120 stores at 50 a page leave 20 for the third.
  expect(page.getByRole('listitem').elements()).toHaveLength(20);
  await page.getByRole('button', { name: 'Точка 7', exact: true }).click();
  expect(onSelect).toHaveBeenCalledOnce();
  // The eighth row of a page that starts at 100 is position 107; a lookup by name would have found
  // store 7.
  expect(scope.getState($selectedStore)?.id).toBe('107');
});

// A disabled button cannot hold the focus. When loading ends, the list has to give it back to the
// refused store, here the second row, and not to the first.
it('lets Enter try the store again that was refused', async () => {
  const scope = await signIn(3);
  const choice = (loading: boolean) => (
    <Provider value={scope}>
      <StoreSelection error="" loading={loading} onSelect={() => {}} cancelText="Выйти" onCancel={() => {}} />
    </Provider>
  );
  const { rerender } = await render(choice(false));
  const store = page.getByRole('button', { name: 'Точка 1' });
  await store.click();
  await rerender(choice(true));
  await expect.element(store).toBeDisabled();
  await rerender(choice(false));
  await expect.element(store).toHaveFocus();
});

it('chooses the only store, and forgets the choice with new login data', async () => {
  // Nothing is clicked here: a list of one selects position 0 by itself, while a list of three
  // leaves the choice at null.
  expect((await signIn(1)).getState($selectedStore)?.id).toBe('0');
  expect((await signIn(3)).getState($selectedStore)).toBeNull();
});
