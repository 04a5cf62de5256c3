import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { TAB } from '#shared/page/scanner.fixture.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { startService } from '../stand-ins/service/service.ts';
import { chooseInMenu, openPage, scan, signIn } from './cashier.ts';
import { type Register, startRegister } from './register.ts';

const folder = mkdtempSync(join(tmpdir(), 'hands-'));
let service: Awaited<ReturnType<typeof startService>>;
let register: Register;
let page: Page;

const goodNamed = (name: string) => service.shop.goods.rows().find((good) => good.name.startsWith(name))!;
const patiently = { timeout: 10_000, interval: 50 };
const see = (text: string | RegExp) => page.getByText(text).first().waitFor();
/** What stands on the receipt, the newest first. */
const rows = () =>
  page.evaluate(() =>
    Array.from(document.querySelectorAll('[data-test=receipt-item]'), (row) => {
      const text = (name: string) => row.querySelector(`[data-test=${name}]`)!.textContent!.trim();
      return `${text('receipt-position-information').split(' × ')[0]} ${text('receipt-position')}`;
    }),
  );
const shows = (...expected: string[]) => vi.waitFor(async () => expect(await rows()).toEqual(expected), patiently);
/** No hand reaches for the scanner within a tenth of a second. */
async function type(text: string) {
  await page.keyboard.type(text);
  await page.waitForTimeout(100);
}

async function choose(name: string) {
  await page.getByTestId('searchbar').fill(name);
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor();
}

async function clear() {
  await page.keyboard.press('F6');
  await page.getByRole('menuitem', { name: 'Очистить чек' }).press('Enter');
  await page.getByTestId('ok-btn').press('Enter');
  await see('Чек пуст');
}

const shoes = MARKED_SAMPLES[1]!;
let butter: { name: string; barcodes: string[] };
let bread: typeof butter;
const cheese = 'Сыр «Российский край»';

beforeAll(async () => {
  service = await startService();
  butter = goodNamed('Масло сливочное');
  bread = goodNamed('Батон');
  butter.barcodes.push('SHOP-0012', '1234567');
  bread.barcodes.push('1234567');
  register = await startRegister({
    settings: { apiHostname: service.host, testRegisterPaper: join(folder, 'paper.txt') },
  });
  page = register.page;
  await page.setViewportSize({ width: 1366, height: 768 });
  await signIn(page, { store: 'вокзал' });
});
afterAll(async () => {
  await register.stop();
  await service.stop();
  rmSync(folder, { recursive: true });
});

it('keeps what stands in a window when the next product is scanned', async () => {
  await choose(cheese);
  await type('0,5');
  await scan(page, butter.barcodes[0]!);
  const weighed = goodNamed(cheese).name;
  await shows(`1 ${butter.name}`, `0,5 ${weighed}`);

  await page.getByTestId('receipt-item').nth(1).click();
  await type('2');
  await scan(page, bread.barcodes[0]!);
  await shows(`1 ${bread.name}`, `1 ${butter.name}`, `2 ${weighed}`);

  // What can't be sold yet stays, and the others come after it.
  await choose(shoes.name);
  await scan(page, [butter.barcodes[0]!, bread.barcodes[0]!]);
  await see(`${butter.name}: добавим`);
  await scan(page, codeOf(shoes, 'GOOD1'));
  await page.keyboard.press('Enter');
  await shows(`1 ${shoes.name}`, `2 ${bread.name}`, `2 ${butter.name}`, `2 ${weighed}`);
  await clear();
});

it('sells no more than there is, and names what is sold out', async () => {
  await choose(cheese);
  await type('5000');
  await page.keyboard.press('Enter');
  await see(/Доступно не больше/);
  await page.getByTestId('input-for-weight').fill('0,5');
  await page.keyboard.press('Enter');
  await shows(`0,5 ${goodNamed(cheese).name}`);
  await page.getByTestId('receipt-item').click();
  await type('5000');
  await page.keyboard.press('Enter');
  await see('Доступно не больше 68');
  await page.keyboard.press('Escape');
  const soldOut = goodNamed('Лаваш тонкий');
  await scan(page, soldOut.barcodes[0]!);
  await see(`${soldOut.name}: Товара на складе больше нет.`);
});

it('takes a slow scanner for no cashier', async () => {
  await page.keyboard.press('Control+Enter');
  await see('Получено');
  await page.waitForTimeout(500);
  // The sum that was named is no longer right: the payment closes, and nothing is paid.
  await scan(page, butter.barcodes[0]!, { pace: 48 });
  await shows(`1 ${butter.name}`, `0,5 ${goodNamed(cheese).name}`);
  await page.getByTestId('searchbar').fill('хле');
  await scan(page, butter.barcodes[0]!, { pace: 48, end: [TAB] });
  await shows(`2 ${butter.name}`, `0,5 ${goodNamed(cheese).name}`);
  expect(await page.getByTestId('searchbar').inputValue()).toBe('хле');
  await clear();
});

it('finds every barcode of the shop, and asks which of two goods has it', async () => {
  await scan(page, 'SHOP-0012');
  await shows(`1 ${butter.name}`);
  await scan(page, '1234567');
  await page.getByRole('dialog', { name: 'Этот код у нескольких товаров' }).waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await shows(`2 ${butter.name}`);
  await clear();
});

it('asks for each quantity where the cashier wants that, and lets a product that is sold out hold up none', async () => {
  await openPage(page, 'Настройки');
  await page.getByText('Быстрый ввод количества').click();
  await openPage(page, 'Продажа');
  await scan(page, [goodNamed('Лаваш тонкий').barcodes[0]!, bread.barcodes[0]!, butter.barcodes[0]!]);
  await see('Доступно не больше 0');
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').getByText(bread.name).waitFor();
  await type('3');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByText(butter.name).waitFor();
  await page.keyboard.press('Enter');
  await shows(`1 ${butter.name}`, `3 ${bread.name}`);
  await clear();
});

it('begins a return by the keyboard alone', async () => {
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
});
