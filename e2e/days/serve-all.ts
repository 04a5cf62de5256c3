import { afterAll, expect, vi } from 'vitest';
import { $requiredSum, $stage, finishFx, payWithEchequeFx } from '#payments/model/payment.ts';
import { Quantity } from '#receipt/counters.ts';
import { decimal, product } from '#receipt/test-shop.fixture.ts';
import type { openTestDatabase } from '#storage/main/database.fixture.ts';
import { FINE, type Life, type Outside } from './outside.ts';
import type { startProgram } from './program.ts';

/** Milliseconds for a receipt to come out, and for a second of the program. */
export const PRINT_TIME = 200;
const SECOND = 20;

/** From now on the seconds that the program lets pass are short, until the tests of this file have ended. */
export function hurry() {
  const { setTimeout: sleep } = globalThis;
  const shorten = (work: () => void, time = 0, ...rest: []) => sleep(work, time === 1000 ? SECOND : time, ...rest);
  globalThis.setTimeout = Object.assign(shorten, sleep) as typeof sleep;
  afterAll(() => {
    globalThis.setTimeout = sleep;
  });
}

/** What goes wrong with a receipt or a charge; the program ends before it is asked for, meanwhile, or when it is done. */
const FAULTS = ['lost', 'late', 'broken', 'ended before', 'ended meanwhile', 'ended after'] as const;
export type Fault = (typeof FAULTS)[number];

type Count = () => { receipts: number; charges: number };

/** The end of the program at this very call. */
export function end(outside: Outside, life: Life): never {
  outside.setWeather({ ...FINE, kill: 1 });
  try {
    life.live();
  } finally {
    outside.setWeather(FINE);
  }
  throw new Error('It has survived');
}

/** Serves a customer through each fault; the cashier goes on until the goods are sold. Answers what has come of each. */
export async function serveAll(
  database: ReturnType<typeof openTestDatabase>,
  way: string,
  begin: (fault?: Fault) => ReturnType<typeof startProgram>,
  prepare: (fault: Fault) => unknown,
  count: Count,
) {
  const sold = async () =>
    (await database.all("SELECT id FROM operation WHERE kind = 'sale' AND state = 'done'", [])).length;
  const results = [];
  for (const [index, fault] of FAULTS.entries()) {
    let program = await begin(fault);
    await program.recover();
    const before = count();
    await program.add(product({ vat: 20 }), new Quantity(decimal(1)));
    await program.openPayment();
    await prepare(fault);
    for (let attempt = 0; attempt < 4 && (await sold()) === index; attempt += 1) {
      if ($stage.getState().kind === 'unfinished') await finishFx('goOn');
      else {
        const due = $requiredSum.getState();
        await payWithEchequeFx(
          way === 'cash' ? { cash: due, noncash: 0, debtSum: 0 } : { cash: 0, noncash: due, way: 'card', debtSum: 0 },
        );
      }
      if (!fault.startsWith('ended') || attempt > 0) continue;
      program = await begin();
      await program.recover();
      // The terminal is still at work: the receipt is sold by itself then.
      if (program.waiting().length > 0) await vi.waitFor(async () => expect(await sold()).toBe(index + 1), 10_000);
      // Nothing has come of it: the receipt is back.
      if ((await sold()) === index) await program.openPayment();
    }
    const { receipts, charges } = count();
    results.push({
      fault,
      receipts: receipts - before.receipts,
      charges: charges - before.charges,
      sold: (await sold()) - index,
    });
  }
  return results;
}
export const onceEach = (charges: number) => FAULTS.map((fault) => ({ fault, receipts: 1, charges, sold: 1 }));
