/*
 * Drives the till through card payments whose outcome the terminal could not tell, and checks that
 * money which moved after all ends up counted, given back or left for comparison with the
 * terminal's totals. The tests of the first suite start from one charge of 100,00 that the
 * terminal left unknown and the cashier denied. From there a test changes what the fake terminal
 * tells, queues the cashier's answers, and runs payments, shift ends or totals. It then looks at
 * the payment stage, the questions asked, the number of charges and the notices in the journal.
 * The last test stands apart, with its own terminal and a shifted clock.
 */
import { setImmediate as turn } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, type Mock, onTestFinished, test, vi } from 'vitest';
import { $requiredSum, $stage, closePayment, payWithEchequeFx } from '#payments/model/payment.ts';
import type { MoveAnswer } from '#payments/terminals/sale-terminal.ts';
import type { OnlineReceipt } from '#receipt/receipts.ts';
import { product } from '#receipt/test-shop.fixture.ts';
import { createDeferredReceiptManager } from '#sales-core/desk/deferred-receipt-manager.ts';
import { confirmMove, doubtGivenBack, leaveToTotals, seeMove } from '#sales-core/journal/notices.ts';
import { makeReturn } from '#sales-core/till/returns/find-sale.ts';
import { keptRows } from '#sales-core/till/returns/take-back.ts';
import { OnlineCounterparty } from '#shared/domain/counterparty.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { kopecks } from '#shared/domain/money.ts';
import { goods } from './goods.ts';
import type { Life } from './outside.ts';
import {
  add,
  believed,
  closeTill,
  database,
  isAboutOther,
  openTill,
  outside,
  payCash,
  program,
  startTill,
} from './till.fixture.ts';

beforeEach(openTill);
afterEach(closeTill);

