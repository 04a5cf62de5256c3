/*
 * Checks in a real browser what the cashier sees of notices and fiscal errors. Both tests use one
 * document and one localStorage, which outlive a test, so the cleanup has to remove the notice and
 * the stored id.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AlertContainer } from '#ui-kit/index.ts';
import { appNotify, getContainer, getLastShownId, removeContainer, setLastShownId } from './app-notify.tsx';
import { handleResponseSpecialError } from './special-errors.ts';

afterEach(() => {
  removeContainer();
  localStorage.clear();
});

test('shows one notice at the top, which can be closed for good or not at all', async () => {
  expect(getLastShownId()).toBeNull();
  appNotify({ type: 'danger', children: 'Обновите кассу' });
  await expect.element(page.getByText('Обновите кассу')).toBeVisible();
  // Without onClose a notice has no button.
  expect(page.getByRole('button').elements()).toEqual([]);

  const onClose = () => {
    setLastShownId('2');
    removeContainer();
  };
  appNotify({ type: 'info', children: 'Есть новая версия', onClose });
  await expect.element(page.getByText('Есть новая версия')).toBeVisible();
  expect(page.getByText('Обновите кассу').elements()).toEqual([]);
  expect(document.body.firstElementChild).toBe(getContainer());
  await page.getByRole('button').click();
  expect([getContainer(), getLastShownId()]).toEqual([null, '2']);

  // The click removed the container, so this call has to bring up a new one.
  appNotify({ type: 'info', children: 'Ещё одна' });
  await expect.element(page.getByText('Ещё одна')).toBeVisible();
});

test('shows what the fiscal API wants the cashier to know, and nothing else of it', async () => {
  const errors = [
    { code: 1, error: 'Чек не напечатан' },
    { code: 1094, error: 'Ошибка ККТ' },
  ];
  // 400 fails on its status, and 504 brings no errors. 412 counts through its second entry, 1094,
  // while the alert shows the text of the first.
  const answers = [{ status: 400, data: { errors } }, { status: 504 }, { status: 412, data: { errors } }];
  expect(answers.map(handleResponseSpecialError)).toEqual([false, false, true]);
  // The alert was raised before this container is rendered and must still appear.
  await render(<AlertContainer />);
  await expect.element(page.getByText('Чек не напечатан')).toBeVisible();
});
