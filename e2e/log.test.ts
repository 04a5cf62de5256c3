/*
 * Clicks a button on the register's page that prints a sale through `fr`, then reads the
 * register's log: the click, the request and its answer must stand there once each and in that
 * order, and the secrets given in the settings must stand nowhere.
 */
import { expect, it } from 'vitest';
import type { Bridge } from '../src/page/bridge.ts';
import { saleOf } from './fiscal/sale.ts';
import { startRegister } from './register.ts';

declare const fr: Bridge['fr'];

it('tells a click, the receipt and its answer in one file, in order and without secrets', async () => {
  const register = await startRegister({ settings: { tokenEPOS: 'S3CRET', piritPassword: 'S3CRET' } });
  await register.page.evaluate(async (sale) => {
    await fr.calls.makeFRprovider('test', []);
    await fr.calls.send('connectAsync', { address: '', port: '', config: {} });
    const button = document.createElement('button');
    button.textContent = 'Продать';
    button.dataset.logId = 'Sale/Pay';
    // The button goes only when the receipt has resolved, so its detachment below means the
    // printing is over.
    button.onclick = () => void fr.calls.receipt(sale).then(() => button.remove());
    document.body.append(button);
  }, saleOf());
  const button = register.page.getByRole('button', { name: 'Продать' });
  await button.click();
  await button.waitFor({ state: 'detached' });
  await register.stop();
  const told = register.log().map(({ message }) => message);
  const steps = ['Sale/Pay: click', 'Формирование чека', 'Чек сформирован'];
  expect(told.filter((message) => steps.includes(message))).toEqual(steps);
  expect(JSON.stringify(register.log())).not.toContain('S3CRET');
});
