/*
 * Runs the search dialog, its table and the creation dialog in a real browser, with the searches
 * and saves replaced by promises that the tests settle when they choose. That makes the awkward
 * orders repeatable: an old answer after a new one, a buyer created after the dialog is gone, a
 * save that fails twice. Input goes through the keyboard and the page, so focus and key handling
 * are covered too.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LocalCounterparty } from '#shared/domain/counterparty.ts';
import { CounterpartySearchModal } from './CounterpartySearchModal.tsx';
import { CounterpartySearchTable } from './CounterpartySearchTable.tsx';
import { CreateCounterpartyModal } from './CreateCounterpartyModal.tsx';
import type { FoundCounterparties } from './use-counterparty-search.ts';

/**
 * The name doubles as the id, which is the row's key, so names within one answer have to differ.
 */
const found = (...names: string[]): FoundCounterparties => ({
  isOffline: true,
  total: names.length,
  rows: names.map((name) => {
    const counterparty = { id: name, name, debt: 100 };
    return { counterparty, buyer: new LocalCounterparty(counterparty) };
  }),
});
/**
 * The first row is the header and is dropped; the first cell of the others is the name.
 */
const names = () =>
  page
    .getByRole('row')
    .elements()
    .slice(1)
    .map((row) => row.querySelector('td')?.textContent);

beforeEach(() => page.viewport(1366, 768));

test('only the newest search counts, and Enter takes the marked buyer', async () => {
  // Holds the resolver of each search by its text, so that the test decides which is answered
  // first.
  const answers: Record<string, (answer: FoundCounterparties) => void> = {};
  const search = (text: string) =>
    new Promise<FoundCounterparties>((resolve) => {
      answers[text] = resolve;
    });
  const onSelect = vi.fn();
  await render(<CounterpartySearchModal search={search} create={vi.fn()} onSelect={onSelect} onClose={() => {}} />);
  await userEvent.keyboard('ки');
  await vi.waitFor(() => expect(answers.ки).toBeDefined());
  answers.ки!(found('Кириллов', 'Кислов'));
  // The older search, for the empty text, is answered last and must not replace the newer rows. It
  // has to have been asked by now, or there would be no resolver to call.
  answers['']!(found('Абрамова'));
  await vi.waitFor(() => expect(names()).toEqual(['Кириллов', 'Кислов']));
  // The lookup has marked the first row already, so one step down leads to the second.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ name: 'Кислов' }));
});

test('a buyer who was created too late is nobody’s', async () => {
  const onSelect = vi.fn();
  const buyer = new LocalCounterparty({ id: 'Ким', name: 'Ким' });
  const answers: (() => void)[] = [];
  // The promise stays open until the test calls the stored function.
  const create = () => new Promise<LocalCounterparty>((resolve) => answers.push(() => resolve(buyer)));
  const search = async () => found();
  const { unmount } = await render(
    <CounterpartySearchModal search={search} create={create} onSelect={onSelect} onClose={() => {}} />,
  );
  await userEvent.keyboard('Ким');
  await expect.element(page.getByText('Никого не нашли')).toBeVisible();
  // An empty, settled list turns Enter into the way to the creation form.
  await userEvent.keyboard('{Enter}');
  await page.getByTestId('create-counterparty-submit').click();
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  await unmount();
  // The answer comes when the dialog is already gone.
  answers.pop()!();
  // That nothing happens can't be waited for, so the late answer gets 50 ms to do harm.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(onSelect).not.toHaveBeenCalled();
});

// The first row has the menu switched on without debts: it must add no column.
test.each([
  [false, true, ['Имя', 'Карта', 'Телефон', 'Эл. почта', 'Скидка']],
  [true, false, ['Имя', 'Карта', 'Телефон', 'Скидка', 'Долг']],
  [true, true, ['Имя', 'Карта', 'Телефон', 'Скидка', 'Долг', '']],
])('the columns with debts %s and their menu %s', async (debtPaymentEnabled, payOffDebtMenuEnabled, titles) => {
  const table = (name: string, batchVersion: number, selectCounterParty = () => {}) => (
    <CounterpartySearchTable
      {...{ debtPaymentEnabled, payOffDebtMenuEnabled, batchVersion, selectCounterParty }}
      batch={found(name)}
      selectedPos={0}
      inProgress={false}
      onPayOffDebt={() => {}}
    />
  );
  const select = vi.fn();
  const { rerender } = await render(table('Ким', 1));
  expect(
    page
      .getByRole('columnheader')
      .elements()
      .map((cell) => cell.textContent),
  ).toEqual(titles);
  // The rows and the handler are new, but the version is still 1. The old name has to stay, while
  // the click on it must reach the new handler.
  await rerender(table('Ли', 1, select));
  expect(names()).toEqual(['Ким']);
  await page.getByText('Ким').click();
  expect(select).toHaveBeenCalledOnce();
});

test('a failed save keeps what was typed, and repeats it under the same id', async () => {
  // Each save is refused, so both attempts take the path of failure.
  const onCreate = vi.fn((..._: string[]) => Promise.reject(new Error('нет места')));
  await render(<CreateCounterpartyModal onClose={() => {}} onCreate={onCreate} />);
  const save = page.getByTestId('confirm-create-cp');
  await expect.element(save).toBeDisabled();
  await page.getByLabelText('Фамилия').fill(' Ким ');
  await page.getByLabelText('Телефон').fill('+7 916 123-45-67');
  await save.click();
  await expect.element(page.getByTestId('alert')).toHaveTextContent('Покупатель не сохранён');
  await save.click();
  await vi.waitFor(() => expect(onCreate).toHaveBeenCalledTimes(2));
  const [first, second] = onCreate.mock.calls;
  // Equal in full, the id included: a repeated save must not make a second customer.
  expect(second).toEqual(first);
  // The id is left out, being different on each run. The name is trimmed, and the phone loses its
  // spaces but keeps its hyphens.
  expect(first!.slice(1)).toEqual(['Ким', '+7916123-45-67', '', '', '', '', '', 'Ким', '', '', 'UNCHECKED']);
});