describe('money that moves after the cashier has said that it did not', () => {
  let asked: string[];
  let texts: string[];
  // The cashier's replies, taken from the front: true is yes, false is no, undefined puts the
  // question off. A promise keeps its question open until it resolves. Once the list is empty,
  // further questions get undefined, so an empty list means a cashier who decides nothing.
  let answers: (boolean | undefined | Promise<boolean>)[];
  let bought: ReturnType<typeof product>;
  // ask reads now at the moment of the call, so a test changes what the terminal tells simply by
  // assigning now. move is a mock because the number of charges is what proves that a customer was
  // not charged twice.
  let terminal: { move: Mock<Life['terminal']['move']>; ask: Life['terminal']['ask']; now: MoveAnswer };
  // The terminal does not know the outcome yet. Some tests use an unknown answer without
  // isUnderWay instead, for a terminal that has no such operation, and there the till behaves
  // differently.
  const silent: MoveAnswer = { kind: 'unknown', advice: '', isUnderWay: true };
  const moved: MoveAnswer = { kind: 'moved', slip: { referenceNumber: 'late', filename: 'days' } };
  const stillMoved = 'Списались ли всё-таки с карты 100,00?';
  // Sums are in kopecks, so 10_000 here is the 100,00 of the questions.
  const payCard = () => payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  // Operations not yet brought to an end; an empty list proves that nothing was left hanging in
  // the database.
  const open = () => database.all("SELECT id FROM operation WHERE state = 'open'", []);
  /** What the cashier is to compare: our sum, and each operation in doubt with his word. */
  const comparison = async () => {
    // Notices without totals are dropped, so an empty comparison means that no doubted move was
    // left to a comparison of totals, though the journal may still hold other notices.
    const moves = (await program.journal.notices()).flatMap((one) =>
      one.kind === 'doubted' && one.totals ? [one] : [],
    );
    // The Set folds equal sums into one, since each notice carries the totals it belongs to. Two
    // notices of one comparison with ours at 10_000 give a single 10_000 and then two lines of
    // moves; notices with different totals would show several sums in front.
    return [
      ...new Set(moves.map(({ totals }) => totals?.ours)),
      ...moves.map(({ request, isBelieved }) => `${request.direction} ${request.sum} ${isBelieved ? 'yes' : 'no'}`),
    ];
  };
  // Tests call this again halfway through to start the till anew. The terminal object and the
  // question lists stay the same, so a question repeated after the restart would show in asked.
  const start = async () => {
    const askCashier: Life['askCashier'] = async ({ title, text }) => {
      // These questions are answered yes without being recorded, and they use up none of the
      // queued answers.
      if (isAboutOther(title)) return true;
      // The till puts no-break spaces into its texts; with plain ones the expected strings can be
      // typed as usual.
      asked.push(title.replaceAll('\u00a0', ' '));
      texts.push(text.replaceAll('\u00a0', ' '));
      return answers.shift();
    };
    await startTill({ ...outside.begin(), terminal, askCashier });
  };

  // Vitest runs the outer beforeEach first, so openTill has finished before this one starts the
  // till with the fake terminal.
  beforeEach(async () => {
    asked = [];
    texts = [];
    // The one answer denies the charge made below. It is used up there, so a test that sets no
    // answers has a cashier who replies undefined.
    answers = [false];
    const move = vi.fn<Life['terminal']['move']>(async () => silent);
    terminal = { move, now: silent, ask: async () => terminal.now };
    await start();
    bought = product({ vat: 20 });
    await add(bought);
    await program.openPayment();
    await payCard();
    // splice empties asked while handing over its content, so tests see only their own questions.
    // texts is not emptied and keeps the text of this first question, and the mock has already
    // counted one charge: a count of 1 in a test means that nothing was charged again.
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['choosing', ['Списались ли с карты 100,00?']]);
  });

  test('counts for its receipt, and is not taken again in cash nor by card', async () => {
    terminal.now = moved;
    // The terminal admits the charge when it is asked before the cash is taken, so the stage goes
    // back to choosing instead of finishing. Paying by card then closes the sale with the late
    // slip and without a second charge.
    await payCash();
    expect($stage.getState()).toMatchObject({
      kind: 'choosing',
      advice: expect.stringContaining('Наличные не берите'),
    });
    await payCard();
    expect([$stage.getState().kind, terminal.move.mock.calls.length, asked]).toEqual(['thanks', 1, []]);
    const [sale] = await program.journal.recentCardSales(1);
    expect(sale!.payments).toMatchObject([{ way: 'card', state: { slip: { referenceNumber: 'late' } } }]);
    expect(await open()).toEqual([]);
  });

  test('leaves the rest of its receipt to be paid beside it', async () => {
    // Only the charge of 4000 follows terminal.now. The 10_000 left by the setup is refused, so it
    // drops out and can't cover the receipt by itself.
    terminal.ask = async ({ sum }) => (sum === 4000 ? terminal.now : { kind: 'refused', advice: '' });
    answers = [false];
    const payMixed = () => payWithEchequeFx({ cash: 6000, noncash: 4000, way: 'card', debtSum: 0 });
    await payMixed();
    terminal.now = moved;
    // The card has already paid 4000 of 10_000, so 6000 is left and the advice names 60,00. The
    // two charges counted below are that of the setup and the one of 4000; the last payMixed adds
    // none.
    await payCard();
    const advice = expect.stringContaining('Остальные 60,00 возьмите');
    expect($stage.getState()).toMatchObject({ kind: 'choosing', advice });
    await payMixed();
    expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 2]);
  });

  test('is heard of before the card pays again, though the cashier has just denied it once more', async () => {
    // The terminal learns of the move at the very moment when the cashier says no. The till
    // therefore has to ask it once more between his answer and a new charge, or the customer would
    // pay twice.
    vi.spyOn(answers, 'shift').mockImplementation(() => {
      terminal.now = moved;
      return false;
    });
    await payCard();
    expect([$stage.getState().kind, terminal.move.mock.calls.length, asked]).toEqual(['thanks', 1, [stillMoved]]);
  });

  test.each(['something else for the same sum', 'the same in the next shift'])(
    'is offered to nobody who buys %s',
    async (what) => {
      await program.shop.reset(true);
      if (what.includes('next')) await program.closeShift();
      // The next shift gets the very same product and the same shift gets another one of equal
      // price, so neither the goods nor the sum alone may tie the old charge to a receipt.
      await add(what.includes('next') ? bought : undefined);
      await program.openPayment();
      terminal.now = moved;
      terminal.move.mockResolvedValue({ kind: 'moved', slip: {} });
      await payCard();
      // Two charges, that of the setup and a new one: the late money was not used for this buyer.
      expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 2]);
    },
  );

  test.each([
    'goes back when another customer pays by then, and the shift does not end without a word of it',
    'and so it does when the goods were scanned anew before he paid in cash',
  ])('%s', async (name) => {
    // One test body serves both names, and the word in the name picks the branch. Here the receipt
    // is built again from the same product, so the doubt has to be found although the receipt is a
    // new one.
    if (name.includes('anew')) {
      await program.shop.reset(true);
      await add(bought);
      await program.openPayment();
    }
    // The terminal is still silent, so cash is accepted and nothing is asked. Only afterwards does
    // the terminal tell of the charge, which makes it money to give back.
    await payCash();
    expect([$stage.getState().kind, asked]).toEqual(['thanks', []]);
    terminal.now = moved;
    await start();
    await add();
    await program.openPayment();
    terminal.move.mockResolvedValue({ kind: 'moved', slip: {} });
    // The first answer puts the matter off during the next customer's payment. The other two are
    // for the end of the shift: yes, it was charged, and yes, it was returned in cash.
    answers = [false, true, true];
    await payCard();
    expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 2]);
    const [, sold] = await program.journal.recentSales(2);
    // The first text comes from the setup, so it is skipped. What remains is the one question
    // asked beside the second customer, and it must name the receipt of the first.
    expect(texts.slice(1)).toEqual([expect.stringContaining(`по чеку ${sold!.body.document.name}: верните`)]);
    await program.closeShift();
    expect(asked).toEqual([...Array(2).fill('С карты всё-таки списались 100,00'), 'Как вернули 100,00?']);
    // The payout may come to its end after closeShift has resolved, hence the polling.
    await vi.waitFor(async () => expect(await open()).toEqual([]));
  });

  test('counts for no receipt while it goes back in cash', async () => {
    terminal.now = moved;
    await payCash();
    await program.moveCash('cash-in', kopecks(10_000), '');
    // The original is kept before the spy replaces it, as the replacement has to call it in the
    // end.
    const { moveCash } = program.shiftManager;
    let paid: Promise<unknown> | undefined;
    vi.spyOn(program.shiftManager, 'moveCash').mockImplementationOnce(async (...move) => {
      // The customer pays anew before the fiscal register has booked that cash.
      paid = payCard();
      // A hundred turns of the event loop let the new payment run as far as it can while the
      // payout is still unbooked. Without them the payout could win the race, and the test would
      // prove nothing.
      for (let turns = 0; turns < 100; turns += 1) await turn();
      return moveCash(...move);
    });
    terminal.move.mockResolvedValue({ kind: 'moved', slip: { referenceNumber: 'new' } });
    answers = [true, true];
    await program.recover();
    // recover may return before the payout begins, so the test first waits until the spy has
    // started the payment and only then awaits the payment itself.
    await vi.waitFor(() => expect(paid).toBeDefined());
    await paid;
    // The second charge is the point: the old one is on its way back to the customer, so it must
    // not pay for the receipt at the same time.
    expect([$stage.getState().kind, terminal.move.mock.calls.length, await open()]).toEqual(['thanks', 2, []]);
  });

  // The terminal can't name the outcome but shows the last slip it printed, marked as a copy. The
  // RRN in the text is what tells one slip from another of the same sum.
  const showing = (receiptData: string): MoveAnswer => ({
    ...{ kind: 'unknown', advice: receiptData, isUnderWay: true },
    lastSlip: { receiptData, isCopy: true },
  });

  test.each(['put off', 'looked at', 'looked at beside another customer', 'told beside him of a receipt put aside'])(
    'is known by a new slip where the terminal shows no more than its last one, and counts once: %s',
    async (way) => {
      const maybe = 'С карты могли списаться 100,00';
      const isSeen = way !== 'put off';
      terminal.now = showing('ОПЛАТА 100.00 RRN 1');
      if (way.includes('beside')) {
        const waiting = program.shop.receipt() as OnlineReceipt;
        const isAside = way.includes('aside');
        // The receipt put aside goes through the deferred receipts in the database, and the
        // question must then say that it is a deferred one. Otherwise the receipt is only held by
        // the test until it is loaded again.
        if (isAside) await (await createDeferredReceiptManager(database)).save(waiting);
        await program.shop.reset(true);
        await add(bought);
        await program.openPayment();
        terminal.move.mockResolvedValueOnce({ kind: 'moved', slip: { receiptData: 'ОПЛАТА 100.00 RRN 2' } });
        // Beside the other customer the question comes once for a receipt put aside. Without that
        // it comes twice, and the cashier says yes only the second time.
        answers = isAside ? [isSeen] : [false, isSeen];
        await payCard();
        expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', isAside ? [maybe] : [maybe, maybe]]);
        expect(texts.at(-1)?.includes('отложенный')).toBe(isAside);
        await program.shop.loadDeferredReceipt(waiting);
        await program.openPayment();
      } else {
        // false would deny the charge, so putting the question off has to be undefined.
        answers = [isSeen || undefined];
        await payCash();
        expect([$stage.getState().kind, asked.splice(0)]).toEqual(['choosing', [maybe]]);
      }
      answers = [true];
      // The count is taken before the last payment and compared after it, because the ways above
      // make different numbers of charges. In each of them the receipt must be finished by the
      // money already taken.
      const charged = terminal.move.mock.calls.length;
      await payCard();
      // Nobody says twice whose money it is.
      const again = way === 'looked at' ? [] : [maybe];
      expect([$stage.getState().kind, asked, terminal.move.mock.calls.length]).toEqual(['thanks', again, charged]);
      expect(await program.journal.notices()).toMatchObject(believed);
    },
  );

  test('is found by the totals where the slip of the next attempt has covered its own', async () => {
    answers = [false, false];
    // The first answer denies the old charge again and the second denies the new one, so two
    // doubts of 100,00 now exist and the terminal shows only the slip of the later.
    await payCard();
    expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['choosing', 2]);
    terminal.now = showing('ОПЛАТА 100.00 RRN 2');
    answers = [true];
    await payCard();
    expect($stage.getState().kind).toBe('thanks');
    asked = [];
    // The sale accounts for 100,00 and the terminal holds 200,00. The 100,00 left over equals the
    // remaining doubt, so the first attempt is taken as moved and the cashier is told.
    await program.leaveToTotals({ slip: 'ИТОГО 200.00' });
    expect(asked).toEqual(['С карты всё-таки списались 100,00']);
  });

  test.each([0, 15_800])(
    'pays what it was for: only the rest is taken beside it, in cash or %i by card',
    async (noncash) => {
      terminal.now = moved;
      // The receipt grows from 100,00 to 158,00, and the payment asks for all of it, either in
      // cash or by card.
      await add(product({ vat: 20, price: 58 }));
      await program.openPayment();
      await payWithEchequeFx({ cash: 15_800 - noncash, noncash, way: 'card', debtSum: 0 });
      // The late 100,00 pays for the product it was charged for, which leaves the receipt. The
      // other position, worth 58,00, stays and is paid in cash as a sale of its own.
      await vi.waitFor(() => expect(program.shop.receipt().positions).toHaveLength(1));
      await program.openPayment();
      await payCash();
      const paid = async () =>
        (await program.journal.recentSales(9)).map(({ body }) => body.document.noCash).toSorted();
      // Two sales are expected: one with no card money and one with 10_000. toSorted without a
      // comparator compares as text, which still puts 0 before 10000.
      await vi.waitFor(async () => expect(await paid()).toEqual([0, 10_000]));
      expect([terminal.move.mock.calls.length, await open(), asked]).toEqual([1, [], []]);
    },
  );

  test('counts for the debt that it was to repay, though others have bought something since', async () => {
    const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
    const repay = () => program.debtRepaymentManager.repayDebt(5000, '', buyer, 0, 5000);
    answers = [false];
    await expect(repay()).rejects.toThrow();
    terminal.now = showing('ОПЛАТА 50.00 RRN 1');
    answers = [true];
    await payCash();
    await payCash();
    expect($stage.getState().kind).toBe('thanks');
    asked = [];
    answers = [true];
    // The same repayment is made again after two cash payments. The two charges are that of the
    // setup and the first try at the debt, so this call adds none and rests on the cashier's look
    // at the slip.
    await repay();
    expect([asked, terminal.move.mock.calls.length]).toEqual([['С карты могли списаться 50,00'], 2]);
  });

  test('repays no debt once more that the next attempt has repaid, though he has looked at its slip', async () => {
    const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
    const repay = () => program.debtRepaymentManager.repayDebt(5000, '', buyer, 0, 5000);
    // With no answer queued the repayment is left undecided, and it rejects just as it does when
    // the cashier says no.
    answers = [];
    await expect(repay()).rejects.toThrow();
    terminal.now = showing('ОПЛАТА 50.00 RRN 1');
    terminal.move.mockResolvedValueOnce({ kind: 'moved', slip: { referenceNumber: 'next', filename: 'days' } });
    answers = [false, false];
    await repay();
    const [repaid] = await program.journal.recentDeals(1);
    const { name } = repaid!.body.document;
    // The first attempt is not dropped. It stays as a left notice whose paidBy names the document
    // of the attempt that did repay the debt, so the debt is not repaid twice.
    expect(await program.journal.notices()).toContainEqual(expect.objectContaining({ isLeft: true, paidBy: name }));
  });

  test('repays its debt before the shift ends, though goods lie on the receipt', async () => {
    const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
    closePayment();
    answers = [];
    await expect(program.debtRepaymentManager.repayDebt(5000, '', buyer, 0, 5000)).rejects.toThrow();
    // Only the debt's 5000 has moved. The charge of the setup is refused, so what the shift end
    // records can come from nothing but the debt.
    terminal.ask = async ({ sum }) => (sum === 5000 ? moved : { kind: 'refused', advice: '' });
    await program.closeShift();
    expect(await program.journal.recentDeals(1)).toMatchObject([{ direction: 'debt' }]);
    // The goods on the receipt have nothing to do with the debt and must survive its recording.
    expect(program.shop.receipt().positions).toHaveLength(1);
  });

  test('stays in the comparison though he has looked at its slip, and was paid in cash', async () => {
    terminal.now = showing('ОПЛАТА 100.00 RRN 1');
    answers = [false];
    await payCash();
    expect([$stage.getState().kind, asked.splice(0).length]).toEqual(['thanks', 1]);
    await start();
    await program.closeShift();
    expect(asked).toEqual([]);
    answers = [false];
    // What another account has taken nobody here knows.
    await program.leaveToTotals({ slip: 'ИТОГО 100.00', isShared: true });
    expect(asked).toEqual(['Есть ли в терминале лишняя оплата 100,00?']);
    await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
  });

  // The sales that count come to 100,00 + 100,00 + 79,00 = 279,00. At 279.00 the doubt has not
  // moved and is dropped. At 379.00 the extra 100,00 is the doubted charge. The last total gives
  // nothing to go by, so the cashier has to compare by himself.
  test.each([
    ['asked nothing where they are ours', '279.00', []],
    ['told whose money it is', '379.00', ['С карты всё-таки списались 100,00', 'Как вернули 100,00?']],
    ['asked where they can’t be read', '0.00', ['Сверьте итоги терминала: смены № 1–2']],
  ])('is left to the totals where no slip has told of it, and the cashier is %s', async (_, total, told) => {
    const receiptData = 'ОПЛАТА 100.00 RRN 1';
    terminal.move.mockResolvedValue({ kind: 'moved', slip: { receiptData } });
    answers = [false];
    await payCard();
    expect(asked.splice(0)).toEqual([stillMoved]);
    // The slip is that of the next customer.
    terminal.now = showing(`КОПИЯ\n${receiptData}`);
    // The copy differs from the slip already recorded only by its heading line. It must be
    // recognised as the next customer's, or the cashier would be asked about money that is
    // accounted for.
    await program.closeShift();
    expect(asked).toEqual([]);
    // They were compared only the next day, when two others had paid, one of them at his second attempt.
    await add();
    await program.openPayment();
    await payCard();
    await add(product({ vat: 20, price: 79 }));
    await program.openPayment();
    // The first try at 79,00 stays unknown and is denied, and the second succeeds. This adds a
    // second doubt that the totals have to rule out along with the old one.
    terminal.move.mockResolvedValueOnce(silent);
    answers = [false, true];
    const payLess = () => payWithEchequeFx({ cash: 0, noncash: 7900, way: 'card', debtSum: 0 });
    await payLess();
    await payLess();
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', ['Списались ли с карты 79,00?']]);
    answers = [];
    await program.leaveToTotals({ slip: `ИТОГО ${total}` });
    // Hearing the totals asks nothing at once; the questions come when the shift ends.
    expect(asked).toEqual([]);
    answers = [true, false];
    await program.closeShift();
    const isGoingBack = { isRecorded: true, request: { sum: 10_000 } };
    // Only the case with two questions sends money back. His false to how it was returned leaves a
    // recorded return of 10_000 in the notices, to be compared later. toMatchObject also checks
    // the length of an array, so an empty list here means no notices at all.
    const left = told.length > 1 ? [isGoingBack] : [];
    await vi.waitFor(async () => expect(await program.journal.notices()).toMatchObject(left));
    expect(asked).toEqual(told);
  });

  test('is told though the cashier looks at a slip that the totals have confirmed by then', async () => {
    const [{ id } = { id: '' }] = await program.journal.notices();
    // Both notices go in one commit, the confirmation before the look at the slip. The look must
    // not undo what the totals have already settled, so the cashier is still told when the shift
    // ends.
    await program.journal.commit(confirmMove(id, {}), seeMove(id));
    await program.closeShift();
    expect(asked).toEqual(['С карты всё-таки списались 100,00']);
  });

  test('is asked for no more when the cashier has given it back after the totals had lacked that', async () => {
    const request = { id: 'late', sum: kopecks(10_000), direction: 'give' } as const;
    // Both commits carry the same id, so the comparison shows one give line.
    for (const isWrong of [undefined, true] as const) {
      await program.journal.commit(doubtGivenBack({ kind: 'doubted', at: 0, name: '', request, isWrong }));
    }
    // One millisecond ahead puts the totals after everything committed in the current millisecond.
    // No card sale counts here, so ours is negative: −20_000, twice the refund of 10_000.
    await program.journal.commit(...leaveToTotals({ at: Date.now() + 1 }));
    expect(await comparison()).toEqual([-20_000, 'take 10000 no', 'give 10000 yes']);
  });

  test('stands in the totals of its own shift alone, though it counts only in the next one', async () => {
    const waiting = program.shop.receipt() as OnlineReceipt;
    const payLess = async () => {
      await add(product({ vat: 20, price: 79 }));
      await program.openPayment();
      await payWithEchequeFx({ cash: 0, noncash: 7900, way: 'card', debtSum: 0 });
    };
    await program.shop.reset(true);
    answers = [false];
    // Another customer's 79,00 is denied as well, so two doubts of different sums meet in one
    // shift.
    await payLess();
    terminal.now = showing('ОПЛАТА 100.00 RRN 1');
    answers = [];
    await program.closeShift();
    // Totals of 100.00 fit the first doubt and leave no room for 79,00. Only the charge of 10_000
    // remains, now with a slip.
    await program.leaveToTotals({ slip: 'ИТОГО 100.00' });
    expect(await program.journal.notices()).toMatchObject([{ request: { sum: 10_000 }, slip: {} }]);
    await program.shop.reset(true);
    await program.shop.loadDeferredReceipt(waiting);
    await program.openPayment();
    answers = [true];
    await payCard();
    expect(await program.journal.notices()).toEqual([]);
    terminal.now = silent;
    answers = [true];
    await payLess();
    expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 3]);
    await program.closeShift();
    // The receipt of 100,00 was finished in this shift, but its money went through in the one
    // before. Totals of 79.00 therefore match, and had the 100,00 been counted here, the
    // comparison would not be empty.
    await program.leaveToTotals({ slip: 'ИТОГО 79.00' });
    expect(await comparison()).toEqual([]);
  });

  // Totals heard before the cashier's answer could not include his 5000, so ours stays 0 whatever
  // he says. When they come only after a yes, ours is 5000 and the text reads 50.00.
  test.each([
    { isMoved: true, isHeard: true, ours: 0 },
    { isMoved: false, isHeard: true, ours: 0 },
    { isMoved: true, isHeard: false, ours: 5000 },
  ])(
    'stands in the totals that were heard before the cashier has told of it, and is asked about by the next ones: %o',
    async ({ isMoved, isHeard, ours }) => {
      const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
      // The promise executor runs at once, so look resolves the very answer the cashier is waiting
      // to give. This keeps the question open while the totals are recorded.
      let look = (_: boolean) => {};
      answers = [new Promise((resolve) => (look = resolve))];
      // A denied repayment rejects. The empty catch keeps that from ending the test, as only the
      // notices matter here.
      const repaid = program.debtRepaymentManager.repayDebt(5000, '', buyer, 0, 5000).catch(() => {});
      await vi.waitFor(() => expect(asked).toHaveLength(1));
      const comparedAt = Date.now() + 1;
      if (isHeard) await program.journal.commit(...leaveToTotals({ at: comparedAt }));
      look(isMoved);
      await repaid;
      await program.closeShift();
      await program.leaveToTotals({ slip: `ИТОГО ${ours / 100}.00`, before: comparedAt });
      expect(await comparison()).toEqual([ours, 'take 10000 no', `take 5000 ${isMoved ? 'yes' : 'no'}`]);
    },
  );

  test('counts as soon as the cashier has found it in the terminal’s list, though the rest is left for later', async () => {
    await program.shop.reset(true);
    await add();
    await program.openPayment();
    answers = [false];
    await payCard();
    await program.shop.reset(true);
    asked = [];
    // The totals are others, the first payment is there, and the second is for later.
    answers = [false, true, undefined];
    await program.leaveToTotals({});
    const isThere = 'Есть ли в терминале лишняя оплата 100,00?';
    await vi.waitFor(() => expect(asked.slice(-2)).toEqual([isThere, isThere]));
    // The payment he has found now counts as 10_000 in ours and has left the list of doubts. The
    // one put off is still there with the word no.
    await vi.waitFor(async () => expect(await comparison()).toEqual([10_000, 'take 10000 no']));
    expect((await program.journal.notices())[0]).toMatchObject({ slip: {} });
  });

  test('is paid back in cash after the last shift, and the cashier hears that this has opened the next one', async () => {
    await payCash();
    await program.closeShift();
    [answers, asked] = [[true, true], []];
    await program.leaveToTotals({ slip: 'ИТОГО 100.00' });
    // The third message comes because the cash payout needs an open shift and the last one was
    // closed, so the till opens shift 2 by itself.
    await vi.waitFor(() => expect(asked).toHaveLength(3));
    expect([asked.at(-1), program.shiftManager.isOpen()]).toEqual(['Для этих наличных касса открыла смену № 2', true]);
  });

  test('is known by the slip of the totals once the cashier hasn’t found the other one of its sum', async () => {
    await program.shop.reset(true);
    await add();
    await program.openPayment();
    answers = [false];
    await payCard();
    await program.shop.reset(true);
    // The second question is never answered, so leaveToTotals may not settle and is not awaited.
    // The result has to show by elimination: the totals hold 100,00, the cashier has not found one
    // of the two doubts, so it is the other.
    answers = [false, new Promise(() => {})];
    void program.leaveToTotals({ slip: 'ИТОГО 100.00' });
    await vi.waitFor(async () => expect(await program.journal.notices()).toMatchObject([{ slip: {} }]));
    expect(await comparison()).toEqual([]);
  });

  test('may be that of the same customer’s next attempt: the totals hold one of them', async () => {
    answers = [false, true];
    await payCard();
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', [stillMoved, 'Списались ли с карты 100,00?']]);
    // Two attempts of 100,00 were made and the sale rests on one of them. Totals of 100.00 hold
    // just one charge, so the other is settled without a question.
    await program.leaveToTotals({ slip: 'ИТОГО 100.00' });
    expect([asked, await comparison()]).toEqual([[], []]);
  });

  test('is that which the cashier has seen under the next attempt: nobody gets it back', async () => {
    answers = [false, true];
    await payCard();
    expect([$stage.getState().kind, asked.splice(0).length]).toEqual(['thanks', 2]);
    // The first argument of the first charge is the request made by the setup, and its id tells
    // the two attempts apart in the terminal's answers.
    const { id: first } = terminal.move.mock.calls[0]![0];
    terminal.ask = async ({ id }) => (id === first ? moved : { kind: 'refused', advice: '' });
    await program.closeShift();
    const [sale] = await program.journal.recentCardSales(1);
    // The cashier confirmed the second attempt, but the terminal knows that it was the first. The
    // payment of the sale is rewritten to that id and slip, so no spare charge is left to return.
    expect(sale!.payments).toMatchObject([{ id: first, state: { slip: { referenceNumber: 'late' } } }]);
    expect(asked).toEqual([]);
  });

  test.each([true, false])(
    'is that of the first attempt when the terminal tells so beside the question: %s',
    async (isSeen) => {
      const { id: first } = terminal.move.mock.calls[0]![0];
      answers = [false, false];
      await payCard();
      // A title is pushed to asked before its answer is returned, so the third question itself
      // switches the terminal over. Its news then arrives together with the cashier's reply, and
      // the first attempt must win whether he says yes or no.
      terminal.ask = async ({ id }) => (asked.length > 2 && id === first ? moved : silent);
      answers = [isSeen];
      await payCard();
      expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 2]);
      const [sale] = await program.journal.recentCardSales(1);
      expect(sale!.payments).toMatchObject([{ id: first, state: { slip: { referenceNumber: 'late' } } }]);
      await program.closeShift();
      expect(asked).toEqual([stillMoved, 'Списались ли с карты 100,00?', stillMoved]);
    },
  );

  test('is told from the payment of a sale that only the next shift has finished', async () => {
    await program.shop.reset(true);
    terminal.move.mockResolvedValueOnce(moved);
    await add();
    await program.openPayment();
    answers = [false];
    await payCard();
    // This moment lies after the payment but before the shift is closed, and the totals below are
    // taken as of it.
    const at = Date.now();
    await program.shiftManager.close(kopecks(0));
    await program.shiftManager.ready(true);
    // This puts the finished sale into the new shift, while its card payment was made in the old
    // one. Were the payment counted by the shift of its sale, the 100.00 would look unexplained
    // and would confirm the doubt instead.
    await database.run("UPDATE operation SET shift_id = ? WHERE kind = 'sale'", [
      program.shiftManager.store.state.shift!.id,
    ]);
    await program.leaveToTotals({ slip: 'ИТОГО 100.00', at });
    expect(await program.journal.notices()).toEqual([]);
  });

  test('stands in totals that hold all shifts of which the journal has heard of none', async () => {
    // The doubt from the setup goes too, so the journal starts without a single notice.
    await database.run("DELETE FROM operation WHERE kind = 'notice'", []);
    const life = outside.begin();
    let isFull = true;
    const batch: typeof life.database.batch = async (statements) => {
      // Only batches that contain such a statement fail, and only while isFull is set. The other
      // writes go through, so the sale is kept while these are lost.
      if (isFull && statements.some(({ sql }) => sql.includes('json_object('))) throw new Error('диск полон');
      return life.database.batch(statements);
    };
    const disk = { ...life.database, batch };
    await startTill({
      ...life,
      database: disk,
      terminal,
      askCashier: async () => answers.shift(),
      reconcile: async () => ({}),
    });
    answers = [];
    terminal.move.mockResolvedValueOnce(moved);
    await add();
    await program.openPayment();
    await payCard();
    await program.closeShift();
    await program.shiftManager.reconcile().catch(() => {});
    isFull = false;
    await add();
    await program.openPayment();
    answers = [false];
    await payCard();
    await program.journal.commit(...leaveToTotals({ at: Date.now() + 1 }));
    // The first shift's totals never got into the journal, so its sale of 10_000 still belongs to
    // the ones compared now. The later charge that the cashier denied stands beside it as a doubt.
    expect(await comparison()).toEqual([10_000, 'take 10000 no']);
  });

  test('is not to be given back for goods that were recorded as paid at another terminal', async () => {
    await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'recorded-card', debtSum: 0 });
    await program.leaveToTotals({});
    // A payment recorded as taken at another terminal goes to elsewhere and not to ours, since
    // this terminal's totals can't contain it.
    expect((await program.journal.notices())[0]).toMatchObject({ totals: { ours: 0, elsewhere: 10_000 } });
    answers = [false, false];
    await start();
    await program.closeShift();
    expect(asked.at(-1)).toBe('Есть ли в терминале лишняя оплата 100,00?');
    await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
  });

  test('is found by its sale when the customer comes for it, who was gone when the shift ended', async () => {
    await payCash();
    const [sale] = await program.journal.recentSales(1);
    terminal.now = moved;
    closePayment();
    answers = [false];
    await program.closeShift();
    const late = 'С карты всё-таки списались 100,00';
    // The cashier put the matter off when the shift ended, and his one answer is used up. From
    // here on neither a restart nor the next shift end may bring the question back.
    expect([asked.splice(0), answers]).toEqual([[late], []]);
    await start();
    await program.recover();
    await add();
    await program.openPayment();
    await payCash();
    await program.closeShift();
    expect(asked).toEqual([]);
    // The sale is found by the words for money not returned, and leftId on the found row leads to
    // its notice.
    const find = async () => await program.journal.find({ shiftId: '', text: 'не возвращены', limit: 9 });
    const [found] = await find();
    expect(found?.id).toBe(sale!.id);
    answers = [true];
    await program.showLeft(found!.leftId!);
    // One answer is queued for two questions, so the second gets undefined. The sale still leaves
    // the search, as the cashier has acknowledged the charge.
    expect([asked, await find()]).toEqual([[late, 'Как вернули 100,00?'], []]);
  });

  test('is in the totals though the customer has got it back in cash', async () => {
    await payCash();
    terminal.now = moved;
    answers = [true, true];
    await add();
    await program.openPayment();
    await payCash();
    await vi.waitFor(() => expect(asked.at(-1)).toBe('Как вернули 100,00?'));
    await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
    terminal.now = silent;
    answers = [true, true];
    await add();
    await program.openPayment();
    await payCard();
    // Paying the first customer back in cash did not touch the card, so the terminal holds that
    // 100,00 and the new 100,00. A till that had subtracted the cash would expect only half.
    await program.leaveToTotals({ slip: 'ИТОГО 200.00' });
    expect(await comparison()).toEqual([]);
  });

  test('is paid out once, though the disk was full before the payout came to its end', async () => {
    await payCash();
    terminal.now = moved;
    const { batch } = database;
    const disk = vi.spyOn(database, 'batch').mockImplementation(async (statements) => {
      // Both values must be among the parameters of one statement, which singles out the write
      // that marks the payout as done. The earlier steps are stored, so the payout is left open.
      const isPaidOut = statements.some(({ params }) => params.includes('cash-out') && params.includes('done'));
      if (isPaidOut) throw new Error('диск полон');
      return batch(statements);
    });
    answers = [true, true];
    await add();
    await program.openPayment();
    await payCash();
    const told = ['С карты всё-таки списались 100,00', 'Как вернули 100,00?'];
    await vi.waitFor(async () => expect((await program.journal.openCashMoves()).length).toBe(1));
    disk.mockRestore();
    await start();
    await program.recover();
    await program.closeShift();
    // After the disk has recovered and the till has restarted, the open payout is finished without
    // asking again. A repeated question here would mean that the customer could be paid a second
    // time.
    expect([asked, await open()]).toEqual([told, []]);
  });

  test('is in the totals while it is owed, and leaves those of the shift in which the terminal’s menu has given it back', async () => {
    await payCash();
    terminal.now = moved;
    await add(product({ vat: 20, price: 79 }));
    await program.openPayment();
    const payLess = () => payWithEchequeFx({ cash: 0, noncash: 7900, way: 'card', debtSum: 0 });
    // The terminal tells of the old charge only until this new charge begins, after which it falls
    // silent again. Both questions therefore come up within one payment: the old money first, then
    // the 79,00.
    terminal.move.mockImplementationOnce(async () => {
      terminal.now = silent;
      return silent;
    });
    answers = [false, true];
    await payLess();
    const told = ['С карты всё-таки списались 100,00', 'Списались ли с карты 79,00?'];
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', told]);
    answers = [];
    await program.closeShift();
    answers = [true];
    await program.leaveToTotals({});
    // The charge still owed to the customer is counted with the sale: 100,00 + 79,00 = 179,00.
    expect(texts.at(-1)).toContain('прошло 179,00.');

    await add(product({ vat: 20, price: 79 }));
    await program.openPayment();
    answers = [true];
    await payLess();
    asked = [];
    answers = [true, false];
    await program.closeShift();
    expect(asked).toEqual(['С карты всё-таки списались 100,00', 'Как вернули 100,00?']);
    await program.leaveToTotals({});
    // The second answer said that the money was returned at the terminal and not in cash, so it
    // lowers the totals of this shift: 7900 − 10_000 = −2100.
    expect(await comparison()).toEqual([-2100, 'take 7900 yes', 'give 10000 yes']);
  });

  test('is compared with the bank’s report where the terminal has no totals, until it tells by itself', async () => {
    answers = [false, true];
    await payCard();
    await program.leaveToTotals({});
    // The attempt he denied and the one he confirmed are both listed, but only the confirmed one
    // is in ours.
    expect(await comparison()).toEqual([10_000, 'take 10000 no', 'take 10000 yes']);
    terminal.now = moved;
    await program.closeShift();
    expect(texts).toContainEqual(expect.stringMatching(/В отчёте банка столько же\?$/));
    expect(asked).toContain('С карты всё-таки списались 100,00');
    // The terminal has now told of the denied attempt, so it counts too and leaves the list:
    // 10_000 + 10_000.
    expect(await comparison()).toEqual([20_000, 'take 10000 yes']);
  });

  test('counts by the cashier’s word where the terminal can’t tell, also for a receipt that has waited', async () => {
    terminal.now = { kind: 'unknown', advice: 'Нет операции' };
    const waiting = program.shop.receipt();
    // Another customer buys the same.
    const same = () => add(bought);
    await program.shop.reset(true);
    // Both customers have the same goods for the same sum. The first pays in cash and must hear
    // nothing of the doubt, which belongs to the receipt that waited.
    for (const customer of [same, () => program.shop.loadDeferredReceipt(waiting as OnlineReceipt)]) {
      await customer();
      await program.openPayment();
      if (customer === same) await payCash();
    }
    expect(asked).toEqual([]);
    answers = [true];
    await payCard();
    expect([$stage.getState().kind, asked]).toEqual(['thanks', [stillMoved]]);
    // His word alone finishes the receipt, with the setup's charge as the only one.
    expect(terminal.move).toHaveBeenCalledTimes(1);
    await program.closeShift();
    await program.leaveToTotals({});
    expect(await comparison()).toEqual([10_000, 'take 10000 yes']);
  });

  test('is asked about no more once the terminal knows nothing of it, and stays for the comparison', async () => {
    const ask = vi.spyOn(terminal, 'ask');
    terminal.now = { kind: 'unknown', advice: 'Нет операции' };
    terminal.move.mockResolvedValue({ kind: 'moved', slip: {} });
    answers = [false];
    for (const _ of ['first', 'second']) {
      await payCard();
      // The count is never reset inside the loop, so 1 in both rounds means that the terminal was
      // asked during the first payment and not again in the second.
      expect([$stage.getState().kind, ask.mock.calls.length]).toEqual(['thanks', 1]);
      await add();
      await program.openPayment();
    }
    // This one has never been known to it.
    terminal.move.mockResolvedValue(terminal.now);
    answers = [false];
    await payCard();
    // Clearing the calls here limits the count to the cash payment that follows.
    ask.mockClear();
    await payCash();
    expect([$stage.getState().kind, ask.mock.calls.length]).toEqual(['thanks', 0]);
    await program.leaveToTotals({});
    expect((await comparison()).filter((one) => one === 'take 10000 no')).toHaveLength(2);
  });

  test('counts for its receipt when the totals hold it, though the terminal has known nothing of it', async () => {
    terminal.now = { kind: 'unknown', advice: 'Нет операции' };
    await program.closeShift();
    await program.leaveToTotals({ slip: 'ИТОГО 100.00' });
    await program.openPayment();
    await payCard();
    // The totals alone have confirmed the charge, so the receipt is finished without a new one,
    // although the terminal itself still answers that it has no such operation.
    expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 1]);
  });

  describe('of goods that come back piece by piece', () => {
    const back: MoveAnswer = { kind: 'moved', slip: {} };
    // The sum is read when the payment is made, so the same helper pays for a sale and for a
    // return.
    const payAll = () => payWithEchequeFx({ cash: 0, noncash: $requiredSum.getState(), way: 'card', debtSum: 0 });
    const [, item] = goods();
    let bringBack: () => Promise<void>;

    beforeEach(async () => {
      await program.shop.reset(true);
      for (const _ of ['first', 'second']) await add(item);
      await program.openPayment();
      // A refusal settles the charge of the setup, so the doubts in this suite come only from
      // refunds.
      terminal.now = { kind: 'refused', advice: '' };
      terminal.move.mockResolvedValue({ kind: 'moved', slip: { referenceNumber: 'paid' } });
      await payAll();
      const [sale] = await program.journal.recentSales(1);
      // Each call reads the sale together with its returns so far and takes one piece from a row
      // that still has some left. That is why it can be called twice for two pieces.
      bringBack = async () => {
        const known = (await program.journal.saleWithReturns(sale!.id))!;
        const row = keptRows(sale!, known.returns).find(({ quantity }) => quantity > 0)!;
        const piece = { row, item: item!, quantity: 1, marks: [] };
        const { receipt } = await makeReturn(program, program.shop.receipt(), known, [piece]);
        await program.shop.loadDeferredReceipt(receipt);
        await program.openPayment();
        await payAll();
      };
      terminal.now = silent;
    });

    test('counts for the next piece where the card has got it twice for the first', async () => {
      terminal.move.mockResolvedValueOnce(silent).mockResolvedValue(back);
      answers = [false, false];
      await bringBack();
      await payAll();
      // The four moves are the setup's charge, the sale, the refund left unknown and the one that
      // succeeded after it.
      expect([$stage.getState().kind, terminal.move.mock.calls.length]).toEqual(['thanks', 4]);
      terminal.now = back;
      await bringBack();
      // The terminal now admits the first refund as well, so the card has got the money twice for
      // one piece. The extra refund covers the second piece, and the count stays at 4.
      expect([$stage.getState().kind, terminal.move.mock.calls.length, await open()]).toEqual(['thanks', 4, []]);
    });

    test('stays in doubt where the cashier has found another refund of the same piece', async () => {
      terminal.move.mockResolvedValueOnce(silent).mockResolvedValueOnce(silent);
      terminal.move.mockResolvedValue({ kind: 'refused', advice: '' });
      // The answers run out exactly: four denials and a final yes, which finishes the return.
      answers = [false, false, false, false, true];
      await bringBack();
      for (const _ of ['second', 'third']) await payAll();
      // The yes settles the return but not what became of the other attempts, so two operations
      // stay open.
      expect([$stage.getState().kind, answers, await open()]).toEqual([
        'thanks',
        [],
        [expect.anything(), expect.anything()],
      ]);
    });
  });

  test('is not given back once more in cash for goods whose debt that card had repaid', async () => {
    const buyer = { id: createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty'), name: '', bonus: {} };
    const [, item] = goods();
    const bringBack = async () => {
      await program.shop.reset(false);
      await add(item);
      answers = [true, false];
      await program.openPayment();
    };
    await program.shop.reset(true);
    terminal.now = { kind: 'refused', advice: '' };
    await add(item);
    await program.shop.selectCounterparty(new OnlineCounterparty(buyer, null));
    await program.openPayment();
    answers = [true];
    // The whole price goes on the buyer's debt, with nothing paid now. The card comes in only with
    // the repayment that follows.
    await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 9999 });
    terminal.move.mockResolvedValueOnce({ kind: 'moved', slip: { referenceNumber: 'paid', filename: 'days' } });
    await program.debtRepaymentManager.repayDebt(9999, '', buyer.id, 0, 9999);
    // This puts 100,00 into the drawer, enough for the 99,99 that a cash refund would take.
    await program.moveCash('cash-in', kopecks(10_000), '');
    await bringBack();
    terminal.now = silent;
    await payWithEchequeFx({ cash: 0, noncash: 9999, way: 'card', debtSum: 0 });
    await bringBack();
    terminal.now = moved;
    // The goods are brought back a second time after a card refund that stayed unknown. The
    // terminal now says that the refund did move, so cash is held back and the advice tells that
    // the money has returned.
    await payCash();
    expect($stage.getState()).toMatchObject({ kind: 'choosing', advice: expect.stringMatching(/вернулись/) });
  });

  test('is forgotten when the terminal says that it has not moved', async () => {
    terminal.now = { kind: 'refused', advice: '' };
    terminal.move.mockResolvedValue({ kind: 'moved', slip: {} });
    await payCard();
    expect([$stage.getState().kind, asked, await open()]).toEqual(['thanks', [], []]);
  });
});

