/*
 * Runs the cashier model with a handler that holds its answers back, so that the test can give
 * them out of order.
 */
import { expect, it } from 'vitest';
import * as model from './model.ts';

const named = (lastName: string) => ({ uid: lastName, lastName });

it('takes only the answer to the latest question, and begins each text at its first page', async () => {
  const asked: { search: string; offset: number; answer: (names: string[]) => void }[] = [];
  model.getCashiersFx.use(
    ({ search, offset }) =>
      new Promise((resolve) => {
        const answer = (names: string[]) => resolve({ data: names.map(named), totalCount: names.length });
        asked.push({ search, offset, answer });
      }),
  );
  model.mount();
  // Moving off the first page matters: the new text below then resets the offset from 100 to 0,
  // and that change asks the third question.
  model.setOffset(100);
  model.setSearch('ив');
  expect(asked.map(({ search, offset }) => [search, offset])).toEqual([
    ['', 0],
    ['', 100],
    ['ив', 0],
  ]);
  asked[2]!.answer(['Иванова']);
  // This answer carries order 2 while the last is 3, so the stores ignore it.
  asked[1]!.answer(['Яковлев']);
  // Lets the promise callbacks run before the stores are read.
  await new Promise((resolve) => setTimeout(resolve));
  expect(model.$cashiers.getState()).toEqual([named('Иванова')]);
  expect(model.$listedSearch.getState()).toBe('ив');

  model.openModal();
  // Choosing a cashier also closes the window opened just above.
  model.setActiveCashier(named('Иванова'));
  expect([model.cashiersUI.isCashierDialogOpened(), new model.CashierService().getActiveCashier()]).toEqual([
    false,
    named('Иванова'),
  ]);
});
