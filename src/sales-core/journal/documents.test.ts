/*
 * Runs the document sender against an in-memory database and an invented service, and checks which
 * documents leave the queue, in what order, and who hears of refusals. Every test starts with a, b
 * and c waiting. An `answer` function plays the service: what it returns is the reply, and an
 * error that it returns is thrown. `send` builds a new sender for one round, so tests about
 * waiting keep one sender from `createSender` and move a mocked clock.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { DravikError, ErrorMessage } from '#api/errors.ts';
import { dbBusClientMain as database } from '#storage/main/bus.ts';
import { closeTestDatabase, initializeTestDatabase } from '#storage/main/prepare.ts';
import { createDocumentSender, type ToldRefusal } from './document-sender.ts';
import { insertDocument, readSpentCards, readSpentPoints, readUnclearDebts, readUnsentDebts } from './documents.ts';

const silence = DravikError.fromString(ErrorMessage.NetworkError);
const IDS = ['a', 'b', 'c'];
let isNaming: boolean;
/** Whether the service answers at all. */
let isThere: boolean;

beforeEach(async () => {
  initializeTestDatabase(join(import.meta.dirname, '../../migrations'), ':memory:');
  await database.batch(IDS.map((id) => insertDocument({ id, type: 'sale', body: { syncId: id } })));
  isNaming = true;
  isThere = true;
});
afterEach(closeTestDatabase);

const createSender = (answer: (id: string) => unknown, onRefused: (documents: readonly ToldRefusal[]) => void) =>
  createDocumentSender({
    database,
    habit: {
      isKnown: () => isNaming,
      async keep() {
        isNaming = true;
      },
    },
    async post(_, body) {
      const found = answer((body as { syncId: string }).syncId);
      if (found instanceof Error) throw found;
      return found;
    },
    isThere: async () => isThere,
    signal: new AbortController().signal,
    onAuthExpired() {},
    onRefused,
  });

/** Sends everything once; answers the ids that are left. */
async function send(answer: (id: string) => unknown) {
  const rejected: string[] = [];
  await createSender(answer, (documents) => rejected.push(...documents.map(({ id }) => id))).send();
  const left = (await database.values('SELECT id FROM documents ORDER BY rowid', [])).flat();
  return { left, rejected };
}

it.each<[string, unknown]>([
  ['nothing', undefined],
  ['null', null],
  ['an empty record', {}],
  ["another's name", { syncId: 'z', id: 'service' }],
])('keeps documents that were answered with %s, once the service has named one', async (_, answer) => {
  // A round that takes nothing settles nothing: no attempt is counted, so the second round finds
  // the same documents due at once and takes them when no habit of naming is known.
  expect((await send(() => answer)).left).toEqual(IDS);
  isNaming = false;
  expect((await send(() => answer)).left).toEqual([]);
});

it("takes the service's word for a document, and asks for it from then on", async () => {
  isNaming = false;
  // The order matters: a is asked first and its name switches `isNaming` on, so the empty record
  // for b no longer counts as taken.
  expect((await send((id) => (id === 'a' ? { syncId: id } : {}))).left).toEqual(['b', 'c']);
  expect((await send((id) => ({ id: `service ${id}` }))).left).toEqual([]);
});

it.each([
  ['has no word for', silence],
  ['stumbles over', DravikError.fromString(ErrorMessage.ServiceError, 500)],
])('lets those behind wait a minute for documents that the service %s', async (_, fault) => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  onTestFinished(() => clock.mockRestore());
  const sender = createSender(
    (id) => (id === 'c' ? { syncId: id } : fault),
    () => {},
  );
  // c is taken as soon as it is asked, so finding it after minutes 0 and 1 shows that those rounds
  // stopped before it: first a holds its place, then b. In minute 2 both are passed over, c is
  // taken, and a and b are sent once more and stay, with an attempt counted.
  for (const [minute, left] of [IDS, IDS, ['a', 'b']].entries()) {
    clock.mockReturnValue(minute * 60_000);
    await sender.send();
    expect(await database.values('SELECT id FROM documents', [])).toEqual(left.map((id) => [id]));
  }
});

