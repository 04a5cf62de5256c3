/*
 * Takes one shop through the life of its fiscal register settings: none at first, then a printer
 * over VikiDriver, then registers behind the libraries of their makers, with failed searches,
 * restarts and a removal between. The registers are played and keep what they print, so a sale is
 * proved by counting receipts on their paper. The tests share the shop and the page and run as one
 * story: each starts with the register that the one before has left connected. A restart replaces
 * `page`, so the helpers read the variable at each call.
 */
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { LIST_FR_DEVICES_TIMEOUT_MILLIS } from '#fiscal/viki/errors.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { PlayedRegister } from '../stand-ins/native/register.ts';
import { startVikiService, VIKI_PLANT_NUMBER } from '../stand-ins/viki/service.ts';
import { BY_HAND, chooseInMenu, letRegisterGo, openPage, payCash, scan, signIn } from './cashier.ts';
import { changeLimits, FOREVER, newFolder, playRegisters } from './register.ts';
import { openShop } from './shop.ts';

/**
 * A prefix, not a file: each library keeps its own memory, such as `register-libfptr10.json`. The
 * shop gets the same prefix through `playRegisters`, and so both sides meet in the same files.
 */
const memory = join(newFolder(), 'register');
const LIBRARIES = ['libfptr10', 'libfptr', 'PiritLib'] as const;
const paperOf = (library: (typeof LIBRARIES)[number]) => new PlayedRegister(`${memory}-${library}.json`).memory.paper;
const viki = await startVikiService();
// A new shop has no register yet.
const shop = await openShop({
  hasCardTerminal: true,
  settings: { testRegisterPaper: undefined },
  env: playRegisters(memory),
});
afterAll(async () => {
  await shop.close();
  await viki.stop();
});
const { good, press } = shop;
let page = await shop.start();
await signIn(page);

/**
 * Looks over the paper of all the registers, so `sell` needs not know which is connected. A text
 * counts if it starts with ЧЕК or has ИТОГ anywhere; reports without either are left out.
 */
const receipts = () => [...viki.printer.paper, ...LIBRARIES.flatMap(paperOf)].filter((text) => /^ЧЕК|ИТОГ/.test(text));
const focused = () => page.evaluate(() => document.activeElement?.textContent);

async function openSection() {
  await openPage(page, 'Настройки');
  const section = page.getByRole('tab', { name: 'Фискальный регистратор' });
  // Goes down until the tab itself has the focus, so its place in the list doesn't matter.
  while (!(await section.evaluate((tab) => tab === document.activeElement))) await press('ArrowDown');
}

/**
 * Stops right after asking for the payment, without waiting for its screen: with no register a
 * dialog comes instead, and with an unsupported VAT rate a refusal.
 */
async function askForMoney() {
  await openPage(page, 'Продажа');
  await scan(page, good('Масло сливочное').barcodes[0]!);
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
}

/** Sells the first product for cash. */
async function sell() {
  await askForMoney();
  await page.getByTestId('payment-due').waitFor();
  // Counted before paying, so the check below catches both a missing receipt and a second one.
  const before = receipts().length;
  await press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
  expect(receipts()).toHaveLength(before + 1);
  await press('Enter');
}

/** Types the service's port into the open search and looks. */
async function search(port = viki.port) {
  await page.getByRole('button', { name: 'Найти ККТ' }).waitFor();
  // Expects the focus one step after the port field. Control+a selects the old port, so the new
  // one replaces it and isn't added to it.
  await press('Shift+Tab', 'Control+a');
  await page.keyboard.type(String(port), BY_HAND);
  await press('Enter');
}

it('leads a new shop from its first sale to the settings, and keeps the receipt', async () => {
  await askForMoney();
  await page.getByRole('dialog', { name: 'ККТ не подключена' }).waitFor();
  // Accepting the dialog leads straight to the settings with the right tab chosen; the Escape
  // after it leads back to the sale.
  await press('Enter');
  await page.getByRole('tab', { name: 'Фискальный регистратор', selected: true }).waitFor();
  await press('Escape');
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await chooseInMenu(page, 'Очистить чек');
  await page.getByTestId('ok-btn').click();
  await page.getByText('Чек пуст').waitFor();
});

