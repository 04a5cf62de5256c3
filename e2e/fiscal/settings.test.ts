import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { PlayedRegister } from '../../stand-ins/native/register.ts';
import { startService } from '../../stand-ins/service/service.ts';
import { startVikiService, VIKI_PLANT_NUMBER } from '../../stand-ins/viki/service.ts';
import { letRegisterGo, openPage, scan, signIn } from '../cashier.ts';
import { type Register, startRegister } from '../register.ts';

const patiently = { timeout: 20_000, interval: 50 };
let service: Awaited<ReturnType<typeof startService>>;
let viki: Awaited<ReturnType<typeof startVikiService>>;
let register: Register;
let page: Page;

const root = join(import.meta.dirname, '../..');
const memory = mkdtempSync(join(tmpdir(), 'played-'));

async function open(folder?: string) {
  const played = pathToFileURL(join(root, 'stand-ins/native/preload.mjs'));
  const env = { NODE_OPTIONS: `--import=${played}`, PLAYED_REGISTERS: join(memory, 'register') };
  register = await startRegister({ folder, env, settings: { apiHostname: service.host } });
  page = register.page;
}
beforeAll(async () => {
  [service, viki] = await Promise.all([startService(), startVikiService()]);
  await open();
  await signIn(page);
}, 60_000);
afterAll(async () => {
  await register.stop();
  await Promise.all([service.stop(), viki.stop()]);
  rmSync(memory, { recursive: true });
});

const press = async (...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};
const played = new PlayedRegister(join(memory, 'register-libfptr10.json'));
const receipts = () => [...viki.printer.paper, ...played.memory.paper].filter((text) => /^ЧЕК|ИТОГ/.test(text));
const focused = () => page.evaluate(() => document.activeElement?.textContent);

async function openSection() {
  await openPage(page, 'Настройки');
  const section = page.getByRole('tab', { name: 'Фискальный регистратор' });
  while (!(await section.evaluate((tab) => tab === document.activeElement))) await press('ArrowDown');
}

/** Sells the first product for cash. */
async function sell() {
  await openPage(page, 'Продажа');
  await scan(page, service.shop.goods.rows().find(({ name }) => name.startsWith('Масло сливочное'))!.barcodes[0]!);
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
  await page.getByTestId('payment-due').waitFor();
  const before = receipts().length;
  await page.waitForTimeout(500);
  await press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
  expect(receipts()).toHaveLength(before + 1);
  await press('Enter');
}

/** Types the service's port into the open search and looks. */
async function search(port = viki.port) {
  await page.getByRole('button', { name: 'Найти ККТ' }).waitFor();
  await press('Shift+Tab', 'Control+a');
  await page.keyboard.type(String(port));
  await press('Enter');
}

it('finds a printer and connects it by keyboard alone, and has it back after a restart', async () => {
  await openSection();
  await press('Enter');
  await vi.waitFor(async () => expect(await focused()).toBe('VikiPrint'), patiently);
  await press('Enter');
  await search();
  await page.getByText(VIKI_PLANT_NUMBER).waitFor();
  await vi.waitFor(async () => expect(await focused()).toContain('Печатать на чеке покупателя'), patiently);
  // It doesn't tell what lies in its drawer.
  const drawer = page.getByRole('dialog', { name: 'Сколько денег уже лежит в ящике?' });
  await Promise.all([sell(), drawer.waitFor().then(() => press('Enter'))]);
  await register.stop();

  await open(register.folder);
  await page.getByText('На связи').waitFor();
  await sell();
});

it('says within ten seconds why a printer is not connected, and keeps the one that is', async () => {
  await openSection();
  await press('Enter');
  await letRegisterGo(page, 'VikiPrint');
  const within = { timeout: 10_000 };
  await search(1);
  await page.getByText('VikiDriver не отвечает').waitFor(within);

  viki.control.delay = 60_000;
  await search();
  await page.getByTestId('viki-connect-kkt-loading').waitFor();
  await page.getByText('VikiDriver не отвечает').waitFor(within);

  const [printer] = viki.control.printers;
  const others = ['off', 'silent'].map((plant_number) => ({ ...printer!, plant_number }));
  Object.assign(viki.control, { delay: 0, silent: 'silent', printers: [printer, ...others] });
  await search();
  await page.getByRole('button', { name: 'off' }).press('Enter');
  await page.getByText('Не удалось подключиться').waitFor(within);

  // One that hangs is given up.
  await press('Escape');
  await letRegisterGo(page, 'VikiPrint');
  await search();
  await page.getByRole('button', { name: 'silent' }).press('Enter');
  await page.getByTestId('viki-connect-progress').waitFor();
  await press('Escape');
  await page.getByRole('button', { name: 'Найти ККТ' }).waitFor();
  await press('Escape');
  await vi.waitFor(async () => expect(await focused()).toBe('VikiPrint'), patiently);
  await page.getByText(VIKI_PLANT_NUMBER).waitFor();
  await sell();
});

it('connects a register behind the library of its maker in place of the printer', async () => {
  await openSection();
  await press('Enter');
  await letRegisterGo(page, 'АТОЛ');
  const find = page.getByRole('button', { name: 'Найти и подключить' });
  // No port of this machine has one.
  await find.press('Enter');
  await page.getByText('ККТ не найдена').waitFor({ timeout: 10_000 });
  await page.getByLabel('Как подключена').selectOption('tcp');
  await page.getByLabel('Адрес', { exact: true }).fill('10.0.0.7');
  await page.getByLabel('Порт').fill('5555');
  await press('Enter');
  await page.getByText('10.0.0.7:5555').waitFor();
  await sell();
  await register.stop();

  await open(register.folder);
  await page.getByText('На связи').waitFor();
  await sell();
});

it('forgets a register', async () => {
  await openSection();
  await letRegisterGo(page, 'Отключить');
  await page.getByText('ККТ не подключена').waitFor();
  await vi.waitFor(async () => expect(await focused()).toBe('VikiPrint'), patiently);
});
