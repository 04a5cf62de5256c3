/*
 * Drives the history screens in a real browser with real key presses, from the search field and
 * list through the operation dialog to returns. Each test renders one component with spy
 * callbacks, presses or clicks as a cashier would, and checks both what is on screen and what the
 * callbacks received. Timing matters here: quick runs of keys are read as a scan, so typed keys
 * are spaced out while scan() sends a code as a scanner does.
 */
import { expect, it, vi } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { pressKeys, scannerKeys } from '#shared/page/scanner.fixture.ts';
import { HistoryDialog } from './dialogs/HistoryDialog.tsx';
import { HistoryPage } from './HistoryPage.tsx';
import type { OperationRow } from './list/OperationTableRow.tsx';
import { ReturnDialog } from './returns/ReturnDialog.tsx';

/**
 * Only index 0 counts as returned, so only that row's accessible name carries the word Возврат.
 */
const row = (index: number): OperationRow => ({
  ...{ id: String(index), index, time: '12:00', name: `Продажа № 1-${index}`, person: 'Соколова А.', payment: 'Cash' },
  ...{ amount: '100,00', returned: index === 0, debt: false, cloud: false },
});

// The spies live outside show(), so every rerender hands the page the same callbacks and the calls
// add up across the whole test.
it('searches once for what was typed, and Enter opens only a hit of the text in the field', async () => {
  const [onSearch, onOpen] = [vi.fn(), vi.fn()];
  const show = (query: string, rows: OperationRow[]) => (
    <HistoryPage
      {...{ rows, query, onSearch, onOpen }}
      loading={false}
      hasMore={false}
      hasAlerts={false}
      onMore={vi.fn()}
      showMainMenu={vi.fn()}
      onRunSync={vi.fn()}
    />
  );
  const { rerender } = await render(show('', [row(0), row(1)]));
  const first = page.getByRole('button', { name: '12:00 Продажа № 1-0 Возврат Соколова А. 100,00' });
  await userEvent.keyboard('{ArrowDown}{ArrowUp}');
  await expect.element(first).toHaveFocus();
  // With two rows the first press reaches the last one and the second has nowhere to go, so the
  // focus must stay there and not wrap round.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(page.getByRole('button', { name: 'Продажа № 1-1' })).toHaveFocus();

  // The second F2 has to make new typing replace the old word: the last search is expected to be
  // сыр alone, not both words joined.
  await userEvent.keyboard('{F2}мёд');
  await userEvent.keyboard('{F2}сыр');
  await expect.poll(() => onSearch.mock.lastCall).toEqual(['сыр']);
  // Passing сыр as the query marks that search as started, and one row makes it the only hit. Its
  // index is 7, which differs from its place in the shown list, 0.
  await rerender(show('сыр', [row(7)]));
  // The field now reads сыры while the row belongs to сыр, so Enter must open nothing. Taking the
  // letter back makes text and query equal again, and the same Enter opens the hit.
  await userEvent.keyboard('ы{Enter}');
  expect(onOpen).not.toHaveBeenCalled();
  await userEvent.keyboard('{Backspace}{Enter}');
  // The argument is the place among the shown rows, 0, and not the index 7 that the row carries.
  expect(onOpen.mock.calls).toEqual([[0]]);
  // The amount lies outside the row's button, so this click reaches onOpen only through the
  // handler on the whole row.
  await page.getByRole('cell', { name: '100,00', exact: true }).click();
  expect(onOpen).toHaveBeenCalledTimes(2);
});

it('runs the first action of a key that can run, once at a time; arrows turn the codes but not in a field', async () => {
  // The promise of save never settles, so its action stays under way and a second press finds it
  // still running.
  const [off, save, told] = [vi.fn(), vi.fn(() => new Promise(() => {})), vi.fn()];
  const onClose = vi.fn();
  await render(
    <HistoryDialog
      id="card"
      title="Продажа"
      actions={[{ label: 'Закрыто', shortcut: 'submit', disabled: true, onClick: off }]}
      bodyActions={[
        { label: 'Записать', shortcut: 'submit', onClick: save },
        { label: 'Добавить', shortcut: 'comment', notice: 'Пока нельзя', onClick: told },
      ]}
      qrCodes={['data:1', 'data:2']}
      closesOnEnter
      onClose={onClose}
    >
      <input aria-label="Поле" />
    </HistoryDialog>,
  );
  // Two codes and two presses: from 1 to 2, then no further. Wrapping round would show 1 / 2.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  await expect.element(page.getByText('← 2 / 2 →')).toBeVisible();
  await page.getByRole('textbox', { name: 'Поле' }).click();
  // Inside the field ArrowLeft belongs to the caret, so the counter must stay at 2 / 2. Control
  // with Enter is pressed twice to try a double run, and Control with D reaches the action that
  // has only a notice to show.
  await userEvent.keyboard('{ArrowLeft}{Control>}{Enter}{Enter}{/Control}{Control>}d{/Control}');
  await expect.element(page.getByText('← 2 / 2 →')).toBeVisible();
  await expect.element(page.getByText('Пока нельзя')).toBeVisible();
  // The disabled action is passed over although it comes first for its key, save runs once for two
  // presses, and the action with a notice shows its text in place of running.
  expect([off, save, told].map(({ mock }) => mock.calls.length)).toEqual([0, 1, 0]);
  // With the notice up and the focus in the field, one Escape must not close the dialog yet; the
  // second does.
  await userEvent.keyboard('{Escape}');
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledTimes(1);
});

