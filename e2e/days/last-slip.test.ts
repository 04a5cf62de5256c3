/*
 * Plays card payments, cancellations and returns against a simulated Unitodi terminal that loses
 * answers, and checks what the program makes of the last slip, the cashier's word and the
 * terminal's totals. Before each test a till is opened with one milk ready to be paid. A test then
 * sets the faults and queues the cashier's answers before it pays; what was asked, which slips
 * were printed and what the terminal has charged tell whether money moved once. Questions pile up
 * in one shared list, so tests empty it before the step they look at.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { OutOfPaperException } from '#fiscal/errors.ts';
import { $order, $requiredSum, $stage, closePayment, finishFx, payWithEchequeFx } from '#payments/model/payment.ts';
import { createSaleTerminal } from '#payments/terminals/sale-terminal.ts';
import { UnitodiDriver } from '#payments/terminals/unitodi/driver.ts';
import type { OnlineReceipt } from '#receipt/receipts.ts';
import { createDeferredReceiptManager } from '#sales-core/desk/deferred-receipt-manager.ts';
import { knowSlip, leaveToTotals } from '#sales-core/journal/notices.ts';
import { findSlip } from '#sales-core/till/in-doubt/find-slip.ts';
import { kopecks } from '#shared/domain/money.ts';
import { startTerminal } from '../../stand-ins/unitodi/terminal.ts';
import { goods } from './goods.ts';
import type { Life } from './outside.ts';
import {
  add,
  believed,
  closeTill,
  database,
  left,
  openTill,
  outside,
  payCash,
  program,
  startTill,
} from './till.fixture.ts';

beforeEach(openTill);
afterEach(closeTill);

describe('a terminal whose answer is lost, and that shows its last slip alone', () => {
  let slips: string[];
  let terminal: Awaited<ReturnType<typeof startTerminal>>;
  // Each question with the kind of slip shown beside it, in the order they came.
  let asked: string[];
  // The cashier's replies, taken from the front, one for each question.
  let answers: boolean[];
  let isOutOfPaper: boolean;
  // Runs before a receipt goes to the register, for what must happen between the money and the
  // paper.
  let beforePrint: () => Promise<void>;
  // Costs 99.99, the 9 999 kopecks that payCard is fixed to; other goods are paid by $requiredSum.
  const milk = goods()[1];
  const payCard = () => payWithEchequeFx({ cash: 0, noncash: 9_999, way: 'card', debtSum: 0 });
  // Puts the same milk on a new receipt, this time as a return: reset(false) turns the direction,
  // while reset(true) begins a sale.
  const beginReturn = async () => {
    closePayment();
    await program.shop.reset(false);
    await add(milk);
    await program.openPayment();
  };

  beforeEach(async () => {
    terminal = await startTerminal();
    // Without a date a slip cannot be matched by time, so the cashier has to be asked. Tests about
    // the clock set this back to 0. Of the other faults, lose moves the money and drops the
    // answer, while cut drops the request before any money moves.
    terminal.control({ undated: 1 });
    asked = [];
    answers = [];
    slips = [];
    isOutOfPaper = false;
    beforePrint = async () => {};
    const life = outside.begin();
    await startTill({
      ...life,
      send: (async (name: 'memstate', ...payload: []) => {
        // Thrown before life.send, so the register never sees this receipt: the card is charged
        // and the sale stays unfinished.
        if ((name as string) === 'receipt' && isOutOfPaper) throw OutOfPaperException;
        if ((name as string) === 'receipt') await beforePrint();
        if ((name as string) === 'slip') slips.push((payload as unknown as [{ str: string }])[0].str);
        return life.send(name, ...payload);
      }) as Life['send'],
      terminal: createSaleTerminal(new UnitodiDriver(terminal.connection, fetch), 'unitodi') as Life['terminal'],
      terminalName: 'unitodi',
      askCashier: async ({ title, details = '' }) => {
        // A question without a slip ends in 'null', because exec finds nothing and the template
        // writes that out. Prices carry non-breaking spaces, which are made plain for comparing.
        asked.push(`${title.replaceAll('\u00a0', ' ')} ${/ОПЛАТА|ОТМЕНА|ВОЗВРАТ/.exec(details)}`);
        // With the queue empty the reply is undefined, which is neither yes nor no.
        return answers.shift();
      },
    });
    await add(milk);
    await program.openPayment();
  });
  afterEach(() => terminal.stop());

  test('is asked once for all payments in doubt before the next customer pays, also while it is silent', async () => {
    // Both payments are cut, and the terminal stays silent when asked for its slip, so two doubts
    // are left in the journal.
    terminal.control({ cut: 2, mute: 100 });
    answers = [false, false, false];
    await payCard();
    await payCard();
    expect((await program.journal.notices()).length).toBe(2);
    closePayment();
    await program.shop.reset(true);
    await add(goods()[0]);
    await program.openPayment();
    // What follows belongs to the next customer: one 'print' for both doubts together, then his
    // own 'sale'.
    const before = terminal.requests.length;
    await payWithEchequeFx({ cash: 0, noncash: $requiredSum.getState(), way: 'card', debtSum: 0 });
    expect(terminal.requests.slice(before).map(({ operation }) => operation)).toEqual(['print', 'sale']);
  });

  test('answers by a dated slip, once another has shown how its clock goes, and asks nobody', async () => {
    terminal.control({ undated: 0 });
    await payCard();
    await add(milk);
    await program.openPayment();
    terminal.control({ lose: 1 });
    await payCard();
    // The second payment lost its answer, yet its dated slip was enough: 2 × 9 999 charged and no
    // question asked.
    expect([$stage.getState().kind, asked, terminal.charged()]).toEqual(['thanks', [], 2 * 9_999]);
    // One return is answered and one loses its answer. The only question in either round is which
    // receipt it belongs to, and the total goes from 19 998 over 9 999 to 0.
    for (const lose of [0, 1]) {
      answers = [true];
      await beginReturn();
      expect($order.getState()?.back?.ways).toMatchObject({ cash: 0, noCash: 9_999 });
      terminal.control({ lose });
      await payCard();
      expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', ['Возврат по этому чеку? ОПЛАТА']]);
    }
    expect(terminal.charged()).toBe(0);
    // Nothing has moved since: what it shows is the slip of before.
    await add(milk);
    await program.openPayment();
    // Nothing reaches the terminal, so its last slip is still that of the second return. It proves
    // nothing about this payment, and the cashier is asked after all.
    terminal.control({ cut: 1 });
    answers = [false];
    await payCard();
    expect([$stage.getState().kind, asked.at(-1)]).toEqual(['choosing', expect.stringContaining('Списались ли')]);
  });

  test.each([
    ['neither of two receipts of one sum that its slip may be for', 0, [1, 2]],
    ['of two receipts of one sum the one that was being paid in the second of its slip', 8000, [2, 1]],
  ])('sells by itself %s', async (_, pause, expected) => {
    // Only the date is faked; timers stay real, so the exchange with the terminal goes on as
    // usual.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
    onTestFinished(() => void vi.useRealTimers());
    terminal.control({ undated: 0 });
    await payCard();
    // Silence keeps both payments in doubt until the shift is closed, when the one slip has to
    // serve for both.
    terminal.control({ mute: 99 });
    for (const fault of ['cut', 'lose']) {
      vi.setSystemTime(Date.now() + pause);
      await add(milk);
      await program.openPayment();
      terminal.control({ [fault]: 1 });
      await payCard();
    }
    terminal.control({ mute: 0 });
    asked = [];
    await program.closeShift();
    // No question in either case. Without a pause the slip fits both attempts, so only the first
    // sale is known and two receipts wait. With 8 seconds between them it fits one: two sales, one
    // waiting.
    expect([asked, (await program.journal.recentSales(9)).length, program.waiting().length]).toEqual([[], ...expected]);
  });

  test('has taken for no payment of the day before what it shows first today, whatever its clock says', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
    onTestFinished(() => void vi.useRealTimers());
    terminal.control({ undated: 0 });
    await payCard();
    await add(milk);
    await program.openPayment();
    terminal.control({ cut: 1, mute: 99 });
    await payCard();
    // The day moves on by 14 hours and the terminal's clock falls behind by as much, so today's
    // slip bears about the time of yesterday's cut payment.
    const behind = 14 * 3600_000;
    vi.setSystemTime(Date.now() + behind);
    terminal.control({ behind, mute: 0 });
    await add(milk);
    await program.openPayment();
    // It answers until the card is held to it.
    terminal.control({ lose: 1, wait: 60_000 });
    // Not awaited yet: the long wait holds the sale at the terminal while the test changes its
    // settings.
    const paid = payCard();
    await vi.waitFor(() => expect(terminal.requests.at(-1)?.operation).toBe('sale'));
    // Silent only from here on. Muted sooner, the terminal could not have answered what is asked
    // before the sale.
    terminal.control({ wait: 0, mute: 99 });
    await paid;
    terminal.control({ mute: 0 });
    await program.closeShift();
    // The slip could be taken for either payment, so neither is sold by it: one known sale, two
    // receipts waiting.
    expect([(await program.journal.recentSales(9)).length, program.waiting().length]).toEqual([1, 2]);
  });

  test('leaves the customer his slip, and nobody that of the customer before', async () => {
    // The first payment went through and its slip is the customer's. The second was cut, so the
    // last slip is still the first one's and must be neither shown nor printed again.
    for (const fault of ['lose', 'cut'] as const) {
      terminal.control({ [fault]: 1 });
      answers = [true, true];
      await payCard();
      expect($stage.getState().kind).toBe('thanks');
      // The slip goes to the register after the sale has ended, so it has to be waited for.
      await vi.waitFor(() => expect(slips).toEqual([expect.stringMatching(/ОПЛАТА[\s\S]*99\.99/)]));
      await add(milk);
      await program.openPayment();
    }
    expect(slips).toHaveLength(1);
    // Beside that one the first yes is asked about once more.
    const old = 'Списались ли с карты 99,99? null';
    expect(asked).toEqual(['Списались ли с карты 99,99? ОПЛАТА', old, old]);
  });

  test.each([
    ['', 229.5, 'С карты могли списаться 99,99 ОПЛАТА'],
    [' of the same sum', 99.99, 'Списались ли всё-таки с карты 99,99? null'],
  ])(
    'shows and prints no slip of another account%s, and charges nobody twice whose own it has covered',
    async (_, amount, question) => {
      // Kept to be loaded again once the other account has used the terminal.
      const waiting = program.shop.receipt() as OnlineReceipt;
      terminal.control({ lose: 1 });
      await payCard();
      // Paid by a driver of its own, so the program's journal knows nothing of this payment.
      const { receiptData: slip = '' } = await new UnitodiDriver(terminal.connection, fetch).payment({ amount });
      // With equal sums only the journal can tell the two slips apart, so this one is noted under
      // another id.
      if (amount === 99.99) await program.journal.commit(...knowSlip({ id: 'other', at: Date.now(), slip }));
      await program.shop.loadDeferredReceipt(waiting);
      await program.openPayment();
      answers = [true];
      await payCard();
      expect([$stage.getState().kind, asked]).toEqual(['thanks', ['Списались ли с карты 99,99? ОПЛАТА', question]]);
      // One charge for the customer and one for the other account: 9 999 + 22 950 = 32 949 in the
      // first case. The slip of the other account has not been printed.
      expect([terminal.charged(), slips.join().includes(slip)]).toEqual([9_999 + amount * 100, false]);
    },
  );

  test.each([
    ['', 0],
    [', also where they were compared before its receipt was printed', -9_999],
  ])('has in its totals what the cashier gives back in its menu, and only records here%s', async (when, ours) => {
    terminal.control({ lose: 1 });
    answers = [true];
    await payCard();
    await beginReturn();
    answers = [true];
    // The second case puts a comparison of totals between the sale and the return that is about to
    // be recorded.
    if (when) beforePrint = () => program.journal.commit(...leaveToTotals({}));
    await payCard();
    expect([$stage.getState(), terminal.charged()]).toMatchObject([{ kind: 'thanks', owedAt: 'terminal' }, 9_999]);
    await program.leaveToTotals({});
    // In one period the payment and its return cancel out: 9 999 − 9 999 = 0. Where the payment
    // stood in earlier totals, only the −9 999 is left for these.
    expect((await program.journal.notices()).slice(-2)).toMatchObject([
      { kind: 'owed-for-return', sum: 99_99, isToCard: true },
      { isRecorded: true, totals: { ours } },
    ]);
  });

  test.each([
    [true, true],
    [false, true],
    [true, false],
  ])(
    'has a return through the separate terminal in its totals only where there is none (sale known: %s, there is one: %s)',
    async (isKnown, enabledAdditionalPayment) => {
      Object.assign(program.ac.localSettings, { enabledAdditionalPayment });
      await payCard();
      closePayment();
      await program.shop.reset(false);
      await add(isKnown ? milk : goods()[0]);
      // Only goods with a known sale bring up the question whether the return belongs to that
      // receipt.
      answers = isKnown ? [true] : [];
      await program.openPayment();
      await payWithEchequeFx({ cash: 0, noncash: $requiredSum.getState(), way: 'recorded-card', debtSum: 0 });
      expect($stage.getState()).toMatchObject({ kind: 'thanks', owedAt: 'terminal' });
      const doubted = (await program.journal.notices()).filter(({ kind }) => kind === 'doubted');
      // With a separate terminal the money went through that one, and nothing is noted for the
      // totals of this one. Without it the recorded return has to be found here.
      expect(doubted).toMatchObject(enabledAdditionalPayment ? [] : [{ isRecorded: true }]);
    },
  );

  test.each([0, 1])(
    'shows what the cashier gives back in its menu for no other return (undated: %i)',
    async (undated) => {
      terminal.control({ undated });
      await payCard();
      answers = [true, false];
      await beginReturn();
      terminal.control({ cut: 1 });
      await payCard();
      expect(asked).toEqual(['Возврат по этому чеку? ОПЛАТА', expect.stringContaining('Вернулись ли на карту')]);
      await payWithEchequeFx({ cash: 0, noncash: 9_999, way: 'recorded-card', debtSum: 0 });
      expect($stage.getState()).toMatchObject({ kind: 'thanks', owedAt: 'terminal' });
      // The first payment the terminal holds is the sale that the menu gives back.
      const [referenceNumber] = terminal.payments.keys();
      const menu = new UnitodiDriver(terminal.connection, fetch);
      await menu.returnPayment({ amount: 99.99, referenceNumber, isSameShift: false });
      asked = [];
      // The last slip is now that of the menu's return. It must not be offered as the outcome of
      // the attempt that was cut.
      await program.closeShift();
      expect(asked.join()).not.toMatch(/вернул|вернуться/);
    },
  );

  test('tells of no late payment by totals that hold a cancelled one', async () => {
    terminal.control({ cut: 1 });
    answers = [false, false];
    await payCard();
    isOutOfPaper = true;
    await payCard();
    // The second payment is charged and cancelled, so the terminal stands at 0, while the first
    // was cut and never charged.
    await finishFx('giveBack');
    isOutOfPaper = false;
    await payCash();
    expect([$stage.getState().kind, terminal.charged()]).toEqual(['thanks', 0]);
    asked = [];
    const { receiptData: slip } = await new UnitodiDriver(terminal.connection, fetch).resultsRevise();
    await program.leaveToTotals({ slip });
    await program.closeShift();
    // The cashier is only told to compare the totals; the cancelled payment in them is not
    // reported as the first one arriving late.
    expect(asked).toEqual([expect.stringContaining('Сверьте итоги терминала')]);
  });

  test.each([
    ['has given', { lose: 1 }, []],
    ['has not given', { cut: 1 }, ['На карту не вернулись 99,99 null']],
  ] as const)(
    'holds up nobody while it is silent about the money that it %s back, and its totals tell',
    async (_, fault, told) => {
      await payCard();
      await add(milk);
      await program.openPayment();
      isOutOfPaper = true;
      await payCard();
      // Set after the payment, so the fault strikes the cancellation alone.
      terminal.control({ ...fault, mute: 100 });
      await finishFx('giveBack');
      // No answer is queued, so the doubt stays open and the sale goes on waiting.
      expect([asked.splice(0), program.waiting().length]).toEqual([['Вернулись ли на карту 99,99? null'], 1]);
      isOutOfPaper = false;
      await add(goods()[0]);
      await program.openPayment();
      await payCash();
      // The next customer pays in cash without a question. The two receipts are the first sale's
      // and his.
      expect([$stage.getState().kind, asked, outside.books.receipts.length]).toEqual(['thanks', [], 2]);
      terminal.control({ mute: 0 });
      const { receiptData: slip } = await new UnitodiDriver(terminal.connection, fetch).resultsRevise();
      await program.leaveToTotals({ slip });
      await program.closeShift();
      // With the cancellation inside the totals nobody is told anything; where it is missing from
      // them the cashier learns that 99,99 did not go back.
      expect(asked).toEqual(told);
    },
  );

  test('has in its totals what goes back of a payment that stood in those before', async () => {
    terminal.control({ lose: 1 });
    answers = [false, true, true];
    await payCard();
    // The payment was charged although the cashier denied it, so these totals already contain it.
    await program.journal.commit(...leaveToTotals({}));
    isOutOfPaper = true;
    await payCard();
    await finishFx('giveBack');
    expect([$stage.getState().kind, asked.at(-1)]).toEqual(['choosing', 'Верните на карту 99,99 null']);
    // One millisecond ahead, so that these totals come after everything noted so far.
    await program.journal.commit(...leaveToTotals({ at: Date.now() + 1 }));
    // Nothing but the money going back falls into the second totals, hence −9 999.
    expect(await program.journal.notices()).toMatchObject([
      { isBelieved: true, totals: { ours: -9_999, back: 9_999 } },
    ]);
  });

  test('shows the slip of a return that is still open for no earlier attempt', async () => {
    terminal.control({ undated: 0 });
    await payCard();
    answers = [true, false, false];
    await beginReturn();
    terminal.control({ cut: 1 });
    await payCard();
    isOutOfPaper = true;
    await payCard();
    expect([$stage.getState().kind, terminal.charged()]).toEqual(['unfinished', 0]);
    asked = [];
    // Closing may fail because of the unfinished return; only the questions it asks matter here.
    await program.closeShift().catch(() => {});
    expect(asked).toEqual([]);
  });

  describe('and gives back the money of a sale without its receipt', () => {
    // Each test starts with a charge that the terminal has already cancelled, a cashier who denies
    // it, and a sale still without its receipt.
    beforeEach(async () => {
      isOutOfPaper = true;
      await payCard();
      terminal.control({ lose: 1 });
      answers = [false];
      await finishFx('giveBack');
      expect([$stage.getState().kind, asked.splice(0)]).toEqual([
        'unfinished',
        ['Вернулись ли на карту 99,99? ОТМЕНА'],
      ]);
    });

    test('is asked again before the receipt is printed', async () => {
      isOutOfPaper = false;
      answers = [true];
      await finishFx('goOn');
      // The yes ends the sale before anything is printed, as the money is back on the card.
      expect([$stage.getState().kind, asked]).toEqual(['choosing', ['Вернулись ли на карту 99,99? ОТМЕНА']]);
      expect([outside.books.receipts, await left()]).toEqual([[], []]);
    });

    test('is left to the totals where the cashier says no once more', async () => {
      isOutOfPaper = false;
      answers = [false];
      await finishFx('goOn');
      // The second no lets the receipt be printed, although the terminal holds no money for it.
      // That is why the totals have to be compared.
      expect([$stage.getState().kind, outside.books.receipts.length]).toEqual(['thanks', 1]);
      asked = [];
      await program.leaveToTotals({ slip: 'ИТОГО 0.00' });
      await program.closeShift();
      expect(asked).toEqual([expect.stringContaining('Сверьте итоги терминала')]);
    });

    test('counts it for the goods that are returned later, when it refuses to give it back twice', async () => {
      isOutOfPaper = false;
      answers = [false];
      await finishFx('goOn');
      await beginReturn();
      answers = [true, true];
      await payCard();
      // The charge stays at 0: the earlier cancellation is counted as the money for this return.
      expect([$stage.getState().kind, terminal.charged()]).toEqual(['thanks', 0]);
      expect(await program.journal.notices()).toMatchObject(believed);
    });

    test('has in the totals of then what it refuses to give back once more', async () => {
      isOutOfPaper = false;
      answers = [false];
      await finishFx('goOn');
      closePayment();
      await program.journal.commit(...leaveToTotals({}));
      await program.shop.reset(false);
      await add(milk);
      await program.openPayment();
      answers = [true, true];
      await payCard();
      expect([$stage.getState().kind, terminal.charged()]).toEqual(['thanks', 0]);
      await add(milk);
      await program.openPayment();
      terminal.control({ lose: 1 });
      answers = [true];
      await payCard();
      await program.journal.commit(...leaveToTotals({}));
      // Only the new payment counts here. Had the refused return been put into these totals too,
      // they would come to 9 999 − 9 999 = 0.
      expect(await program.journal.notices()).toMatchObject([{ isBelieved: true, totals: { ours: 9_999 } }]);
    });

    test('ends the sale when it refuses to give it back twice, and the cashier sees why', async () => {
      answers = [true];
      await finishFx('giveBack');
      expect([$stage.getState(), asked]).toMatchObject([
        { kind: 'choosing', advice: expect.stringContaining('На карту вернулись') },
        ['Вернулись ли на карту 99,99? ОТМЕНА'],
      ]);
      expect([terminal.charged(), await left()]).toEqual([0, []]);
    });
  });

  test('leaves its slip known, though its sale is not', async () => {
    isOutOfPaper = true;
    await payCard();
    await finishFx('giveBack');
    expect([$stage.getState().kind, await left()]).toEqual(['choosing', []]);
    const { receiptData } = await new UnitodiDriver(terminal.connection, fetch).chequeCopy();
    // A number from findSlip means that the journal still knows the cancellation's slip, though
    // nothing else is left of the sale.
    expect([receiptData, await findSlip(program.journal, receiptData)]).toEqual([
      expect.stringContaining('ОТМЕНА'),
      expect.any(Number),
    ]);
  });

  test('gives nothing back twice: what the cashier has denied counts when he finds it on the slip', async () => {
    await payCard();
    await beginReturn();
    terminal.control({ lose: 1 });
    // The yes picks the receipt to return; the no denies that the money went back, which it did.
    answers = [true, false];
    await payCard();
    expect($stage.getState()).toMatchObject({
      kind: 'choosing',
      advice: expect.stringContaining('могли вернуться на карту'),
    });
    asked = [];
    answers = [true, true];
    await payCard();
    // The doubt is raised before the card is used again, and the yes completes the return with
    // what was given back the first time.
    expect([$stage.getState().kind, asked]).toEqual(['thanks', ['На карту могли вернуться 99,99 ОТМЕНА']]);
    expect([terminal.charged(), await program.journal.notices()]).toMatchObject([0, believed]);
  });

  test('gives nothing back twice, though the disk was full when the cashier had found it there', async () => {
    await payCard();
    await beginReturn();
    terminal.control({ lose: 1 });
    answers = [true, false];
    await payCard();
    const doubted = async () => (await program.journal.notices()).map(({ id }) => id);
    const doubts = await doubted();
    const { save } = program.journal;
    // The first save works and the second fails; later ones reach the real method again.
    vi.spyOn(program.journal, 'save').mockImplementationOnce(save).mockRejectedValueOnce(new Error('диск полон'));
    answers = [false, true];
    await payCard();
    // The doubts must be the same as before, or the failed write would have lost track of money
    // that had gone back.
    expect([asked.at(-1), await doubted()]).toEqual([expect.stringContaining('Вернулись ли на карту'), doubts]);
  });

  test('is asked about when the goods of a return that was put aside come again, not when the shift ends', async () => {
    const maybe = 'На карту могли вернуться 99,99 ОТМЕНА';
    await payCard();
    await beginReturn();
    terminal.control({ lose: 1 });
    answers = [true, false];
    await payCard();
    const deferred = await createDeferredReceiptManager(database);
    // While the return is kept among the deferred receipts, closing the shift does not ask about
    // it.
    await deferred.save(program.shop.receipt() as OnlineReceipt);
    await program.shop.reset(true);
    asked = [];
    await program.closeShift();
    expect([program.shiftManager.isOpen(), asked]).toEqual([false, []]);
    await deferred.remove(deferred.list().map(({ id }) => id));
    answers = [true];
    await program.leaveToTotals({ slip: 'ИТОГО 0.00' });
    // With the receipt removed and the totals compared, the doubt leaves the notices, yet it comes
    // back below when the same goods are returned.
    await vi.waitFor(async () => expect(await program.journal.notices()).toEqual([]));
    await beginReturn();
    asked = [];
    answers = [true, true, true];
    // Puts 10 000 kopecks into the drawer, enough for a return of 9 999 in cash.
    await program.moveCash('cash-in', kopecks(10_000), '');
    await payCash();
    // The yes stops the return in cash, which would have given the money back a second time.
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['choosing', [maybe]]);
    await payCard();
    const card = 'Вернуть деньги на эту карту? ОПЛАТА';
    expect([$stage.getState().kind, asked.at(-1), terminal.charged()]).toEqual(['thanks', card, 0]);
    expect([await program.journal.notices(), await program.journal.comparedReturns()]).toEqual([[], []]);
  });

  test('charges nobody twice whose slip stood beside the cashier’s no, also when others have paid since', async () => {
    const maybe = 'С карты могли списаться 99,99 ОПЛАТА';
    terminal.control({ lose: 1 });
    answers = [false];
    await payCard();
    // The first customer's receipt, set aside while another one buys the same milk for the same
    // sum.
    const waiting = program.shop.receipt() as OnlineReceipt;
    await program.shop.reset(true);
    await add(milk);
    await program.openPayment();
    answers = [false, true];
    await payCard();
    expect([$stage.getState().kind, asked.splice(0)]).toEqual([
      'thanks',
      ['Списались ли с карты 99,99? ОПЛАТА', maybe, maybe],
    ]);
    await program.shop.loadDeferredReceipt(waiting);
    await program.openPayment();
    answers = [true];
    await payCard();
    // One charge for each of the two customers: the yes ends the first one's sale without a third.
    expect([$stage.getState().kind, asked, terminal.charged()]).toEqual(['thanks', [maybe], 2 * 9_999]);
  });
});
