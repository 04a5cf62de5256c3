/*
 * Lets payments break off half-way, mostly by a power cut, and checks that no money is lost or
 * counted twice afterwards. The usual path is to add goods, open the payment and pay while the
 * journal, the terminal or the printer fails. `startTill` then stands for the restart, and
 * `recover` or `recallLast` picks up what was kept. The tests share `program` and `outside`, so
 * what is taken from them before a restart may not hold after it. Outcomes are read from the
 * payment stores, the journal's notices and what the cashier was told. Sums are in hundredths:
 * 3_000 reads as 30,00 in the texts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { OutOfPaperException } from '#fiscal/errors.ts';
import {
  $cardTaken,
  $cashTaken,
  $lastPaid,
  $requiredSum,
  $stage,
  $wayToRepeat,
  closePayment,
  forgetChange,
  payCash as payPlainCash,
  payWithEchequeFx,
} from '#payments/model/payment.ts';
import type { MoveAnswer } from '#payments/terminals/sale-terminal.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { goods } from './goods.ts';
import type { Life } from './outside.ts';
import { add, closeTill, isAboutOther, left, openTill, outside, payCash, program, startTill } from './till.fixture.ts';

beforeEach(openTill);
afterEach(closeTill);

/** The power goes as soon as the next sale has begun. */
function cutOff() {
  // The real method has to be taken before the spy replaces it, or the mock below would call
  // itself without end.
  const { begin } = program.journal;
  vi.spyOn(program.journal, 'begin').mockImplementation(async (sale) => {
    // The real `begin` finishes first and the error comes after it. Thrown any earlier, it would
    // leave no begun sale for `recover` to find.
    await begin(sale);
    throw new Error('нет питания');
  });
}

test('a receipt whose payment the power has cut off waits while another customer is served', async () => {
  await add();
  await program.openPayment();
  cutOff();
  await payCash();
  // The id is read before the restart, because it is what ties the entry in `putAside` to the
  // receipt that was cut off.
  const { id } = program.shop.receipt().positions[0]!;
  await startTill(outside.begin());
  // The next customer's goods are on the screen before recovery runs, so the old receipt can't
  // simply come back there.
  await add();
  await program.recover();
  expect([program.putAside, await left()]).toEqual([[expect.stringContaining(id)], []]);
});

test('cash that a power cut has left in the drawer pays for its goods when the cashier has scanned them anew', async () => {
  const scan = async () => {
    for (const index of [1, 2]) await add(goods()[index]);
  };
  await scan();
  await program.openPayment();
  cutOff();
  await payCash();
  await startTill(outside.begin());
  await scan();
  await program.openPayment();
  // The full price is read before `recover` can count the old cash, so that the comparison below
  // shows the kept cash to cover all of it.
  const due = $requiredSum.getState();
  await program.recover();
  // The cash may be counted only after `recover` has resolved, hence the wait. Paying before that
  // could take the price a second time.
  await vi.waitFor(() => expect($cashTaken.getState()).toBe(due));
  await payCash();
  // No change and no cash back: the old cash was used up exactly, and neither a receipt put aside
  // nor a notice still speaks of it.
  expect([$stage.getState(), program.putAside]).toMatchObject([{ kind: 'thanks', change: 0, cashBack: 0 }, []]);
  expect(await program.journal.notices()).toEqual([]);
});

test('what a power cut has kept the cashier from seeing, he hears with the cash that may still have to change hands', async () => {
  const life = outside.begin();
  const terminal: Life['terminal'] = {
    ...life.terminal,
    // The move is noted outside before the error is thrown: the card's money has moved, but the
    // program never gets the answer.
    async move({ id, sum }) {
      outside.terminal.note(id, sum);
      throw new Error('нет питания');
    },
  };
  const told: string[] = [];
  const askCashier: Life['askCashier'] = async ({ text, details }) => {
    told.push(`${text}\n${details}`);
    return true;
  };
  // The same cut is played for a sale and for a return. The sums are alike, and only the direction
  // of the cash in the message differs.
  for (const isDemand of [true, false]) {
    await startTill({ ...life, terminal, askCashier });
    await program.shop.reset(isDemand);
    await add(goods()[1]);
    await program.openPayment();
    await payWithEchequeFx({ cash: 3_000, noncash: 6_999, way: 'card', debtSum: 0 });
    // What was asked before the restart doesn't count. The array is emptied in place, since
    // `askCashier` goes on pushing into this same one.
    told.length = 0;
    // The restart gets the terminal of `life` again instead of the one that throws, so recovery
    // can learn what became of the move.
    await startTill({ ...life, askCashier });
    await program.recover();
    // One message has to hold both halves of the payment: not to repeat the operation, and the
    // cash part of 3_000, written as 30,00. A dot matches no line break, so each line of the text
    // is checked in its place.
    expect(told).toEqual([
      expect.stringMatching(
        isDemand
          ? /не пробивайте её ещё раз\.\nЧек .*\nВозьмите наличными 30,00, если ещё не взяли\.$/
          : /не возвращайте деньги ещё раз\.\nЧек .*\nОтдайте наличными 30,00, если ещё не отдали\.$/,
      ),
    ]);
  }
});