it('finds a printer and connects it by keyboard alone, and has it back after a restart', async () => {
  await openSection();
  await press('Enter');
  // The focus moves some time after the key, so it is polled. Enter would otherwise go to whatever
  // had the focus before.
  await vi.waitFor(async () => expect(await focused()).toBe('VikiPrint'));
  await press('Enter');
  await search();
  await page.getByText(VIKI_PLANT_NUMBER).waitFor();
  await vi.waitFor(async () => expect(await focused()).toContain('Печатать на чеке покупателя'));
  // It doesn't tell what lies in its drawer.
  const drawer = page.getByRole('dialog', { name: 'Сколько денег уже лежит в ящике?' });
  // The question about the drawer comes up in the course of the sale and holds it up, so both are
  // awaited together. Awaiting `sell` alone would wait for a receipt that needs the answer first.
  await Promise.all([sell(), drawer.waitFor().then(() => press('Enter'))]);
  await shop.register.stop();

  // Nothing is chosen again here: the register has to come back from what was stored before the
  // stop.
  page = await shop.start();
  await page.getByText('На связи').waitFor();
  await sell();
});

it('says soon why a printer is not connected, and keeps the one that is', async () => {
  await openSection();
  await press('Enter');
  await letRegisterGo(page, 'VikiPrint');
  // No VikiDriver answers on port 1, so the message comes without the long wait of the next case.
  await search(1);
  await page.getByText('VikiDriver не отвечает').waitFor();

  viki.control.delay = FOREVER;
  // The key is the value of the constant: the limit of that length becomes one second. Otherwise
  // the test would wait out the full limit on a service that doesn't answer.
  const putBack = await changeLimits(page, { [LIST_FR_DEVICES_TIMEOUT_MILLIS]: 1000 });
  await search();
  await page.getByTestId('viki-connect-kkt-loading').waitFor();
  await page.getByText('VikiDriver не отвечает').waitFor();
  await putBack();

  const [printer] = viki.control.printers;
  // Copies of the real printer that differ only in their number, by which the search names its
  // buttons.
  const others = ['off', 'silent'].map((plant_number) => ({ ...printer!, plant_number }));
  // The delay goes back to 0 in the same step, as the list of printers would not arrive otherwise.
  Object.assign(viki.control, { delay: 0, silent: 'silent', printers: [printer, ...others] });
  await search();
  await page.getByRole('button', { name: 'off' }).press('Enter');
  await page.getByText('Не удалось подключиться').waitFor();

  // One that hangs is given up.
  await press('Escape');
  await letRegisterGo(page, 'VikiPrint');
  await search();
  await page.getByRole('button', { name: 'silent' }).press('Enter');
  await page.getByTestId('viki-connect-progress').waitFor();
  // Leaves while the connection is still being tried; the search has to be usable again at once.
  await press('Escape');
  viki.control.silent = undefined;
  await page.getByRole('button', { name: 'Найти ККТ' }).waitFor();
  await press('Escape');
  // The number of the first printer is shown again, so the failed attempts haven't taken its
  // place. The sale at the end proves that it still prints.
  await page.getByText(VIKI_PLANT_NUMBER).waitFor();
  await vi.waitFor(async () => expect(await focused()).toBe('VikiPrint'));
  await sell();
});

it('connects a register behind the library of its maker in place of the printer', async () => {
  await openSection();
  await press('Enter');
  await letRegisterGo(page, 'АТОЛ');
  const find = page.getByRole('button', { name: 'Найти и подключить' });
  // No port of this machine has one.
  await find.click();
  await page.getByText('ККТ не найдена').waitFor();
  await page.getByLabel('Как подключена').selectOption('tcp');
  await page.getByLabel('Адрес', { exact: true }).fill('10.0.0.7');
  await page.getByLabel('Порт').fill('5555');
  const driver = page.getByLabel('Драйвер производителя');
  // Kept to be put back after the wrong path. The address and the port stay filled in, so the
  // second Enter differs from the first only in the driver.
  const usual = await driver.inputValue();
  await driver.fill('/nowhere/driver');
  await press('Enter');
  await page.getByText('Драйвер не открывается').waitFor();
  await driver.fill(usual);
  await press('Enter');
  await page.getByText('10.0.0.7:5555').waitFor();
  await sell();
  await shop.register.stop();

  page = await shop.start();
  await page.getByText('На связи').waitFor();
  await sell();
});

