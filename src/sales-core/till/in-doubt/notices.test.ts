/*
 * Checks which questions the cashier gets about money in doubt, in what order and when, and what
 * an answer books or commits. A test hands createNotices a journal that reads its notices from a
 * plain array, an ask function that mostly records the question and gives a fixed answer, and a
 * stub for moving cash. The stubbed commit leaves that array as it is, so an answered notice is
 * read again and stays silent only because its window is remembered as shown. show() resolves once
 * its questions are put and leaves the answers running, while remind() waits for them, hence
 * vi.waitFor after some calls of show().
 */
import { launch } from 'effector';
import { expect, it, onTestFinished, vi } from 'vitest';
import { $stage } from '#payments/model/payment.ts';
import { Quantity } from '#receipt/counters.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { kopecks } from '#shared/domain/money.ts';
import { askCashier, type Question, questionStore } from '../../ask-cashier.ts';
import { answerNotice, type DoubtedMove, type KeptNotice, leaveOwed } from '../../journal/notices.ts';
import type { Sale } from '../../journal/sale.ts';
import { SALE_VERSION } from '../../journal/stored-sale.ts';
import { untilIdle } from '../show-again.ts';
import { createNotices, lateMovesToDialog } from './notices.ts';

/**
 * Resolves at once, yet a notice held for an idle moment still comes through a second show() in
 * the background, behind those that are told directly.
 */
const idle = async () => {};
const DENIED = { id: 'a', direction: 'sale', payments: [], receipts: [], body: { document: {} } };

// Sums are in kopecks: 50 000 given less 39 345 due leaves 10 655, printed as 500,00 and 106,55.
// Notice b has no name, cash or change; empty parts are dropped before joining, so its details are
// an empty string.
it('tells whose sale was finished after a power cut, and the change that is due', async () => {
  const told: Question[] = [];
  const finished = { kind: 'finished', deal: 'sale', sum: kopecks(39_345), at: 0 } as const;
  const notices: KeptNotice[] = [
    { ...finished, id: 'a', name: 'Стол 3', cash: kopecks(50_000), change: kopecks(10_655) },
    // As an earlier version has kept it.
    { ...finished, id: 'b' },
  ];
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  // Each question is put before its tell() first awaits, so both are in `told` when show()
  // resolves. This ask returns undefined, which is no answer: the notices are put off and nothing
  // is committed.
  await createNotices(
    journal,
    async (question) => void told.push(question),
    async () => true,
    idle,
  ).show();
  expect(told.map(({ details }) => details)).toEqual([
    expect.stringMatching(/^Чек «Стол 3»\.\nВозьмите наличными 500,00.*\nСдача покупателю: 106,55\.$/),
    '',
  ]);
});

it('tells receipts of one minute apart by their goods, where one slip may be for either', () => {
  const request = { id: 'a', sum: kopecks(4500), direction: 'take' } as const;
  // asideAt is 1 because it is tested for truth, and 0 would read as not put aside. Both moves
  // share the time 0, so only the names tell their lines apart.
  const of = (name: string) => ({ kind: 'doubted', request, at: 0, name, asideAt: 1, slip: { isCopy: true } }) as const;
  const { text, details } = lateMovesToDialog([of('Жвачка'), of('Зажигалка')]);
  expect([text, details]).toEqual([
    expect.stringContaining('этот слип'),
    expect.stringMatching(/Жвачка.*\n.*Зажигалка/),
  ]);
});

// A notice with totals belongs to the past shift, so show() hands it to the idle wait instead of
// asking. With 871,00 of change due the window is still held after 5 seconds and has come by 10.
// Goods on the next receipt hold it for a whole minute more, and it comes within 5 seconds once
// that receipt is paid without change.
it.each([
  ['change', false],
  ['change, nor the receipt of the next customer,', true],
])('covers no %s with the totals of the last shift', async (_, hasNext) => {
  vi.useFakeTimers();
  // Registered before anything can fail, so that real timers come back even after a failed
  // expectation; later tests wait on setImmediate.
  onTestFinished(() => void vi.useRealTimers());
  const totals = { slip: null, ours: kopecks(0) };
  const request = { id: 'a', sum: kopecks(100), direction: 'take' } as const;
  const notices: KeptNotice[] = [{ kind: 'doubted', id: 'a', request, at: 0, name: '', totals }];
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  const asked: string[] = [];
  // push returns the new length, so this records the title and answers yes.
  const ask = async ({ title }: Question) => asked.push(title) > 0;
  // getState reads the variable anew at each call, so reassigning `positions` changes the receipt.
  // The subscriber is never called back.
  const receipt = { getState: () => ({ positions }), subscribe: () => () => {} };
  let positions: object[] = [];
  const thanks = { kind: 'thanks', isDemand: true, sum: kopecks(12_900) } as const;
  launch($stage, { kind: 'running' });
  await createNotices(
    journal,
    ask,
    async () => true,
    () => untilIdle(receipt as never),
  ).show();
  launch($stage, { ...thanks, change: kopecks(87_100) });
  await vi.advanceTimersByTimeAsync(5000);
  expect(asked).toEqual([]);
  if (hasNext) {
    positions = [{ id: 'next' }];
    launch($stage, { kind: 'closed' });
    await vi.advanceTimersByTimeAsync(60_000);
    expect(asked).toEqual([]);
    positions = [];
    launch($stage, { ...thanks, change: kopecks(0) });
  }
  await vi.advanceTimersByTimeAsync(5000);
  expect(asked).toHaveLength(1);
});

