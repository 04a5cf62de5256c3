/*
 * Drives the whole expense receipt in a browser, by keyboard and mouse, as a cashier would. One
 * test follows the ways out of the window, the other the links between type, unit, quantity and
 * total. Fields are found by their spoken names, which carry the row number counted from 1.
 */
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { ExpenseReceipt } from './index.ts';

const dialog = (name: string) => page.getByRole('dialog', { name });
/**
 * Exact, so that a label can't match a longer one that contains it, such as position 1 within
 * position 10.
 */
const field = (label: string) => page.getByLabelText(label, { exact: true });

it('goes without a word while it is empty, and asks before a comment is lost', async () => {
  // The mock doesn't unmount anything, so the same window is still there after the first close and
  // the test can go on with it.
  const onClose = vi.fn();
  await render(<ExpenseReceipt isFiscalAllowed onSubmit={async () => {}} onClose={onClose} />);
  await expect.element(field('Название позиции 1')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledTimes(1);

  await page.getByRole('button', { name: 'Комментарий' }).click();
  await expect.element(page.getByTestId('description-input')).toHaveFocus();
  await userEvent.keyboard('Для офиса{Escape}');
  await expect.element(dialog('Закрыть расход?')).toBeVisible();
  await read();
  // Enter falls on the button that returns to editing, which has the focus: the text stays and the
  // cursor goes back to it.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByTestId('description-input')).toHaveValue('Для офиса');
  await expect.element(page.getByTestId('description-input')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: 'Закрыть', exact: true }).last().click();
  // Polled, because the dialog calls `onClose` only in the next animation frame.
  await expect.poll(() => onClose.mock.calls.length).toBe(2);
});

it('a unit keeps to its type and its quantity to the unit, also when a row above goes', async () => {
  const onSubmit = vi.fn(async () => {});
  await render(<ExpenseReceipt isFiscalAllowed={false} onSubmit={onSubmit} onClose={() => {}} />);
  const choose = async (label: string, option: string) => {
    await field(label).click();
    await page.getByRole('option', { name: option, exact: true }).click();
  };
  await read();
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(page.getByText('Напишите, за что')).toBeVisible();
  // Typing clears the message, and Enter moves on to the price without leaving a line break in the
  // name.
  await userEvent.keyboard('Окна{Enter}');
  await expect.element(page.getByText('Напишите, за что')).not.toBeInTheDocument();
  await expect.element(field('Название позиции 1')).toHaveValue('Окна');
  await expect.element(field('Цена позиции 1')).toHaveFocus();
  await field('Цена позиции 1').fill('12,34');
  await page.getByRole('button', { name: 'Добавить позицию' }).click();
  await userEvent.keyboard('Яблоки');
  await field('Цена позиции 2').fill('100');
  await choose('Единица измерения позиции 2', 'кг');
  await field('Количество позиции 2').fill('2,5');
  // 12,34 for one piece plus 100 × 2,5 = 250 makes 262,34.
  await expect.element(page.getByTestId('expense-total')).toHaveTextContent('Итого 262,34');

  // The second row becomes the first and has to bring its own quantity and unit along.
  await page.getByRole('button', { name: 'Удалить позицию 1' }).click();
  await expect.element(field('Количество позиции 1')).toHaveValue('2,500');
  await expect.element(field('Единица измерения позиции 1')).toHaveTextContent('кг');
  await choose('Тип позиции 1', 'Услуга');
  // A service can't be measured in кг, so the unit falls back to шт, and 2,5 is rounded to 3: 3 ×
  // 100 = 300.
  await expect.element(field('Единица измерения позиции 1')).toHaveTextContent('шт');
  await expect.element(page.getByTestId('expense-total')).toHaveTextContent('Итого 300,00');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  // Without the fiscal question, Ctrl+Enter reaches `onSubmit` directly.
  await expect.poll(() => onSubmit.mock.calls.length).toBe(1);
});
