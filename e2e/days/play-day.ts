import { type CoreDatabase, createSaleJournal } from '#sales-core/sale/journal.ts';
import { playSale, resumeSale, type SaleEdges, type SaleOutcome } from '#sales-core/sale/play-sale.ts';
import type { Payment, Sale } from '#sales-core/sale/sale.ts';
import { sendDocuments } from '#sales-core/sale/send-documents.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { createOutside, type Fiscal, Killed, type Outside, type PaperRecord } from './outside.ts';
import { createRandom, type Random } from './random.ts';

type DaySale = Sale<PaperRecord, Fiscal, unknown>;

function makeSale(random: Random, id: string, returned: Payment | undefined): DaySale {
  const total = returned?.sum ?? (random.int(100, 500_000) as Kopecks);
  const card = random.pick([0, total, random.int(1, total - 1)]) as Kopecks;
  const parts = [
    { way: 'cash', sum: (total - card) as Kopecks },
    { way: 'card', sum: card },
  ] as const;
  const payments: Payment[] = parts
    .filter(({ sum }) => sum > 0)
    .map((part) => ({ ...part, id: `${id}-${part.way}`, state: { kind: 'planned' } }));
  const first = total > 200 && random.chance(0.2) ? random.int(1, total - 1) : total;
  const receipts = [first, total - first]
    .filter((sum) => sum > 0)
    .map((sum, index) => ({
      id: `${id}-${index}`,
      total: sum as Kopecks,
      record: { saleId: id, total: sum as Kopecks },
      state: { kind: 'planned' as const },
    }));
  return {
    id,
    direction: returned ? 'return' : 'sale',
    at: Date.now(),
    shiftId: 'shift',
    payments,
    receipts,
    body: {},
  };
}

/** What the three books and the register's own database say, where they disagree. */
async function findDifferences(database: CoreDatabase, { books }: Outside): Promise<string[]> {
  const rows = (await database.all('SELECT id, state, noncash, obj FROM operation', [])) as {
    id: string;
    state: string;
    noncash: number;
    obj: string;
  }[];
  const differences: string[] = [];
  const expect = (holds: boolean, text: string) => {
    if (!holds) differences.push(text);
  };
  expect(
    rows.every(({ state }) => state === 'done'),
    'a sale is still open',
  );
  const charged = [...books.moves.values()].reduce((sum, move) => sum + move.sum, 0);
  const sold = rows.reduce((sum, { noncash }) => sum + noncash, 0);
  expect(charged === sold, `the terminal moved ${charged}, the sales say ${sold}`);
  const sales = new Map(rows.map((row) => [row.id, JSON.parse(row.obj) as DaySale]));
  for (const [id, sale] of sales) {
    const printed = books.paper.filter(({ saleId }) => saleId === id).map(({ total }) => total);
    expect(printed.join() === sale.receipts.map(({ total }) => total).join(), `${id} is printed as ${printed}`);
    expect(books.documents.has(id), `${id} is unknown to the service`);
  }
  for (const { saleId } of books.paper) expect(sales.has(saleId), `${saleId} is printed, but was never sold`);
  for (const id of books.documents.keys()) expect(sales.has(id), `${id} is at the service, but was never sold`);
  return differences;
}

/** Plays a day of sales and returns through faults and restarts; answers where the books disagree in the evening. */
export async function playDay(
  seed: number,
  database: CoreDatabase,
  spoil: (sale: DaySale) => boolean = () => false,
): Promise<string[]> {
  const random = createRandom(seed);
  const outside = createOutside(random);
  const journal = createSaleJournal<PaperRecord, Fiscal, unknown>(database, ({ id, body }) => ({
    id,
    type: 'demand',
    body,
  }));
  const edges: SaleEdges<PaperRecord, Fiscal, unknown> = {
    terminal: outside.terminal,
    register: outside.register,
    askCashier: outside.askCashier,
    journal: {
      save: (sale) => outside.commit(async () => (spoil(sale) ? undefined : journal.save(sale))),
      finish: (sale) => outside.commit(() => journal.finish(sale)),
      drop: (sale) => outside.commit(() => journal.drop(sale)),
    },
  };

  /** Runs the work as the program does: when it is killed, nothing of its memory is left. */
  const live = async (work: () => Promise<void>): Promise<void> => {
    try {
      await work();
    } catch (error) {
      if (!(error instanceof Killed)) throw error;
    }
  };
  const finishOpen = async (): Promise<boolean> => {
    const outcomes: SaleOutcome<PaperRecord, Fiscal, unknown>[] = [];
    for (const sale of await journal.open()) outcomes.push(await resumeSale(sale, edges));
    return outcomes.every(({ kind }) => kind !== 'open');
  };
  const deliver = () =>
    sendDocuments(
      database,
      ({ id, body }) => outside.send(id, body),
      () => Number.MAX_SAFE_INTEGER,
    );

  let sold: Payment | undefined;
  for (let number = 0; number < 40; number += 1) {
    outside.setWeather({ kill: random.pick([0, 0.02, 0.1]), lose: random.pick([0, 0.05, 0.3]), refuse: 0.05 });
    await live(async () => {
      if (!(await finishOpen())) return;
      const sale = makeSale(random, `${seed}-${number}`, random.chance(0.2) ? sold : undefined);
      const outcome = await playSale(sale, edges);
      if (outcome.kind === 'done' && sale.direction === 'sale') sold = sale.payments[0];
      await deliver();
    });
  }
  outside.setWeather({ kill: 0, lose: 0, refuse: 0 });
  for (let round = 0; round < 3; round += 1) await live(async () => void (await finishOpen()));
  await deliver();
  return findDifferences(database, outside);
}
