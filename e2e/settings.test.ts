import { mkdtempSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startService } from '../stand-ins/service/service.ts';
import { openPage, scan, signIn } from './cashier.ts';
import { type Register, startRegister } from './register.ts';

const folder = mkdtempSync(join(tmpdir(), 'settings-'));
const printer = mkdtempSync(join(tmpdir(), 'printer-'));
let service: Awaited<ReturnType<typeof startService>>;
let register: Register;
let page: Page;

beforeAll(async () => {
  service = await startService();
});
afterEach(() => register.stop());
afterAll(async () => {
  await service.stop();
  for (const used of [folder, printer]) rmSync(used, { recursive: true, force: true });
});

const patiently = { timeout: 20_000, interval: 50 };
const goodNamed = (name: string) => service.shop.goods.rows().find((good) => good.name.startsWith(name))!;

async function open(settings = {}) {
  register = await startRegister({
    folder,
    settings: { apiHostname: service.host, testPrinterFolder: printer, ...settings },
  });
  page = register.page;
}

it('leads a new shop from its first sale to the settings, and keeps the receipt', async () => {
  await open();
  await signIn(page);
  await scan(page, goodNamed('Масло сливочное').barcodes[0]!);
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog', { name: 'ККТ не подключена' }).waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('tab', { name: 'Фискальный регистратор', selected: true }).waitFor();
  await page.keyboard.press('Escape');
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
});

it('finds printer, scales and language as they were set before a restart', async () => {
  await open({ testRegisterPaper: join(folder, 'paper.txt') });
  await page.getByTestId('status-bar').waitFor();
  await openPage(page, 'Настройки');
  await page.getByLabel('Принтер', { exact: true }).selectOption({ index: 1 });
  await page.getByLabel('Бумага').selectOption('Лента — 80мм');
  const print = () => page.getByRole('button', { name: 'Напечатать пробную страницу' }).click();
  await print();
  await vi.waitFor(() => expect(readdirSync(printer)).toEqual(['001.pdf']), patiently);
  renameSync(printer, `${printer}-away`);
  await print();
  await page.getByText('Не удалось напечатать чек').waitFor();
  renameSync(`${printer}-away`, printer);

  await page.getByRole('tab', { name: 'Весы' }).click();
  await page.getByRole('button', { name: 'Подключить весы' }).click();
  await page.getByTestId('test-scale').dispatchEvent('click');
  await page.getByText('massa-k-test, порт test-port').waitFor();

  await page.getByRole('tab', { name: 'Язык' }).click();
  await page.getByText('UZ', { exact: true }).click();
  // The register may be gone before the click has ended.
  const confirm = page.getByTestId('select-language-confirm').click();
  await Promise.all([confirm.catch(() => {}), register.ended]);
  await open({ testRegisterPaper: join(folder, 'paper.txt') });

  await page.getByRole('button', { name: 'Toʻlash' }).waitFor();
  expect(await page.title()).toBe('Varmeo kassasi');
  await page.getByPlaceholder('Nomi, kodi, shtrix-kodi').fill(goodNamed('Сыр «Российский край»').name);
  await page.keyboard.press('Enter');
  await vi.waitFor(
    async () => expect(await page.getByTestId('input-for-weight').inputValue()).toBe('0,353'),
    patiently,
  );
  await page.keyboard.press('Enter');
  await page.getByTestId('receipt-total').getByText('264,40').waitFor();
  await openPage(page, 'Sozlamalar');
  expect(await page.getByLabel('Qogʻoz').inputValue()).toBe('middle-size');
  expect(await page.getByLabel('Printer', { exact: true }).inputValue()).toBe(basename(printer));
});