it('takes back a part by weight, one marked piece of three and one piece of two', async () => {
  const [onReturn, onClose] = [vi.fn(async () => {}), vi.fn()];
  await render(
    <ReturnDialog
      title="Возврат"
      rows={[
        { name: 'Сыр', unit: 'кг', quantity: 1.5, price: 5000, isFractional: true, codes: [] },
        { name: 'Вода', unit: 'шт', quantity: 3, price: 5000, isFractional: false, codes: ['a1', 'b2', 'c3'] },
        { name: 'Гречка', unit: 'шт', quantity: 2, price: 5000, isFractional: false, codes: [] },
      ]}
      reckon={(parts) => ({ sum: `${parts.size}`, ways: [] })}
      findScanned={async () => ({ rows: [], isMark: false })}
      onReturn={onReturn}
      onClose={onClose}
    />,
  );
  // The number that follows the tick is how many come back.
  // Faster keys come from a scanner.
  const pause = () => new Promise((resolve) => setTimeout(resolve, 80));
  // End and the blank tick the last row, 1 goes into its number, two steps up lead from there to
  // the first row, and the last blank ticks that one.
  for (const key of ['{End}', ' ', '1', '{ArrowUp}', '{ArrowUp}', ' ']) {
    await userEvent.keyboard(key);
    await pause();
  }
  const weight = page.getByRole('textbox', { name: 'Количество: Сыр' });
  // The row feeds the parsed number back into the field, so an unfinished "1," must keep its
  // comma, or the next keys would make 125.
  await weight.fill('1,');
  await userEvent.keyboard('25');
  await expect.element(weight).toHaveValue('1,25');
  // No other number comes back than the typed one.
  await userEvent.keyboard('.{Control>}{Enter}{/Control}');
  // The stray second separator stays visible for the cashier to correct, and Control with Enter on
  // such a text must return nothing; the check on onReturn below covers this press too.
  await expect.element(weight).toHaveValue('1,25.');
  await pause();
  await userEvent.keyboard('{Backspace}');
  await expect.element(weight).toHaveValue('1,25');
  await pause();
  const pieces = page.getByRole('textbox', { name: 'Количество: Гречка' });
  // Half a piece can't come back: 1,5 in a row sold by the piece brings up the alert and blocks
  // the return.
  await pieces.fill('1,');
  await userEvent.keyboard('5{Control>}{Enter}{/Control}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Только целое число');
  expect(onReturn).not.toHaveBeenCalled();
  await pieces.fill('1');

  // This text is a label of the row's checkbox, so clicking it ticks the row and brings up its
  // codes field.
  await page.getByText('из 3 шт').click();
  const codes = page.getByRole('combobox', { name: 'Коды маркировки: Вода' });
  await codes.click();
  // Three Backspaces clear the three codes, so that the b typed next can narrow the list to b2.
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}b');
  await expect.element(page.getByRole('option', { name: 'b2' })).toBeVisible();
  // The open list takes this Escape for itself; the dialog around it must stay open.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  expect(onClose).not.toHaveBeenCalled();
  // The arrow leads back into the suggestions, Enter takes b2, and Control with Enter submits the
  // whole return.
  await userEvent.keyboard('{ArrowDown}{Enter}{Control>}{Enter}{/Control}');
  await expect
    .poll(() => onReturn.mock.calls)
    .toEqual([
      [
        new Map([
          [0, { quantity: 1.25, codes: [] }],
          [1, { quantity: 1, codes: ['b2'] }],
          [2, { quantity: 1, codes: [] }],
        ]),
      ],
    ]);
});

