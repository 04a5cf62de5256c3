/*
 * Takes a fresh register from a refused password through sign-in and the choice of a store to the
 * opening of a shift, with a picture at the stops on the way. Steps wait for something on the
 * screen where they can and for a fixed time elsewhere. The register is held outside the scenario,
 * so that `afterAll` can stop it however the scenario ends.
 */
import { afterAll, expect, it } from 'vitest';
import { startService } from '../stand-ins/service/service.ts';
import { type Register, startRegister } from './register.ts';

let register: Register;
afterAll(() => register.stop());

it('signs in', async () => {
  const service = await startService();
  const { mkdtempSync } = await import('node:fs');
  const folder = mkdtempSync('/tmp/sess-');
  register = await startRegister({
    folder,
    settings: { apiHostname: service.host, testRegisterPaper: folder + '/paper.txt' },
  });
  const { page } = register;
  await page.setViewportSize({ width: 1366, height: 768 });
  const shot = (name: string) => page.screenshot({ path: `/tmp/shots/${name}.png` });
  page.on('pageerror', (m) => console.log(m.message));
  // A wait for something that does not come up gives up after 8 seconds, and the scenario goes on
  // to its `finally`.
  page.setDefaultTimeout(8000);
  try {
    await page.getByLabel('Имя пользователя').fill('demo');
    await shot('login');
    await page.getByLabel('Пароль').fill('bad');
    await page.keyboard.press('Enter');
    // The alert shows that the first password was refused; filling the field again replaces it.
    await page.getByRole('alert').first().waitFor();
    await shot('login-wrong');
    await page.getByLabel('Пароль').fill('demo');
    await page.keyboard.press('Enter');
    await page.getByRole('button', { name: 'вокзал' }).waitFor();
    await shot('stores');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await page.waitForTimeout(150);
    await shot('loading');
    await page.getByRole('button', { name: 'Ctrl+Q' }).waitFor();
    await page.waitForTimeout(1000);
    await shot('sale');
    await page.keyboard.press('Control+q');
    await page.waitForTimeout(300);
    await shot('menu');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await page.waitForTimeout(300);
    await shot('shift-closed');
    await page.keyboard.press('Control+Enter');
    await page.waitForTimeout(300);
    await page.keyboard.type('1000');
    await shot('shift-opening');
    await page.keyboard.press('Enter');
    await page.waitForTimeout(1500);
    await shot('shift-open');
  } finally {
    // A failed step comes here too, so the last picture shows where it stopped, and the log gives
    // the register's errors, each cut to 600 characters.
    await shot('end');
    console.log(
      register
        .log()
        .filter((r) => r.level === 'error')
        .map((r) => JSON.stringify(r).slice(0, 600))
        .join('\n'),
    );
  }
  expect(1).toBe(1);
});