test.each([
  ['has paid all', true],
  ['was declined, too', false],
])('a power cut forgets no cash that was taken beside a declined card, when the next card %s', async (_, isPaid) => {
  const life = outside.begin();
  // The first call is answered by the refusal queued below; each later one throws. So the first
  // card is plainly declined, and the second is cut off with its outcome open.
  const move = vi.fn<Life['terminal']['move']>(async () => {
    throw new Error('нет питания');
  });
  move.mockResolvedValueOnce({ kind: 'refused', advice: '' });
  // After the restart the outcome comes from here, not from `move`: this answer decides whether
  // the second card has paid.
  const ask: Life['terminal']['ask'] = async () =>
    isPaid ? { kind: 'moved', slip: {} } : { kind: 'refused', advice: '' };
  const askCashier: Life['askCashier'] = async () => undefined;
  await startTill({ ...life, askCashier, terminal: { move, ask } });
  await add();
  await program.openPayment();
  // The card's 7000 is refused while 3000 in cash is already taken. The next attempt puts the
  // whole 10_000 on a card, so the cash is no part of that request and could be forgotten.
  await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  await startTill({ ...life, askCashier, terminal: { move, ask } });
  await program.recover();
  await vi.waitFor(() => expect(program.shop.receipt().positions).toHaveLength(isPaid ? 0 : 1));
  const back = (await program.journal.notices()).flatMap((notice) => (notice.kind === 'cash-left' ? notice.sum : []));
  // The 3000 must stand in exactly one place. If the card paid the whole 10_000, the cash is owed
  // back as a notice and none counts as taken; if it was declined, the goods are back and the cash
  // still counts towards them.
  expect([back, $cashTaken.getState()]).toEqual(isPaid ? [[3000], 0] : [[], 3000]);
});

test('a power cut forgets no banknote whose receipt never came out: of goods it pays for them, of a debt it goes back', async () => {
  await add();
  await program.openPayment();
  cutOff();
  await payWithEchequeFx({ cash: 25_000, noncash: 0, debtSum: 0 });
  await startTill(outside.begin());
  await program.recover();
  await vi.waitFor(() => expect($cashTaken.getState()).toBe(25_000));
  await program.openPayment();
  // No new cash is handed over here: the 25_000 from before the cut pays the 10_000, which leaves
  // 15_000 in change.
  payPlainCash();
  await vi.waitFor(() => expect($stage.getState()).toMatchObject({ kind: 'thanks', change: 15_000, cashBack: 0 }));

  // The payment above went through, so the earlier cut no longer holds after the restart and has
  // to be set up again.
  cutOff();
  const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
  await expect(program.debtRepaymentManager.repayDebt(10_000, '', buyer, 10_000, 0)).rejects.toThrow();
  await startTill({ ...outside.begin(), askCashier: async () => undefined });
  await program.recover();
  // A debt has no goods to put back on the screen, so the whole 10_000 becomes a notice. The
  // cashier's missing answer leaves it open.
  expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 10_000 }]);
});

