import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startLocalModule } from '../../stand-ins/marking/local-module.ts';
import { MarkedCodes } from '../../stand-ins/marking/marked-codes.ts';
import { codeOf, MARKED_SAMPLES } from '../../stand-ins/marking/sample-goods.ts';
import { startTrueApi } from '../../stand-ins/marking/true-api.ts';
import { startService } from '../../stand-ins/service/service.ts';
import { scan, signIn } from '../cashier.ts';
import { type Register, startRegister } from '../register.ts';

const folder = mkdtempSync(join(tmpdir(), 'local-module-'));
const paper = join(folder, 'paper.txt');
const codes = new MarkedCodes();
let service: Awaited<ReturnType<typeof startService>>;
let online: Awaited<ReturnType<typeof startTrueApi>>;
let localModule: Awaited<ReturnType<typeof startLocalModule>>;
let register: Register;
let page: Page;

const water = MARKED_SAMPLES[2]!;

beforeAll(async () => {
  service = await startService({ markedCodes: codes });
  online = await startTrueApi(codes);
  localModule = await startLocalModule(codes);
  localModule.control.state = 'not_configured';
  service.shop.stores[0]!.settings.localModuleSettings = {
    url: localModule.url,
    auth: btoa(localModule.control.login),
  };
  register = await startRegister({
    settings: { apiHostname: service.host, testRegisterPaper: paper, markingHostListUrl: online.url },
  });
  page = register.page;
  await signIn(page);
}, 60_000);
afterAll(async () => {
  await register.stop();
  await Promise.all([service, online, localModule].map(({ stop }) => stop()));
  rmSync(folder, { recursive: true });
});

it('an unconfigured module gets itself ready and checks when the internet is gone', async () => {
  const notice = page.getByTestId('local-module-notice');
  await notice.waitFor();
  await notice.waitFor({ state: 'detached' });
  expect(localModule.control.state).toBe('ready');

  online.control.fault = 'drop';
  await scan(page, codeOf(water, 'BLOCK1'));
  await page.getByText(/^Розничная продажа товара заблокирована/).waitFor();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog', { name: 'Изменить позицию' }).waitFor();
  await page.keyboard.press('Delete');
  await page.getByText('Чек пуст').waitFor();

  await scan(page, codeOf(water, 'GOOD1'));
  await page.keyboard.press('Control+Enter');
  await page.getByText('Получено').waitFor();
  await page.keyboard.press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
  expect(readFileSync(paper, 'utf8')).toMatch(/GOOD1.*&Inst=/s);
});
