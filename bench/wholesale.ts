/*
 * Times a register with 100,000 goods and receipts of 500 rows, from the first sign-in to a start
 * with a receipt left open. A round fills a receipt, takes a discount off it and pays, which
 * clears the way for the next round. The last receipt is filled but not paid before the register
 * stops, and copies of that folder serve the measured starts.
 */
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { signIn } from '../e2e/cashier.ts';
import { startRegister } from '../e2e/register.ts';
import { startService } from '../stand-ins/service/service.ts';
import { type Figure, median, noteEvents, timeToFrame } from './figure.ts';
import { LIMITS } from './limits.ts';
import { plainGoods, timeOpening, timePayment, timeScan } from './sale.ts';
import { readyStart } from './shell.ts';

const FIRST_LOAD = 300_000;
const ROWS = 500;
const BURST = 100;
const ROUNDS = 5;

/** F4, "10", Enter: from the last key to the drawn discount. */
async function timeDiscount(page: Page): Promise<number> {
  await page.keyboard.press('F4');
  await page.getByTestId('discount-input').fill('10');
  const on = { event: 'keydown', element: '[data-test=receipt-discount-sum]', text: '' };
  const time = await timeToFrame(page, on, () => page.keyboard.press('Enter'));
  // The sum can be drawn while the window is still there, and the next keys are meant for the
  // receipt beneath it.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  return time;
}

/** What a shop with 100,000 goods and long receipts waits for. */
export default async function wholesale(): Promise<Figure[]> {
  const service = await startService({ goodsCount: 100_000 });
  const folder = mkdtempSync(join(tmpdir(), 'bench-wholesale-'));
  const settings = { apiHostname: service.host, testRegisterPaper: join(folder, 'paper.txt') };
  const { page, stop } = await startRegister({ settings, folder });
  page.setDefaultTimeout(FIRST_LOAD);
  await noteEvents(page);
  const start = performance.now();
  await signIn(page);
  // Measured once, by the clock of this process, because a folder has just one first sign-in.
  const load = performance.now() - start;

  const goods = plainGoods(service);
  const times = { discount: [] as number[], open: [] as number[], pay: [] as number[] };
  async function fill() {
    // Five bursts of 100 codes make the 500 rows. The next burst waits until the last row of the
    // one before is drawn; the times are dropped.
    for (let row = 0; row < ROWS; row += BURST) await timeScan(page, ...goods.slice(row, row + BURST));
    // Nobody pays before he has looked at the sum, and by then the rows are on the disk.
    await page.waitForTimeout(1000);
  }
  for (let round = 0; round < ROUNDS; round++) {
    await fill();
    times.discount.push(await timeDiscount(page));
    await page.waitForTimeout(1000);
    times.open.push(await timeOpening(page));
    times.pay.push(await timePayment(page));
  }
  // Nobody pays this one: it is the open receipt that the starts below have to bring back.
  await fill();
  await stop();

  const starts: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // A start puts the open receipt aside.
    const copy = mkdtempSync(join(tmpdir(), 'bench-wholesale-'));
    // The register has stopped by now, so its files don't change while they are copied.
    cpSync(folder, copy, { recursive: true });
    starts.push(await readyStart(copy));
    rmSync(copy, { recursive: true });
  }
  await service.stop();
  rmSync(folder, { recursive: true });

  const limits = LIMITS.wholesale;
  const unit = 'ms';
  const figure = (name: string, measured: number, limit: number) => ({ name, measured, limit, unit });
  return [
    figure('the first sign-in, with 100,000 goods', load, limits.signIn),
    figure(`10 % off a receipt of ${ROWS} rows`, median(times.discount), limits.discount),
    figure('Ctrl+Enter to its open payment', median(times.open), limits.open),
    figure('"pay" to "thanks" for it', median(times.pay), limits.pay),
    figure('start to a register ready to sell, where it was left open', Math.min(...starts), limits.ready),
  ];
}
