import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/service-paths.ts';
import { startKaspi } from '../stand-ins/kaspi/terminal.ts';
import { startService } from '../stand-ins/service/service.ts';
import { startTerminal } from '../stand-ins/unitodi/terminal.ts';
import { BY_HAND, openPage, readNotice, scan, signIn } from './cashier.ts';
import { type Register, startRegister } from './register.ts';
import * as certificate from './shell/device-certificate.ts';

let folder: string;
let service: Awaited<ReturnType<typeof startService>>;
let register: Register;
let page: Page;

async function open(country: 'ru' | 'kz') {
  register = await startRegister({
    folder,
    settings: { apiHostname: service.host, country, testRegisterPaper: join(folder, 'paper.txt') },
  });
  page = register.page;
}

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'terminals-'));
  service = await startService();
});
afterEach(async () => {
  await register.stop();
  await service.stop();
  rmSync(folder, { recursive: true });
});

const butter = 17_900;
const patiently = { timeout: 20_000, interval: 50 };
const at = (id: string) => page.getByTestId(id);
const keys = async (...names: string[]) => {
  for (const name of names) await page.keyboard.press(name);
};

/** Opens the terminal's section by the keyboard, and goes in. */
async function openSection() {
  await openPage(page, 'Настройки');
  const section = page.getByRole('tab', { name: 'Терминал для карт' });
  while ((await section.getAttribute('aria-selected')) !== 'true') await keys('ArrowDown');
  await keys('Enter');
}

const type = (text: string) => page.keyboard.type(text, BY_HAND);

const isFocused = (id: string) =>
  vi.waitFor(async () => {
    expect(await at(id).evaluate((element) => element === document.activeElement)).toBe(true);
  }, patiently);

/** Puts butter on the receipt and opens its payment. */
async function serve() {
  await page.getByText('На связи').waitFor();
  const { barcodes } = service.shop.goods.rows().find(({ name }) => name.startsWith('Масло сливочное'))!;
  await scan(page, barcodes[0]!);
  await at('receipt-total').getByText('179,00').waitFor();
  await keys('Control+Enter');
}

async function payByCard() {
  await serve();
  await at('pay-card').click();
  await at('payment-thanks').waitFor();
}

it('connects a terminal by the keyboard alone, pays also after a restart, and lets it go', async () => {
  const terminal = await startTerminal();
  await open('ru');
  await signIn(page);
  await openSection();

  async function connectAt(port: string) {
    await isFocused('vendor-unitodi');
    await keys('Enter');
    await isFocused('ip-unitodi');
    await keys('Tab', 'Control+a');
    await type(port);
    await keys('Enter');
  }
  // It takes the call and never answers.
  const hanging = createServer().listen(0, '127.0.0.1');
  await once(hanging, 'listening');
  await connectAt(String((hanging.address() as AddressInfo).port));
  await page.getByRole('alert').getByText('Терминал не отвечает').waitFor({ timeout: 10_000 });
  await connectAt(terminal.connection.port);
  await at('pinpad-connected').getByText('Unitodi').waitFor();
  await isFocused('button');

  await openPage(page, 'Продажа');
  await payByCard();
  await register.stop();
  await open('ru');
  await payByCard();
  expect(terminal.charged()).toBe(2 * butter);

  // Nobody has to say whether a terminal that is off has charged the card.
  await terminal.stop();
  await serve();
  await at('pay-card').click();
  await at('payment-advice').getByText('деньги не списаны').waitFor();
  await keys('Escape');

  await openSection();
  await keys('Enter');
  const question = page.getByRole('dialog', { name: 'Отключить терминал?' });
  await question.waitFor();
  await keys('Tab', 'Tab', 'Tab', 'Enter');
  await isFocused('vendor-unitodi');
  hanging.close();
});

it('finds out at a Kaspi terminal what became of a payment that a power cut has interrupted', async () => {
  const terminal = await startKaspi(certificate);
  await open('kz');
  await signIn(page);
  await openSection();
  await isFocused('vendor-kaspi');
  await keys('Enter');
  await isFocused('kassa-name');
  await type('Касса 1');
  await keys('Tab');
  await type(terminal.ipAddress);
  await keys('Enter');
  await at('serial-number').getByText('KSP-0042').waitFor();

  await openPage(page, 'Продажа');
  terminal.control({ wait: 3000 });
  await serve();
  await at('pay-card').click();
  await vi.waitFor(() => expect(terminal.calls).toContain('status'), patiently);
  await register.kill();
  await open('kz');
  await vi.waitFor(() => expect(service.documents.all(ServicePath.sale)).toHaveLength(1), patiently);
  expect(terminal.calls.filter((call) => call === 'payment')).toHaveLength(1);
  expect(terminal.charged()).toBe(butter);

  await readNotice(page, 'Продажа на');
  terminal.control({ wait: 0 });
  await at('points-menu').click();
  await page.getByText('Вернуть товар').click();
  await serve();
  await at('pay-card').click();
  await page.getByRole('button', { name: 'Да, вернуть' }).click();
  await at('payment-thanks').getByText('Возвращено').waitFor();
  expect(terminal.charged()).toBe(0);
  await terminal.stop();
});
