import { afterAll, expect, it } from 'vitest';
import type { Globals } from '../src/page/globals.ts';
import { chooseInMenu, scan, signIn } from './cashier.ts';
import { openShop } from './shop.ts';

declare const fr: Globals['fr'];

const shop = await openShop();
afterAll(shop.close);
const { at, good, holds } = shop;
const page = await shop.start();
await signIn(page);
const butter = good('Масло сливочное');

/** The register takes so long over the first product of the next receipt. */
const delayFirst = (delay: number) =>
  page.evaluate((fault) => fr.calls.send('loadFrSettingsFile', { settingsFile: { failNext: fault } }), {
    operation: 'clearMarks',
    delay,
  } as const);

async function clear() {
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await holds();
}

it.each([
  ['a discount', ['F4', '1', '0', 'Enter'], '161,10'],
  ['a quantity', ['ArrowRight', 'Enter', '3', 'Enter'], '537,00'],
  ['taking the row out', ['ArrowRight', 'Delete'], '0,00'],
])('%s that is keyed before the scanned row is there means that row', async (_name, keys, total) => {
  await delayFirst(900);
  await scan(page, butter.barcodes[0]!);
  for (const key of keys) {
    await page.keyboard.down(key);
    await page.keyboard.up(key);
    await page.waitForTimeout(75);
  }
  await shop.shows('receipt-total', total);
  expect(await at('searchbar').inputValue()).toBe('');
  if (total !== '0,00') await clear();
});
