/*
 * Measures how soon a search on the history page draws its first hit among 100,000 operations. One
 * sale is made through the page, the register stops, and `fillBook` multiplies that sale in the
 * database file. A second start on the same folder then searches by turns for a number and for a
 * word. `nameOf` and `goodOf` depend only on an operation's number and the goods, so the expected
 * first row is worked out without asking the database.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ServiceGood } from '#api/contract.ts';
import type { Sale } from '#sales-core/journal/sale.ts';
import { Database } from '#storage/main/database.ts';
import { openPage, scan, signIn } from '../e2e/cashier.ts';
import { startRegister } from '../e2e/register.ts';
import { startService } from '../stand-ins/service/service.ts';
import { type Figure, median, noteEvents, timeToFrame } from './figure.ts';
import { LIMITS } from './limits.ts';

const OPERATIONS = 100_000;
/** What the field waits for after the last letter. */
const SEARCH_WAIT = 200;
const ROUNDS = 21;
const MINUTE = 60_000;
const SALES_A_DAY = 500;
/** Each such operation is a return of the sale before it. */
const RETURNED = 25;

/**
 * 4000 gives `20-1` and 4001 gives `21-2`. Within each block of 200 the second part takes every
 * value from 1 to 200 once, so no two names are equal.
 */
const nameOf = (number: number) => `${Math.ceil(number / 200)}-${(number % 200) + 1}`;
/**
 * With enough goods, operation 1 has those at 7, 20 and 33. Both the filling and the search for
 * the newest hit rely on this formula.
 */
const goodOf = (number: number, place: number, goods: readonly ServiceGood[]) =>
  goods[(number * 7 + place * 13) % goods.length]!;

/**
 * Fills the till's book with sales like the one in it, of other goods and other days; some of them have come back, and
 * today's are in the open shift.
 */
export function fillBook(path: string, goods: readonly ServiceGood[], operations: number) {
  const database = new Database();
  database.init(path);
  // The book must already hold a sale to serve as the model; without one the next line throws.
  const [model] = database.prepare("SELECT * FROM operation WHERE kind = 'sale'").all() as Record<string, string>[];
  const sale = JSON.parse(model!.obj!) as Sale;
  const { document } = sale.body;
  const insert = database.prepare(
    `INSERT INTO operation (id, shift_id, kind, state, at, cash, noncash, json_version, obj)
      VALUES (?, ?, ?, 'done', ?, ?, 0, ?, ?)`,
  );
  // One transaction spares a commit for each of the many inserts, and a failure leaves the book as
  // it was.
  database.getConnection().transaction(() => {
    // Stops one short of `operations`, so that the model sale itself makes up the full number.
    for (let number = 1; number < operations; number += 1) {
      const id = `sale-${number}`;
      const isReturn = number % RETURNED === 0;
      const direction = isReturn ? 'return' : 'sale';
      // Operation 25 returns `sale-24`. The sale before a return is never a return itself, as only
      // multiples of 25 are.
      const saleSyncId = isReturn ? `sale-${number - 1}` : undefined;
      // Of 100,000 operations, 99,501 to 99,999 fall into the model's shift.
      const shiftId = operations - number < SALES_A_DAY ? sale.shiftId : 'old';
      // Times run back from the model in steps of three minutes, so a higher number is always
      // newer; `wordWithNewest` counts on that.
      const at = sale.at - (operations - number) * 3 * MINUTE;
      const positions = document.positions.map((row, place) => ({
        ...row,
        id: goodOf(number, place, goods).id,
        marks: [`${saleSyncId ?? id}-${place}`],
      }));
      const body = { ...sale.body, document: { ...document, syncId: id, name: nameOf(number), saleSyncId, positions } };
      const receipts = sale.receipts.map((receipt) => ({
        ...receipt,
        record: {
          ...receipt.record,
          positions: receipt.record.positions.map((row, place) => ({
            ...row,
            name: goodOf(number, place, goods).name,
          })),
        },
      }));
      const obj = JSON.stringify({ ...sale, id, direction, shiftId, at, body, receipts });
      // Shift, direction and time stand both in columns and inside `obj`, so they must be changed
      // together.
      insert.run(id, shiftId, direction, at, isReturn ? -100 : 100, model!.json_version, obj);
    }
  })();
  database.close();
}

/** The first word of a product's name, with the number of the newest sale that has such a product. */
function wordWithNewest(good: ServiceGood, goods: readonly ServiceGood[]) {
  const word = good.name.split(' ')[0]!.toLowerCase();
  const hasWord = ({ name }: ServiceGood) => name.toLowerCase().includes(word);
  let number = OPERATIONS - 1;
  // Walks back from the newest operation until one of its three products contains the word. The
  // places 0 to 2 match the three products scanned for the model sale.
  while (![0, 1, 2].some((place) => hasWord(goodOf(number, place, goods)))) number -= 1;
  return { text: word, newest: nameOf(number) };
}

export default async function history(): Promise<Figure[]> {
  const service = await startService();
  const folder = mkdtempSync(join(tmpdir(), 'bench-history-'));
  const settings = { apiHostname: service.host, testRegisterPaper: join(folder, 'paper.txt') };
  const goods = service.shop.goods.rows();
  const plain = goods.filter(({ barcodes, markType, stock }) => barcodes[0] && !markType && stock !== 0);
  const first = await startRegister({ settings, folder });
  await signIn(first.page);
  await scan(
    first.page,
    plain.slice(0, 3).map(({ barcodes }) => barcodes[0]!),
  );
  // The third row must be there before the payment opens, or the model could have fewer positions.
  await first.page.getByTestId('receipt-item').nth(2).waitFor();
  await first.page.keyboard.press('Control+Enter');
  await first.page.getByTestId('pay-cash').click();
  await first.page.getByTestId('payment-thanks').waitFor();
  await first.stop();
  const file = readdirSync(first.userData).find((name) => name.endsWith('.sqlite'))!;
  fillBook(join(first.userData, file), goods, OPERATIONS);

  const register = await startRegister({ folder });
  const { page } = register;
  page.setDefaultTimeout(MINUTE);
  await noteEvents(page);
  await page.getByText('На связи').waitFor();
  await openPage(page, 'История');
  const searches: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // Rounds use every 4000th number, the first being 4000 with the name `20-1`.
    const number = nameOf(4000 * (round + 1));
    // By turns, so that the first row is always another one than before.
    const { text, newest } =
      round % 2 === 0 ? { text: number, newest: number } : wordWithNewest(goods[round * 11]!, goods);
    const on = { event: 'input', element: '[data-test=history-operation-row]', text: `№ ${newest}` };
    // The page's own wait is taken off: 230 ms from the input event to the frame count as 30.
    searches.push((await timeToFrame(page, on, () => page.getByTestId('history-search').fill(text))) - SEARCH_WAIT);
    await page.waitForTimeout(300);
  }
  await register.stop();
  await service.stop();
  rmSync(folder, { recursive: true });
  return [
    {
      name: 'a typed word to the drawn hits in 100,000 operations',
      measured: median(searches),
      limit: LIMITS.history.search,
      unit: 'ms',
    },
  ];
}
