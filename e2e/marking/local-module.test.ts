/*
 * Takes a shop whose marking service can be cut off and a local module that starts out not
 * configured. Opening the page has to bring the module to `ready`; then, with the connection
 * dropped, a blocked pack is refused and a good one is sold on the module's answer. The module is
 * started with the shop's own codes.
 */
import { afterAll, expect, it } from 'vitest';
import { startLocalModule } from '../../stand-ins/marking/local-module.ts';
import { codeOf, MARKED_SAMPLES } from '../../stand-ins/marking/sample-goods.ts';
import { editNewest, payCash, scan, signIn } from '../cashier.ts';
import { openShop } from '../shop.ts';

const water = MARKED_SAMPLES[2]!;

const shop = await openShop();
const localModule = await startLocalModule(shop.codes);
afterAll(async () => {
  await shop.close();
  await localModule.stop();
});
localModule.control.state = 'not_configured';
shop.service.shop.stores[0]!.settings.localModuleSettings = {
  url: localModule.url,
  auth: btoa(localModule.control.login),
};
const page = await shop.start();
await signIn(page);

it('an unconfigured module gets itself ready and checks when the internet is gone', async () => {
  const notice = page.getByTestId('local-module-notice');
  await notice.waitFor();
  await notice.waitFor({ state: 'detached' });
  expect(localModule.control.state).toBe('ready');

  shop.marking.control.fault = 'drop';
  await scan(page, codeOf(water, 'BLOCK1'));
  await page.getByText(/^Розничная продажа товара заблокирована/).waitFor();
  await editNewest(page);
  await page.keyboard.press('Control+Delete');
  await page.getByText('Чек пуст').waitFor();

  await scan(page, codeOf(water, 'GOOD1'));
  await payCash(page);
  // The `s` flag lets `.*` cross line breaks, so both parts may stand on different printed lines.
  expect(shop.paper()).toMatch(/GOOD1.*&Inst=/s);
});
