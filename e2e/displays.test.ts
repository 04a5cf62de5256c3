/*
 * Checks what a customer is shown: a second window with his receipt and the code to pay by, and a
 * separate QR display. One service lives through the file, while `open` starts a register and puts
 * it and its page into shared variables that `at` and the hooks read. A register may be stopped
 * and opened again on the same folder to see which settings last. Sales are checked at the
 * service, which still holds those of the scenario before.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import jsQR from 'jsqr';
import type { Page } from 'playwright';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { type ServiceGood, ServicePath } from '#api/contract.ts';
import type { Globals } from '../src/page/globals.ts';
import type { uiTestService as UITestService } from '../src/page/mocks/ui-test-service.ts';
import { startService } from '../stand-ins/service/service.ts';
import { BY_HAND, openPage, scan, signIn } from './cashier.ts';
import { type Register, type RegisterOptions, startRegister } from './register.ts';

/**
 * This and the next three exist in the register's page, so they can be used inside callbacks of
 * `page.evaluate` and not in this process.
 */
declare const devices: Globals['devices'];
declare const uiTestService: typeof UITestService;
declare const doOffline: () => void;
declare const doOnline: () => void;

const papers = mkdtempSync(join(tmpdir(), 'displays-'));
let service: Awaited<ReturnType<typeof startService>>;
let register: Register;
let page: Page;

/**
 * Needs a running service, whose address goes into the settings. `options` are spread last, so
 * `settings` given there would replace both values rather than add to them.
 */
async function open(options: RegisterOptions) {
  const settings = { apiHostname: service.host, testRegisterPaper: join(papers, 'paper.txt') };
  register = await startRegister({ settings, ...options });
  page = register.page;
}

beforeAll(async () => {
  service = await startService();
});
// Runs before `afterAll`, so the register is stopped before the folder with its paper is removed.
afterEach(() => register.stop());
afterAll(async () => {
  await service.stop();
  rmSync(papers, { recursive: true });
});

const at = (id: string) => page.getByTestId(id);
const code = (name: string) => {
  const goods: ServiceGood[] = service.shop.goods.page({}).rows;
  return goods.find((good) => good.name.startsWith(name))!.barcodes![0]!;
};
/** What a customer's phone reads from the picture. */
async function readCode(window: Page, id: string) {
  // A picture of 300 pixels at 40, 40 leaves a white edge on each side of the square: 40 + 300 +
  // 40 = 380. A QR reader needs such an edge, and the white ground keeps transparent parts from
  // being read as black. The pixels leave the page as one string of 380 × 380 × 4 = 577 600
  // numbers and become bytes again here.
  const pixels = await window.getByTestId(id).evaluate((picture) => {
    const side = 380;
    const context = new OffscreenCanvas(side, side).getContext('2d')!;
    context.fillStyle = '#fff';
    context.fillRect(0, 0, side, side);
    context.drawImage(picture as HTMLImageElement, 40, 40, 300, 300);
    return String(context.getImageData(0, 0, side, side).data);
  });
  // Where jsQR finds no code it gives null, so the result is undefined and the comparison with the
  // link fails.
  return jsQR(Uint8ClampedArray.from(pixels.split(','), Number), 380, 380)?.data;
}

const customerWindow = () =>
  vi.waitFor(() => {
    // The window opens in its own time: while it is missing `expect` throws, and `waitFor` looks
    // again.
    const window = register.windows.pages().find((one) => one.url().endsWith('second-display.html'));
    expect(window).toBeDefined();
    return window!;
  });

