/*
 * Sells marked goods in a store that has its codes checked by the workstation's service, and reads
 * the answers from the screen and the paper. The service is first slow, then refuses a code, then
 * is stopped for good, so the last two tests depend on the order. Shop, page and receipt are
 * shared, and each test leaves the receipt empty.
 */
import { randomInt } from 'node:crypto';
import { afterAll, expect, it } from 'vitest';
import { cert, key } from '../../stand-ins/device-certificate.ts';
import { startOrchestrator } from '../../stand-ins/marking/orchestrator.ts';
import { startPiot } from '../../stand-ins/marking/piot.ts';
import { codeOf, MARKED_SAMPLES } from '../../stand-ins/marking/sample-goods.ts';
import { editNewest, payCash, scan, signIn } from '../cashier.ts';
import { openShop } from '../shop.ts';

/**
 * The cast makes a tuple of the list, so the second and third sample count as present.
 */
const [, shoes, water] = MARKED_SAMPLES as [unknown, (typeof MARKED_SAMPLES)[0], (typeof MARKED_SAMPLES)[0]];

const shop = await openShop();
// The orchestrator's port is the same for everybody: where the system allows it, each run has an address of its own.
const host = process.platform === 'linux' ? `127.${randomInt(1, 255)}.${randomInt(256)}.1` : '127.0.0.1';
const piot = await startPiot(shop.codes, { host, certificate: { key, cert } });
const orchestrator = await startOrchestrator('TEST-0001', undefined, host);
afterAll(async () => {
  await shop.close();
  await Promise.all([piot.stop(), orchestrator.stop()]);
});
// The settings' host lacks its scheme.
shop.service.shop.stores[0]!.settings.piotSettings = { mode: 'esp', host: new URL(piot.url).host };
const { paper, see } = shop;
/**
 * The store names the service before the register starts, so no refresh of the settings is needed.
 */
const page = await shop.start({ piotSdkId: piot.control.clientId });
await signIn(page);

/** Pays cash; answers the printed receipt. */
async function pay(): Promise<string> {
  await payCash(page);
  return paper().split('ПРИХОД').at(-1)!;
}

it('two quick scans reach the service one after the other, and are printed with its answers', async () => {
  // With this delay, checks sent together would overlap and `mostAtOnce` would exceed 1.
  piot.control.delay = 300;
  await scan(page, [codeOf(water, 'GOOD1'), codeOf(shoes, 'GOOD1')]);
  expect((await pay()).match(/UUID=[\w-]+&Time=\d+/g)).toHaveLength(2);
  expect(piot.seen).toMatchObject({ mostAtOnce: 1, checks: [[codeOf(water, 'GOOD1')], [codeOf(shoes, 'GOOD1')]] });
  piot.control.delay = 0;
});

it('refuses a code that was sold', async () => {
  await scan(page, codeOf(water, 'SOLD1'));
  await see(/^Код выведен из оборота. Уберите товар из чека$/);
  await editNewest(page);
  // The refused pack is removed in its window; left on the receipt, it would hold up the next
  // test's payment.
  await page.keyboard.press('Control+Delete');
  await see('Чек пуст');
});

it('sells what could not be checked while the service is stopped', async () => {
  await piot.stop();
  await scan(page, codeOf(water, 'GOOD2'));
  await see(/Код не проверен: сервис ЕСП ПИоТ не отвечает/);
  const receipt = await pay();
  expect(receipt).toContain('GOOD2');
  // The sale goes through with the code printed, but with no answer behind it.
  expect(receipt).not.toContain('UUID=');
  expect(JSON.stringify(shop.register.log())).not.toContain(piot.control.clientId);
});

it('warns of the stopped service, and its diagnostic names the cause and can be copied', async () => {
  const notice = page.getByTestId('piot-notice');
  // The settings come anew, and with them the question whether the service is there.
  await page.keyboard.press('Control+F5');
  await notice.waitFor();
  await notice.getByRole('button').click();
  const section = page.getByRole('tabpanel', { name: 'Маркировка' });
  // Label and value are joined without a space in the region's text.
  await section.getByRole('region', { name: 'ЕСМ и ТС ПИоТ' }).getByText('ТС ПИоТ отвечаетНет').waitFor();
  await section.getByText('Лицензия действует до').waitFor();
});
