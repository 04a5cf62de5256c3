import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright';
import { expect, it, onTestFinished, vi } from 'vitest';
import { ServicePath, type ServiceSale } from '#api/contract.ts';
import { readNotices, scan, signIn } from './cashier.ts';
import { joinBrowser } from './register.ts';
import { openShop } from './shop.ts';

/** Puts a product on the receipt, unless one has come back, and opens the payment. */
async function askForMoney(page: Page, code: string) {
  await page.getByTestId('pay-button').or(page.getByTestId('payment-thanks')).waitFor();
  if ((await page.getByTestId('receipt-item').count()) === 0) await scan(page, code);
  await page.getByTestId('receipt-item').first().waitFor();
  const cash = page.getByTestId('pay-cash');
  while (!(await cash.isVisible())) {
    await readNotices(page);
    await page.keyboard.press('Control+Enter');
    await cash.waitFor({ timeout: 5000 }).catch(() => {});
  }
  await readNotices(page);
}

async function pay(page: Page): Promise<number> {
  const start = performance.now();
  await page.keyboard.press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
  return performance.now() - start;
}

/** When the workstation dies, as shares of the time from "pay" to "thanks". Many more are in the days that `days/` plays. */
const ENDS = [
  ['program', 0.1],
  ['page', 0.2],
  ['program', 0.3],
  ['program', 0.5],
  ['page', 0.5],
  ['program', 0.7],
  ['page', 0.8],
  ['program', 0.9],
  ['program', 1.1],
] as const;

it('a program or a page that ends between "pay" and "thanks" leaves no sale or a whole one', async () => {
  const shop = await openShop();
  onTestFinished(shop.close);
  const { service } = shop;
  const [code = ''] = service.shop.goods
    .rows()
    .find(
      ({ barcodes, markType, kind, stock }) => barcodes[0] && !markType && kind === 'product' && stock! > 50,
    )!.barcodes;

  let page = await shop.start();
  await signIn(page);
  await askForMoney(page, code);
  service.control({ faults: [{ fault: 'drop' }] });
  const duration = await pay(page);
  // Back again, it takes the sale and loses its answer: the second arrival changes nothing.
  service.control({ faults: [{ path: ServicePath.sale, fault: 'lost', times: 1 }] });
  for (const [what, moment] of ENDS) {
    await askForMoney(page, code);
    page.keyboard.press('Enter').catch(() => {});
    await pause(moment * duration);
    if (what === 'program') {
      await shop.register.kill();
      page = await shop.start();
    } else {
      const crashes = () =>
        shop.register.log().filter(({ message }) => message === 'Страница кассы перезагружена после сбоя').length;
      const before = crashes();
      const session = await page.context().newCDPSession(page);
      session.send('Page.crash').catch(() => {});
      await vi.waitFor(() => expect(crashes()).toBe(before + 1));
      page = (await joinBrowser(join(shop.register.userData, 'browser'))).pages()[0]!;
    }
    await page.getByTestId('status-bar').waitFor();
  }
  await askForMoney(page, code);
  await pay(page);

  const receipts = shop.paper().match(/^ +ПРИХОД$.*?^ФД \d+/gms) ?? [];
  const printed = receipts.map((text) => /^ФД (\d+)/m.exec(text)![1]!);
  const sales = () => shop.documents(ServicePath.sale) as ServiceSale[];
  await vi.waitFor(() => expect(sales()).toHaveLength(printed.length));
  expect(service.documents.all(ServicePath.sale)[0]!.arrivals).toBe(2);
  const told = sales().map(({ fiscal }) => fiscal.map(({ documentNumber }) => documentNumber).join());
  expect(told).toEqual(printed);
  // The first and the last were left in peace.
  expect(printed.length).toBeGreaterThanOrEqual(2);
  expect(printed.length).toBeLessThanOrEqual(ENDS.length + 2);
});
