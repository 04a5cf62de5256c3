/*
 * Takes the till through payments by QR code whose end is uncertain, and checks which money
 * becomes a sale, which is owed back and which goods keep waiting. A typical path shows a code,
 * starts the program anew with a cashier whose answers the test chooses, and lets `followCodes`
 * learn what became of the code. The stubs of `qrClient` hold that knowledge: while they reject,
 * nothing is known. They are switched after the steps that must run in ignorance and before the
 * `followCodes` that is to settle the code. `leaveCode` and `leavePaidCode` prepare the common
 * starting points.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { qrClient } from '#api/page/clients.ts';
import type { PaymentStage } from '#payments/model/contract.ts';
import {
  $cashTaken,
  $lastPaid,
  $shownStage,
  $stage,
  cashBrought,
  closePayment,
  finishFx,
  payWithEchequeFx,
} from '#payments/model/payment.ts';
import { product } from '#receipt/test-shop.fixture.ts';
import { kopecks } from '#shared/domain/money.ts';
import type { Life } from './outside.ts';
import {
  add,
  closeTill,
  database,
  left,
  openTill,
  outside,
  owed,
  payCash,
  prepay,
  program,
  showCode,
  startTill,
} from './till.fixture.ts';

beforeEach(openTill);
afterEach(closeTill);

test('a customer gets back what he paid by QR code for goods that can’t be sold', async () => {
  await add(product({ vat: 13 }));
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, qr: await showCode(10_000) });
  // Set after the payment and for one call, so it is the first `giveBack` that fails to write. The
  // stage then stays `unfinished` with the disk's error as advice, and the same action can be
  // repeated.
  vi.spyOn(database, 'batch').mockRejectedValueOnce(new Error('диск полон'));
  await finishFx('giveBack');
  expect($stage.getState()).toMatchObject({ kind: 'unfinished', advice: expect.stringContaining('диск полон') });
  await finishFx('giveBack');
  expect([$stage.getState().kind, await owed()]).toEqual(['choosing', [10_000]]);
  // The next start would sell it.
  expect(await left()).toEqual([]);
});

// The good costs 10 000, so a code of 9000 doesn't cover it: the cashier's yes sells nothing and
// the 9000 is owed. With 10 000 his answer decides between a second sale and a debt.
test.each([
  // What the customer has paid by code, whether he takes the goods, and what he gets back.
  [10_000, true, [], [{ kind: 'sale', state: 'done' }]],
  [10_000, false, [10_000], []],
  // The goods cost something else by now.
  [9000, true, [9000], []],
])(
  'a code of %i that was paid while the program was away is sold only when the cashier says so: %s',
  async (amount, isSold, back, sales) => {
    vi.spyOn(qrClient, 'cancelQr').mockRejectedValue(new Error('оплачен'));
    // With both calls failing the till can know neither that the code is void nor that it is paid.
    const status = vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(new Error('нет связи'));
    await add();
    await program.openPayment();
    await showCode(amount);
    const asked: string[] = [];
    const askCashier: Life['askCashier'] = async ({ title }) => {
      asked.push(title);
      return isSold;
    };
    // `begin` ends the run before, whose calls to the database throw from then on. Spreading the
    // new run and replacing `askCashier` puts the test's answer in the place of the played
    // cashier's.
    await startTill({ ...outside.begin(), askCashier });
    await program.recover();
    // The service is away: the next customer is served all the same.
    await add();
    await program.openPayment();
    await payCash();
    closePayment();
    // The bank answers only after the next customer has paid in cash, so his sale is there in all
    // three cases and comes first in the expected list.
    status.mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
    await program.followCodes();
    // After a second pass the lists still hold one sale or one debt for the code: what is settled
    // isn't settled again.
    await program.followCodes();
    expect(asked[0]).toContain('QR-код');
    expect([await owed(), await left()]).toEqual([back, [{ kind: 'sale', state: 'done' }, ...sales]]);
  },
);

test('money of a code whose receipt was sold for cash is owed with the time and the number of that receipt', async () => {
  vi.spyOn(qrClient, 'cancelQr').mockRejectedValue(new Error('оплачен'));
  const status = vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(new Error('нет связи'));
  // The cashier answers no to whatever he is asked, and the receipt is then sold for cash while
  // its code is still open.
  await startTill({ ...outside.begin(), askCashier: async () => false });
  await add();
  await program.openPayment();
  await showCode(10_000);
  await payCash();
  closePayment();
  status.mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
  await program.followCodes();
  const [sale] = await program.journal.recentSales(1);
  const receipt = sale!.body.document.name;
  // Makes sure that there is a real number, two groups of digits with a dash, before the notice is
  // compared with it.
  expect(receipt).toMatch(/^\d+-\d+$/);
  expect(await program.journal.notices()).toMatchObject([{ kind: 'owed', at: expect.any(Number), receipt }]);
});

test.each([
  [false, false],
  [true, false],
  [true, true],
])(
  'a code is sold at once when the cashier has brought its receipt back himself (less one good: %s, to be paid: %s)',
  async (isLess, isOpen) => {
    vi.spyOn(qrClient, 'cancelQr').mockRejectedValue(new Error('оплачен'));
    vi.spyOn(qrClient, 'requestQrStatus').mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
    await add();
    await add(product({ vat: 20 }));
    await program.openPayment();
    await showCode(20_000);
    // The receipt is read before the new start, to be loaded into the new run as the cashier would
    // bring it back.
    const open = program.shop.receipt();
    await startTill({ ...outside.begin(), askCashier: async () => true });
    await program.shop.loadDeferredReceipt(open);
    // One good of 10 000 is left on the screen while the code has paid 20 000. The sale is still
    // expected to be 20 000, so it follows what the code was shown for and not what the receipt
    // has become.
    if (isLess) await program.shop.deletePosition(1);
    if (isOpen) await program.openPayment();
    await program.followCodes();
    expect([await owed(), await left()]).toEqual([[], [{ kind: 'sale', state: 'done' }]]);
    expect((await program.journal.recentSales(1))[0]?.body.document.sum).toBe(20_000);
  },
);

/** A code whose end nobody knows was shown before the program began anew; its receipt is in the cashier's hands again. */
async function leaveCode(askCashier: Life['askCashier'], amount = 10_000, begin: () => Promise<unknown> = add) {
  // The spies are returned, so that a test can later let the cancelling succeed or the status tell
  // of a payment.
  const cancelled = vi.spyOn(qrClient, 'cancelQr').mockRejectedValue(new Error('нет связи'));
  const status = vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(new Error('нет связи'));
  await begin();
  await program.openPayment();
  await showCode(amount);
  const open = program.shop.receipt();
  await startTill({ ...outside.begin(), askCashier });
  await program.shop.loadDeferredReceipt(open);
  return { cancelled, status };
}

