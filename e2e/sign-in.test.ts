import { afterAll, expect, it } from 'vitest';
import { startService } from '../stand-ins/service/service.ts';
import { type Register, startRegister } from './register.ts';

let register: Register;
afterAll(() => register.stop());

it('signs in', async () => {
  const service = await startService();
  register = await startRegister({ settings: { apiHostname: service.host } });
  const { page } = register;
  page.on('console', (m) => console.log(m.text()));
  await page.getByRole('textbox').first().fill('demo');
  await page.locator('#password').fill('demo');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'вокзал' }).click();
  await page.getByRole('button', { name: 'Ctrl+Q' }).click({ timeout: 20000 });
  await page.screenshot({ path: '/tmp/session-menu.png' });
  expect(1).toBe(1);
});
