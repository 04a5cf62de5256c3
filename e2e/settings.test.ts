/*
 * Sets up the register's devices and language through the settings pages and proves each by using
 * it. The first test connects a card terminal, sells through it, prints its report and disconnects
 * it. The second starts in the terminal section where the first one ended, connects another
 * terminal, a printer and scales, and changes the language, which ends the register. After a new
 * start, one sale by weight shows that all of it was kept.
 */
import { once } from 'node:events';
import { readdirSync, renameSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { basename } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { ANSWER_LIMIT } from '#payments/terminals/pbf/client.ts';
import { startTerminal } from '../stand-ins/unitodi/terminal.ts';
import { openPage, scan, signIn, walkTo } from './cashier.ts';
import { changeLimits, newFolder } from './register.ts';
import { openShop } from './shop.ts';

const printer = newFolder();
const terminal = await startTerminal();
const shop = await openShop({ settings: { testPrinterFolder: printer } });
afterAll(shop.close);
const { at, good, press, type } = shop;
let page = await shop.start();
await signIn(page);

/** Opens the terminal's section by the keyboard, and goes in. */
async function openTerminal() {
  await openPage(page, 'Настройки');
  const section = page.getByRole('tab', { name: 'Терминал для карт' });
  while ((await section.getAttribute('aria-selected')) !== 'true') await press('ArrowDown');
  await press('Enter');
}

/**
 * Focus may move some time after the key that causes it, so the check is repeated until it holds.
 */
const isFocused = (id: string) =>
  vi.waitFor(async () => {
    expect(await at(id).evaluate((element) => element === document.activeElement)).toBe(true);
  });

/** From the section on, where no terminal is connected. */
async function connectAt(port: string) {
  // Waiting for this focus makes sure that the keys below reach the right controls. It also shows
  // that a failed attempt leads back to the choice of terminal, since the first test connects
  // twice in a row.
  await isFocused('vendor-unitodi');
  await press('Enter');
  await isFocused('ip-unitodi');
  await press('Tab', 'Control+a');
  await type(port);
  await press('Enter');
}

/** Puts butter on the receipt and asks for a card. */
async function serve() {
  await openPage(page, 'Продажа');
  await scan(page, good('Масло сливочное').barcodes[0]!);
  await at('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
  await at('pay-card').click();
}

it('connects a terminal by the keyboard alone, shows and prints what it has done, and lets it go', async () => {
  await openTerminal();
  // It takes the call and never answers.
  const hanging = createServer().listen(0, '127.0.0.1');
  await once(hanging, 'listening');
  // The limit is changed for the attempt on the silent port alone and put back before the real
  // terminal is connected.
  const putBack = await changeLimits(page, { [ANSWER_LIMIT]: 1000 });
  await connectAt(String((hanging.address() as AddressInfo).port));
  await page.getByRole('alert').getByText('Терминал не отвечает').waitFor();
  await putBack();
  hanging.close();
  await connectAt(terminal.connection.port);
  await at('pinpad-connected').getByText('Unitodi').waitFor();
  await isFocused('button');

  await serve();
  await at('payment-thanks').waitFor();
  await openTerminal();
  await page.getByRole('button', { name: 'Последний чек' }).click();
  await page.getByRole('dialog').getByText('**** 4242').waitFor();
  await press('Escape');
  await page.getByRole('button', { name: 'Краткий отчёт' }).click();
  await page.getByRole('button', { name: 'Напечатать' }).click();
  // The one operation in the report is the card sale that serve has just made.
  await vi.waitFor(() => expect(shop.paper()).toMatch(/КРАТКИЙ ОТЧЁТ\s+Операций: +1/));

  // Nobody has to say whether a terminal that is off has charged the card.
  await terminal.stop();
  await serve();
  await at('payment-advice').getByText('деньги не списаны').waitFor();
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();

  await openTerminal();
  await walkTo(page.getByRole('button', { name: 'Отключить терминал' }));
  await press('Enter');
  await page.getByRole('dialog', { name: 'Отключить терминал?' }).waitFor();
  // Three steps of Tab lead to the button that confirms. The terminal section is then empty again,
  // with the focus where connectAt expects it in the next test.
  await press('Tab', 'Tab', 'Tab', 'Enter');
  await isFocused('vendor-unitodi');
});

it('finds printer, scales, terminal and language as they were set before a restart', async () => {
  await connectAt(shop.terminal.connection.port);
  await at('pinpad-connected').waitFor();
  await openPage(page, 'Настройки');
  await page.getByRole('tab').first().click();
  await page.getByLabel('Принтер', { exact: true }).selectOption({ index: 1 });
  await page.getByLabel('Бумага').selectOption('Лента — 80мм');
  const print = () => page.getByRole('button', { name: 'Напечатать пробную страницу' }).click();
  await print();
  await vi.waitFor(() => expect(readdirSync(printer)).toEqual(['001.pdf']));
  // With its folder moved away, the printer must report a failure. The folder goes back afterwards
  // because the printer is expected under the same name after the restart.
  renameSync(printer, `${printer}-away`);
  await print();
  await page.getByText('Не удалось напечатать чек').waitFor();
  renameSync(`${printer}-away`, printer);

  await page.getByRole('tab', { name: 'Весы' }).click();
  await page.getByRole('button', { name: 'Подключить весы' }).click();
  await at('test-scale').dispatchEvent('click');
  await page.getByText('massa-k-test, порт test-port').waitFor();

  await page.getByRole('tab', { name: 'Язык' }).click();
  await page.getByText('UZ', { exact: true }).click();
  // The register may be gone before the click has ended.
  const confirm = at('select-language-confirm').click();
  // A failed click is ignored, but the end of the register is still awaited, so the new start
  // can't overlap the old run. The page is then replaced, and the helpers above use the new one
  // because they read the shared variable.
  await Promise.all([confirm.catch(() => {}), shop.register.ended]);
  page = await shop.start();

  await page.getByRole('button', { name: 'Toʻlash' }).waitFor();
  expect(await page.title()).toBe('Varmeo kassasi');
  await page.getByPlaceholder('Nomi, kodi, shtrix-kodi').fill(good('Сыр «Российский край»').name);
  await press('Enter');
  // Nobody types this weight: it comes from the scales connected before the restart. At 749,00 it
  // makes 264,397, rounded to 264,40, and the terminal must have charged the same sum as 26_440
  // hundredths.
  await vi.waitFor(async () => expect(await at('input-for-weight').inputValue()).toBe('0,353'));
  await press('Enter');
  await at('receipt-total').getByText('264,40').waitFor();
  await press('Control+Enter');
  await at('pay-card').click();
  await at('payment-thanks').waitFor();
  expect(shop.terminal.charged()).toBe(26_440);
  await openPage(page, 'Sozlamalar');
  // The value of the option is compared, not its label, because the labels now follow the other
  // language.
  expect(await page.getByLabel('Qogʻoz').inputValue()).toBe('middle-size');
  expect(await page.getByLabel('Printer', { exact: true }).inputValue()).toBe(basename(printer));
});