// Both windows open in one pass, and the follow-up comes only after an answer, hence two "Верните"
// before "Как". owedOf gives nothing for owed-for-return, so its yes is committed without asking
// the way or moving cash.
it('asks how money went back only where no return has recorded it', async () => {
  const asked: string[] = [];
  const owed = { sum: kopecks(10_000), paymentId: 'qr' };
  const notices: KeptNotice[] = [
    { ...owed, id: 'a', kind: 'owed' },
    { ...owed, id: 'b', kind: 'owed-for-return' },
  ];
  const ask = async ({ title }: Question) => asked.push(title) > 0;
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  await createNotices(journal, ask, async () => true, idle).remind();
  expect(asked.map((title) => title.split(' ')[0])).toEqual(['Верните', 'Верните', 'Как']);
});

// The answer is "no" throughout. In the first two rows missingOf gives 17 900, which is booked as
// cash-in before the notice is answered. In the third the customer is the one owed, so at the end
// of a shift "no" means he is gone: no cash moves, and leaveOwed keeps the debt.
it.each([
  ['has paid less than the cashier has said', { isWrong: true }, 'take', 'cash-in'],
  ['has got more back than the cashier has said', { slip: {} }, 'give', 'cash-in'],
  ['has got nothing back, and who is gone', { isWrong: true }, 'give', undefined],
] as const)('ends the shift’s question about a customer whose card %s', async (_, told, direction, booked) => {
  const request = { id: 'a', sum: kopecks(17_900), direction } as const;
  const notices: KeptNotice[] = [{ kind: 'doubted', id: 'a', at: 0, name: '', request, ...told }];
  const commit = vi.fn(async () => {});
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit };
  const moveCash = vi.fn(async () => true);
  await createNotices(journal, async () => false, moveCash, idle).remind();
  expect(commit).toHaveBeenCalledWith(booked ? answerNotice('a') : leaveOwed(notices[0] as DoubtedMove & KeptNotice));
  expect(moveCash.mock.calls).toEqual(booked ? [[booked, 'a', 17_900, expect.any(String)]] : []);
});

// show() skips a notice with isGone, so only showLeft reaches it. The dialog itself demands an
// answer for this payment; tell() lifts that because the notice is gone.
it('lets whoever only looks at the sale close the window about money that its customer hasn’t come for', async () => {
  const request = { id: 'a', sum: kopecks(17_900), direction: 'take' } as const;
  const notices: KeptNotice[] = [
    { kind: 'doubted', id: 'a', at: 0, name: '', request, slip: {}, paidBy: '1-1', isGone: true },
  ];
  const ask = vi.fn(async () => undefined);
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  await createNotices(journal, ask, async () => true, idle).showLeft('a');
  expect(ask).toHaveBeenCalledWith(expect.objectContaining({ mustBeAnswered: undefined }), expect.anything());
});

// Equal totals put both notices in one window, but a slip of 79.00 against our 0 skips the
// question about the totals, and each payment is looked up by itself. The minute is that of
// askedAt, 09:05, not of `at`, which is two minutes later.
it('doesn’t ask whether the totals are the till’s where their slip denies it, only which payment of which minute has come', async () => {
  const asked: string[] = [];
  const askedAt = new Date(2027, 0, 1, 9, 5).getTime();
  const totals = { slip: 'Итого (руб): 79.00', ours: kopecks(0) };
  const notices = ['a', 'b'].map((id): KeptNotice => {
    const request = { id, sum: kopecks(7900), direction: 'take', askedAt } as const;
    return { kind: 'doubted', id, request, at: askedAt + 120_000, name: '', totals };
  });
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  const ask = async ({ title, text }: Question) => void asked.push(`${title} ${text}`);
  await createNotices(journal, ask, async () => true, idle).remind();
  const one = expect.stringMatching(/^Есть ли в терминале лишняя оплата 79,00\?.*01\.01 09:05/);
  expect(asked).toEqual([one, one]);
});

