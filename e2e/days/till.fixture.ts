import { onTestFinished, vi } from 'vitest';
import { httpClient } from '#api/page/http-client.ts';
import { $order, $requiredSum, payWithEchequeFx } from '#payments/model/payment.ts';
import { Quantity } from '#receipt/counters.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { decimal, product } from '#receipt/test-shop.fixture.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { createOutside, type Outside } from './outside.ts';
import { type Program, startProgram } from './program.ts';
import { createRandom } from './random.ts';

/** What the till stands on, anew for each test. */
export let database: ReturnType<typeof openTestDatabase>;
export let outside: Outside;
export let program: Program;

/** Starts the program, again where it has run before. */
export async function startTill(life: Parameters<typeof startProgram>[0]) {
  program = await startProgram(life);
}
/** From now on the shop lies elsewhere. */
export function moveTill(place: Parameters<typeof createOutside>[3]) {
  outside = createOutside(createRandom(1), database, () => false, place);
}

export async function openTill() {
  database = openTestDatabase();
  moveTill({});
  await startTill(outside.begin());
}
export const closeTill = () => database[Symbol.dispose]();

/** What customers have paid by QR code and get back. */
export async function owed() {
  const rows = await database.all("SELECT obj FROM operation WHERE kind = 'notice'", []);
  return rows
    .map((row) => JSON.parse((row as { obj: string }).obj))
    .flatMap(({ kind, sum }) => (kind === 'owed' ? sum : []));
}
/** What is written down of sales, and how far each has come. */
export const left = () =>
  database.all("SELECT kind, state FROM operation WHERE kind NOT IN ('notice', 'balance', 'number')", []);
export const add = (item = product({ vat: 20 })) => program.shop.addPosition(item, new Quantity(decimal(1)));
export const payCash = () => payWithEchequeFx({ cash: $requiredSum.getState(), noncash: 0, debtSum: 0 });

/**
 * Makes the open receipt that of an order which was paid for in advance. The service is silent about the order until it is
 * told by `tell` what has become of that.
 */
export async function prepay(sum: number) {
  const [id, name] = ['e951c4a9-41ac-5274-ad49-a4c0fd3c70df', '00003'];
  const ordered = {
    customerOrderId: `M_${id}_CustomerOrder`,
    orderName: name,
    prepaidSum: new Cash(decimal(sum / 100)),
  };
  await program.shop.host.setState(withFields(program.shop.receipt() as OfflineReceipt, ordered));
  return function tell(change: { prepaid?: number; isSold?: boolean }) {
    const order = { id, name, moment: '', state: { name: '', color: '' }, sum, prepaid: sum, positions: [], ...change };
    const asked = vi.spyOn(httpClient, 'fetch').mockResolvedValue({ meta: { size: 1 }, rows: [order] });
    onTestFinished(() => asked.mockRestore());
  };
}

/** The customer is shown a code for the open payment. */
export async function showCode(amount: number) {
  const qrData = { paymentId: 't', acquiringType: 'SBP', data: 'code' };
  await $order.getState()?.qr?.keepCode({ operationId: 'u', amount, qrData });
  return { amount, uuid: 'u', transactionId: 't', acquiringType: 'SBP', externalOperationId: 'e' };
}

/** The cashier has seen what a terminal of its own says. */
export const isAboutOther = (title: string) => title.startsWith('Терминал одобрил');
/** Nothing is left but the cashier's own yes, for the terminal's totals. */
export const believed = [{ isBelieved: true }];