test.each([
  ['after the cashier has seen that it is paid', true],
  ['though nobody has told the cashier anything', false],
])('a code pays for its own receipt alone, %s, and the next customer for his', async (_, isSeenPaid) => {
  const { status } = await leaveCode(async () => true);
  // Here the cashier's yes makes the goods leave without a cash sale, and the receipt is empty
  // before the next customer's good is added. In the other case both goods stand on one receipt
  // until the code is followed.
  if (isSeenPaid) {
    await program.openPayment();
    await payCash();
    expect([$stage.getState().kind, program.shop.receipt().positions.length]).toEqual(['closed', 0]);
  }
  await add();
  status.mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
  // Not awaited, because the next customer pays while the codes are still being followed. The wait
  // below lets the code's own good leave first; otherwise the cash would be taken for both.
  const followed = program.followCodes();
  await vi.waitFor(() => expect(program.shop.receipt().positions).toHaveLength(1));
  await program.openPayment();
  await payCash();
  await followed;
  // Three are asked for and two expected, so a sale too many would show. Sorted by the code's
  // part, the cash sale with 0 comes first.
  const sales = await program.journal.recentSales(3);
  const paid = sales.map(({ body: { document } }) => [document.sum, document.qr]);
  expect([paid.toSorted(([, one], [, other]) => one! - other!), await owed()]).toEqual([
    [
      [10_000, 0],
      [10_000, 10_000],
    ],
    [],
  ]);
});