// After the failed commit the window is forgotten and show() runs again, which makes the second
// question. The id must leave `answering` before that, or the notice would be passed over. The
// last show() adds nothing, as the window is remembered again.
it('asks at once again whose answer the disk didn’t take', async () => {
  const asked: string[] = [];
  const notices: KeptNotice[] = [{ kind: 'owed-for-return', id: 'a', sum: kopecks(10_000) }];
  const commit = vi.fn(async () => {}).mockRejectedValueOnce(new Error('диск полон'));
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit };
  const ask = async ({ title }: Question) => asked.push(title) > 0;
  const { show } = createNotices(journal, ask, async () => true, idle);
  await show();
  await vi.waitFor(() => expect(commit).toHaveBeenCalledTimes(2));
  await show();
  expect(asked).toHaveLength(2);
});

it('asks nothing about money once more that is just being paid out, though its receipt was paid meanwhile', async () => {
  const asked: string[] = [];
  const request = { id: 'a', sum: kopecks(17_900), direction: 'take' } as const;
  const late = { kind: 'doubted', id: 'a', at: 0, name: '', request, slip: {} } as const;
  let notices: KeptNotice[] = [late];
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  const ask = async ({ title }: Question) => asked.push(title) > 0;
  // Never settles, so the notice stays among those being answered. The new paidBy changes its
  // window key, which alone would have it asked about again; the two questions are the first one
  // and how the money went back.
  const payout = vi.fn(() => new Promise<boolean>(() => {}));
  const { show } = createNotices(journal, ask, payout, idle);
  await show();
  await vi.waitFor(() => expect(payout).toHaveBeenCalled());
  notices = [{ ...late, paidBy: '1-2' }];
  await show();
  expect(asked).toHaveLength(2);
});

it('asks nothing that was answered while the last sale was read', async () => {
  const asked = vi.fn(async () => true);
  const notices: KeptNotice[] = [{ kind: 'owed-for-return', id: 'a', sum: kopecks(10_000) }];
  // Each read is a copy, so the pop during the reading of the last sale shows only in the next
  // read. The first read still finds one notice, the second none, and that second one decides what
  // is asked.
  const journal = { notices: async () => [...notices], answerNotice: async () => {}, commit: async () => {} };
  const no = () => false;
  await createNotices(journal, asked, asked, idle, no, async () => void notices.pop()).show();
  expect(asked).not.toHaveBeenCalled();
});

// The later sale 1-2 makes this a notice of an earlier customer. At one minute old he may still be
// there, so it waits for idle; at one hour it is filtered out and left to the end of the shift.
it.each([
  ['once nobody is served', 60_000, 1],
  ['only in the evening when he has gone', 3_600_000, 0],
])('tells of a customer who may have paid twice, and whom others have followed, %s', async (_, ago, times) => {
  const request = { id: 'a', sum: kopecks(14_900), direction: 'take' } as const;
  const slip = { receiptData: 'ОПЛАТА 149.00', isCopy: true } as const;
  const at = Date.now() - ago;
  const notices: KeptNotice[] = [{ kind: 'doubted', id: 'a', at, name: '', request, slip, paidBy: '1-1' }];
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  const ask = vi.fn(async () => undefined);
  const last = { at: Date.now(), body: { document: { name: '1-2' } } } as Sale;
  let endServing = () => {};
  const served = new Promise<void>((resolve) => {
    endServing = resolve;
  });
  const no = () => false;
  const { show, showWhenIdle } = createNotices(
    journal,
    ask,
    async () => true,
    () => served,
    no,
    async () => last,
  );
  await show();
  expect(ask).not.toHaveBeenCalled();
  endServing();
  // In the first row this joins the wait that show() has already begun, so the question is put
  // once; in the second it starts a wait that finds nothing to tell.
  await showWhenIdle();
  expect(ask).toHaveBeenCalledTimes(times);
});

// Uses the real question queue: both late payments are queued together, and the follow-up about
// the first must still come before the second.
it('asks how money went back right after the answer, before it tells of the next customer’s', async () => {
  const late = (id: string, sum: number): KeptNotice => {
    const request = { id, sum: kopecks(sum), direction: 'take' } as const;
    return { kind: 'doubted', id, request, at: 0, name: '', slip: {} };
  };
  const notices = [late('a', 37_310), late('b', 4500)];
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  await createNotices(journal, askCashier, async () => true, idle).show();
  const titles: string[] = [];
  while (questionStore.state.asked.length > 0) {
    const [asked] = questionStore.state.asked;
    titles.push(asked!.question.title.replaceAll('\u00a0', ' '));
    if (asked?.kind === 'choice') asked.answer(true);
    // Lets the promises behind the answer run on, so that the follow-up is queued before the loop
    // looks at the queue again.
    await new Promise(setImmediate);
  }
  expect(titles).toEqual([
    ...['С карты всё-таки списались 373,10', 'Как вернули 373,10?'],
    ...['С карты всё-таки списались 45,00', 'Как вернули 45,00?'],
  ]);
});