test('a card that another terminal may have charged is named after a power cut, and goes back when it pays for nothing', async () => {
  const askCashier: Life['askCashier'] = async () => undefined;
  // Leaves the till with goods on the screen and 10_000 counted as taken by card, though no
  // receipt came out. Both endings below start from this state.
  const payElsewhere = async () => {
    await add();
    await program.openPayment();
    cutOff();
    await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'recorded-card', debtSum: 0 });
    await startTill({ ...outside.begin(), askCashier });
    await program.recover();
    await vi.waitFor(() => expect($cardTaken.getState()).toBe(10_000));
  };
  await payElsewhere();
  await program.openPayment();
  expect([$wayToRepeat.getState(), $stage.getState()]).toEqual(['card', expect.objectContaining({ isRefused: true })]);
  await payCash();
  // Cash has paid for the goods in full, so the card's whole 10_000 is to go back.
  expect($stage.getState()).toMatchObject({ kind: 'thanks', cardBack: 10_000 });
  closePayment();
  await payElsewhere();
  // This time the receipt is dropped instead of paid. With nothing left to pay for, the card's sum
  // has to live on as a notice.
  await program.shop.reset(true);
  await vi.waitFor(async () =>
    expect(await program.journal.notices()).toMatchObject([{ kind: 'card-left', sum: 10_000 }]),
  );
});

test('each sum that a card was charged elsewhere for a receipt that never came out is told of', async () => {
  const asked: string[] = [];
  const askCashier: Life['askCashier'] = async ({ title }) => {
    // Questions on other matters get a yes and are not collected. Those that are collected get no
    // answer, as the function then returns nothing.
    if (isAboutOther(title)) return true;
    asked.push(title.replaceAll('\u00a0', ' '));
  };
  const life = outside.begin();
  let isRefusing = false;
  const send = (async (name: 'memstate', ...payload: []) => {
    if (isRefusing) throw OutOfPaperException;
    return life.send(name, ...payload);
  }) as Life['send'];
  await startTill({ ...life, send, askCashier });
  const pay = async (isRefused: boolean) => {
    await program.openPayment();
    // The printer refuses only while the payment runs. Opening the payment and changing the
    // receipt must still work, or the test would fail at another step.
    isRefusing = isRefused;
    // The sum is read anew at each attempt, because a position is deleted between the first and
    // the second.
    await payWithEchequeFx({ cash: 0, noncash: $requiredSum.getState(), way: 'recorded-card', debtSum: 0 });
    isRefusing = false;
  };
  for (const item of [goods()[0], goods()[1]]) await add(item);
  await pay(true);
  closePayment();
  await program.shop.deletePosition(0);
  await pay(true);
  await pay(false);
  expect($stage.getState()).toMatchObject({ kind: 'thanks', cardBack: 0 });
  expect(asked).toEqual(['Списались ли с карты 119,98 на отдельном терминале?']);
});

test('a card at a terminal that the register doesn’t know has paid once the cashier says so', async () => {
  const asked: string[] = [];
  // `push` returns the new length, so the first question is answered with no and the second with
  // yes.
  const askCashier: Life['askCashier'] = async ({ title }) => asked.push(title) === 2;
  await startTill({ ...outside.begin(), askCashier });
  await add();
  await program.openPayment();
  const pay = () => payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'recorded-card', debtSum: 0 });
  await pay();
  // After a no the payment is open for another choice, nothing counts as taken from the card, and
  // no sale is left behind.
  expect([$stage.getState().kind, $cardTaken.getState(), await left()]).toEqual(['choosing', 0, []]);
  await pay();
  expect([$stage.getState().kind, await left()]).toEqual(['thanks', [{ kind: 'sale', state: 'done' }]]);
  expect(asked).toEqual(Array(2).fill('Терминал одобрил 100,00?'));
});

test('money that a card is to get back is asked for beside the next receipt until it has, also after a power cut', async () => {
  const life = outside.begin();
  for (const isGivenBack of [false, true]) {
    const askCashier: Life['askCashier'] = async ({ title }) => {
      if (!title.startsWith('Верните на карту')) return true;
      // The answer is held back until the receipt is finished. If the payment waited for this
      // answer, neither could go on and the wait would time out.
      await vi.waitFor(() => expect($stage.getState().kind).toBe('thanks'));
      return isGivenBack;
    };
    await startTill({ ...life, askCashier });
    await program.shop.reset(false);
    await add();
    await program.openPayment();
    await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'recorded-card', debtSum: 0 });
    const owedAt = isGivenBack ? undefined : 'terminal';
    await vi.waitFor(() => expect($stage.getState()).toMatchObject({ kind: 'thanks', sum: 10_000, owedAt }));
    expect($lastPaid.getState()).toMatchObject({ owedAt });
    await startTill(life);
    // What the screen still remembers is cleared first, so the values checked below can only come
    // from `recallLast`.
    forgetChange();
    await program.recallLast();
    expect($lastPaid.getState()).toMatchObject({ sum: 10_000, owedAt });
  }
});