test('a receipt for which nobody waits goes without what is scanned meanwhile, and stays where it may be paid', async () => {
  await add();
  // Preparing fixes what is to leave; calling the result later carries it out. The good added in
  // between therefore stays.
  const leave = await program.prepareLeaving();
  const next = product({ vat: 20 });
  await add(next);
  await leave?.();
  expect(program.shop.receipt().positions.map(({ assortment }) => assortment.id)).toEqual([next.id]);
  const late = await program.prepareLeaving();
  // Cash brought after the preparation cancels the leaving: the good stays, and a new preparation
  // answers `undefined`. A receipt with an unsettled code can't leave this way either.
  cashBrought(kopecks(5000));
  await late?.();
  expect([program.shop.receipt().positions.length, await program.prepareLeaving()]).toEqual([1, undefined]);
  await leaveCode(async () => true);
  expect(await program.prepareLeaving()).toBeUndefined();
});

/** The cashier has seen it paid, and its customer has left with the goods. */
async function leavePaidCode(amount?: number, begin?: () => Promise<unknown>) {
  const asked: string[] = [];
  const { status } = await leaveCode(
    async ({ title }) => {
      asked.push(title);
      // Yes to the question whether it was paid, no to any other. The titles are kept, so that a
      // test can tell whether something else was asked.
      return title.startsWith('Заплатил');
    },
    amount,
    begin,
  );
  await program.openPayment();
  // No cash sale comes of this: after the yes the goods leave, and the sale waits for `confirm`
  // and the next `followCodes`.
  await payCash();
  const confirm = () => status.mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
  const paidByCode = async () => (await program.journal.recentSales(9)).map(({ body }) => body.document.qr);
  return { asked, confirm, paidByCode };
}

test('what a code has paid is sold behind the change of the next customer, which stays until the cashier leaves it', async () => {
  const { confirm, paidByCode } = await leavePaidCode();
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 50_000, noncash: 0, debtSum: 0 });
  // A watched store reports its present state at once, so the set starts with the thanks for the
  // cash: 50 000 − 10 000 = 40 000 of change. Any other stage shown while the code is being sold
  // would make it longer.
  const seen = new Set<PaymentStage>();
  const stop = $shownStage.watch((stage) => void seen.add(stage));
  confirm();
  await program.followCodes();
  stop();
  expect([...seen]).toMatchObject([{ kind: 'thanks', change: 40_000 }]);
  // The newest sale comes first: the code's was made after the cash one.
  expect([await paidByCode(), $lastPaid.getState()]).toMatchObject([[10_000, 0], { change: 40_000 }]);
  closePayment();
  expect($shownStage.getState().kind).toBe('closed');
});

test('whoever asks for the payment of a return that is just being paid gets no other one on the next receipt', async () => {
  const askCashier = vi.fn(async () => true);
  await startTill({ ...outside.begin(), askCashier });
  const [sold, other] = [product({ vat: 20 }), product({ vat: 20 })];
  for (const [item, way] of [[other, 'card'], [sold]] as const) {
    await add(item);
    await program.openPayment();
    await (way ? payWithEchequeFx({ cash: 0, noncash: 10_000, way, debtSum: 0 }) : payCash());
    closePayment();
  }
  await program.shop.reset(false);
  await add(sold);
  await program.openPayment();
  let asked: Promise<void> | undefined;
  // `updates` leaves out the present state, and `??=` asks once, at the first `running`. That
  // `asked` is a promise in the end proves that the payment was requested in the middle of the
  // return.
  const stop = $stage.updates.watch(({ kind }) => {
    if (kind === 'running') asked ??= program.openPayment();
  });
  await payCash();
  stop();
  await asked;
  expect([asked, $stage.getState().kind]).toEqual([expect.any(Promise), 'thanks']);
  expect(askCashier).not.toHaveBeenCalled();
  expect(program.shop.receipt()).toMatchObject({ isDemand: true, positions: [] });
});