it.each([
  ['лишняя оплата', { paidBy: '3-11' }],
  ['терминале оплата', { isBelieved: true }],
] as const)('has the cashier look for a "%s" where the terminal’s totals are others', async (sought, told) => {
  const titles: string[] = [];
  const request = { id: 'a', sum: kopecks(6500), direction: 'take' } as const;
  const totals = { slip: null, ours: kopecks(0) };
  const notices: KeptNotice[] = [{ kind: 'doubted', id: 'a', at: 0, name: '', request, totals, ...told }];
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  // The first answer says that the totals differ, which leads to the look for the payment itself;
  // the second stays open, so nothing is settled.
  const ask = async ({ title }: Question) => (titles.push(title) === 1 ? false : undefined);
  await createNotices(journal, ask, async () => true, idle).remind();
  expect(titles[1]).toContain(sought);
});

// Notice a stands first in the journal but is told last: with a receipt it waits for idle, while b
// and c are told directly. Without `at`, c names only the operation.
it('tells when a customer who gets money back was shown his code, and what his goods were sold with', async () => {
  const told: string[] = [];
  const owed = { kind: 'owed', sum: kopecks(4900), paymentId: 'qr' } as const;
  const at = new Date(2027, 0, 1, 9, 5).getTime();
  const notices: KeptNotice[] = [
    { ...owed, id: 'a', at, receipt: '3-12' },
    { ...owed, id: 'b', at },
    // As an earlier version has kept it.
    { ...owed, id: 'c' },
  ];
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  await createNotices(
    journal,
    async ({ text, details }) => void told.push(`${text} ${details}`),
    async () => true,
    idle,
  ).show();
  // The one who has a receipt is no longer the customer at the till.
  await vi.waitFor(() => expect(told).toHaveLength(3));
  expect(told).toEqual([
    expect.stringMatching(/^Он заплатил.* QR-код показали 01\.01 09:05\nОперация qr$/),
    expect.stringMatching(/^Он заплатил.*\. Операция qr$/),
    expect.stringMatching(/с чеком 3-12 заплатил дважды/),
  ]);
});

it('tells of cash that paid for nothing what it was given for, and when it may stay', async () => {
  const told: string[] = [];
  const left = { kind: 'cash-left', sum: kopecks(40_000), at: 0, name: 'Воронина' } as const;
  const notices: KeptNotice[] = [
    { ...left, id: 'a' },
    { ...left, id: 'b', deal: 'debt' },
    { ...left, id: 'c', deal: 'deposit' },
  ];
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  const ask = async ({ text }: Question) => void told.push(text);
  await createNotices(journal, ask, async () => true, idle).show();
  expect(told).toEqual([
    expect.stringMatching(/«Воронина».* чек ими не оплачен\.$/),
    expect.stringMatching(/«Воронина».* платит дальше, не возвращайте/),
    expect.stringMatching(/«Воронина».* вносит снова, ответьте «Деньги возвращены»/),
  ]);
});

// At the end of a shift an unrecorded payment is asked about even though it isn't seen yet.
// Without paidBy, "no" offers to record the sale, which needs a stored sale that can be read back
// with its draft.
it('ends no shift before the cashier has recorded what has paid a receipt, or looked', async () => {
  const shop = openShop();
  await shop.addPosition(product(), new Quantity(decimal(1)));
  const draft = writeReceipt(shop.receipt() as OpenReceipt);
  const sale = { json_version: SALE_VERSION, obj: JSON.stringify({ ...DENIED, draft }) };
  const notices: KeptNotice[] = [{ kind: 'maybe-paid', id: 'a', sum: kopecks(100), at: 0, name: '', sale }];
  const journal = { notices: async () => notices, answerNotice: async () => {}, commit: async () => {} };
  const ended = vi.fn();
  const end = createNotices(journal, askCashier, async () => true, idle)
    .remind()
    .then(ended);
  // The question appears only after the journal has been read; the rejection makes waitFor try
  // again until it is there.
  const asked = await vi.waitFor(() => questionStore.state.asked[0] ?? Promise.reject(new Error()));
  // Gives remind() a full turn to end too early, so that the empty list of calls means it is
  // really waiting.
  await new Promise(setImmediate);
  expect([asked.question.no, ended.mock.calls]).toEqual(['Записать продажу', []]);
  asked.answer(false as never);
  await end;
});