test('the cashier looks for each payment in the terminal after a clock has run ahead when a shift ended: our sum may be wrong', async () => {
  const moved: MoveAnswer = { kind: 'moved', slip: { referenceNumber: '1' } };
  const move = vi.fn(async () => moved);
  const terminal: Life['terminal'] = { move, ask: async () => ({ kind: 'unknown', advice: '', isUnderWay: true }) };
  const answers: boolean[] = [];
  await startTill({ ...outside.begin(), terminal, askCashier: async () => answers.shift() });
  let [day, ahead] = [0, 0];
  // The real function is taken before the spy replaces it; calling Date.now inside the replacement
  // would recurse without end.
  const { now } = Date;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() + (day + ahead) * 24 * 3_600_000);
  // Registered at once, so that the clock is restored even when an assertion below fails.
  onTestFinished(() => clock.mockRestore());
  const sell = async () => {
    await add();
    await program.openPayment();
    await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
    closePayment();
    await program.shop.reset(true);
  };
  const evenings: unknown[] = [];
  const known = new Set<string>();
  // The loop assigns the outer variable, which the clock reads, so each pass moves the time on by
  // a day.
  for (day = 0; day < 7; day += 1) {
    // On day 1 the clock shows day 4, and afterwards it is back at 2, 3, 4 and so on.
    ahead = day === 1 ? 3 : 0;
    await sell();
    move.mockResolvedValueOnce({ kind: 'unknown', advice: '' } as never);
    // The second sale of the day stays unknown and is denied. Each evening so has one counted
    // payment of 10_000 and one new doubt to carry the totals.
    answers.push(false);
    await sell();
    await program.closeShift();
    await program.leaveToTotals({ slip: 'ИТОГИ' });
    const notices = (await program.journal.notices()).filter((notice) => notice.kind === 'doubted');
    // Doubts pile up over the days because these totals name no sum that could settle them. The
    // one whose id has not been seen before is today's, and its totals tell how this evening was
    // compared.
    const { isShared, ours } = notices.find(({ id }) => !known.has(id))!.totals!;
    for (const { id } of notices) known.add(id);
    evenings.push(isShared ? 'each payment' : ours);
  }
  // The shift of day 1 ended under a clock showing day 4. On days 2, 3 and 4 our sum can't be
  // relied on, so each payment is to be checked; from day 5 the sum is given again.
  expect(evenings).toEqual([10_000, 10_000, ...Array(3).fill('each payment'), 10_000, 10_000]);
});