it('shows the customer on a display of his own what he buys, from the next start on by itself', async () => {
  const args = ['--screen-info={1366x768}{1024x600}'];
  await open({ args });
  await signIn(page);
  await openPage(page, 'Настройки');
  await page.getByRole('tab', { name: 'Дисплеи покупателя' }).click();
  // The display to the right of the cashier's.
  await page.getByRole('button', { name: 'Показывать покупателю' }).click();
  await page.getByText('Дисплей 1: подключён').waitFor();
  await register.stop();
  // With the same folder the choice made before the stop must be found again, without anyone
  // pressing the button.
  await open({ args, folder: register.folder });
  const customer = await customerWindow();
  await customer.getByText('Добро пожаловать').waitFor();
  // The window begins at 1366, where the first display ends, and fills the 1024 × 600 of the
  // second.
  expect(await customer.evaluate(() => [screenX, innerWidth, innerHeight])).toEqual([1366, 1024, 600]);

  const total = customer.getByTestId('customer-total');
  await at('receipt-total').waitFor();
  await scan(page, [code('Масло сливочное'), code('Гречка')]);
  await total.getByText('258,00').waitFor();
  // The product scanned last stands first.
  expect(await customer.getByRole('listitem').allTextContents()).toEqual([
    expect.stringMatching(/^Гречка/),
    expect.stringMatching(/^Масло/),
  ]);
  await page.keyboard.press('F4');
  await page.getByRole('dialog').waitFor();
  // Ten per cent of 258,00 is 25,80, which leaves 232,20. Without the buckwheat the discount is
  // worked out anew: 179,00 less 17,90 is 161,10.
  await page.keyboard.type('10', BY_HAND);
  await page.keyboard.press('Enter');
  await total.getByText('232,20').waitFor();
  await customer.getByText('Скидка на чек -25,80').waitFor();
  await page.getByText('Гречка «Полевая», 5').last().click();
  await page.getByRole('button', { name: 'Удалить' }).click();
  await total.getByText('161,10').waitFor();

  await page.keyboard.press('Control+Enter');
  await at('pay-qr').click();
  await at('qr-payment-status').getByText('Ждём оплату').waitFor();
  const [payment] = service.qrPayments.values();
  const link = `http://${service.host}/pay/${payment!.paymentId}`;
  await customer.getByTestId('qrcode').waitFor();
  expect([await readCode(page, 'qr-code'), await readCode(customer, 'qrcode')]).toEqual([link, link]);
  service.control({ qr: { paymentId: payment!.paymentId, status: 'SUCCESS' } });
  await at('payment-thanks').waitFor();
  await customer.getByText('Спасибо за покупку').waitFor();
  // Comparing the whole list also shows that the payment has made one sale and not two.
  await vi.waitFor(() =>
    expect(service.documents.all(ServicePath.sale).map(({ body }) => [body.sum, body.qr])).toEqual([[16_110, 16_110]]),
  );
  // The next customer's first product ends the thanks.
  await scan(page, code('Гречка'));
  await total.getByText('79,00').waitFor();
});

it('has a code paid that stands on every display, and warns of one that it could not cancel', async () => {
  await open({ args: ['--prerelease', '--cucumber-test'] });
  await signIn(page, {}, 'Смена закрыта');
  await page.evaluate(() => devices.qrDisplayBusClient.findQrDisplay('COM1'));
  const screen = () => page.evaluate(async () => (await devices.qrDisplayBusClient.getTestState())?.screen);
  await scan(page, code('Гречка'));
  await at('receipt-total').getByText('79,00').waitFor();
  await page.keyboard.press('Control+Enter');
  await at('pay-qr').click();
  await vi.waitFor(async () => expect(await screen()).toBe('qr'));
  // Cut off before going back, so that the cancelling can't reach the service. The display must be
  // emptied all the same, or a customer could still pay the abandoned code.
  await page.evaluate(() => doOffline());
  await page.getByRole('button', { name: 'Назад' }).first().click();
  await page.getByText('не удалось отменить').waitFor();
  expect(await screen()).toBe('empty');
  await page.evaluate(() => doOnline());

  await at('pay-qr').click();
  await vi.waitFor(async () => expect(await screen()).toBe('qr'));
  await page.evaluate(() => uiTestService.setQrPayStatus('SUCCESS'));
  await at('payment-thanks').getByText('Оплачено 79,00').waitFor();
  // The service still holds the sale of 161,10 from the scenario before, so this one is picked out
  // by its 7 900.
  const sold = () => service.documents.all(ServicePath.sale).filter(({ body }) => body.qr === 7900);
  await vi.waitFor(() => expect(sold()).toHaveLength(1));
});
