import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright';
import { expect, it, vi } from 'vitest';
import { ServicePath, type ServiceSale } from '#api/contract.ts';
import { startService } from '../stand-ins/service/service.ts';
import { readNotices, scan, signIn } from './cashier.ts';
import { joinBrowser, startRegister } from './register.ts';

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

/**
 * A workstation that dies at each of these moments, as shares of the time from "pay" to "thanks"; answers what stands on
 * the paper and at the service. Many more of them are in the days that `days/` plays.
 */
async function sellAndDie(moments: readonly number[], how: 'program' | 'page') {
  const folder = mkdtempSync(join(tmpdir(), 'broken-sales-'));
  const paper = join(folder, 'paper.txt');
  const service = await startService();
  const settings = { apiHostname: service.host, testRegisterPaper: paper };
  const [code = ''] = service.shop.goods
    .rows()
    .find(
      ({ barcodes, markType, kind, stock }) => barcodes[0] && !markType && kind === 'product' && stock! > 50,
    )!.barcodes;

  let register = await startRegister({ folder, settings });
  let { page } = register;
  await signIn(page);
  const durations: number[] = [];
  for (const moment of [0, ...moments]) {
    await askForMoney(page, code);
    if (moment === 0) {
      service.control({ faults: [{ fault: 'drop' }] });
      durations.push(await pay(page));
      // Back again, it takes the sale and loses its answer: the second arrival changes nothing.
      service.control({ faults: [{ path: ServicePath.sale, fault: 'lost', times: 1 }] });
      continue;
    }
    page.keyboard.press('Enter').catch(() => {});
    await pause(moment * durations[0]!);
    if (how === 'program') {
      await register.kill();
      register = await startRegister({ folder });
      page = register.page;
    } else {
      const crashes = () =>
        register.log().filter(({ message }) => message === 'Страница кассы перезагружена после сбоя').length;
      const before = crashes();
      const session = await page.context().newCDPSession(page);
      session.send('Page.crash').catch(() => {});
      await vi.waitFor(() => expect(crashes()).toBe(before + 1));
      page = (await joinBrowser(join(register.userData, 'browser'))).pages()[0]!;
    }
    await page.getByTestId('status-bar').waitFor();
  }
  await askForMoney(page, code);
  await pay(page);

  const receipts = readFileSync(paper, 'utf8').match(/^ +ПРИХОД$.*?^ФД \d+/gms) ?? [];
  const printed = receipts.map((text) => /^ФД (\d+)/m.exec(text)![1]!);
  const sales = () => service.documents.all(ServicePath.sale).map(({ body }) => body as ServiceSale);
  await vi.waitFor(() => expect(sales()).toHaveLength(printed.length));
  const [first] = service.documents.all(ServicePath.sale);
  const told = sales().map(({ fiscal }) => fiscal.map(({ documentNumber }) => documentNumber).join());
  await register.stop();
  await service.stop();
  rmSync(folder, { recursive: true });
  return { printed, told, arrivals: first?.arrivals };
}

it.concurrent.each([
  ['program', [0.1, 0.5, 0.9]],
  ['program', [0.3, 0.7, 1.1]],
  ['page', [0.2, 0.5, 0.8]],
] as const)(
  'a %s that ends between "pay" and "thanks" leaves no sale or a whole one',
  { timeout: 600_000 },
  async (how, moments) => {
    const { printed, told, arrivals } = await sellAndDie(moments, how);
    expect(arrivals).toBe(2);
    expect(told).toEqual(printed);
    // The first and the last were left in peace.
    expect(printed.length).toBeGreaterThanOrEqual(2);
    expect(printed.length).toBeLessThanOrEqual(moments.length + 2);
  },
);
