/*
 * Measures how much slower selling gets as data piles up: rows on the receipt, documents waiting
 * for the service, and a year of operations. One register first sells with little data, which
 * gives the times to compare with. Its folder is then copied for each later state, the copy's
 * database is filled directly, and a register started on it sells the same goods again. The
 * figures are ratios, so 1 means no growth.
 */
import { cpSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { Database } from '#storage/main/database.ts';
import { signIn } from '../e2e/cashier.ts';
import { startRegister } from '../e2e/register.ts';
import { startService } from '../stand-ins/service/service.ts';
import { type Figure, median, noteEvents } from './figure.ts';
import { fillBook } from './history.ts';
import { LIMITS } from './limits.ts';
import { plainGoods, timeOpening, timePayment, timeScan, timeScans } from './sale.ts';

const FIRST_START = 300_000;
const ROUNDS = 15;
const ROWS = 1000;
/** A week without the service, and more. */
const WAITING = 10_000;
/** With 500 sales a day. */
const YEAR = 365 * 500;

type Good = Parameters<typeof timeScan>[1];

/** Copies of the sale that waits in it, each on its way to the service. */
function fillDocuments(path: string) {
  const database = new Database();
  database.init(path);
  // The one sale found is joined with the numbers 1 to 10,000, giving the ids `waiting-1` to
  // `waiting-10000`. Without a waiting sale the join is empty and nothing is inserted, so a sale
  // must have been made beforehand.
  const sale = "SELECT type, obj FROM documents WHERE obj LIKE '%positions%' LIMIT 1";
  database.exec(`
    WITH RECURSIVE list (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM list WHERE number < ${WAITING})
    INSERT INTO documents (id, type, obj) SELECT 'waiting-' || number, type, obj FROM list, (${sale})`);
  database.close();
}

/** The next customer's first scan, right after "thanks", to the drawn row; and "pay" to "thanks". */
async function sellOn(page: Page, goods: readonly Good[]) {
  const scans: number[] = [];
  const payments: number[] = [];
  for (const good of goods.slice(0, ROUNDS)) {
    scans.push(await timeScan(page, good));
    await timeOpening(page);
    payments.push(await timePayment(page));
  }
  // The first round is left out: its scan doesn't follow a payment of this run. Of the 14 times
  // left, the median takes the eighth smallest.
  return { scan: median(scans.slice(1)), pay: median(payments.slice(1)) };
}

/** The last scans of a receipt with so many rows, and its payment. */
async function sellRows(page: Page, goods: readonly Good[]) {
  const scans = await timeScans(page, goods);
  await timeOpening(page);
  // Only the last 15 scans count, when the receipt is nearly full: rows 236 to 250 of 250. The
  // payment happens once, so it is a single time and no median.
  return { scan: median(scans.slice(-ROUNDS)), pay: await timePayment(page) };
}

export default async function growth(): Promise<Figure[]> {
  const service = await startService({ goodsCount: 3 * ROWS });
  const folder = mkdtempSync(join(tmpdir(), 'bench-growth-'));
  const settings = { apiHostname: service.host, testRegisterPaper: join(folder, 'paper.txt') };
  const goods = plainGoods(service);

  const first = await startRegister({ settings, folder });
  await noteEvents(first.page);
  await signIn(first.page);
  // Set after the sign-in, which needs the service, and before the first sale, whose document
  // `fillDocuments` later copies.
  service.control({ faults: [{ fault: 'drop' }] });
  const little = await sellOn(first.page, goods);
  const someRows = await sellRows(first.page, goods.slice(0, ROWS / 4));
  const manyRows = await sellRows(first.page, goods.slice(0, ROWS));
  // The register must have stopped before its folder is copied, or the copy could catch the
  // database in the middle of a write.
  await first.stop();

  /** The same register after a long time. */
  async function sellLater(fill: (path: string) => void) {
    // Each state gets its own copy, so the waiting documents and the year of sales don't add up.
    const later = mkdtempSync(join(tmpdir(), 'bench-growth-'));
    cpSync(folder, later, { recursive: true });
    const data = join(later, 'varmeo-kassa');
    // The database is filled before the register starts, while nothing else has the file open.
    fill(join(data, readdirSync(data).find((name) => name.endsWith('.sqlite'))!));
    const { page, stop } = await startRegister({ folder: later });
    // The first start over a filled database may take long, so waits get up to five minutes.
    page.setDefaultTimeout(FIRST_START);
    await noteEvents(page);
    await page.getByTestId('searchbar').waitFor();
    const times = await sellOn(page, goods);
    await stop();
    rmSync(later, { recursive: true });
    return times;
  }
  const waiting = await sellLater(fillDocuments);
  const year = await sellLater((path) => fillBook(path, service.shop.goods.rows(), YEAR));
  await service.stop();
  rmSync(folder, { recursive: true });

  // The large receipt has four times the rows of the small one, so a payment that grew in step
  // with them would come to about 4, above the limit of 3.7.
  const limits = LIMITS.growth;
  const unit = 'times';
  const rows = `with ${ROWS} rows on the receipt, against a quarter of them`;
  const documents = `with ${WAITING} documents waiting, against a few`;
  const sales = 'after a year of 500 sales a day, against a few';
  const next = "the next customer's first row";
  const pay = '"pay" to "thanks"';
  return [
    { name: `a scan to its row ${rows}`, measured: manyRows.scan / someRows.scan, limit: limits.rowsScan, unit },
    { name: `${pay} ${rows}`, measured: manyRows.pay / someRows.pay, limit: limits.rowsPay, unit },
    { name: `${next} ${documents}`, measured: waiting.scan / little.scan, limit: limits.waitingScan, unit },
    { name: `${pay} ${documents}`, measured: waiting.pay / little.pay, limit: limits.waitingPay, unit },
    { name: `${next} ${sales}`, measured: year.scan / little.scan, limit: limits.yearScan, unit },
    { name: `${pay} ${sales}`, measured: year.pay / little.pay, limit: limits.yearPay, unit },
  ];
}