it('leaves a busy service alone for as long as it asks, and sends all in their order then', async () => {
  const busy = Object.assign(DravikError.fromString(ErrorMessage.ServiceError, 429), { retryAfter: 50_000 });
  const clock = vi.spyOn(performance, 'now');
  onTestFinished(() => clock.mockRestore());
  const asked: [string, number][] = [];
  const sender = createSender(
    (id) => {
      asked.push([id, performance.now()]);
      return asked.length > 3 ? { syncId: id } : busy;
    },
    () => {},
  );
  // Sixteen rounds, ten seconds apart, but after a busy answer the sender posts nothing for 50
  // seconds. Busy also ends the round at once, so b and c aren't tried and a stays first.
  for (let moment = 0; moment <= 150_000; moment += 10_000) {
    clock.mockReturnValue(moment);
    await sender.send();
  }
  const times = [0, 50_000, 100_000];
  expect(asked).toEqual([...times.map((time) => ['a', time]), ...IDS.map((id) => [id, 150_000])]);
});

it('asks a service that stumbles over all documents for few of them at a time, and sends all once it takes one', async () => {
  const more = Array.from({ length: 30 }, (_, index) => `more ${index}`);
  await database.batch(more.map((id) => insertDocument({ id, type: 'sale', body: { syncId: id } })));
  const clock = vi.spyOn(performance, 'now');
  onTestFinished(() => clock.mockRestore());
  let isWell = false;
  const answer = vi.fn((id: string) =>
    isWell ? { syncId: id } : DravikError.fromString(ErrorMessage.ServiceError, 500),
  );
  const sender = createSender(answer, () => {});
  for (let minute = 0; minute < 32; minute += 1) {
    answer.mockClear();
    clock.mockReturnValue(minute * 60_000);
    await sender.send();
  }
  // An unclear document is posted twice in a round, so fewer than 20 posts reach at most nine of
  // the 33 documents. The count is that of the last round alone, as each round clears the mock.
  expect(answer.mock.calls.length).toBeLessThan(20);
  isWell = true;
  // The clock still stands at minute 31. One document taken sets `isTaking`, which ends the
  // resting for the remainder of the round, and those passed over before it are sent again.
  await sender.send();
  expect(await sender.count()).toBe(0);
});

it('lets none hold up those behind it for good, be it refused, unreadable or put off by a clock that was a year ahead', async () => {
  const refusal = DravikError.fromString('Товар не найден');
  expect(await send((id) => (id === 'a' ? refusal : { syncId: id }))).toEqual({ left: ['a'], rejected: ['a'] });
  // It waits its time now; a clock that has gone back doesn't make that a year.
  expect((await send((id) => ({ syncId: id }))).left).toEqual(['a']);
  // With a last attempt a year ahead no delay can have run out; the row is due only through the
  // condition `last_attempt > ?`.
  await database.run('UPDATE documents SET last_attempt = ?', [Date.now() + 365 * 86_400_000]);
  // 'cut' holds broken JSON and is rejected without being posted. 'd' can be read but has no
  // `syncId`, hence the `?? 'd'` in the answer below.
  await database.run(
    "INSERT INTO documents (id, type, obj) VALUES ('cut', 'sale', '{\"syncId'), ('d', 'sale', '{}')",
    [],
  );
  expect(await send((id) => ({ syncId: id ?? 'd' }))).toEqual({ left: ['cut'], rejected: ['cut'] });
});

it('says when the service has taken what it had refused', async () => {
  const told: (readonly string[])[] = [];
  let answer: unknown = DravikError.fromString('Товар не найден');
  const sender = createSender(
    (id) => (id === 'b' ? answer : { syncId: id }),
    (documents) => told.push(documents.map(({ id }) => id)),
  );
  await sender.send();
  answer = { syncId: 'b' };
  await database.run('UPDATE documents SET last_attempt = 0', []);
  await sender.send();
  expect(told).toEqual([['b'], []]);
});

it.each(IDS)(
  'keeps the order when the first answer for %s is lost, or the service comes back just then',
  async (lost) => {
    const sent: string[] = [];
    const faults = [silence];
    // `pop` gives the fault once and undefined afterwards, so only the first post of `lost` fails.
    // With b: a is sent, b meets silence, `isThere` says yes, b is posted again in the same round,
    // then c.
    await send((id) => (id === lost && faults.pop()) || (sent.push(id) && { syncId: id }));
    expect(sent).toEqual(IDS);
  },
);

it('goes on until none is left, the oldest first', async () => {
  const ids = Array.from({ length: 90 }, (_, index) => `more ${index}`);
  await database.batch(ids.map((id) => insertDocument({ id, type: 'sale', body: { syncId: id } })));
  const sent: string[] = [];
  await send((id) => sent.push(id) && { syncId: id });
  // The 93 documents are read as four portions of 20 and one of 13, and the short one ends the
  // round.
  expect(sent).toEqual([...IDS, ...ids]);
});

it('counts no attempt while nobody answers', async () => {
  isThere = false;
  await send(() => silence);
  expect(await database.values('SELECT attempts FROM documents', [])).toEqual([[0], [0], [0]]);
});

