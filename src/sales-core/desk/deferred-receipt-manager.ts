import { dbBusClient } from '#page/bridge/storage.ts';
import type { Kopecks } from '#shared/domain/money.ts';

/** What the others need of a receipt that was put aside. */
type DeferredReceipt = { marks: string[]; sum: Kopecks };

/** The receipts put aside, in memory: screens ask without waiting. */
export async function createDeferredReceiptManager() {
  let receipts: DeferredReceipt[] = [];
  async function reload() {
    const rows = await dbBusClient.all('SELECT obj FROM deferred_receipt', []);
    receipts = rows.map(({ obj }) => JSON.parse(String(obj)));
  }
  await reload();
  return {
    reload,
    getMarks: () => receipts.flatMap(({ marks }) => marks),
    count: () => receipts.length,
    sum: () => receipts.reduce((total, { sum }) => total + sum, 0) as Kopecks,
  };
}
