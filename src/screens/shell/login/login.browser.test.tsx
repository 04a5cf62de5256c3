/*
 * Drives the sign-in page by keyboard in a real browser, with the real model and only the handler
 * of `loginFx` replaced. It checks where the focus goes, which errors stay while one types, and
 * what is sent in the end.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DravikError } from '#api/errors.ts';
import { Login } from './Login.tsx';
import { loginFx } from './model.ts';

const signIn = vi.fn(async (_: { username: string; password: string }) => []);
beforeEach(() => {
  signIn.mockClear();
  loginFx.use(signIn);
});
// A successful sign-in writes the user's name to local storage, which would otherwise reach the
// next test.
afterEach(() => localStorage.clear());

it('names the first empty field until something is typed', async () => {
  await render(<Login />);
  // Nothing is clicked first: the form has put the focus in the user name by itself.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Введите имя пользователя')).toBeVisible();
  await userEvent.keyboard('demo');
  await expect.element(page.getByText('Введите имя пользователя')).not.toBeInTheDocument();
  await expect.element(page.getByLabelText('Имя пользователя')).toHaveValue('demo');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Введите пароль')).toBeVisible();
  await expect.element(page.getByLabelText('Пароль')).toHaveFocus();
  // Both submits had an empty field, so neither may get as far as the effect.
  expect(signIn).not.toHaveBeenCalled();
});

it('keeps the reason of a refusal while the password is typed anew, and sends once', async () => {
  signIn.mockRejectedValueOnce(new DravikError([{ code: 1, error: 'Пользователь заблокирован', moreInfo: '' }]));
  await render(<Login sample={{ username: 'demo', password: 'old' }} />);
  await userEvent.keyboard('{Enter}');
  const reason = page.getByText('Пользователь заблокирован');
  await expect.element(reason).toBeVisible();
  // The refused password is selected, so these keys replace it. Unlike an empty-field error, the
  // refusal stays while one types.
  await userEvent.keyboard('new');
  await expect.element(reason).toBeVisible();
  await userEvent.keyboard('{Enter}');
  // The name is stored only after the effect is done, hence the polling.
  await expect.poll(() => localStorage.getItem('currentUser')).toBe('demo');
  expect(signIn.mock.calls).toEqual([[{ username: 'demo', password: 'old' }], [{ username: 'demo', password: 'new' }]]);
});