test('after a power cut the last customer still gets the cash that another card has made needless', async () => {
  const life = outside.begin();
  const move = vi.fn<Life['terminal']['move']>(async () => ({ kind: 'moved', slip: {} }));
  move.mockResolvedValueOnce({ kind: 'refused', advice: '' });
  await startTill({ ...life, terminal: { ...life.terminal, move } });
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 3000, noncash: 7000, way: 'card', debtSum: 0 });
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  // The first card's refusal left 3000 in cash, then the second card paid all 10_000, so the full
  // 3000 goes back. It is cash back and not change, which stays 0 below.
  expect($stage.getState()).toMatchObject({ kind: 'thanks', cashBack: 3000 });
  await startTill(life);
  forgetChange();
  await program.recallLast();
  expect($lastPaid.getState()).toMatchObject({ change: 0, cashBack: 3000 });
});

test('whoever has just repaid a debt gets his own change, not that of the last receipt', async () => {
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 50_000, noncash: 0, debtSum: 0 });
  closePayment();
  expect($lastPaid.getState()).toMatchObject({ change: 40_000 });
  const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
  // The last argument is the change for this repayment. The receipt before it left 50_000 − 10_000
  // = 40_000, which must not be shown any longer.
  await program.debtRepaymentManager.repayDebt(10_000, '', buyer, 10_000, 0, 90_000);
  expect($lastPaid.getState()).toMatchObject({ sum: 10_000, change: 90_000 });
});

test.each(['at once', 'after a power cut'])(
  'the cash of a debt goes back when it turns out %s that a card hasn’t paid the rest',
  async (when) => {
    const life = outside.begin();
    const answer = async () => ({ kind: 'refused', advice: '' }) as const;
    // For the power cut the terminal never answers, so the repayment hangs in the middle of its
    // card part until the till is started anew.
    const move = vi.fn<typeof answer>(when === 'at once' ? answer : () => new Promise(() => {}));
    const own = { ...life, terminal: { move, ask: answer }, askCashier: async () => undefined };
    await startTill(own);
    const buyer = createId('sync', '00000000-0000-4000-8000-000000000001', 'Counterparty');
    const repaid = program.debtRepaymentManager.repayDebt(10_000, '', buyer, 3000, 7000);
    if (when === 'at once') await expect(repaid).rejects.toThrow();
    else {
      // The restart may come only once the card part has begun. Earlier, there might be no
      // unfinished move to recover.
      await vi.waitFor(() => expect(move).toHaveBeenCalled());
      await startTill(own);
      await program.recover();
    }
    // Only the 3000 in cash was really taken. The card's 7000 was refused and must not appear as
    // money to give back.
    expect(await program.journal.notices()).toMatchObject([{ kind: 'cash-left', sum: 3000, name: 'Погашение долга' }]);
  },
);

test.each<[string, cash: number, card: number, left: number[]]>([
  ['all of it in cash', 10_000, 0, []],
  ['a part of it in cash', 2000, 0, [1000]],
  ['all of it by card', 0, 10_000, [3000]],
  ['less cash beside a card', 1000, 9000, [2000]],
])('the cash that a card has left lying counts once its debt is repaid, %s', async (_, cash, card, left) => {
  const life = outside.begin();
  const move = vi.fn<Life['terminal']['move']>(async () => ({ kind: 'moved', slip: {} }));
  // Two refusals are queued for the two attempts in the loop; any card after them pays.
  move.mockResolvedValueOnce({ kind: 'refused', advice: '' }).mockResolvedValueOnce({ kind: 'refused', advice: '' });
  const told: string[] = [];
  const askCashier: Life['askCashier'] = async ({ title }) => void told.push(title);
  await startTill({ ...life, askCashier, terminal: { ...life.terminal, move } });
  // The end digit, padded with zeros to 36 characters, gives two different buyers, so that one's
  // cash can be told from the other's.
  const [buyer, other] = ['1', '2'].map((end) => createId('sync', `${end}`.padStart(36, '0'), 'Counterparty'));
  const repay = (of: string, ...parts: [cash: number, card: number]) =>
    program.debtRepaymentManager.repayDebt(parts[0] + parts[1], '', of, ...parts);
  const sums = async () => (await program.journal.notices()).map((notice) => 'sum' in notice && notice.sum);
  // The same banknotes and some more, each time told whole.
  for (const given of [2000, 3000]) {
    await expect(repay(buyer!, given, 10_000 - given)).rejects.toThrow();
    // The second attempt replaces the first sum: 2000 and then 3000 leave one notice of 3000, not
    // two notices or 5000.
    expect(await sums()).toEqual([given]);
  }
  // Another buyer's repayment comes in between and must not use up the 3000 that belongs to the
  // first.
  await repay(other!, 10_000, 0);
  await repay(buyer!, cash, card);
  // The new cash part is taken off the 3000 left lying: 2000 leaves 1000, 1000 leaves 2000, none
  // leaves all 3000, and 10_000 leaves no notice.
  expect(await sums()).toEqual(left);
  // The cashier is told once for each of the two refusals, and once more only if some cash still
  // remains.
  await vi.waitFor(() => expect(told).toHaveLength(2 + left.length));
  forgetChange();
  await program.recallLast();
  expect($lastPaid.getState()).toMatchObject({ sum: cash + card, cashBack: undefined });
});

