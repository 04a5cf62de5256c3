/*
 * Connects three makers' registers in turn through the settings of one shop, each over USB, and
 * sells a pack of butter on each. A last test restarts the shop for another country and checks
 * that an unsupported VAT rate stops a card payment. The tests share the shop and the page, and
 * the last one needs the register that the rows have left connected.
 */
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { PlayedRegister } from '../../stand-ins/native/register.ts';
import { letRegisterGo, openPage, scan, signIn } from '../cashier.ts';
import { newFolder, playRegisters } from '../register.ts';
import { openShop } from '../shop.ts';

const folder = newFolder();
const shop = await openShop({
  hasCardTerminal: true,
  settings: { testRegisterPaper: undefined },
  env: playRegisters(join(folder, 'register')),
});
afterAll(shop.close);
const { good } = shop;
let page = await shop.start();
await signIn(page);

// Rows run in order: only the first meets a shop without a register, and each later one lets go of
// the register before it.
it.each([
  { maker: 'АТОЛ', library: 'libfptr10', model: 'АТОЛ 30Ф', isFirst: true },
  { maker: 'АТОЛ (прежний драйвер)', library: 'libfptr', model: 'АТОЛ FPrint-22ПТК' },
  { maker: 'Пирит', library: 'PiritLib', model: 'PIRIT 2F' },
])('a shop connects its $model and sells on it', async ({ maker, library, model, isFirst }) => {
  await openPage(page, 'Настройки');
  await page.getByRole('tab', { name: 'Фискальный регистратор' }).click();
  if (isFirst) await page.getByRole('button', { name: maker, exact: true }).press('Enter');
  else await letRegisterGo(page, maker);
  await page.getByLabel('Как подключена').selectOption('usb');
  await page.keyboard.press('Enter');
  await page.getByText(model).waitFor();

  await openPage(page, 'Продажа');
  const butter = good('Масло сливочное');
  await scan(page, butter.barcodes[0]!);
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await page.keyboard.press('Control+Enter');
  await page.getByTestId('payment-due').waitFor();
  await page.keyboard.press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
  await page.keyboard.press('Enter');
  // Read from the file that the played library keeps under the prefix given to the shop, such as
  // `register-PiritLib.json`.
  const { paper } = new PlayedRegister(join(folder, `register-${library}.json`)).memory;
  // The folder is new and each library has a memory of its own, so one sale means exactly one
  // receipt.
  expect(paper.filter((text) => text.includes('ИТОГ 179.00'))).toHaveLength(1);
});

it('charges no card for the VAT of a country that its register was not made for', async () => {
  await shop.register.stop();
  page = await shop.start({ country: 'kz' });
  await page.getByText('На связи').waitFor();
  await scan(page, good('Масло сливочное').barcodes[0]!);
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await page.keyboard.press('Control+Enter');
  // Also before he says how he pays.
  await page.getByTestId('payment-advice').getByText('ККТ не поддерживает ставку НДС позиции.').waitFor();
  await page.getByTestId('pay-card').click();
  // Time for a wrong charge to reach the terminal, as there is no event to wait for when none is
  // made.
  await page.waitForTimeout(1000);
  await page.getByTestId('payment-advice').getByText('ККТ не поддерживает ставку НДС позиции.').waitFor();
  // The rows above pay in cash, so a sum other than zero could come only from this payment.
  expect(shop.terminal.charged()).toBe(0);
});
