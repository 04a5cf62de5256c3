import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { appNotify, getContainer, getLastShownId, removeContainer, setLastShownId } from './app-notify.tsx';

afterEach(() => {
  removeContainer();
  localStorage.clear();
});

test('shows one notice at the top, which can be closed for good or not at all', async () => {
  expect(getLastShownId()).toBeNull();
  appNotify({ type: 'danger', children: 'Обновите кассу' });
  await expect.element(page.getByText('Обновите кассу')).toBeVisible();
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

  appNotify({ type: 'info', children: 'Ещё одна' });
  await expect.element(page.getByText('Ещё одна')).toBeVisible();
});