it('forgets a register', async () => {
  await openSection();
  await letRegisterGo(page, 'Отключить');
  await page.getByText('ККТ не подключена').waitFor();
  // With nothing connected the focus is back on the first maker, as in a new shop.
  await vi.waitFor(async () => expect(await focused()).toBe('VikiPrint'));
});

// The order of the rows matters. The first finds no register, because the test before has removed
// it, and presses the maker's button directly; the later ones replace the register of the row
// above.
it.each([
  { maker: 'АТОЛ', library: 'libfptr10', model: 'АТОЛ 30Ф', isFirst: true },
  { maker: 'АТОЛ (прежний драйвер)', library: 'libfptr', model: 'АТОЛ FPrint-22ПТК' },
  { maker: 'Пирит', library: 'PiritLib', model: 'PIRIT 2F' },
] as const)('a shop connects its $model and sells on it', async ({ maker, library, model, isFirst }) => {
  // `sell` counts over all the registers; this one shows that the receipt came out of the right
  // one. The paper may already have sales from an earlier test, as with libfptr10, so the
  // difference is compared and not the number itself.
  const sold = () => paperOf(library).filter((text) => text.includes('ИТОГ 179.00')).length;
  const before = sold();
  await openPage(page, 'Настройки');
  await page.getByRole('tab', { name: 'Фискальный регистратор' }).click();
  if (isFirst) await page.getByRole('button', { name: maker, exact: true }).press('Enter');
  else await letRegisterGo(page, maker);
  await page.getByLabel('Как подключена').selectOption('usb');
  await press('Enter');
  await page.getByText(model).waitFor();
  // The name is there a moment before the window of the search goes, which keeps the menu's keys.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await sell();
  expect(sold()).toBe(before + 1);
});

// The code is checked while the register of the last row above is connected, and printed by
// another. The result of the check has to go with the receipt and not stay with the old register.
it('prints a code as checked by the register that was connected in the middle of its receipt', async () => {
  await scan(page, codeOf(MARKED_SAMPLES[2]!, 'GOOD1'));
  await shop.see('Код проверен');
  await openPage(page, 'Настройки');
  await page.getByRole('tab', { name: 'Фискальный регистратор' }).click();
  await letRegisterGo(page, 'АТОЛ');
  await page.getByLabel('Как подключена').selectOption('usb');
  await press('Enter');
  await page.getByText('АТОЛ 30Ф').waitFor();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await openPage(page, 'Продажа');
  await payCash(page);
  // The dot doesn't match a line break, so the mark of the check must stand on the same line as
  // the code.
  expect(paperOf('libfptr10').at(-1)).toMatch(/GOOD1.* проверен/);
});

// The printer's shift was opened by the sales of the first tests, and it was replaced without a
// closing.
it('reminds at the end of the shift of those that other registers have kept open', async () => {
  await openPage(page, 'Смена');
  await page.getByTestId('shift-button').click();
  await page.getByText(`На ККТ № ${VIKI_PLANT_NUMBER} осталась открытая смена`).waitFor();
  await page.getByRole('button', { name: 'Остальное позже' }).click();
  await page.getByRole('dialog', { name: 'Закрытие смены' }).waitFor();
  // Leaves the current shift open; only the reminder is tested here.
  await press('Escape');
});

it('charges no card for the VAT of a country that its register was not made for', async () => {
  await shop.register.stop();
  page = await shop.start({ country: 'kz' });
  await page.getByText('На связи').waitFor();
  await askForMoney();
  // Also before he says how he pays.
  const refused = () => page.getByTestId('payment-advice').getByText('ККТ не поддерживает ставку НДС позиции.');
  await refused().waitFor();
  await page.getByTestId('pay-card').click();
  // Nothing signals that a charge has not happened, so a wrong one gets a second to show itself
  // before the refusal and the terminal are looked at again.
  await page.waitForTimeout(1000);
  await refused().waitFor();
  // The other tests here pay in cash, so the terminal's total must still be zero.
  expect(shop.terminal.charged()).toBe(0);
});