test.each([
  ['belongs to the shift that ends when the bank has confirmed it', true],
  ['goes by itself into the next shift when it hasn’t', false],
])('what a code has paid %s, and nobody is asked to give it back', async (_, isConfirmed) => {
  const { asked, confirm, paidByCode } = await leavePaidCode();
  if (isConfirmed) confirm();
  // A confirmed code is sold before the shift ends. An unconfirmed one isn't, and even the later
  // confirmation sells nothing until the next customer's payment, after which `followCodes` finds
  // it a place.
  await program.closeShift();
  expect(await paidByCode()).toEqual(isConfirmed ? [10_000] : []);
  confirm();
  await program.followCodes();
  expect(await paidByCode()).toEqual(isConfirmed ? [10_000] : []);
  await add();
  await program.openPayment();
  await payCash();
  await program.followCodes();
  expect((await paidByCode()).toSorted()).toEqual([0, 10_000]);
  const told = asked.filter((title) => !title.startsWith('Заплатил'));
  expect([told, await owed()]).toEqual([[], []]);
});

test('cash that a customer gave for a receipt which turns out to be paid by its code goes back to him, and pays for no other', async () => {
  await leaveCode(async () => true);
  await program.openPayment();
  // The yes empties the receipt, so neither part is used: the 3000 in cash becomes a notice to
  // hand it back, and the 7000 by card leaves no notice.
  await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
  expect([program.shop.receipt().positions.length, $cashTaken.getState()]).toEqual([0, 0]);
  await vi.waitFor(async () =>
    expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 3000 }]),
  );
});

test('a receipt whose code was never paid, whatever the cashier has seen, waits for other money', async () => {
  const asked: string[] = [];
  // `push` answers the new length, which is above zero, so the title is noted and the answer is
  // yes.
  const { cancelled } = await leaveCode(async ({ title }) => asked.push(title) > 0);
  const { id } = program.shop.receipt().positions[0]!;
  await program.openPayment();
  await payCash();
  // Now the cancelling succeeds, which proves that the code was never paid. The goods are put
  // aside under their receipt instead of being sold, and the cashier is told by a second question.
  cancelled.mockResolvedValue(undefined);
  await program.followCodes();
  expect([program.putAside, await left()]).toEqual([[expect.stringContaining(id)], []]);
  expect(asked).toEqual([expect.any(String), expect.stringContaining('не подтвердил')]);
});

// The code brings 6000 for goods of 10 000. In the second case 4000 was prepaid and the code would
// cover the rest, but the order is already sold, so nothing is left to wait for.
test.each([
  ['wait for other money where it pays less than they cost', false, 1],
  ['wait for none where another till has sold their order', true, 0],
])('goods that have left by a code %s, and its money goes back', async (_, isSold, waiting) => {
  let tell: Awaited<ReturnType<typeof prepay>> | undefined;
  const { confirm, paidByCode } = await leavePaidCode(6000, async () => {
    await add();
    if (isSold) tell = await prepay(4000);
  });
  // Comes before the confirmation, so that the order's state is known when the code is followed.
  // Without an order `tell` is undefined and nothing happens.
  tell?.({ isSold });
  confirm();
  await program.followCodes();
  expect([await paidByCode(), await owed(), program.waiting().length]).toEqual([[], [6000], waiting]);
});
