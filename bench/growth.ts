import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Database } from '#storage/main/database.ts';
import { payCash, scan, signIn } from '../e2e/cashier.ts';
import { type Register, startRegister } from '../e2e/register.ts';
import { startService } from '../stand-ins/service/service.ts';
import { type Figure, median, noteEvents, timeToFrame } from './figure.ts';

const ROUNDS = 15;
/** A week without the service, and more. */
const WAITING = 10_000;

/** Copies of the sale that waits in it, each on its way to the service. */
function fill(userData: string) {
  const database = new Database();
  database.init(join(userData, readdirSync(userData).find((name) => name.endsWith('.sqlite'))!));
  const sale = "SELECT type, obj FROM documents WHERE obj LIKE '%positions%' LIMIT 1";
  database.exec(`
    WITH RECURSIVE list (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM list WHERE number < ${WAITING})
    INSERT INTO documents (id, type, obj) SELECT 'waiting-' || number, type, obj FROM list, (${sale})`);
  database.close();
}

/** The next customer's first scan, right after "thanks", to the drawn row; and "pay" to "thanks". */
async function sellOn({ page }: Register, goods: readonly { code: string; name: string }[]) {
  const scans: number[] = [];
  for (const { code, name } of goods) {
    const on = { event: 'keydown', element: '[data-test=receipt-item]', text: name.toLowerCase() };
    scans.push(await timeToFrame(page, on, () => scan(page, code)));
    await payCash(page);
  }
  return median(scans.slice(1));
}

export default async function growth(): Promise<Figure[]> {
  const service = await startService();
  const folder = mkdtempSync(join(tmpdir(), 'bench-growth-'));
  const settings = { apiHostname: service.host, testRegisterPaper: join(folder, 'paper.txt') };
  const goods = service.shop.goods
    .rows()
    .filter(({ barcodes, markType, kind, stock }) => barcodes[0] && !markType && kind === 'product' && stock !== 0)
    .slice(0, ROUNDS)
    .map(({ barcodes, name }) => ({ code: barcodes[0]!, name }));

  const few = await startRegister({ settings, folder });
  await noteEvents(few.page);
  await signIn(few.page);
  service.control({ faults: [{ fault: 'drop' }] });
  const withFew = await sellOn(few, goods);
  await few.stop();
  fill(few.userData);

  const many = await startRegister({ folder });
  await noteEvents(many.page);
  await many.page.getByTestId('searchbar').waitFor();
  const withMany = await sellOn(many, goods);
  await many.stop();
  await service.stop();
  rmSync(folder, { recursive: true });
  return [
    {
      name: `the next customer's first row with ${WAITING} documents waiting, against a few`,
      measured: withMany / withFew,
      limit: 1.3,
      unit: 'times',
    },
  ];
}
