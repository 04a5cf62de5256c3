import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { scan, signIn } from '../e2e/cashier.ts';
import { startRegister } from '../e2e/register.ts';
import { startService } from '../stand-ins/service/service.ts';
import { type Figure, median, noteEvents, timeToFrame } from './figure.ts';
import { LIMITS } from './limits.ts';

const FIRST_LOAD = 300_000;
const ROWS = 500;
const ROUNDS = 21;
/** Codes that a scanner sends at once, out of its memory. */
const BURST = 100;
/** What the search bar waits after the last letter of a word. */
const SEARCH_WAIT = 200;
const WORDS = ['молоко', 'сметана', 'кефир', 'печенье', 'чипсы', 'кроссовки', 'творог'];

type Good = { readonly code: string; readonly name: string };

/** Goods that are sold by one scan, without a question. */
export const plainGoods = ({ shop }: Awaited<ReturnType<typeof startService>>): Good[] =>
  shop.goods
    .rows()
    .filter(({ barcodes, markType, kind, stock }) => barcodes[0] && !markType && kind === 'product' && stock !== 0)
    .map(({ barcodes, name }) => ({ code: barcodes[0]!, name }));

/** The scanner's last Enter to the drawn row of the last product. */
export function timeScan(page: Page, ...goods: readonly Good[]): Promise<number> {
  const on = { event: 'keydown', element: '[data-test=receipt-item]', text: goods.at(-1)!.name.toLowerCase() };
  const codes = goods.map(({ code }) => code);
  return timeToFrame(page, on, () => scan(page, codes));
}

/** As a cashier does, who sees each row before he takes the next product. */
export async function timeScans(page: Page, goods: readonly Good[]): Promise<number[]> {
  const times: number[] = [];
  for (const good of goods) times.push(await timeScan(page, good));
  return times;
}

export function timeOpening(page: Page): Promise<number> {
  const on = { event: 'keydown', element: '[data-test=pay-cash]', text: '' };
  return timeToFrame(page, on, () => page.keyboard.press('Control+Enter'));
}

/** "Pay" to "thanks", in cash; the payment is open. */
export function timePayment(page: Page): Promise<number> {
  const on = { event: 'keydown', element: '[data-test=payment-thanks]', text: '' };
  return timeToFrame(page, on, () => page.keyboard.press('Enter'));
}

export default async function sale(): Promise<Figure[]> {
  const service = await startService({ goodsCount: 100_000 });
  const folder = mkdtempSync(join(tmpdir(), 'bench-sale-'));
  const settings = { apiHostname: service.host, testRegisterPaper: join(folder, 'paper.txt') };
  const register = await startRegister({ settings });
  const { page } = register;
  page.setDefaultTimeout(FIRST_LOAD);
  await noteEvents(page);
  await signIn(page);

  const goods = plainGoods(service);
  const scans = await timeScans(page, goods.slice(0, ROWS + ROUNDS));

  const payments: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await timeOpening(page);
    payments.push(await timePayment(page));
    await timeScans(page, goods.slice(round, round + 5));
  }

  const bursts: number[] = [];
  for (let round = 1; round <= 3; round++) {
    bursts.push(await timeScan(page, ...goods.slice(round * BURST, (round + 1) * BURST)));
  }

  const searches: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const text = WORDS[round % WORDS.length]!;
    const on = { event: 'input', element: '[data-test=product-title]', text };
    searches.push((await timeToFrame(page, on, () => page.getByTestId('searchbar').fill(text))) - SEARCH_WAIT);
    // Nobody types on before he has looked at the hits.
    await page.waitForTimeout(300);
  }
  await register.stop();
  await service.stop();
  rmSync(folder, { recursive: true });

  return [
    {
      name: `the scanner's Enter to the drawn row, with ${ROWS} rows on the receipt`,
      measured: median(scans.slice(ROWS)),
      limit: LIMITS.sale.scan,
      unit: 'ms',
    },
    {
      name: `the last Enter of ${BURST} codes in one burst to the last row`,
      measured: median(bursts),
      limit: LIMITS.sale.burst,
      unit: 'ms',
    },
    {
      name: 'a typed word to the drawn hits in 100,000 goods',
      measured: median(searches),
      limit: LIMITS.sale.search,
      unit: 'ms',
    },
    {
      name: '"pay" to "thanks" on the test register',
      // The first one pays for all those rows.
      measured: median(payments.slice(1)),
      limit: LIMITS.sale.pay,
      unit: 'ms',
    },
  ];
}
