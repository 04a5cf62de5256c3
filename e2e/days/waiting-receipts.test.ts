/*
 * Plays whole days at a till whose card terminal doesn't say whether money has moved. `move`
 * starts a movement and `ask` inquires about it afterwards; both are silent at first, so a card
 * payment leaves its receipt waiting. A test then changes what `ask` or the cashier says, lets
 * faked time pass, and looks at the journal, the notices and the questions put. The count of
 * `move` calls shows that no card was charged twice. `program`, `outside` and `database` are live
 * imports: after a restart the same names mean the new program.
 */
import { afterEach, beforeEach, describe, expect, type Mock, onTestFinished, test, vi } from 'vitest';
import { type RecalcRequest, ServicePath } from '#api/contract.ts';
import { qrClient } from '#api/page/clients.ts';
import { OutOfPaperException } from '#fiscal/errors.ts';
import { bringAgain, getBrought } from '#payments/model/brought.ts';
import * as echeque from '#payments/model/echeque.ts';
import { $order, $stage, closePayment, finishFx, payWithEchequeFx } from '#payments/model/payment.ts';
import type { MoveAnswer } from '#payments/terminals/sale-terminal.ts';
import { Quantity } from '#receipt/counters.ts';
import type { OnlineReceipt } from '#receipt/receipts.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import { decimal, product } from '#receipt/test-shop.fixture.ts';
import { createDeferredReceiptManager } from '#sales-core/desk/deferred-receipt-manager.ts';
import { insertDocument } from '#sales-core/journal/documents.ts';
import { LocalCounterparty, OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { kopecks } from '#shared/domain/money.ts';
import * as daos from '#storage/page/daos.ts';
import { recalculate as reckon } from '../../stand-ins/service/loyalty.ts';
import { goods } from './goods.ts';
import type { Life } from './outside.ts';
import { untilSold } from './program.ts';
import {
  add,
  closeTill,
  database,
  openTill,
  outside,
  payCash,
  prepay,
  program,
  showCode,
  startTill,
} from './till.fixture.ts';

// Runs before the `beforeEach` inside the suite, whose `start` needs the new database and
// `outside`.
beforeEach(openTill);
afterEach(closeTill);

describe('a receipt that waits for a silent terminal', () => {
  // Neither 'moved' nor 'refused': the program may take the card for charged no more than for
  // untouched.
  const silent: MoveAnswer = { kind: 'unknown', advice: '', isUnderWay: true };
  let terminal: { move: Mock<Life['terminal']['move']>; ask: Mock<Life['terminal']['ask']> };
  // The cashier's answers in the order of the questions. Once the queue is empty a question gets
  // undefined, which is neither yes nor no. A promise in it stands for a cashier who hasn't
  // answered yet.
  let answers: (boolean | Promise<boolean>)[];
  let asked: string[];
  let texts: string[];
  // 10,000 kopecks are the 100 roubles that one piece of the default product costs.
  const payCard = () => payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  // Newest first, at most nine. A sale paid in cash appears as 0, so [10_000, 0] means that the
  // card's receipt was sold after a cash one.
  const paidByCard = async () => (await program.journal.recentSales(9)).map(({ body }) => body.document.noCash);
  // Called again, this is a restart on the same database. The mocks of `terminal` stay the same,
  // so calls of `move` are counted across restarts. The spread comes first, so `terminal` and
  // `askCashier` replace those of the given life.
  const start = async (life = outside.begin()) => {
    const askCashier: Life['askCashier'] = async ({ title, text }) => {
      // Titles hold no-break spaces; with plain ones they can be compared with what is typed in
      // the tests.
      asked.push(title.replaceAll('\u00a0', ' '));
      texts.push(text);
      return answers.shift();
    };
    await startTill({ ...life, terminal, askCashier });
  };
  // Leaves one receipt waiting: the goods are paid by card, the terminal is silent, and the
  // payment closes without a sale. It needs `move` to be silent still.
  async function leave() {
    await add();
    await program.openPayment();
    await payCard();
    expect($stage.getState().kind).toBe('closed');
  }
  // From this call on `ask` says 'moved' about whatever is asked, until a test sets it otherwise.
  // The five seconds let the program come to its next inquiry.
  const answer = () => {
    terminal.ask.mockResolvedValue({ kind: 'moved', slip: { referenceNumber: 'late', filename: 'days' } });
    return vi.advanceTimersByTimeAsync(5000);
  };

  beforeEach(async () => {
    // Only these two are faked, so dates stay real. Faked time moves by the explicit advances and
    // by `vi.waitFor`, which moves it on a little at each check.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    answers = [];
    [asked, texts] = [[], []];
    // Must precede `start`, which hands these mocks to the program.
    terminal = { move: vi.fn(async () => silent), ask: vi.fn(async () => silent) };
    await start();
  });

  test('is there after a power cut right after its sale has come to nothing, and is sold by itself', async () => {
    const { database: disk, ...life } = outside.begin();
    // The statements are carried out first and the error follows, so the deletion is on the disk
    // while the program never gets beyond it.
    const batch: typeof disk.batch = async (statements) => {
      await disk.batch(statements);
      if (statements.some(({ sql }) => sql.startsWith('DELETE FROM operation'))) throw new Error('нет питания');
    };
    await start({ ...life, database: { ...disk, batch } });
    await add();
    await program.openPayment();
    const contact = { type: 'EMAIL', value: 'gusev@example.com' } as const;
    bringAgain({ contact });
    await payCard();
    await start();
    // The contact has to be stored with the waiting receipt. The new run has nothing of it on the
    // screen, hence null for the target.
    expect([program.waiting(), echeque.$echequeTarget.getState()]).toMatchObject([[{ contact }], null]);
    await program.recover();
    await answer();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000]));
    const [sale] = await program.journal.recentSales(1);
    expect(sale!.receipts[0]!.record.counterparty).toMatchObject({ emailOrPhone: contact.value });
    // One call in both runs together: the sale came from the late answer, not from a second
    // charge.
    expect([program.waiting(), terminal.move.mock.calls.length]).toEqual([[], 1]);
  });

  test.each([0, 1, 2, 3, 4, 5, 6].flatMap((count) => [[count, false] as const, [count, true] as const]))(
    'is sold once, with the cash beside the card, though the power goes after %i writes (the next one done: %s)',
    async (count, isNextDone) => {
      const { database: disk, ...life } = outside.begin();
      let left = Number.POSITIVE_INFINITY;
      // Counts down once per batch. With `count` 2 the first two batches leave 1 and 0 and
      // succeed; the third leaves -1 and throws, though its writes stay if `isNextDone` is true.
      // Later batches write nothing. Until `left` is set, Infinity minus one stays Infinity and
      // the disk works.
      const batch: typeof disk.batch = async (statements) => {
        left -= 1;
        if (left >= 0 || (left === -1 && isNextDone)) await disk.batch(statements);
        if (left < 0) throw new Error('нет питания');
      };
      await start({ ...life, database: { ...disk, batch } });
      await add();
      await program.openPayment();
      await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
      // The countdown begins only after the payment, so the cuts fall among the writes that turn
      // the waiting receipt into a sale.
      left = count;
      await answer();
      await vi.advanceTimersByTimeAsync(60_000);
      await start();
      // No paper has come out that the register doesn't remember.
      answers = [false];
      // Not awaited at once: recovery may itself wait for timers, and these stand still until the
      // next line moves them.
      const recovered = program.recover();
      await vi.advanceTimersByTimeAsync(60_000);
      await recovered;
      const paid = (await program.journal.recentSales(9)).map(({ body: { document } }) => [
        document.cash,
        document.noCash,
      ]);
      const notices = (await program.journal.notices()).filter(({ kind }) => kind !== 'finished');
      // Wherever the cut fell, the outcome has to be the same: one sale of 3000 and 7000, the 3000
      // once in the drawer, and nothing left waiting.
      expect([paid, await program.journal.drawer(), notices, program.waiting()]).toEqual([
        [[3000, 7000]],
        3000,
        [],
        [],
      ]);
      expect(terminal.move).toHaveBeenCalledTimes(1);
    },
  );

  test('waits no more once it is sold, though an earlier version has kept no id with it', async () => {
    await leave();
    const { receiptId } = program.waiting()[0]!;
    // The id is stored twice: as a property of the row's JSON, and inside a receipt kept there as
    // text, where the quotes are escaped. Both patterns include the comma after the value, so the
    // JSON stays valid once they are cut out.
    const [own, ofText] = [`"receiptId":"${receiptId}",`, `\\"id\\":\\"${receiptId}\\",`];
    for (const table of ['deferred_receipt', 'operation']) {
      await database.run(`UPDATE ${table} SET obj = replace(replace(obj, ?, ''), ?, '')`, [own, ofText]);
    }
    await start();
    expect(program.waiting().map((kept) => kept.receiptId)).toEqual([undefined]);
    await program.recover();
    await answer();
    await vi.advanceTimersByTimeAsync(5000);
    expect([await paidByCard(), program.waiting().length]).toEqual([[10_000], 0]);
  });

  test('is sold once, though its customer comes back while another waits for the same answer', async () => {
    await leave();
    await leave();
    await add();
    // Both waiting receipts are now known to be paid, but goods lie on the screen, and neither is
    // sold before one of them is fetched back.
    await answer();
    const [newest] = program.waiting();
    // Clearing the screen and loading the receipt share one turn, so that no sale by itself can
    // come in between.
    await program.inTurn(async (operations) => {
      await operations.reset(true);
      await operations.loadDeferredReceipt(readReceipt(newest!.receipt));
    });
    await program.openPayment();
    await payCard();
    await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
    await vi.advanceTimersByTimeAsync(5000);
    // Three card payments were begun at the till but only two reached `move`: the last one had to
    // use the answer that was already there.
    expect([await paidByCard(), terminal.move.mock.calls.length]).toEqual([[10_000, 10_000], 2]);
  });

  test('is not sold by itself while a code has paid it and the fiscal register has no paper', async () => {
    const life = outside.begin();
    let isOutOfPaper = false;
    const send = (async (name: 'memstate', ...payload: []) => {
      // Only the command that prints a receipt fails; the others still reach the register, as they
      // do where just the paper has run out.
      if ((name as string) === 'receipt' && isOutOfPaper) throw OutOfPaperException;
      return life.send(name, ...payload);
    }) as Life['send'];
    await start({ ...life, send });
    await leave();
    await program.goOnWith(program.waiting()[0]!);
    await program.openPayment();
    isOutOfPaper = true;
    // The waiting receipt is now paid by a code as well, and stays unfinished for want of paper.
    // The card's answer that follows must not make a second sale of it.
    await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, qr: await showCode(10_000) });
    expect($stage.getState().kind).toBe('unfinished');
    await answer();
    // Closing may fail as long as there is no paper, and the test lets that pass; the close after
    // the paper is back has to succeed.
    await program.closeShift().catch(() => {});
    isOutOfPaper = false;
    await program.closeShift();
    await vi.advanceTimersByTimeAsync(5000);
    expect((await program.journal.recentSales(9)).map(({ body }) => body.document.qr)).toEqual([10_000]);
  });

  test('is asked about by itself, though it begins to wait while an earlier one waits for its turn', async () => {
    await leave();
    await add();
    await answer();
    // Silent again before the second customer pays. Otherwise the second receipt would be answered
    // along with the first, and nothing would show that it is inquired about on its own.
    terminal.ask.mockResolvedValue(silent);
    await program.openPayment();
    await payCard();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000]));
    await answer();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000, 10_000]));
    expect(terminal.move).toHaveBeenCalledTimes(2);
  });

  test('leaves the screen to the next customer, whose goods are scanned while it is sold', async () => {
    const { shop } = program;
    const id = createId('native', 'b'.padEnd(36, '0'), 'Counterparty');
    await shop.selectCounterparty(new LocalCounterparty({ id, name: 'Гусев' }));
    await add();
    await shop.selectDiscount({ type: 'PERCENT', value: decimal(10) });
    await program.openPayment();
    // Ten percent off 100 roubles leaves 90: 3000 in cash and 6000 by card.
    await payWithEchequeFx({ cash: 3000, noncash: 6000, way: 'card', debtSum: 0 });
    const { upToDate } = program.shiftManager;
    // Scans the next goods in the middle of the sale, at the moment when the shift is checked.
    // `upToDate` was taken before the spy replaced it, so the real check still runs afterwards,
    // and the scan happens once.
    vi.spyOn(program.shiftManager, 'upToDate').mockImplementationOnce(() => {
      void program.add(product({ vat: 20 }), new Quantity(decimal(1)));
      return upToDate();
    });
    await answer();
    await vi.waitFor(() => expect(shop.receipt().positions).toHaveLength(1));
    expect(await paidByCard()).toEqual([6000]);
    // Nothing of the sold receipt may stick to the new one: no buyer, no discount (100 and not
    // 90), and no cash.
    expect([shop.receipt().counterparty, shop.receipt().amount().toNumber(), getBrought().cash]).toEqual([
      undefined,
      100,
      undefined,
    ]);
  });

  test('keeps its buyer’s points from other receipts, and is sold as he has paid it, though they are gone by then', async () => {
    let balance = 50;
    // Reads `balance` anew at each call, so the buyer's points can vanish between the payment and
    // the sale.
    const recalculate = async (request: RecalcRequest) =>
      reckon(request, { id: '', name: '', meta, bonus: { programId: '', programName: '', balance } }, false, () => 0);
    const meta = { type: 'counterparty', id: '', idType: 'native' } as const;
    await start({ ...outside.begin(), recalculate });
    await add();
    const buyer = { id: createId('native', 'b'.padEnd(36, '0'), 'Counterparty'), name: 'Гусев', bonus: {} };
    await program.shop.selectCounterparty(new OnlineCounterparty(buyer, null));
    await program.shop.recalc('SPEND');
    await program.openPayment();
    // 50 points take 50 roubles off 100, which leaves 5000 kopecks for the card.
    await payWithEchequeFx({ cash: 0, noncash: 5000, way: 'card', debtSum: 0 });
    const [{ receiptId } = {}] = program.waiting();
    const { spentPoints } = program.journal;
    // Without an argument the points held by the waiting receipt count as spent. With its own id
    // they are left out, or the receipt would find its own points gone when it is sold.
    expect([await spentPoints(), await spentPoints(receiptId)]).toEqual([{ ['b'.padEnd(36, '0')]: 50 }, {}]);
    balance = 0;
    await answer();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([5000]));
    expect((await program.journal.recentSales(1))[0]!.body.document.bonus).toMatchObject({ spent: 50 });
    expect([program.waiting(), terminal.move.mock.calls.length]).toEqual([[], 1]);
  });

  test('is not paid in cash before somebody has said whether the card has paid it', async () => {
    await leave();
    await program.shop.loadDeferredReceipt(readReceipt(program.waiting()[0]!.receipt) as OnlineReceipt);
    await program.openPayment();
    // The cashier confirms the card when cash is offered, so the receipt is sold with 10,000 by
    // card and no cash is taken.
    answers = [true];
    await payCash();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000]));
    expect([terminal.move.mock.calls.length, program.shop.receipt().positions]).toEqual([1, []]);
  });

  test('is sold without a question, though somebody was seen to pay the same goods by a code', async () => {
    vi.spyOn(qrClient, 'cancelQr').mockRejectedValue(new Error('нет связи'));
    vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(new Error('нет связи'));
    const item = product({ vat: 20 });
    await add(item);
    await program.openPayment();
    await showCode(10_000);
    await $order.getState()!.qr!.seePaid('u');
    await add(item);
    // Two questions follow. The first, about the code, gets a no; the second, about the card,
    // finds the queue empty and stays open, so the receipt goes on waiting.
    answers = [false];
    await program.openPayment();
    await payCard();
    // `splice(0)` empties the list while reading it, so the last check of this test sees only
    // questions put after this point.
    expect(asked.splice(0)).toEqual([expect.stringContaining('платил по QR-коду'), 'Списались ли с карты 100,00?']);
    await answer();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000]));
    // By now the customer of the code has gone with the goods.
    await add(item);
    await program.openPayment();
    expect([$stage.getState().kind, asked]).toEqual(['choosing', []]);
  });

  test.each([
    ['more was added to it', 1],
    ['something was taken out of it', -1],
  ])('is sold as the card has paid it, though %s', async (_, change) => {
    const [item, other] = [product({ vat: 20 }), product({ vat: 20, price: 50 })];
    await add(item);
    if (change < 0) await add(other);
    // Taking out needs two positions at first: 100 and 50 roubles make 15,000. For adding, one of
    // 100 is paid and the one of 50 joins later.
    const paid = change < 0 ? 15_000 : 10_000;
    await program.openPayment();
    await payWithEchequeFx({ cash: 0, noncash: paid, way: 'card', debtSum: 0 });
    await program.inTurn((operations) => operations.loadDeferredReceipt(readReceipt(program.waiting()[0]!.receipt)));
    if (change > 0) await add(other);
    else await program.shop.deletePosition(1);
    await program.openPayment();
    answers = [true];
    await payCash();
    // What was added isn't covered by the card and stays as a receipt of its own. Paid in cash it
    // gives the 0 beside `paid` below; where something was taken out, a single sale remains.
    if (change > 0) {
      await vi.waitFor(() => expect(program.shop.receipt().positions).toHaveLength(1));
      await program.openPayment();
      await payCash();
    }
    await vi.waitFor(async () => expect((await paidByCard()).toSorted()).toEqual(change > 0 ? [0, paid] : [paid]));
    expect([terminal.move.mock.calls.length, await program.journal.notices()]).toMatchObject([
      1,
      [{ isBelieved: true }],
    ]);
  });

  test('has its customer hear at once that the card has paid, too, where the terminal tells it after the cash', async () => {
    await leave();
    await program.inTurn((operations) => operations.loadDeferredReceipt(readReceipt(program.waiting()[0]!.receipt)));
    await program.openPayment();
    answers = [false];
    // Not awaited here, since the payment may depend on time that passes only with the next line.
    const paid = payCash();
    await vi.advanceTimersByTimeAsync(5000);
    await paid;
    await answer();
    // The cashier had said no and took cash, so the terminal's late yes means that the customer
    // has paid twice. The title says that 100.00 were charged after all.
    await vi.waitFor(() => expect(asked.at(-1)).toBe('С карты всё-таки списались 100,00'));
  });

  test('gives back the cash that lay there before a card has paid all of it', async () => {
    await add();
    await program.openPayment();
    // Refuses just once. The 3000 in cash are already there when the whole 10,000 goes to the card
    // at the second attempt, which is silent again.
    terminal.move.mockResolvedValueOnce({ kind: 'refused', advice: '' });
    await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
    await payCard();
    await answer();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000]));
    expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 3000 }]);
  });

  test('keeps the cash that was given beside the card, and counts it once the card has paid the rest', async () => {
    await add();
    await program.openPayment();
    await payWithEchequeFx({ cash: 5000, noncash: 7000, way: 'card', debtSum: 0 });
    expect([$stage.getState().kind, program.waiting()]).toMatchObject(['closed', [{ cash: 5000 }]]);
    await answer();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([7000]));
    const [sale] = await program.journal.recentSales(1);
    // The card's 7000 leave 3000 of 10,000 to be paid, so 3000 of the 5000 given count as cash and
    // the notice tells of the other 2000.
    expect([sale!.body.document.cash, terminal.move.mock.calls.length]).toEqual([3000, 1]);
    expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 2000 }]);
  });

  // The last column also chooses the case: cash above zero means a gift card, zero a prepayment.
  // Both pay 4000 of 10,000, so the card pays 3000 beside the gift card and 6000 beside the
  // prepayment.
  test.each([
    ['a gift card', true, 3000],
    ['a gift card that another receipt has emptied since', false, 3000],
    ['a prepayment', true, 0],
    ['a prepayment that has gone back since', false, 0],
  ])('is paid by the card beside %s: %s', async (_, isThere, cash) => {
    await start({ ...outside.begin(), post: () => Promise.reject(new Error('нет связи')) });
    await add();
    const tell = cash ? undefined : await prepay(4000);
    await program.openPayment();
    if (cash) bringAgain({ giftCard: { name: '7', status: 'CAN_BE_USED', currentBalance: kopecks(4000) } });
    await payWithEchequeFx({ cash, noncash: 6000 - cash, way: 'card', debtSum: 0 });
    expect([$stage.getState().kind, program.waiting().length, getBrought().giftCard]).toEqual(['closed', 1, undefined]);
    const [{ receiptId } = {}] = program.waiting();
    const { spentCards } = program.journal;
    // The waiting receipt holds the 4000 of the gift card against other receipts, but not against
    // itself. A prepayment doesn't appear here.
    expect([await spentCards(), await spentCards(receiptId)]).toEqual([cash ? { 7: 4000 } : {}, {}]);
    tell?.(isThere ? {} : { prepaid: 0 });
    if (!isThere) {
      // An earlier sale that spends far more from card 7 than the 4000 on it, so nothing is left
      // for the waiting receipt. With the prepayment, the zero told above does the same.
      const body = { giftCards: [{ name: '7', sum: 1_000_000 }] };
      await program.journal.commit(insertDocument({ id: 'earlier', type: ServicePath.sale, body }));
    }
    await answer();
    await untilSold();
    const [sale] = await program.journal.recentSales(1);
    const paid = cash ? { cash, giftCards: [{ name: '7', sum: 4000 }] } : { prepaid: 4000 };
    expect(sale?.body.document).toEqual(
      isThere ? expect.objectContaining({ noCash: 6000 - cash, ...paid }) : undefined,
    );
    // Without the other means the receipt can't be sold as it was paid. It stays waiting, and the
    // card isn't charged again.
    expect([program.waiting().length, terminal.move.mock.calls.length]).toEqual([isThere ? 0 : 1, 1]);
  });

  test('takes in cash what a prepayment that has gone back since no longer pays beside the card', async () => {
    await add();
    const tell = await prepay(4000);
    await program.openPayment();
    await payWithEchequeFx({ cash: 0, noncash: 6000, way: 'card', debtSum: 0 });
    // The card's 6000 stand, but the 4000 paid in advance are gone, so the receipt isn't sold by
    // itself and has to be fetched back.
    tell({ prepaid: 0 });
    vi.spyOn(daos.goods, 'selectByIds').mockResolvedValue([]);
    await answer();
    await untilSold();
    await program.goOnWith(program.waiting()[0]!);
    await program.openPayment();
    // The card alone no longer settles it: the stage returns to 'choosing' with advice about the
    // rest. Only 4000 in cash beside the same 6000 finish it, without another `move`.
    await payCard();
    expect($stage.getState()).toMatchObject({ kind: 'choosing', advice: expect.stringContaining('Остальные') });
    await payWithEchequeFx({ cash: 4000, noncash: 6000, way: 'card', debtSum: 0 });
    expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 1]);
  });

  test('is given up once its order is sold at another till, and all that was paid for it goes back', async () => {
    await add();
    const tell = await prepay(4000);
    await program.openPayment();
    await payWithEchequeFx({ cash: 1000, noncash: 5000, way: 'card', debtSum: 0 });
    // The order has been handed over elsewhere, so these goods must not be sold again. The card's
    // 5000 are told to the cashier, and the 1000 in cash become a notice.
    tell({ isSold: true, prepaid: 0 });
    await answer();
    await vi.waitFor(() => expect(asked).toContain('С карты всё-таки списались 50,00'));
    expect([program.waiting(), await paidByCard(), terminal.move.mock.calls.length]).toEqual([[], [], 1]);
    expect(await program.journal.notices()).toContainEqual(expect.objectContaining({ kind: 'cash-left', sum: 1000 }));
  });

  test('goes on waiting together with that cash while it can’t be sold', async () => {
    await add();
    await program.openPayment();
    await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
    const upToDate = vi.spyOn(program.shiftManager, 'upToDate').mockRejectedValueOnce(new Error('диск занят'));
    await answer();
    await vi.waitFor(() => expect(upToDate).toHaveBeenCalled());
    // An empty turn ends only after the turns before it, so the failed attempt is over when the
    // receipt is looked at.
    await program.inTurn(async () => {});
    expect([await paidByCard(), program.waiting()]).toMatchObject([[], [{ cash: 3000 }]]);
  });

  test('is asked about at once where the terminal shows a slip that may be another’s, though somebody was served since', async () => {
    await leave();
    await add();
    await program.openPayment();
    await payCash();
    // Reset after the cash sale, so that `asked` holds only what the slip brings about. The slip
    // shows the right sum but is a copy, which leaves it to the cashier to decide.
    [answers, asked] = [[true], []];
    terminal.ask.mockResolvedValue({ ...silent, lastSlip: { receiptData: 'ОПЛАТА 100.00', isCopy: true } });
    await vi.advanceTimersByTimeAsync(5000);
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000, 0]));
    expect([asked, terminal.move.mock.calls.length]).toEqual([['Списались ли всё-таки с карты 100,00?'], 1]);
  });

  test('is asked about once the customer who is here has paid', async () => {
    await leave();
    asked = [];
    await add();
    await program.openPayment();
    terminal.ask.mockResolvedValue({ ...silent, lastSlip: { receiptData: 'ОПЛАТА 5.00', isCopy: true } });
    // Twenty seconds pass without a question, because another customer is at the payment; it comes
    // once that payment is done.
    await vi.advanceTimersByTimeAsync(20_000);
    expect(asked).toEqual([]);
    await payCash();
    await vi.advanceTimersByTimeAsync(2000);
    await vi.waitFor(() => expect(asked).toEqual(['Списались ли всё-таки с карты 100,00?']));
  });

  test('is sold after a power cut, too, once its customer has shown the cashier that his card has paid', async () => {
    await leave();
    await add();
    answers = [true];
    terminal.ask.mockResolvedValue({ ...silent, lastSlip: { receiptData: 'ОПЛАТА 5.00', isCopy: true } });
    await vi.advanceTimersByTimeAsync(5000);
    // The queue running empty shows that the question has been put and answered with yes.
    await vi.waitFor(() => expect(answers).toEqual([]));
    await vi.advanceTimersByTimeAsync(5000);
    // Paid, yet not sold: the next customer's goods are still on the screen.
    expect(await paidByCard()).toEqual([]);
    asked = [];
    await start();
    await program.recover();
    await vi.advanceTimersByTimeAsync(10_000);
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000]));
    // The cashier's yes has to outlast the restart. The queue is empty by now, so a second
    // question would get no answer, and the empty list shows that none was put.
    expect([asked, terminal.move.mock.calls.length]).toEqual([[], 1]);
  });

  test('is finished by the cashier where its fiscal receipt doesn’t come out nor its money go back, and waits no more then', async () => {
    const life = outside.begin();
    let isBroken = false;
    const send = (async (name: 'memstate', ...payload: []) => {
      if (isBroken) throw new Error('нет бумаги');
      return life.send(name, ...payload);
    }) as Life['send'];
    await start({ ...life, send });
    await leave();
    isBroken = true;
    await answer();
    // Meanwhile nobody goes on with it.
    await vi.waitFor(() => expect([$stage.getState().kind, program.waiting()]).toEqual(['unfinished', []]));
    // The refund is refused while the register is broken as well, so neither way out works and the
    // stage stays 'unfinished'.
    for (const call of [terminal.move, terminal.ask]) call.mockResolvedValue({ kind: 'refused', advice: '' });
    await finishFx('giveBack');
    expect($stage.getState().kind).toBe('unfinished');
    isBroken = false;
    await finishFx('goOn');
    // The two calls are the payment and the refused refund; going on after the repair prints the
    // receipt without charging again.
    expect([await paidByCard(), program.waiting(), terminal.move.mock.calls.length]).toEqual([[10_000], [], 2]);
  });

  test('keeps no shift open where it is paid and can’t be sold, and is sold by itself in the next one', async () => {
    await leave();
    const upToDate = vi.spyOn(program.shiftManager, 'upToDate').mockRejectedValue(new Error('диск занят'));
    await answer();
    await vi.waitFor(() => expect(upToDate).toHaveBeenCalled());
    asked = [];
    await program.closeShift();
    // Closing neither asks nor waits for the sale that keeps failing: the shift ends and the paid
    // receipt is kept.
    expect([program.shiftManager.isOpen(), asked, program.waiting().length]).toEqual([false, [], 1]);
    upToDate.mockRestore();
    await add();
    await program.openPayment();
    await payCash();
    closePayment();
    await untilSold();
    // Sorted, as the order of the two sales isn't what is tested.
    expect([(await paidByCard()).toSorted(), program.waiting().length]).toEqual([[0, 10_000], 0]);
  });

  const buyer = createId('native', '00000000-0000-4000-8000-000000000001', 'Counterparty');

  test('needs no receipt where a card pays off a debt, and gives back the cash beside that', async () => {
    // A debt of 5000 paid with 2000 in cash and 3000 by card. The promise rejects although the
    // card may have been charged, so a 'doubted' notice keeps track of it.
    await expect(program.debtRepaymentManager.repayDebt(5000, '', buyer, 2000, 3000)).rejects.toThrow(
      'касса спишет долг',
    );
    expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 2000 }, { kind: 'doubted' }]);
    await add();
    await program.openPayment();
    await answer();
    // The answer has come, but a customer is being served, so the debt is entered only after that
    // payment: two deals then, the debt the newer.
    expect(await program.journal.recentDeals(9)).toEqual([]);
    await payCash();
    await vi.waitFor(async () => expect(await program.journal.recentDeals(9)).toHaveLength(2));
    const [debt] = await program.journal.recentDeals(1);
    expect([debt, terminal.move.mock.calls.length]).toMatchObject([
      { direction: 'debt', payments: [{ sum: 3000 }] },
      1,
    ]);
  });

  // Sells `sold` pieces by card, then takes `back` of them back to a card. Only the sale gets a
  // clear answer, by `mockResolvedValueOnce`; the return meets the silent terminal and is left
  // waiting. It must start without other waiting receipts, since the end expects exactly one.
  async function returnMilk(sold = 1, back = 1) {
    const payForMilk = (pieces: number) =>
      payWithEchequeFx({ cash: 0, noncash: pieces * 9999, way: 'card', debtSum: 0 });
    terminal.move.mockResolvedValueOnce({ kind: 'moved', slip: { referenceNumber: '1', filename: 'days' } });
    for (let piece = 0; piece < sold; piece += 1) await add(goods()[1]);
    await program.openPayment();
    await payForMilk(sold);
    closePayment();
    await program.shop.reset(false);
    for (let piece = 0; piece < back; piece += 1) await add(goods()[1]);
    answers = [true];
    await program.openPayment();
    await payForMilk(back);
    expect([$stage.getState().kind, program.waiting().length]).toEqual(['closed', 1]);
  }

  test('is finished by itself also where it gives money back to a card, and its sale is asked about once', async () => {
    await returnMilk();
    await answer();
    await vi.waitFor(async () => expect(await program.journal.recentDeals(9)).toHaveLength(2));
    expect([program.waiting(), terminal.move.mock.calls.length]).toEqual([[], 2]);
  });

  // The columns after the title are the pieces sold, those in the waiting card return, and those
  // in each cash return. In the last row two pieces wait together and come back for cash in two
  // rounds.
  test.each([
    ['', 1, 1, 1],
    [' together with others', 2, 1, 2],
    [' one by one', 2, 2, 1],
  ])(
    'is paid out to nobody once its goods have come back for cash%s, and the cashier hears of the card at once',
    async (_, sold, waiting, together) => {
      for (let piece = 0; piece < sold; piece += 1) await add();
      await program.openPayment();
      await payCash();
      closePayment();
      await returnMilk(sold, waiting);
      for (let returned = 0; returned < sold; returned += together) {
        await program.shop.reset(false);
        for (let piece = 0; piece < together; piece += 1) await add(goods()[1]);
        answers = [true, false];
        await program.openPayment();
        await payCash();
        expect($stage.getState().kind).toBe('thanks');
        closePayment();
      }
      asked = [];
      await answer();
      // The card has got money for goods that were already refunded in cash. The title names it:
      // 99.99 for one piece, 199.98 for two.
      await vi.waitFor(() =>
        expect(asked).toEqual([`На карту всё-таки вернулись ${waiting === 1 ? '99,99' : '199,98'}`]),
      );
      expect([program.waiting(), program.shop.receipt().positions.length]).toEqual([[], 0]);
      answers = [true];
      await program.closeShift();
      const returned = sold / together;
      // The cash sale, the card sale and the cash returns: 2 + 2 in the last row, 2 + 1 in the
      // others. The return to the card must not become a deal.
      expect([program.shiftManager.isOpen(), (await program.journal.recentDeals(9)).length]).toEqual([
        false,
        2 + returned,
      ]);
    },
  );

  test('is sold before the end of the shift, though the next goods have joined it: these stay', async () => {
    await leave();
    await program.goOnWith(program.waiting()[0]!);
    await add();
    terminal.ask.mockResolvedValue({ kind: 'moved', slip: { referenceNumber: 'late', filename: 'days' } });
    // No time is advanced after `ask` changes, so it is the closing that has to fetch the answer
    // and sell the receipt. The goods scanned later stay on the screen.
    await program.closeShift();
    expect([await paidByCard(), program.shop.receipt().positions.length]).toEqual([[10_000], 1]);
  });

  test('outlives the shift unasked, and is sold in the next one when the terminal has told', async () => {
    await start({ ...outside.begin(), reconcile: async () => ({ isShared: true }) } as Life);
    await leave();
    await add();
    await program.letWait();
    asked = [];
    await program.closeShift();
    expect([asked, program.shiftManager.isOpen()]).toEqual([[], false]);
    await start();
    expect(program.waiting()).toMatchObject([{ atTerminal: 'awaited' }]);
    await program.recover();
    await answer();
    // The terminal has confirmed the payment, but a sale would have to open a shift. The receipt
    // is only marked 'paid', a mark that the next restart must find.
    expect([await paidByCard(), program.shiftManager.isOpen()]).toEqual([[], false]);
    await start();
    expect(program.waiting()).toMatchObject([{ atTerminal: 'paid' }]);
    await program.recover();
    await add();
    await program.openPayment();
    await payCash();
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000, 0]));
  });

  test('is told of where the money has not moved, and so is a debt', async () => {
    await returnMilk();
    await expect(program.debtRepaymentManager.repayDebt(5000, '', buyer, 0, 5000)).rejects.toThrow();
    asked = [];
    terminal.ask.mockResolvedValue({ kind: 'refused', advice: '' });
    await vi.advanceTimersByTimeAsync(5000);
    await vi.waitFor(() => expect(asked).toEqual(['Карта не погасила долг на 50,00', 'На карту не вернулись 99,99']));
    // The return goes on waiting, because the customer hasn't got the money yet. The debt needs
    // nothing further once it is told, so no notice is left.
    expect([program.waiting().length, await program.journal.notices()]).toEqual([1, []]);
  });

  test('is not charged again when the cashier has seen it paid, and the terminal still shows an older slip', async () => {
    const receiptData = 'ОПЛАТА 50.00';
    terminal.move.mockResolvedValueOnce({ kind: 'moved', slip: { receiptData } });
    await add();
    await program.openPayment();
    await payCard();
    // The same slip that came with the first customer's payment. It says nothing about the second
    // one, so the cashier is asked, and the yes makes the second sale.
    terminal.ask.mockResolvedValue({ ...silent, lastSlip: { receiptData, isCopy: true } });
    await leave();
    answers = [true];
    await vi.advanceTimersByTimeAsync(5000);
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000, 10_000]));
    // One call for each customer; a third would be a repeated charge.
    expect(terminal.move).toHaveBeenCalledTimes(2);
  });

  test('has its slip for itself, though the customer before has paid as much at his second attempt', async () => {
    const payAgain = async () => {
      await add();
      await program.openPayment();
      await payCard();
    };
    answers = [false, false, true];
    await payAgain();
    terminal.move.mockResolvedValueOnce({ kind: 'moved', slip: { referenceNumber: '1', filename: 'days' } });
    await payCard();
    closePayment();
    await payAgain();
    // The empty queue shows that all three answers were needed for the two sales.
    expect([await paidByCard(), answers]).toEqual([[10_000, 10_000], []]);
    closePayment();
    asked = [];
    // This slip fits the sum of both sales. With both settled, neither a minute of waiting nor the
    // end of the shift may raise a question about it.
    terminal.ask.mockResolvedValue({ ...silent, lastSlip: { receiptData: 'ОПЛАТА 100.00', isCopy: true } });
    await vi.advanceTimersByTimeAsync(60_000);
    await program.closeShift();
    expect(asked).toEqual([]);
  });

  test('is found in the totals, though it was paid while the clock ran three days ahead', async () => {
    const ahead = Date.now() + 3 * 24 * 3_600_000;
    // Only `Date.now` runs ahead, and just while the receipt is left; afterwards the payment seems
    // to lie three days in the future.
    const clock = vi.spyOn(Date, 'now').mockImplementation(() => ahead);
    await leave();
    clock.mockRestore();
    // `ask` is silent throughout, so the sale can come only from these totals: their 100.00 match
    // the one waiting payment.
    await program.leaveToTotals({ slip: 'ИТОГО 100.00' });
    await vi.advanceTimersByTimeAsync(60_000);
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000]));
  });

  test('is asked about in other words than the one before that has the same goods', async () => {
    await leave();
    await leave();
    texts = [];
    answers = [true, true];
    terminal.ask.mockResolvedValue({ ...silent, lastSlip: { receiptData: 'ОПЛАТА 100.00', isCopy: true } });
    await vi.advanceTimersByTimeAsync(5000);
    await vi.waitFor(async () => expect(await paidByCard()).toEqual([10_000, 10_000]));
    // Two waiting receipts with equal goods and sums would give equal questions. The first text
    // speaks of the customer's phone, the second of another customer, so the cashier can tell them
    // apart.
    expect(texts).toEqual([
      expect.stringContaining('телефоне покупателя'),
      expect.stringContaining('другой покупатель'),
    ]);
  });

  test('waits for the next shift where the cashier says only after the last one that the card has paid', async () => {
    await leave();
    let say = (_: boolean) => {};
    // The executor runs at once, so `say` is the promise's own resolver before the question is
    // put. The question then stays open across the end of the shift.
    answers = [new Promise<boolean>((resolve) => (say = resolve))];
    terminal.ask.mockResolvedValue({ ...silent, lastSlip: { receiptData: 'ОПЛАТА 100.00', isCopy: true } });
    await vi.advanceTimersByTimeAsync(5000);
    await vi.waitFor(() => expect(asked).toContain('Списались ли всё-таки с карты 100,00?'));
    // A second manager reads the list from the database, which shows what is stored while the
    // cashier hasn't answered.
    expect((await createDeferredReceiptManager(database)).list()).toMatchObject([{ atTerminal: 'awaited' }]);
    await program.closeShift();
    say(true);
    await vi.advanceTimersByTimeAsync(5000);
    // The late yes neither opens a shift nor sells anything; the receipt waits until the next
    // customer's payment opens one.
    expect([program.shiftManager.isOpen(), program.waiting().length]).toEqual([false, 1]);
    await add();
    await program.openPayment();
    await payCash();
    closePayment();
    await vi.waitFor(async () => expect((await paidByCard()).toSorted()).toEqual([0, 10_000]));
  });

  test('begins no shift after the last one: nobody is asked to look at a customer’s phone then', async () => {
    await leave();
    await program.closeShift();
    // A yes is ready, so a question would lead to a sale. That the receipt still waits and the
    // shift stays closed confirms that none was put.
    [answers, asked] = [[true], []];
    terminal.ask.mockResolvedValue({ ...silent, lastSlip: { receiptData: 'ОПЛАТА 100.00', isCopy: true } });
    await vi.advanceTimersByTimeAsync(10_000);
    await program.inTurn(async () => {});
    expect([asked, program.shiftManager.isOpen(), program.waiting().length]).toEqual([[], false, 1]);
  });
});
