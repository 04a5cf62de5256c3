import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { scan, signIn } from '../e2e/cashier.ts';
import { startRegister } from '../e2e/register.ts';
import { startService } from '../stand-ins/service/service.ts';
import { type Figure, median, noteEvents, timeToFrame } from './figure.ts';

const FIRST_LOAD = 300_000;
const ROWS = 500;
const ROUNDS = 21;
/** What the search bar waits after the last letter of a word. */
const SEARCH_WAIT = 200;
const WORDS = ['молоко', 'сметана', 'кефир', 'печенье', 'чипсы', 'кроссовки', 'творог'];

export default async function sale(): Promise<Figure[]> {
  const service = await startService({ goodsCount: 100_000 });
  const folder = mkdtempSync(join(tmpdir(), 'bench-sale-'));
  const settings = { apiHostname: service.host, testRegisterPaper: join(folder, 'paper.txt') };
  const register = await startRegister({ settings });
  const { page } = register;
  page.setDefaultTimeout(FIRST_LOAD);
  await noteEvents(page);
  await signIn(page);

  const plain = service.shop.goods
    .rows()
    .filter(({ barcodes, markType, kind, stock }) => barcodes[0] && !markType && kind === 'product' && stock !== 0);
  const goods = plain.slice(0, ROWS + ROUNDS).map(({ barcodes, name }) => ({ code: barcodes[0]!, name }));
  await scan(
    page,
    goods.slice(0, ROWS).map(({ code }) => code),
  );
  await page
    .getByTestId('receipt-item')
    .first()
    .getByText(goods[ROWS - 1]!.name)
    .waitFor();
  const scans: number[] = [];
  for (const { code, name } of goods.slice(ROWS)) {
    const on = { event: 'keydown', element: '[data-test=receipt-item]', text: name.toLowerCase() };
    scans.push(await timeToFrame(page, on, () => scan(page, code)));
  }

  const payments: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await page.keyboard.press('Control+Enter');
    await page.getByTestId('pay-cash').waitFor();
    const on = { event: 'keydown', element: '[data-test=payment-thanks]', text: '' };
    payments.push(await timeToFrame(page, on, () => page.keyboard.press('Enter')));
    const next = goods.slice(round, round + 5);
    await scan(
      page,
      next.map(({ code }) => code),
    );
    await page.getByTestId('receipt-item').first().getByText(next.at(-1)!.name).waitFor();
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

  const limits = { limit: 65, unit: 'ms' };
  return [
    { name: "the scanner's Enter to the drawn row, with 500 rows on the receipt", measured: median(scans), ...limits },
    { name: 'a typed word to the drawn hits in 100,000 goods', measured: median(searches), ...limits },
    // The first one pays for all those rows.
    { name: '"pay" to "thanks" on the test register', measured: median(payments.slice(1)), limit: 130, unit: 'ms' },
  ];
}