it('tells what gift cards and points have paid, as long as the documents are on their way', async () => {
  const sale = (id: string, ...giftCards: object[]) =>
    insertDocument({ id, type: ServicePath.sale, body: { giftCards } });
  const BUYER = '00000000-0000-4000-8000-000000000001';
  // `spent` has to stand last in `bonus`: the query leaves out sales without spent points by the
  // text `"spent":0}`, as it does with j.
  const points = (id: string, spent: number) =>
    insertDocument({ id, type: ServicePath.sale, body: { counterpartyId: BUYER, bonus: { earned: 5, spent } } });
  await database.batch([
    ...[points('i', 900), points('j', 0), points('k', 75)],
    sale('d', { name: '1001', sum: 300 }, { name: '1002', sum: 50 }),
    sale('e', { name: '1001', sum: 20 }),
    { sql: `INSERT INTO documents (id, type, obj) VALUES ('f', '${ServicePath.sale}', '{"cut')`, params: [] },
  ]);
  // 1001 has paid 300 + 20 and 1002 has paid 50; the points below are 900 + 75. The unreadable f
  // must neither add to the sums nor make a query fail.
  expect(await readSpentCards(database)).toEqual({ 1001: 320, 1002: 50 });
  expect(await readSpentPoints(database)).toEqual({ [BUYER]: 975 });
});

it('sends a repayment after the goods that it pays for, and tells what a buyer owes by both until they have arrived', async () => {
  const owes = (id: string, buyer: string, debt: number) => [
    insertDocument({ id, type: debt < 0 ? ServicePath.debtRepayment : ServicePath.sale, body: { syncId: id } }),
    { sql: 'INSERT INTO unsent_change (document_id, uuid, debt) VALUES (?, ?, ?)', params: [id, buyer, debt] },
  ];
  await database.batch([
    ...owes('bought', 'Anna', 34_900),
    ...owes('repaid', 'Anna', -10_000),
    ...owes('other', 'Boris', -500),
    ...owes('bought later', 'Boris', 500),
  ]);
  const refuse = (id: string) => (id.startsWith('bought') ? DravikError.fromString('Товар не найден') : { syncId: id });
  // Anna's repayment waits because an earlier purchase of hers is still queued. Boris repaid
  // before his purchase, so his repayment goes through.
  expect((await send(refuse)).left).toEqual(['bought', 'repaid', 'bought later']);
  expect(await readUnsentDebts(database)).toEqual({ Anna: 24_900, Boris: 500 });
  await database.run('UPDATE documents SET last_attempt = 0', []);
  // The service may have counted it already: nobody pays it twice.
  await send(() => silence);
  // The silent round posted 'bought' and stopped there, so its 34 900 are in doubt and drop out,
  // while 'bought later' was not posted and still counts.
  expect(await readUnsentDebts(database)).toEqual({ Anna: -10_000, Boris: 500 });
  // Whoever knows that he owes it may pay all the same.
  expect(await readUnclearDebts(database)).toEqual({ Anna: 34_900, Boris: 0 });
  expect((await send((id) => ({ syncId: id }))).left).toEqual([]);
  expect(await readUnsentDebts(database)).toEqual({});
});

it('lets the debt of a new buyer wait until the service has taken him, and tells why it hasn’t', async () => {
  const owes = (id: string, debt: number) => [
    insertDocument({ id, type: ServicePath.sale, body: { syncId: id } }),
    { sql: 'INSERT INTO unsent_change (document_id, uuid, debt) VALUES (?, ?, ?)', params: [id, 'Anna', debt] },
  ];
  const type = ServicePath.counterparties;
  await database.batch([
    insertDocument({ id: 'Anna', type, body: { syncId: 'Anna', name: 'Анна' } }),
    ...owes('paid', 0),
    ...owes('on credit', 34_900),
  ]);
  const reason = 'Покупатель с таким телефоном уже есть';
  const onRefused = vi.fn();
  const sender = createSender((id) => (id === 'Anna' ? DravikError.fromString(reason) : { syncId: id }), onRefused);
  await sender.send();
  // 'paid' carries a debt of 0 and needn't wait for the buyer; 'on credit' does, because a
  // document with the id Anna is still queued.
  expect(await database.values('SELECT id FROM documents', [])).toEqual([['Anna'], ['on credit']]);
  expect(onRefused).toHaveBeenCalledWith([expect.objectContaining({ name: 'Анна', type, reason })]);
  await database.run('UPDATE documents SET last_attempt = 0', []);
  expect((await send((id) => ({ syncId: id }))).left).toEqual([]);
});
