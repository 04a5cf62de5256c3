import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { afterAll, expect, it, vi } from 'vitest';
import { TEST_TIME_LIMIT } from '#payments/terminals/pbf/client.ts';
import { startTerminal } from '../stand-ins/unitodi/terminal.ts';
import { openPage, scan, signIn, walkTo } from './cashier.ts';
import { shortenLimit } from './register.ts';
import { openShop } from './shop.ts';

const shop = await openShop();
afterAll(shop.close);
const { at, press, type } = shop;
let page = await shop.start();
await signIn(page);
/**
 * In hundredths: 17 900 is the 179,00 that the receipt shows.
 */
const butter = 17_900;

/** Opens the terminal's section by the keyboard, and goes in. */
async function openSection() {
  await openPage(page, 'Настройки');
  const section = page.getByRole('tab', { name: 'Терминал для карт' });
  // The arrows select tabs as they move, so the loop watches the selection and not the focus.
  while ((await section.getAttribute('aria-selected')) !== 'true') await press('ArrowDown');
  await press('Enter');
}

const isFocused = (id: string) =>
  vi.waitFor(async () => {
    expect(await at(id).evaluate((element) => element === document.activeElement)).toBe(true);
  });

/** Puts butter on the receipt and opens its payment. */
async function serve() {
  await page.getByText('На связи').waitFor();
  const { barcodes } = shop.good('Масло сливочное');
  await scan(page, barcodes[0]!);
  // The exact price also shows that nothing is left over from an earlier receipt.
  await at('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
}

async function payByCard() {
  await serve();
  await at('pay-card').click();
  await at('payment-thanks').waitFor();
}

it('connects a terminal by the keyboard alone, pays also after a restart, and lets it go', async () => {
  const terminal = await startTerminal();
  await openSection();

  async function connectAt(port: string) {
    // The second attempt starts here too, so a failed one has to give the focus back to the
    // vendor.
    await isFocused('vendor-unitodi');
    await press('Enter');
    await isFocused('ip-unitodi');
    // Tab goes on from the address to the port, where selecting the old text lets the typed port
    // replace it.
    await press('Tab', 'Control+a');
    await type(port);
    await press('Enter');
  }
  // It takes the call and never answers.
  const hanging = createServer().listen(0, '127.0.0.1');
  // Port 0 has the system pick a free port, which can be read only once the server listens.
  await once(hanging, 'listening');
  await shortenLimit(page, TEST_TIME_LIMIT);
  await connectAt(String((hanging.address() as AddressInfo).port));
  await page.getByRole('alert').getByText('Терминал не отвечает').waitFor();
  await connectAt(terminal.connection.port);
  await at('pinpad-connected').getByText('Unitodi').waitFor();
  await isFocused('button');

  await openPage(page, 'Продажа');
  await payByCard();
  await shop.register.stop();
  page = await shop.start();
  // Nothing connects the terminal again, so this passes only if the register has kept the
  // connection's settings.
  await payByCard();
  // One pack before the restart and one after it: 2 × 17 900 = 35 800.
  expect(terminal.charged()).toBe(2 * butter);

  await openSection();
  await page.getByRole('button', { name: 'Последний чек' }).click();
  await page.getByRole('dialog').getByText('**** 4242').waitFor();
  await press('Escape');
  await page.getByRole('button', { name: 'Краткий отчёт' }).click();
  await page.getByRole('button', { name: 'Напечатать' }).click();
  await vi.waitFor(() => expect(shop.paper()).toMatch(/КРАТКИЙ ОТЧЁТ\s+Операций: +2/));
  await openPage(page, 'Продажа');

  // Nobody has to say whether a terminal that is off has charged the card.
  await terminal.stop();
  await serve();
  await at('pay-card').click();
  await at('payment-advice').getByText('деньги не списаны').waitFor();
  await press('Escape');

  await openSection();
  await walkTo(page.getByRole('button', { name: 'Отключить терминал' }));
  await press('Enter');
  const question = page.getByRole('dialog', { name: 'Отключить терминал?' });
  await question.waitFor();
  await press('Tab', 'Tab', 'Tab', 'Enter');
  await isFocused('vendor-unitodi');
  hanging.close();
});
