import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { PlayedRegister } from '../../stand-ins/native/register.ts';
import { startService } from '../../stand-ins/service/service.ts';
import { letRegisterGo, openPage, scan, signIn } from '../cashier.ts';
import { type Register, startRegister } from '../register.ts';

const folder = mkdtempSync(join(tmpdir(), 'makers-'));
let service: Awaited<ReturnType<typeof startService>>;
let register: Register;
let page: Page;

beforeAll(async () => {
  service = await startService();
  const played = pathToFileURL(join(import.meta.dirname, '../../stand-ins/native/preload.mjs'));
  const env = { NODE_OPTIONS: `--import=${played}`, PLAYED_REGISTERS: join(folder, 'register') };
  register = await startRegister({ env, settings: { apiHostname: service.host } });
  page = register.page;
  await signIn(page);
}, 60_000);
afterAll(async () => {
  await register.stop();
  await service.stop();
  rmSync(folder, { recursive: true });
});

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
  const butter = service.shop.goods.rows().find(({ name }) => name.startsWith('Масло сливочное'))!;
  await scan(page, butter.barcodes[0]!);
  await page.getByTestId('receipt-total').getByText('179,00').waitFor();
  await page.keyboard.press('Control+Enter');
  await page.getByTestId('payment-due').waitFor();
  await page.waitForTimeout(500);
  await page.keyboard.press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
  await page.keyboard.press('Enter');
  const { paper } = new PlayedRegister(join(folder, `register-${library}.json`)).memory;
  expect(paper.filter((text) => text.includes('ИТОГ 179.00'))).toHaveLength(1);
});
