/*
 * Connects, changes and forgets a register on the settings page, mostly by keyboard, and sells
 * after a connection to prove that it works. The tests build on one another: the first connects a
 * Viki printer, the second fails to connect others and must keep it, the third puts a register
 * behind its maker's library in its place, and the last removes that. They share the shop, the
 * service and page, which is replaced after a restart.
 */
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { LIST_FR_DEVICES_TIMEOUT_MILLIS } from '#fiscal/viki/errors.ts';
import { PlayedRegister } from '../../stand-ins/native/register.ts';
import { startVikiService, VIKI_PLANT_NUMBER } from '../../stand-ins/viki/service.ts';
import { BY_HAND, letRegisterGo, openPage, scan, signIn } from '../cashier.ts';
import { newFolder, playRegisters, shortenLimit } from '../register.ts';
import { openShop } from '../shop.ts';

const memory = join(newFolder(), 'register');
/**
 * Built on the same path that playRegisters gets, so the test can read the paper of the register
 * that the shop drives.
 */
const played = new PlayedRegister(`${memory}-libfptr10.json`);
const viki = await startVikiService();
const shop = await openShop({ settings: { testRegisterPaper: undefined }, env: playRegisters(memory) });
afterAll(async () => {
  await shop.close();
  await viki.stop();
});
const { good, press } = shop;
let page = await shop.start();
await signIn(page);

/**
 * Counts both registers together, so sell need not know which one is connected. The ^ belongs to
 * ЧЕК alone: ИТОГ may stand anywhere in the text.
 */
const receipts = () => [...viki.printer.paper, ...played.memory.paper].filter((text) => /^ЧЕК|ИТОГ/.test(text));
const focused = () => page.evaluate(() => document.activeElement?.textContent);

async function openSection() {
  await openPage(page, 'Настройки');
  const section = page.getByRole('tab', { name: 'Фискальный регистратор' });
  // Walks by arrow until the tab itself has the focus, because the Enter that follows goes to
  // whatever is focused.
  while (!(await section.evaluate((tab) => tab === document.activeElement))) await press('ArrowDown');
}

/** Sells the first product for cash. */
async function sell() {
  await openPage(page, 'Продажа');
  await scan(page, good('Масло сливочное').barcodes[0]!);
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
  await page.getByTestId('payment-due').waitFor();
  // Counted before the Enter that pays; Control+Enter has merely opened the payment. The last
  // Enter leaves the thanks, so the next sale can start.
  const before = receipts().length;
  await press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
  expect(receipts()).toHaveLength(before + 1);
  await press('Enter');
}

/** Types the service's port into the open search and looks. */
async function search(port = viki.port) {
  await page.getByRole('button', { name: 'Найти ККТ' }).waitFor();
  // Steps back from the button to the port and selects what stands there, so that typing replaces
  // it instead of adding to it.
  await press('Shift+Tab', 'Control+a');
  await page.keyboard.type(String(port), BY_HAND);
  await press('Enter');
}

it('finds a printer and connects it by keyboard alone, and has it back after a restart', async () => {
  await openSection();
  await press('Enter');
  // The focus moves a moment after the section opens; an earlier Enter would land on something
  // else.
  await vi.waitFor(async () => expect(await focused()).toBe('VikiPrint'));
  await press('Enter');
  await search();
  await page.getByText(VIKI_PLANT_NUMBER).waitFor();
  await vi.waitFor(async () => expect(await focused()).toContain('Печатать на чеке покупателя'));
  // It doesn't tell what lies in its drawer.
  const drawer = page.getByRole('dialog', { name: 'Сколько денег уже лежит в ящике?' });
  // The question comes up in the middle of the sale, so it is answered alongside: waiting for sell
  // first would wait for thanks that cannot come.
  await Promise.all([sell(), drawer.waitFor().then(() => press('Enter'))]);
  await shop.register.stop();

  page = await shop.start();
  await page.getByText('На связи').waitFor();
  await sell();
});

it('says soon why a printer is not connected, and keeps the one that is', async () => {
  await openSection();
  await press('Enter');
  await letRegisterGo(page, 'VikiPrint');
  // Nothing is expected to listen on port 1, so this search fails without a long wait.
  await search(1);
  await page.getByText('VikiDriver не отвечает').waitFor();

  await shortenLimit(page, LIST_FR_DEVICES_TIMEOUT_MILLIS);
  // Ten minutes of silence: the shortened limit is what ends the search, so it has to be set
  // before.
  viki.control.delay = 600_000;
  await search();
  await page.getByTestId('viki-connect-kkt-loading').waitFor();
  await page.getByText('VikiDriver не отвечает').waitFor();

  const [printer] = viki.control.printers;
  // Two copies of the real printer under other plant numbers: connecting to one fails, connecting
  // to the other hangs until it is given up.
  const others = ['off', 'silent'].map((plant_number) => ({ ...printer!, plant_number }));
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
  await press('Escape');
  // Let go after Escape, so that it was the cashier who ended the attempt and not a late answer.
  viki.control.silent = undefined;
  await page.getByRole('button', { name: 'Найти ККТ' }).waitFor();
  await press('Escape');
  await vi.waitFor(async () => expect(await focused()).toBe('VikiPrint'));
  // Neither failed attempt has touched the connected printer: it is still shown and still sells.
  await page.getByText(VIKI_PLANT_NUMBER).waitFor();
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
  await press('Enter');
  await page.getByText('10.0.0.7:5555').waitFor();
  // The paper that grows now is the played register's, which receipts counts as well.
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
  // The focus returns to the first choice, so the next register can be connected without a mouse.
  await vi.waitFor(async () => expect(await focused()).toBe('VikiPrint'));
});