test('a terminal that is back knows better than the cashier whether the card was charged', async () => {
  let isBack = false;
  const terminal: Life['terminal'] = {
    move: async () => ({ kind: 'unknown', advice: '' }),
    ask: async () => (isBack ? { kind: 'moved', slip: {} } : { kind: 'unknown', advice: '' }),
  };
  // The terminal comes back while the question stands open, so the cashier's no arrives when the
  // terminal can already say that the money has moved. The sale has to be finished on the
  // terminal's word.
  const askCashier: Life['askCashier'] = async () => {
    isBack = true;
    return false;
  };
  await startTill({ ...outside.begin(), terminal, askCashier });
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  expect([$stage.getState().kind, await left()]).toEqual(['thanks', [{ kind: 'sale', state: 'done' }]]);
});

test('a terminal that is back shows the cashier its slip before his no counts', async () => {
  const asked: (string | undefined)[] = [];
  const slip = 'ОПЛАТА 100.00 RRN 1';
  const terminal: Life['terminal'] = {
    move: async () => ({ kind: 'unknown', advice: '' }),
    // Silent until the first question has been asked, the terminal then has a slip but still no
    // verdict. The first no is therefore not final: a second question shows the slip, and its yes
    // completes the sale.
    ask: async () =>
      asked.length === 0
        ? { kind: 'unknown', advice: 'молчит' }
        : { kind: 'unknown', advice: slip, lastSlip: { receiptData: slip, isCopy: true } },
  };
  const askCashier: Life['askCashier'] = async (question) => asked.push(question.details) === 2;
  await startTill({ ...outside.begin(), terminal, askCashier });
  await add();
  await program.openPayment();
  await payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  expect([$stage.getState().kind, asked]).toEqual(['thanks', ['', slip]]);
});

test('a slip that stood beside one question is an old one for the next customer, and stands nowhere without a word', async () => {
  const slip = 'ОПЛАТА 100.00 RRN 1';
  const asked: string[] = [];
  const answers = [false, false, undefined];
  const shown: MoveAnswer = { kind: 'unknown', advice: slip, isUnderWay: true, lastSlip: { receiptData: slip } };
  const terminal: Life['terminal'] = { move: async () => ({ kind: 'unknown', advice: '' }), ask: async () => shown };
  const askCashier: Life['askCashier'] = async ({ text }) => {
    // A question with none of these three wordings makes `exec` return null and throws here, so a
    // slip can't be shown without a word on what it is.
    asked.push(/(на слип|Этот слип|прошлую операцию)/.exec(text)![0]);
    return answers.shift();
  };
  // The terminal shows the same slip to both customers, so only the till's own memory of the first
  // question can change the wording.
  await startTill({ ...outside.begin(), terminal, askCashier });
  const payCard = () => payWithEchequeFx({ cash: 0, noncash: 10_000, way: 'card', debtSum: 0 });
  await add();
  await program.openPayment();
  await payCard();
  await payCash();
  await add();
  await program.openPayment();
  await payCard();
  expect(asked).toEqual(['на слип', 'Этот слип', 'прошлую операцию']);
  // Whoever can't tell serves the next customer.
  expect([$stage.getState().kind, program.shop.receipt().positions, program.putAside.length]).toEqual([
    'closed',
    [],
    1,
  ]);
});
