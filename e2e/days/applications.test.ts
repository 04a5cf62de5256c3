/*
 * Checks what the till does about receipts and app payments whose outcome is in doubt because the
 * module's answer got lost. Calls to the module pass through a wrapper that can cut a receipt off,
 * lose its answer or hold it back, while a scripted list answers the cashier's questions. Before
 * each test a payment of 19,99 is registered by the module and denied by the cashier. The tests
 * then compare the questions asked, the sums registered and the deals in the journal. Flags and
 * answers have to be set before the payment that meets them.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { eposError } from '#fiscal/page/epos/errors.ts';
import { $requiredSum, $stage, closePayment, finishFx, payWithEchequeFx } from '#payments/model/payment.ts';
import { Mark, Marks } from '#receipt/counters.ts';
import type { OnlineReceipt } from '#receipt/receipts.ts';
import { createDeferredReceiptManager } from '#sales-core/desk/deferred-receipt-manager.ts';
import { kopecks } from '#shared/domain/money.ts';
import { applySettings, Settings } from '#shared/page/settings/settings.ts';
import { TOKEN } from '../../stand-ins/epos/module.ts';
import { goods } from './goods.ts';
import type { Life } from './outside.ts';
import {
  add,
  closeTill,
  database,
  isAboutOther,
  left,
  moveTill,
  openTill,
  outside,
  payCash,
  program,
  startTill,
} from './till.fixture.ts';

beforeEach(openTill);
afterEach(closeTill);

describe('what an application has moved, though the cashier has said that it has not', () => {
  // What the cashier was asked since the list was last emptied, in order.
  let asked: string[];
  // His answers in the order of the questions. Once the list is used up he gives none, which
  // leaves a doubt open.
  let answers: (boolean | undefined)[];
  // The module registers the receipt, but its answer doesn't arrive.
  let isLost: boolean;
  // The receipt doesn't reach the module: true fails like a broken line, 'refused' as a refusal.
  // The beforeEach below doesn't touch it, so a test that sets it sets it back.
  let isCut: boolean | 'refused' = false;
  // Holds back the answer to a registered receipt until it is settled; a rejection takes the
  // answer's place.
  let silence: Promise<void> | undefined;
  let codes = 0;
  const before = Settings.get.settingsObject;
  const question = 'Прошла ли оплата через Payme на 19,99?';
  // Each call takes a new code, as the counter runs on from test to test.
  const payByApp = () =>
    payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: 'Payme', qrToken: `code${++codes}00` } });
  const giveBack = () => payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: '', qrToken: '' } });
  const registered = () => outside.module!.registered();
  const start = async () => {
    const life = outside.begin();
    await startTill({
      ...life,
      send: (async (name: 'memstate', ...payload: []) => {
        if ((name as string) === 'receipt' && isCut) {
          throw eposError(isCut === 'refused' ? 'ERROR_SYSTEM' : 'CASH_REGISTER_ERROR');
        }
        // From here on the module has the receipt, whatever the till gets to hear.
        const answer = await life.send(name, ...payload);
        if ((name as string) === 'receipt' && isLost) throw eposError('CASH_REGISTER_ERROR');
        if ((name as string) === 'receipt') await silence;
        return answer;
      }) as Life['send'],
      askCashier: async ({ title }) => {
        // Questions about other things get a yes and aren't recorded, so they use up none of the
        // answers.
        if (isAboutOther(title)) return true;
        // Non-breaking spaces become plain ones, so the expected questions can be typed normally.
        asked.push(title.replaceAll('\u00a0', ' '));
        return answers.shift();
      },
    });
  };

  // Starts a sale for another customer: reset(true) stands for selling, reset(false) in the tests
  // below for a return.
  const serveNext = async (...products: Parameters<typeof add>[0][]) => {
    closePayment();
    await program.shop.reset(true);
    for (const one of products) await add(one);
    await program.openPayment();
  };
  // Two pieces at 99,99, which the module has as 19998.
  const sellTwo = async (pay: () => Promise<unknown>) => {
    await serveNext(goods()[1], goods()[1]);
    await pay();
  };

  // Runs after openTill. It sells goods for 19,99 by app, loses the answer and lets the cashier
  // say no, which is why the lists of registered sums below begin with '1999'.
  beforeEach(async () => {
    applySettings({ ...before, country: 'uz', tokenEPOS: TOKEN });
    moveTill({ isInUzbekistan: true });
    asked = [];
    answers = [false];
    isLost = true;
    silence = undefined;
    await start();
    await add(goods()[0]);
    await program.openPayment();
    await payByApp();
    isLost = false;
    expect([$stage.getState().kind, asked.splice(0), registered()]).toEqual(['choosing', [question], ['1999']]);
  });
  // Fake timers and the Uzbek settings must not reach the next test, even when one fails halfway.
  afterEach(() => {
    vi.useRealTimers();
    applySettings(before);
  });

  const payElsewhere = () => payWithEchequeFx({ cash: 0, noncash: 1999, way: 'recorded-card', debtSum: 0 });
  test.each([
    ['cash, which goes back', payCash, { cashBack: 1999, cardBack: 0 }],
    ['another terminal, which gives it back', payElsewhere, { cashBack: 0, cardBack: 1999 }],
    ['another code', payByApp, { cashBack: 0, cardBack: 0 }],
  ])('is looked for again before %s', async (_, pay, back) => {
    // Without an answer the first attempt takes no money and just warns; the yes at the second
    // makes the sale from the old payment, so the new money, if any was given, goes back.
    answers = [undefined, true];
    await pay();
    expect($stage.getState()).toMatchObject({ kind: 'choosing', advice: expect.stringContaining('могла пройти') });
    await pay();
    expect([$stage.getState(), asked, registered()]).toMatchObject([
      { kind: 'thanks', ...back },
      [question, question],
      ['1999'],
    ]);
    expect([program.shop.receipt().positions, await left()]).toEqual([[], [{ kind: 'sale', state: 'done' }]]);
  });

  test('is told when its code is refused, and looked for again before another is taken', async () => {
    answers = [false, true];
    // The code already used, not a new one: the counter still has the value of the payment in
    // beforeEach.
    await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: 'Payme', qrToken: `code${codes}00` } });
    expect($stage.getState()).toMatchObject({
      kind: 'choosing',
      advice: expect.stringContaining('посмотрите в телефоне покупателя'),
    });
    await payByApp();
    expect([$stage.getState().kind, asked, registered()]).toEqual(['thanks', [question, question], ['1999']]);
  });

  test('pays for its own goods alone, also when the program has ended since', async () => {
    closePayment();
    const open = program.shop.receipt();
    // The restart drops what the program held in memory, so the doubt has to come from what was
    // written down.
    await start();
    await program.shop.loadDeferredReceipt(open);
    await add(goods()[0]);
    await add(goods()[1]);
    answers = [true];
    await program.openPayment();
    // The old payment covers one piece at 19,99. Left are 19,99 and 99,99, together 11998, and
    // they are paid as a receipt of their own.
    expect([$stage.getState(), asked]).toMatchObject([{ kind: 'thanks', sum: 1999, rest: 11998 }, [question]]);
    await program.openPayment();
    await payCash();
    expect([$stage.getState().kind, registered(), asked.length]).toEqual(['thanks', ['1999', '11998'], 1]);
  });

  test.each([
    ['and scanned once more', 3, { rest: 9999, takenOut: undefined }],
    ['and tells which of them are not there any more', 1, { takenOut: expect.stringMatching(/^1 × [^,]+$/) }],
  ])('pays also for goods that were taken out of the receipt %s', async (_, scanned, left) => {
    isLost = true;
    answers = [false];
    await sellTwo(async () => {
      closePayment();
      await add(goods()[2]);
      await program.openPayment();
      await payByApp();
    });
    isLost = false;
    closePayment();
    // Position 0 holds both pieces at 99,99 that the app has paid. With three scanned anew one is
    // left to pay, 9999; with one scanned, one of the paid pieces is named as missing.
    await program.shop.deletePosition(0);
    for (let count = 0; count < scanned; count += 1) await add(goods()[1]);
    answers = [true];
    await program.openPayment();
    expect($stage.getState()).toMatchObject({ kind: 'thanks', ...left });
  });

  test('leaves nothing of its receipt to the next customer, where it could not be written down', async () => {
    closePayment();
    await add(goods()[1]);
    answers = [true];
    // Just the first attempt to write fails; the next customer's sale gets through.
    vi.spyOn(program.journal, 'begin').mockRejectedValueOnce(new Error('диск полон'));
    await program.openPayment();
    await finishFx('goOn');
    expect([$stage.getState().kind, asked, await left()]).toEqual(['choosing', [question], []]);
    await program.shop.reset(true);
    await add(goods()[1]);
    await program.openPayment();
    await payCash();
    expect([$stage.getState().kind, program.shop.receipt().positions]).toEqual(['thanks', []]);
  });

  test('is looked for again when its receipt is paid, though he has compared it while that waited', async () => {
    const compare = 'Проверьте оплату через Payme на 19,99';
    const deferred = await createDeferredReceiptManager(database);
    const waiting = program.shop.receipt() as OnlineReceipt;
    await deferred.keep(waiting);
    // A yes here means that he has compared it, which doesn't make a sale of it: paying the
    // receipt asks again.
    answers = [true];
    await program.closeShift();
    await deferred.save(waiting);
    await sellTwo(payCash);
    expect(asked.splice(0)).toEqual([compare]);
    // The next shift has taken it along.
    answers = [true];
    await program.closeShift();
    closePayment();
    await program.shop.loadDeferredReceipt(waiting);
    answers = [true];
    await program.openPayment();
    // No third sum: the receipt was settled by the payment of the first shift.
    expect([$stage.getState().kind, asked, registered()]).toEqual(['thanks', [compare, question], ['1999', '19998']]);
    expect(await program.journal.notices()).toEqual([]);
  });

  test('is recorded where the cashier reads of it, also for a receipt that was put aside', async () => {
    await sellTwo(payCash);
    await serveNext(goods()[1]);
    isLost = true;
    answers = [false];
    await payByApp();
    isLost = false;
    await program.letWait();
    expect(program.waiting()).toHaveLength(1);
    asked = [];
    // To a request to compare, no means that the customer has left with the goods, so the sale
    // gets recorded.
    answers = [false];
    await serveNext(goods()[0]);
    // Receipts are numbered in order, so the number of this one shows that the module has one more
    // than the till knows of.
    await payCash();
    await vi.waitFor(async () => {
      expect([asked, program.waiting()]).toEqual([['Проверьте оплату через Payme на 99,99'], []]);
      // It counts from when the customer has paid.
      const sold = (await program.journal.recentSales(2)).map(({ body }) => body.document);
      // The newest comes first, by the time of payment: the app's 99,99 stands after the 19,99
      // though it was recorded later.
      expect(sold).toMatchObject([{ sum: 1999 }, { sum: 9999, qr: 9999 }]);
    });
    expect(registered()).toEqual(['1999', '19998', '9999', '1999']);
  });

  test('is told of once where the next receipt shows it, and waits with its own', async () => {
    await sellTwo(payCash);
    await serveNext(goods()[1]);
    isLost = true;
    answers = [false];
    await payByApp();
    isLost = false;
    const waiting = program.shop.receipt() as OnlineReceipt;
    await (await createDeferredReceiptManager(database)).save(waiting);
    asked = [];
    answers = [true];
    await serveNext(goods()[0]);
    await payCash();
    await vi.waitFor(async () => {
      expect(asked).toEqual(['Проверьте оплату через Payme на 99,99']);
      // The yes marks the notice as seen but keeps it, so that the waiting receipt can still be
      // settled by it.
      expect(await program.journal.notices()).toMatchObject([{ sum: 1999 }, { sum: 9999, isSeen: true }]);
    });
    await start();
    await program.recover();
    closePayment();
    await program.shop.loadDeferredReceipt(waiting);
    answers = [true];
    await program.openPayment();
    expect([$stage.getState().kind, asked.slice(1)]).toEqual(['thanks', ['Прошла ли оплата через Payme на 99,99?']]);
    expect(registered()).toEqual(['1999', '19998', '9999', '1999']);
  });

  describe('for a receipt that was cleared since', () => {
    beforeEach(async () => {
      closePayment();
      // The warning comes while the receipt has a doubtful payment; the fresh one has none, so
      // clearing that needs no warning.
      expect(await program.warnOfClearing()).toContain('Через Payme могли уже заплатить 19,99');
      await program.shop.reset(true);
      await add(goods()[0]);
      await add(goods()[1]);
      expect(await program.warnOfClearing()).toBeUndefined();
    });
    const whose = expect.stringMatching(/^Это тот покупатель, который платил через Payme \d\d\.\d\d \d\d:\d\d\?$/);

    test('pays for the same goods of the same customer', async () => {
      // The first yes says that he is the same customer, the second that the payment went through.
      answers = [true, true];
      await program.openPayment();
      expect([$stage.getState(), asked]).toMatchObject([{ kind: 'thanks', sum: 1999 }, [whose, question]]);
      expect(program.shop.receipt().positions.map(({ assortment }) => assortment.name)).toEqual([goods()[1]!.name]);
    });

    test('pays for no other customer, who is asked about once', async () => {
      answers = [false];
      await program.openPayment();
      // Opened twice, asked once: the no is remembered for this receipt.
      closePayment();
      await program.openPayment();
      await payCash();
      expect([$stage.getState().kind, asked, registered()]).toEqual(['thanks', [whose], ['1999', '11998']]);
    });
  });

  test.each([
    ['goes back once', true, ['-9999'], []],
    ['is to be compared where it may go back twice', false, ['-9999', '-9999'], ['Проверьте возврат в Payme на 99,99']],
  ])('%s', async (_, isSeen, refunds, toCompare) => {
    await sellTwo(payByApp);
    await program.shop.reset(false);
    await add(goods()[1]);
    await program.openPayment();
    const question = 'Вернулись ли в Payme 99,99?';
    isLost = true;
    answers = [true, false];
    await giveBack();
    expect(asked.splice(0)).toEqual(['Возврат по этому чеку?', question]);
    isLost = false;
    // No answer, then the one under test. A no sends the refund again, and the module ends up with
    // -9999 twice.
    answers = [undefined, isSeen];
    await giveBack();
    expect($stage.getState()).toMatchObject({ kind: 'choosing', advice: expect.stringContaining('могли вернуться') });
    await giveBack();
    // The number of the second refund tells at once that there is a first one.
    const told = ['thanks', [question, question, ...toCompare]];
    await vi.waitFor(() => expect([$stage.getState().kind, asked]).toEqual(told));
    asked.length = 0;
    expect(registered()).toEqual(['1999', '19998', ...refunds]);
    await program.closeShift();
    // The answers have run out, so what was asked about during the shift is still open at its end.
    expect(asked).toEqual(['Проверьте оплату через Payme на 19,99', ...toCompare]);
  });

  test.each([
    ['', false, false],
    [', also after a restart', true, false],
    [', and pays out no cash that was to be given instead', false, true],
    [', and books none after a restart', true, true],
  ])(
    'leaves nothing to compare when it has gone back at first, by the receipt that an application has paid%s',
    async (_, isCutOff, isThenInCash) => {
      closePayment();
      const sell = async (pay: () => Promise<unknown>) => {
        await program.shop.reset(true);
        await add(goods()[1]);
        await program.openPayment();
        await pay();
      };
      await sell(payByApp);
      await sell(payCash);
      await program.shop.reset(false);
      await add(goods()[1]);
      await program.openPayment();
      const question = 'Вернулись ли в Payme 99,99?';
      isLost = true;
      answers = [true, false];
      await giveBack();
      isLost = false;
      const later = isThenInCash ? ['9999'] : [];
      if (isThenInCash) {
        const returning = program.shop.receipt() as OnlineReceipt;
        await sell(payCash);
        // Its number tells of the refund.
        await vi.waitFor(() => expect(asked.splice(2)).toEqual(['Проверьте возврат в Payme на 99,99']));
        await program.shop.reset(false);
        await program.shop.loadDeferredReceipt(returning);
        answers = [false];
        await program.openPayment();
      }
      // The module has nothing left to give back.
      const which = isThenInCash ? [false, false, true] : [];
      // In cash the search goes through three sales, from the newest: the next customer's, the
      // cash one and the app's, which gets the yes. After that the refund itself is asked about
      // again.
      answers = [...(isThenInCash ? which : [false]), isCutOff ? undefined : true];
      await (isThenInCash ? payCash : giveBack)();
      const whose = 'Возврат по этому чеку?';
      expect(asked.splice(0)).toEqual([whose, question, question, ...which.map(() => whose), question]);
      if (!isCutOff) expect($stage.getState()).toMatchObject({ kind: 'thanks', isCashKept: isThenInCash });
      // Without an answer the attempt is left open, and recover asks about it after the restart.
      if (isCutOff) {
        await start();
        answers = [true, true];
        await program.recover();
        expect(asked.splice(0)).toEqual([question, expect.stringContaining('завершён')]);
      }
      // The number and the money of the first attempt.
      const [back] = await program.journal.recentDeals(1);
      // 1-4 is the fourth receipt of the first shift: 1999, 9999, 9999 and then -9999. The return
      // is booked under that number and to the app, with no cash, even where cash was chosen
      // later.
      expect([back!.direction, back!.body.document]).toMatchObject(['return', { name: '1-4', cash: 0, qr: 9999 }]);
      expect(back!.payments).toMatchObject([{ way: 'eps', sum: 9999 }]);
      await sell(payCash);
      expect(registered()).toEqual(['1999', '9999', '9999', '-9999', ...later, '9999']);
      await program.closeShift();
      expect(asked).toEqual(['Проверьте оплату через Payme на 19,99']);
    },
  );

  test('takes the goods of one purchase where they are from two, and names the others', async () => {
    isLost = false;
    for (const _ of ['one', 'two']) {
      await serveNext(goods()[1]);
      await payCash();
    }
    await program.shop.reset(false);
    await add(goods()[1]);
    await add(goods()[1]);
    await program.openPayment();
    answers = [true];
    await payCash();
    const advice = expect.stringContaining('это из другой покупки');
    // One purchase has one piece, so just 9999 of the two pieces can go back now.
    expect([$stage.getState(), $requiredSum.getState()]).toMatchObject([{ kind: 'choosing', advice }, 9999]);
    await payCash();
    expect($stage.getState()).toMatchObject({ kind: 'thanks', sum: 9999 });
  });

  test('is only recorded, where the module alone knows the number of what cash has paid', async () => {
    isLost = true;
    answers = [true];
    await sellTwo(payCash);
    isLost = false;
    await program.shop.reset(false);
    await add(goods()[1]);
    await program.openPayment();
    answers = [true];
    await payCash();
    // The till didn't get the number of that sale, so it records the return as owed at the module
    // and registers nothing.
    expect($stage.getState()).toMatchObject({ kind: 'thanks', sum: 9999, owedAt: 'module', ways: { cash: 9999 } });
    expect(registered()).toEqual(['1999', '19998']);
  });

  describe('while the module is silent', () => {
    let paying: Promise<unknown>;
    let end: (failure?: Error) => void;
    beforeEach(async () => {
      await serveNext(goods()[1]);
      // Just these two are faked, so dates and the other timers go on as usual.
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
      asked.length = 0;
      // The test settles it through end: empty for a late answer, with an error for a late
      // failure.
      silence = new Promise((resolve, reject) => {
        end = (failure) => (failure ? reject(failure) : resolve());
      });
      paying = payByApp();
      // The tests begin when the module has the receipt and the till waits for the answer.
      await vi.waitFor(() => expect(registered()).toHaveLength(2));
    });
    test('is asked about soon, until the module has been silent for a minute', async () => {
      answers = [false, false, false, false, true];
      await vi.waitFor(async () => {
        // Five such steps make up the minute, and the fifth answer is the yes.
        await vi.advanceTimersByTimeAsync(12_000);
        expect(asked.length).toBeGreaterThan(4);
      });
      await paying;
      expect([$stage.getState().kind, registered()]).toEqual(['thanks', ['1999', '9999']]);
    });

    test('is believed to the cashier, and a late answer keeps the numbers', async () => {
      answers = [true];
      await vi.advanceTimersByTimeAsync(12_000);
      await paying;
      expect([$stage.getState().kind, asked]).toEqual(['thanks', ['Прошла ли оплата через Payme на 99,99?']]);
      // The sale is finished already; the answer adds document number 2, the module's second
      // receipt after the 19,99, to the journal and to what the service gets.
      end();
      await vi.waitFor(async () => {
        const [sale] = await program.journal.recentSales(1);
        const { state } = sale!.receipts[0]!;
        expect(state.kind === 'printed' && state.fiscal.lastdoc?.fiscalDocumentNumber).toBe('2');
        // The service hears of the sale with all that is known of it.
        const { fiscal } = outside.books.documents.get(sale!.id)?.body ?? {};
        expect(fiscal?.map(({ documentNumber }) => documentNumber)).toEqual(['2']);
      });
    });

    test.each([
      ['at once', false],
      ['in the next shift, where this one ends before', true],
    ])(
      'has taken no money, though the cashier has said so: the goods are paid otherwise %s',
      async (_, isShiftOver) => {
        answers = [true];
        await vi.advanceTimersByTimeAsync(12_000);
        await paying;
        const closed = vi.fn();
        const closing = isShiftOver && program.closeShift().then(closed);
        await vi.advanceTimersByTimeAsync(1000);
        // Where the shift is being closed, that waits for the module as long as the payment is
        // undecided.
        expect(closed).not.toHaveBeenCalled();
        end(eposError('ERROR_SYSTEM'));
        await vi.waitFor(() => expect(asked).toContain('Payme: 99,99 не оплачено'));
        await closing;
        // The sale is gone from the journal, and its goods wait as a receipt.
        expect([$stage.getState().kind, await program.journal.recentDeals(2)]).toEqual(['closed', []]);
        // The rejected promise would fail the next receipt as well.
        silence = undefined;
        vi.useRealTimers();
        const [waiting] = program.waiting();
        await program.goOnWith(waiting!);
        await program.openPayment();
        await payCash();
        const [sold] = await program.journal.recentSales(1);
        expect([$stage.getState().kind, sold!.payments, registered()]).toMatchObject([
          'thanks',
          [{ way: 'cash', sum: 9999 }],
          // The line has made a refusal of its first answer.
          ['1999', '9999', '9999'],
        ]);
        await vi.waitFor(() => expect([...outside.books.documents.keys()]).toContain(sold!.id));
        const sales = [...outside.books.documents.values()].filter(({ path }) => path === ServicePath.sale);
        expect(sales.map(({ body }) => body)).toMatchObject([{ cash: 9999, qr: 0 }]);
      },
    );
  });

  const payByCard = () => payWithEchequeFx({ cash: 0, noncash: 9999, way: 'recorded-card', debtSum: 0 });
  // One kopeck more than the 9999 due, so that change has to survive the repeated attempt.
  const payMore = () => payWithEchequeFx({ cash: 10_000, noncash: 0, debtSum: 0 });
  test.each([
    ['cash is sold once when he finds it', payCash, true, true, ['9999'], []],
    ['cash with change is sold once', payMore, true, true, ['9999'], []],
    ['a card is sold once', payByCard, true, true, ['9999'], []],
    [
      'cash that he doesn’t find is told of when the next one shows it',
      payCash,
      true,
      false,
      ['9999', '9999'],
      ['чек'],
    ],
    ['cash that never was there is forgotten when the next one shows that', payCash, false, false, ['9999'], []],
    ['a return goes back once when he finds it', payCash, true, true, ['-9999'], []],
    ['a return that he doesn’t find is told of', payCash, true, false, ['-9999', '-9999'], ['чек возврата']],
  ])('so a receipt of %s', async (name, pay, isRegistered, isFound, receipts, toCompare) => {
    const isReturn = name.startsWith('a return');
    await sellTwo(payCash);
    await program.shop.reset(!isReturn);
    await add(goods()[1]);
    await program.openPayment();
    const question = `Вышел ли чек ${isReturn ? 'возврата ' : ''}на 99,99?`;
    // Either the module has the receipt and the answer is lost, or the receipt didn't get there.
    // The till sees the same failure in both cases, and just the next number tells them apart.
    [isLost, isCut] = [isRegistered, !isRegistered];
    // For a return he is first asked which sale it belongs to, hence the extra yes.
    answers = isReturn ? [true, false] : [false];
    await pay();
    expect($stage.getState()).toMatchObject({
      kind: 'choosing',
      advice: expect.stringContaining('мог уже'),
    });
    expect(asked.splice(0).at(-1)).toBe(question);
    [isLost, isCut] = [false, false];
    answers = [undefined, isFound];
    await pay();
    expect($stage.getState().kind).toBe('choosing');
    await pay();
    const compare = toCompare.map((what) => `Проверьте ${what} на 99,99`);
    // Where a second receipt was registered, its number leaves a gap for the first: 99,99 is to be
    // compared. Without a first one in the module there is no gap and nothing to ask.
    await vi.waitFor(() => expect(asked).toEqual([question, question, ...compare]));
    const change = kopecks(pay === payMore ? 1 : 0);
    expect($stage.getState()).toMatchObject({ kind: 'thanks', cashBack: 0, cardBack: 0, change });
    expect(registered()).toEqual(['1999', '19998', ...receipts]);
    asked.length = 0;
    await program.closeShift();
    expect(asked).toEqual(['Проверьте оплату через Payme на 19,99', ...compare]);
  });

  test.each([
    ['receipt', payCash, 'Вышел ли чек на 99,99?'],
    ['payment', payByApp, 'Прошла ли оплата через Payme на 99,99?'],
  ])('and a %s that he has seen by mistake is told of once, when the next one shows it', async (_, pay, doubt) => {
    await sellTwo(payCash);
    const sellOne = async (by: () => Promise<unknown>) => {
      await serveNext(goods()[1]);
      await by();
      expect($stage.getState().kind).toBe('thanks');
    };
    // Here the module has nothing, though he says yes to the doubt. The next receipt gets the
    // number expected for this one, and so shows the mistake; the second yes answers that message.
    isCut = true;
    answers = [true, true];
    await sellOne(pay);
    isCut = false;
    await sellOne(payCash);
    await vi.waitFor(() => expect(asked).toEqual([doubt, 'В E-POS нет чека на 99,99']));
    await sellOne(payCash);
    await program.closeShift();
    expect(asked.slice(2)).toEqual(['Проверьте оплату через Payme на 19,99']);
  });

  test('has taken back by one receipt too many: that is the return of the next piece, also after a restart', async () => {
    await sellTwo(payCash);
    const bringBack = async () => {
      await program.shop.reset(false);
      await add(goods()[1]);
      await program.openPayment();
      await payCash();
    };
    const question = 'Вышел ли чек возврата на 99,99?';
    isLost = true;
    answers = [true, false];
    await bringBack();
    isLost = false;
    // The no sends a second refund for one piece, and the yes confirms the notice about the first.
    answers = [false, true];
    await payCash();
    await vi.waitFor(async () => {
      expect(asked.at(-1)).toBe('Проверьте чек возврата на 99,99');
      expect(await program.journal.notices()).toHaveLength(1);
    });
    await start();
    asked.length = 0;
    answers = [true, true];
    await bringBack();
    expect([$stage.getState().kind, asked]).toEqual(['thanks', ['Возврат по этому чеку?', question]]);
    // Two pieces were sold and two refunds registered, so the second piece uses the one that was
    // too many and no third is sent.
    expect(registered()).toEqual(['1999', '19998', '-9999', '-9999']);
    expect(await program.journal.doubtedReceipts()).toHaveLength(1);
  });

  test('lets nobody wait for the marking system where the module takes nothing back without its sale', async () => {
    const findOnSale = vi.fn(async () => undefined);
    // No sale of these goods was made, so the return is turned down before findOnSale is asked.
    await startTill({ ...outside.begin(), askCashier: async () => undefined, findOnSale });
    await program.shop.reset(false);
    await program.add(goods()[4]!, new Marks([Mark.from('code')]));
    await program.openPayment();
    expect([$stage.getState(), findOnSale.mock.calls]).toMatchObject([
      { advice: expect.stringContaining('E-POS') },
      [],
    ]);
  });

  test('is no return of goods that have come back since', async () => {
    await serveNext(goods()[1]);
    await payCash();
    // The number of a receipt is lost: the next ones tell nothing.
    await serveNext(goods()[0]);
    [isLost, answers] = [true, [true]];
    await payCash();
    const bringBack = async () => {
      await program.shop.reset(false);
      await add(goods()[1]);
      answers = [true, false];
      await program.openPayment();
      await payCash();
    };
    [isLost, isCut] = [false, true];
    await bringBack();
    const waiting = program.shop.receipt() as OnlineReceipt;
    // The second attempt sends the refund for the one piece sold. When the first return is taken
    // up again, no sale has a piece left for it, so it stays unpaid without a question.
    isCut = false;
    await bringBack();
    expect($stage.getState().kind).toBe('thanks');
    asked = [];
    await program.shop.loadDeferredReceipt(waiting);
    await program.openPayment();
    expect([asked, $stage.getState()]).toMatchObject([[], { kind: 'choosing' }]);
  });

  test('leaves the number of its receipt to no other sale, like one that nobody has seen printed', async () => {
    await serveNext(goods()[1]);
    isLost = true;
    answers = [false];
    await payCash();
    expect([$stage.getState().kind, asked]).toEqual(['choosing', [expect.stringContaining('99,99')]]);
    isLost = false;
    answers = [false];
    await payCash();
    const [sold] = await program.journal.recentSales(1);
    // 1-1 is the 19,99 and 1-2 stays with the lost receipt, so this sale gets 1-3.
    expect([$stage.getState().kind, sold!.body.document.name]).toEqual(['thanks', '1-3']);
  });

  test('is to be compared before the shift ends, where he has taken other money', async () => {
    closePayment();
    // The no goes to the question at opening, the yes is left for the closing of the shift.
    answers = [false, true];
    await program.openPayment();
    await payCash();
    expect([$stage.getState().kind, asked.splice(0)]).toEqual(['thanks', [question]]);
    await program.closeShift();
    expect(asked).toEqual(['Проверьте оплату через Payme на 19,99']);
  });

  test('is recorded when the cashier says in the evening that its customer has left with the goods', async () => {
    await sellTwo(payCash);
    closePayment();
    await program.shop.reset(true);
    await add(goods()[1]);
    answers = [false];
    await program.closeShift();
    // The next customer's.
    expect(program.shop.receipt().positions).toHaveLength(1);
    const [other, paid] = await program.journal.recentSales(2);
    expect([asked, registered()]).toEqual([['Проверьте оплату через Payme на 19,99'], ['1999', '19998']]);
    // The recorded sale joins the shift in which it was paid, as 1999 by app, and its notice is
    // gone.
    expect([paid, await program.journal.notices()]).toMatchObject([
      { shiftId: other!.shiftId, payments: [{ way: 'eps', sum: 1999 }] },
      [],
    ]);
  });

  test.each([
    ['the same receipt', false, [false]],
    ['the same goods, which the same customer has scanned anew,', true, [true, false]],
  ])('is not recorded where %s was paid otherwise since', async (_, isAnew, told) => {
    answers = told;
    if (isAnew) await serveNext(goods()[0]);
    await payCash();
    expect(registered()).toEqual(['1999', '1999']);
    // A no would record the sale, as in the test before, but these goods were paid in cash since.
    // Closing twice shows that the question comes again and that no second deal is added.
    answers = [false];
    await program.closeShift();
    answers = [false];
    await program.closeShift();
    expect(asked.at(-1)).toBe('Проверьте оплату через Payme на 19,99');
    expect(await program.journal.recentDeals(2)).toHaveLength(1);
  });

  test('goes back in cash where the module refuses to give it to the application', async () => {
    await sellTwo(payCash);
    await sellTwo(payByApp);
    await program.shop.reset(false);
    await add(goods()[1]);
    await program.openPayment();
    // A refusal is certain, unlike a lost answer: no question about the refund follows, and cash
    // is offered at once.
    [isCut, answers] = ['refused', [true]];
    await giveBack();
    isCut = false;
    expect($stage.getState()).toMatchObject({ kind: 'choosing', advice: expect.stringContaining('наличными') });
    await payCash();
    expect($stage.getState()).toMatchObject({ kind: 'thanks', ways: { cash: 9999 } });
    expect(registered()).toEqual(['1999', '19998', '19998', '-9999']);
  });

  describe('back for one of two pieces', () => {
    const bringBack = async () => {
      closePayment();
      await program.shop.reset(false);
      await add(goods()[1]);
      await program.openPayment();
      await payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps: { type: '', qrToken: '' } });
    };
    const question = 'Вернулись ли в Payme 99,99?';
    beforeEach(async () => {
      await sellTwo(payByApp);
      // The refund of one piece is registered, but he denies it. The next customer's receipt then
      // stands ready, and its number will bring the refund to light.
      [isLost, answers] = [true, [true, false]];
      await bringBack();
      isLost = false;
      await serveNext(goods()[0]);
      asked = [];
    });

    test.each([
      ['is recorded', false],
      ['is asked about before more goes back, though the cashier has found it,', true],
    ])('%s after the next customer', async (_, isChecked) => {
      answers = [isChecked];
      await payCash();
      await vi.waitFor(() => expect(asked).toContain('Проверьте возврат в Payme на 99,99'));
      await vi.waitFor(async () => expect(await program.journal.notices()).toHaveLength(1));
      if (isChecked) {
        // In this case he has just compared it, so it isn't recorded until the return is tried
        // again and he confirms sale and refund.
        answers = [true, true];
        await bringBack();
        expect(asked).toContain(question);
      }
      const deals = await program.journal.recentDeals(2);
      // The return is older than the sale, as it counts from when it went back, and -9999 was
      // registered once.
      expect(deals.map(({ direction }) => direction)).toEqual(['sale', 'return']);
      expect(registered()).toEqual(['1999', '19998', '-9999', '1999']);
    });
  });

  test('adds nothing to a shift that has ended by then', async () => {
    closePayment();
    // The doubt outlives a closing without an answer; the yes comes after it, so the sale belongs
    // to the newest shift.
    answers = [undefined, true];
    await program.closeShift();
    await program.openPayment();
    const [sale] = await program.journal.recentSales(1);
    expect(sale!.shiftId).toBe((await program.journal.newestShifts())[0]!.id);
  });
});
