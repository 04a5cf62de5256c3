import { readdirSync, renameSync } from 'node:fs';
import { basename } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { chooseInMenu, openPage, scan, signIn } from './cashier.ts';
import { newFolder } from './register.ts';
import { openShop } from './shop.ts';

const printer = newFolder();
// A new shop has no register yet.
const shop = await openShop({ settings: { testPrinterFolder: printer, testRegisterPaper: undefined } });
afterAll(shop.close);
const { good } = shop;
let page = await shop.start();
await signIn(page);

it('leads a new shop from its first sale to the settings, and keeps the receipt', async () => {
  await scan(page, good('Масло сливочное').barcodes[0]!);
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog', { name: 'ККТ не подключена' }).waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('tab', { name: 'Фискальный регистратор', selected: true }).waitFor();
  await page.keyboard.press('Escape');
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await chooseInMenu(page, 'Очистить чек');
  await page.getByTestId('ok-btn').click();
  await page.getByText('Чек пуст').waitFor();
});

it('finds printer, scales and language as they were set before a restart', async () => {
  await openPage(page, 'Настройки');
  await page.getByRole('tab').first().click();
  await page.getByLabel('Принтер', { exact: true }).selectOption({ index: 1 });
  await page.getByLabel('Бумага').selectOption('Лента — 80мм');
  const print = () => page.getByRole('button', { name: 'Напечатать пробную страницу' }).click();
  await print();
  await vi.waitFor(() => expect(readdirSync(printer)).toEqual(['001.pdf']));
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
  await Promise.all([confirm.catch(() => {}), shop.register.ended]);
  page = await shop.start();

  await page.getByRole('button', { name: 'Toʻlash' }).waitFor();
  expect(await page.title()).toBe('Varmeo kassasi');
  await page.getByPlaceholder('Nomi, kodi, shtrix-kodi').fill(good('Сыр «Российский край»').name);
  await page.keyboard.press('Enter');
  await vi.waitFor(async () => expect(await page.getByTestId('input-for-weight').inputValue()).toBe('0,353'));
  await page.keyboard.press('Enter');
  await page.getByTestId('receipt-total').getByText('264,40').waitFor();
  await openPage(page, 'Sozlamalar');
  expect(await page.getByLabel('Qogʻoz').inputValue()).toBe('middle-size');
  expect(await page.getByLabel('Printer', { exact: true }).inputValue()).toBe(basename(printer));
});