// Nothing clears the choice after a return, so the second call carries the first row as well as
// the second.
it('goes on by Enter from what was chosen, by mouse or by keys', async () => {
  const onReturn = vi.fn(async () => {});
  const sold = (name: string, quantity: number) => ({
    name,
    quantity,
    unit: 'шт',
    price: 5000,
    isFractional: false,
    codes: [],
  });
  await render(
    <ReturnDialog
      title="Возврат"
      rows={[sold('Батон', 1), sold('Гречка', 3)]}
      reckon={(parts) => ({ sum: `${parts.size}`, ways: [] })}
      findScanned={async () => ({ rows: [], isMark: false })}
      onReturn={onReturn}
      onClose={() => {}}
    />,
  );
  await read();
  // In the middle of the row, where nothing stands.
  await page.getByRole('listitem').first().click();
  // The focus is on the ticked box, where a plain Enter submits at once, without a stop at the
  // button.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => onReturn.mock.calls).toEqual([[new Map([[0, expect.objectContaining({ quantity: 1 })]])]]);
  await page.getByText('Гречка').click();
  await userEvent.keyboard('2');
  await new Promise((resolve) => setTimeout(resolve, 80));
  // With more than one row, Enter in a number only moves the focus to the submit button, which is
  // why the count of calls is still 1 here; the next Enter pays.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: /^Вернуть/ })).toHaveFocus();
  expect(onReturn.mock.calls).toHaveLength(1);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => onReturn.mock.calls).toHaveLength(2);
  expect(onReturn.mock.lastCall).toEqual([
    new Map([
      [0, expect.anything()],
      [1, { quantity: 2, codes: [] }],
    ]),
  ]);
});

it.each([1, 3])(
  'keeps the last row of a long sale in sight beside the notice about the card, of which %s were sold',
  async (quantity) => {
    const row = { name: 'Гречка', quantity, unit: 'шт', price: 5000, isFractional: false, codes: [] };
    await render(
      <ReturnDialog
        title="Возврат"
        rows={Array(15).fill(row)}
        reckon={({ size }) => ({
          sum: '50,00',
          ways: [{ label: 'На карту', value: '50,00' }],
          notice: size > 0 ? 'Верните 50,00 в меню терминала. '.repeat(9) : undefined,
        })}
        findScanned={async () => ({ rows: [], isMark: false })}
        onReturn={async () => {}}
        onClose={() => {}}
      />,
    );
    // Ticking the last row makes size 1, so the long notice appears and takes height from the list
    // just when that row has to stay in view.
    await userEvent.keyboard('{End} ');
    await expect.element(page.getByTestId('return-notice')).toBeVisible();
    const last = page.getByTestId('return-row').last().element();
    const { left, top, bottom } = last.getBoundingClientRect();
    // Probes 8 pixels inside the top and bottom edges. If the notice covered the row or it were
    // scrolled away, the element found there would lie outside it, or there would be none.
    for (const y of [top + 8, bottom - 8]) expect(last.contains(document.elementFromPoint(left + 20, y))).toBe(true);
  },
);

const scan = (code: string) => pressKeys(commands.pressKeys, scannerKeys(code));

// A sale of one single piece starts out ticked as a guess. The test follows how a scan drops that
// guess or turns it into a real choice.
it('pays nothing back by Enter after the scan of another piece than the only one left', async () => {
  const onReturn = vi.fn(async () => {});
  await render(
    <ReturnDialog
      title="Возврат"
      rows={[{ name: 'Кеды', quantity: 1, unit: 'шт', price: 5000, isFractional: false, codes: [] }]}
      reckon={() => ({ sum: '5 490,00', ways: [] })}
      findScanned={async (code) => ({ rows: code === '4600000000015' ? [0] : [], isMark: false })}
      onReturn={onReturn}
      onClose={() => {}}
    />,
  );
  const box = page.getByRole('checkbox', { name: 'Кеды' });
  await expect.element(box).toBeChecked();
  // No row matches this code, so the guess is dropped along with the warning, and the submit keys
  // below find nothing to pay for.
  await scan('4600000000022');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Этого товара в продаже нет');
  await expect.element(box).not.toBeChecked();
  await read();
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  expect(onReturn).not.toHaveBeenCalled();
  await scan('4600000000015');
  await expect.element(box).toBeChecked();
  // What the cashier has chosen stays.
  await scan('4600000000022');
  // The warning is back, but the tick now stems from a matching scan and not from a guess, so it
  // survives and Enter pays.
  await expect.element(page.getByRole('alert')).toBeVisible();
  await read();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => onReturn.mock.calls).toEqual([[new Map([[0, { quantity: 1, codes: [] }]])]]);
});
