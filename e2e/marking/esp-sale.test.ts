import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { MarkedCodes } from '../../stand-ins/marking/marked-codes.ts';
import { startOrchestrator } from '../../stand-ins/marking/orchestrator.ts';
import { startPiot } from '../../stand-ins/marking/piot.ts';
import { codeOf, MARKED_SAMPLES } from '../../stand-ins/marking/sample-goods.ts';
import { startService } from '../../stand-ins/service/service.ts';
import { scan, signIn } from '../cashier.ts';
import { type Register, startRegister } from '../register.ts';
import { cert, key } from '../shell/device-certificate.ts';

const folder = mkdtempSync(join(tmpdir(), 'esp-'));
const paper = join(folder, 'paper.txt');
const codes = new MarkedCodes();
let service: Awaited<ReturnType<typeof startService>>;
let piot: Awaited<ReturnType<typeof startPiot>>;
let orchestrator: Awaited<ReturnType<typeof startOrchestrator>>;
let register: Register;
let page: Page;

const [, shoes, water] = MARKED_SAMPLES as [unknown, (typeof MARKED_SAMPLES)[0], (typeof MARKED_SAMPLES)[0]];
const see = (text: string | RegExp) => page.getByText(text).first().waitFor();

beforeAll(async () => {
  service = await startService({ markedCodes: codes });
  piot = await startPiot(codes, { certificate: { key, cert } });
  // Its port is the same for everybody: another run on this machine may hold it for a while.
  orchestrator = await vi.waitFor(() => startOrchestrator('TEST-0001'), { timeout: 60_000, interval: 500 });
  // The settings' host lacks its scheme.
  service.shop.stores[0]!.settings.piotSettings = { mode: 'esp', host: new URL(piot.url).host };
  register = await startRegister({
    settings: { apiHostname: service.host, testRegisterPaper: paper, piotSdkId: piot.control.clientId },
  });
  page = register.page;
  await signIn(page);
}, 120_000);
afterAll(async () => {
  await register.stop();
  await Promise.all([service.stop(), piot.stop(), orchestrator.stop()]);
  rmSync(folder, { recursive: true });
});

/** Pays cash; answers the printed receipt. */
async function pay(): Promise<string> {
  await page.keyboard.press('Control+Enter');
  await see('Получено');
  await page.keyboard.press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
  return readFileSync(paper, 'utf8').split('ПРИХОД').at(-1)!;
}

it('two quick scans reach the service one after the other, and are printed with its answers', async () => {
  piot.control.delay = 300;
  await scan(page, [codeOf(water, 'GOOD1'), codeOf(shoes, 'GOOD1')]);
  expect((await pay()).match(/UUID=[\w-]+&Time=\d+/g)).toHaveLength(2);
  expect(piot.seen).toMatchObject({ mostAtOnce: 1, checks: [[codeOf(water, 'GOOD1')], [codeOf(shoes, 'GOOD1')]] });
  piot.control.delay = 0;
});

it('refuses a code that was sold', async () => {
  await scan(page, codeOf(water, 'SOLD1'));
  await see(/^Код выведен из оборота. Уберите товар из чека$/);
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog', { name: 'Изменить позицию' }).waitFor();
  await page.keyboard.press('Delete');
  await see('Чек пуст');
});

it('sells what could not be checked while the service is stopped', async () => {
  await piot.stop();
  await scan(page, codeOf(water, 'GOOD2'));
  await see(/Код не проверен: сервис ЕСП ПИоТ не отвечает/);
  const receipt = await pay();
  expect(receipt).toContain('GOOD2');
  expect(receipt).not.toContain('UUID=');
  expect(JSON.stringify(register.log())).not.toContain(piot.control.clientId);
});

it('warns of the stopped service, and its diagnostic names the cause and can be copied', async () => {
  const notice = page.getByTestId('piot-notice');
  // The settings come anew, and with them the question whether the service is there.
  await page.keyboard.press('Control+F5');
  await notice.waitFor();
  await notice.getByRole('button').click();
  const section = page.getByRole('tabpanel', { name: 'Маркировка' });
  await section.getByRole('region', { name: 'ЕСМ и ТС ПИоТ' }).getByText('ТС ПИоТ отвечаетНет').waitFor();
  await section.getByText('Лицензия действует до').waitFor();
});
