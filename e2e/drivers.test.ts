import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { kopecks } from '#shared/domain/money.ts';
import type { Globals } from '../src/page/globals.ts';
import type { HttpMocks } from '../src/page/mocks/http-mocks.ts';
import type { uiTestService as UITestService } from '../src/page/mocks/ui-test-service.ts';
import { startService } from '../stand-ins/service/service.ts';
import { BY_HAND, scan, signIn, signOut } from './cashier.ts';
import { type Register, startRegister } from './register.ts';

/**
 * These names exist in the page, not in this process. They may be used only inside callbacks given
 * to `page.evaluate`.
 */
declare const httpMocks: HttpMocks;
declare const uiTestService: typeof UITestService;
declare const storage: Globals['storage'];

/**
 * Also the working directory of the registers, so that `mocks` appears under it and the replaying
 * run finds what the recording run has left.
 */
const folder = mkdtempSync(join(tmpdir(), 'drivers-'));
const service = await startService();
let register: Register;
let page: Page;

const at = (id: string) => page.getByTestId(id);

/** Starts the register for a driver, who says what becomes of its requests before anybody signs in. */
async function drive(recording: string, { record = false, play = false } = {}) {
  const settings = { apiHostname: service.host, testRegisterPaper: join(folder, `${recording}.txt`) };
  register = await startRegister({ settings, args: ['--prerelease', '--uitest'], cwd: folder });
  page = register.page;
  await page.getByLabel('Имя пользователя').waitFor();
  // Set before `signIn`, so the sign-in request belongs to the recording as well; the first test
  // looks for it in the file.
  await page.evaluate((args) => httpMocks.init(...args), [recording, record, play] as const);
  await signIn(page, {}, 'Смена закрыта');
}

/** A pack of butter, up to the choice of how to pay. */
async function serve() {
  const [barcode] = service.shop.goods.rows().find(({ name }) => name.startsWith('Масло сливочное'))!.barcodes;
  await scan(page, barcode!);
  // The total shows that the scan has reached the receipt. Without the wait, Control+Enter could
  // come before there is anything to pay.
  await at('receipt-total').getByText('179,00').waitFor();
  await page.keyboard.press('Control+Enter');
  await at('payment-due').getByText('179,00').waitFor();
}

async function sellForCash() {
  await serve();
  await page.keyboard.type('179', BY_HAND);
  await page.keyboard.press('Enter');
  await at('payment-thanks').waitFor();
}

/** Rows of this register's own database. */
const countRows = (rows: string) =>
  page.evaluate(async (sql) => (await storage.dbBusClient.values(sql, []))[0]![0], `SELECT count(*) FROM ${rows}`);

const sales = () => service.documents.all(ServicePath.sale);

// `register` is the one that `drive` started last. The folder goes after it has stopped, because
// it is its working directory.
afterAll(async () => {
  await register.stop();
  await service.stop();
  rmSync(folder, { recursive: true });
});

/**
 * 10,000 kopecks are 100.00, less than the price of 179.00, so the card leaves 79.00 to pay
 * another way.
 */
const card = { name: '777', status: 'CAN_BE_USED', currentBalance: kopecks(10_000) };
/** A sale with a gift card and one by a QR code, both as the driver says. */
async function play() {
  await serve();
  // The answer has to be in place before the number is entered, since entering it is what asks for
  // the card.
  await page.evaluate((answer) => httpMocks.giftcardMocks.setResponseGiftCard('777', answer), card);
  await page.getByRole('button', { name: 'Подарочной картой' }).click();
  await at('add-giftcard-input').fill('777');
  await page.keyboard.press('Enter');
  await at('giftcard-modal').getByText('Останется оплатить 179,00 79,00').waitFor();
  await page.keyboard.press('Enter');
  await at('payment-due').getByText('79,00').waitFor();
  // The rest of 79.00 goes as cash, which the first test sees as `[7900, 0]`.
  await page.keyboard.press('Enter');
  await at('payment-thanks').waitFor();

  await serve();
  await at('pay-qr').click();
  await at('qr-payment-status').getByText('Ждём оплату').waitFor();
  // Given only once the page waits for the payment; the status comes from the driver and not from
  // the service.
  await page.evaluate(() => uiTestService.setQrPayStatus('SUCCESS'));
  await at('payment-thanks').waitFor();
}

it('plays what a driver says, and records it', async () => {
  await drive('Подарок & код', { record: true });
  await play();
  // Sales may reach the service after the thanks are shown, hence the waiting. The sums are in
  // kopecks: 17,900 less 10,000 from the gift card leaves 7,900 in cash, and the second sale is
  // 17,900 by QR.
  await vi.waitFor(() =>
    expect(sales().map(({ body }) => [body.cash, body.qr])).toEqual([
      [7900, 0],
      [0, 17_900],
    ]),
  );
  expect(service.qrPayments.size).toBe(0);
  // The last answers belong to the recording.
  await vi.waitFor(async () => expect(await countRows('documents')).toBe(0));
  // The recording is ended before its file is read.
  await page.evaluate(() => httpMocks.stop());
  const [name] = readdirSync(join(folder, 'mocks'));
  expect(readFileSync(join(folder, 'mocks', name!), 'utf8')).toContain('auth/signin');
});

it('keeps every sale apart over the sign-outs', async () => {
  // The service already holds the two sales of `play`, so the rounds bring it to 3 and then 4.
  for (const count of [3, 4]) {
    await signOut(page);
    await signIn(page, {}, 'Смена № 1');
    await sellForCash();
    await vi.waitFor(() => expect(sales()).toHaveLength(count));
  }
  // The register's own database must hold the same four: two from the first test and two from
  // here. The argument goes into the SQL after FROM, which is why it can carry a condition.
  expect(await countRows("operation WHERE kind = 'sale'")).toBe(4);
});

it('plays a recording again without the service', async () => {
  await register.stop();
  service.control({ faults: [{ fault: 'drop' }] });
  // Taken after the first register has stopped, so that none of its requests can be counted as one
  // of the replay.
  const asked = service.requests.length;
  // The name must be that of the recording, and `play` takes the same steps as then, so the
  // recorded answers fit its requests.
  await drive('Подарок & код', { play: true });
  await play();
  // Its documents may stay: the recorded answers name those of the first run.
  expect(service.requests).toHaveLength(asked);
});
