/*
 * Checks what the history says of saved operations: which of them a typed or scanned text finds,
 * whether the piece behind a marking code is sold or back, and which rows are marked as owing
 * money or as refused. Each test opens a database of its own, saves operations of the shift 's'
 * and then asks `createHistory`. Owed money follows the notices and refusals follow the queue of
 * documents, so the last two tests change those and look again.
 */
import { expect, test } from 'vitest';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { insertDocument, readRefused, sendDocuments } from './documents.ts';
import { createHistory } from './history.ts';
import { createJournal } from './journal.ts';
import { answerNotice, doubtRecorded, tellOfOwed } from './notices.ts';
import { type Operation, saveOperation } from './operations.ts';
import type { Sale } from './sale.ts';
import { saveShift } from './shifts.ts';

// A text that is nothing but a number is the beginning of a receipt's number, so "1-3" also finds
// 1-30. Beside another word it may belong to a product: "1-3 леденцы" finds only 2-1. "Стол 1"
// must not find 1-5, although that sale has "Стол" in it and a number that begins with 1.
test.each([
  ['1-3', ['1-3', '1-30']],
  [' № 1-3 ', ['1-3', '1-30']],
  ['2-', ['2-1']],
  ['2-в-1', ['1-2']],
  ['1-3 леденцы', ['2-1']],
  ['Стол 1', ['3-1']],
])('by "%s" the history finds %j', async (text, found) => {
  using database = openTestDatabase();
  const goods = {
    '1-2': 'Шампунь 2-в-1',
    '1-3': 'Батон',
    '1-30': 'Масло',
    '2-1': 'Леденцы 1-3 года',
    '3-1': 'Стол 1',
    '1-5': 'Стол 3',
  };
  const sales = Object.entries(goods).map(([name, product], at) =>
    saveOperation({
      ...{ id: name, shiftId: 's', kind: 'sale', state: 'done', at, cash: 1, noncash: 0 },
      obj: { payments: [], body: { document: { name } }, receipts: [{ record: { positions: [{ name: product }] } }] },
    } as unknown as Operation),
  );
  await database.batch(sales);
  const rows = await createHistory(database).find({ shiftId: 's', text, limit: 9 });
  expect(rows.map(({ name }) => name).sort()).toEqual(found);
});

// Sums are saved in kopecks: 1-7 was paid in parts of 50 000 and 4000, so it is found by the
// whole, "540", and by a part, "-40,00". Without kopecks a sum stands for whole units: "1 540"
// finds the payout of 1540.50, while "1 540,00" doesn't. "54" is no beginning of 540. "xtr 8" is
// "чек 8" typed in the Latin layout.
test.each([
  ['выпл', ['хлеб', 'вода']],
  ['Выплата: хлеб', ['хлеб']],
  ['Внесение', ['размен']],
  ['1-', ['размен', 'вода', 'хлеб', '1-7', '1-8']],
  ['540', ['1-7']],
  ['1 540,50', ['хлеб']],
  ['1540', ['хлеб']],
  ['1 540', ['хлеб']],
  ['1 540,00', []],
  ['-40,00', ['вода', '1-7']],
  ['0,40', []],
  ['54', []],
  ['Фёдоров М.', ['вода', '1-7']],
  ['фёдоров выплата', ['вода']],
  ['Фёд', []],
  ['продажа', ['1-7', '1-8']],
  ['ФД 2015', ['1-7']],
  ['201', []],
  // The paper of 1-7 says 8: a sale on credit before it had none.
  ['1-8', ['1-7', '1-8']],
  ['№ 8', ['1-7', '1-8']],
  ['Фёдоров 1-8', ['1-7']],
  ['Фёдоров 40', ['вода', '1-7']],
  ['выплата 1 540,50 Каримова', ['хлеб']],
  ['продажа 540', ['1-7']],
  ['продажа 40 500', []],
  // As the paper of 1-7 says it
  ['Чек 8 Смена 1', ['1-7', '1-8']],
  ['СМЕНА № 0001  ЧЕК № 0008', ['1-7', '1-8']],
  ['чек 8', ['1-7']],
  ['xtr 8', ['1-7']],
  ['чек 2', []],
  ['фд2015', ['1-7']],
  ['ФД: 0000002015 ФП: 0668339987', ['1-7']],
  ['ФД 2015 ФП 668339988', []],
  ['0668339987', ['1-7']],
  ['Fiskal belgi 668339987', ['1-7']],
  ['t=20261231T1706&s=540.00&fn=9999078900000001&i=2015&fp=668339987&n=1', ['1-7']],
  ['t=20261231T1706&s=540.00&fn=9999078900000001&i=2015&fp=668339988&n=1', []],
  ['540р', ['1-7']],
  ['540,00 ₽', ['1-7']],
  ['ИТОГ =540.00', ['1-7']],
  ['2 000 soʻm', ['размен']],
  ['31.12.2026 17:06 540 руб.', ['1-7']],
  ['31.12.26', ['1-7']],
  ['2026-12-31', ['1-7']],
  ['17:07', []],
  // And as the slip of its card, or the gift card itself
  ['RRN: 138611561588', ['1-7']],
  ['138611561588', ['1-7']],
  ['Карта: **** 4242', ['1-7']],
  ['4242', ['1-7']],
  ['карта 1386', []],
  ['карта GC-0017', ['1-8']],
  ['GC-17', ['1-8']],
  // What the buyer's bank shows of a payment by QR code
  ['B6365091213TI8', ['1-8']],
  ['Операция 0f3c5d1e-42aa', ['1-8']],
  ['b6365', []],
  // The cashier's own words, and a code as it stands on a pack of 1-8 and on the screen
  ['юбилей', ['1-8']],
  ['продажа торт тете вале', ['1-8']],
  ['(01)04600000000022(21)5JgXJ5.T', ['1-8']],
  ['01 04600000000022 21 5JgX', ['1-8']],
  ['0104600000000022215опЧО5ю', ['1-8']],
  ['04600000000015Abc', ['1-7']],
  ['04600000000015', ['1-7']],
  ['0104600000000022215JgXJ5%T', []],
])('by "%s", as it shows that, the history finds %j', async (text, found) => {
  using database = openTestDatabase();
  const cashier = (uid: string, name: string, first: string) => ({
    sql: 'INSERT INTO cashier VALUES (?, ?, ?, NULL, ?, 1, 1)',
    params: [uid, name, first, JSON.stringify({ id: `M_${uid.padEnd(36, '0')}_Employee` })],
  });
  const [karimova, fyodorov] = ['a', 'b'].map((uid) => uid.padEnd(36, '0'));
  const move = (comment: string, kind: string, cash: number, cashierId = karimova) =>
    ({ kind, cash, obj: { comment, cashierId } }) as const;
  const code = { referenceNumber: 'B6365091213TI8', transactionId: '0f3c5d1e-42aa' };
  const slip = {
    referenceNumber: '138611561588',
    receiptData: 'ОПЛАТА 500.00\nКарта:       **** 4242\nRRN:     138611561588',
  };
  // `fiscal` decides between two unlike sales: with it a card slip and a printed receipt, without
  // it a QR payment, a gift card, a description and no receipt. Their marking codes differ too, so
  // each of these details points to one sale.
  const sale = (name: string, cashierId = karimova, payments: number[] = [100], fiscal?: object) => ({
    kind: 'sale',
    cash: 100,
    noncash: 100,
    obj: {
      payments: payments.map((sum) => ({ sum, state: { slip: fiscal ? slip : code } })),
      body: {
        document: {
          ...{ name, cashierId, giftCards: fiscal ? [] : [{ name: 'GC-0017' }] },
          description: fiscal ? '' : 'Юбилей: торт тёте Вале',
          positions: [{ marks: [fiscal ? '04600000000015Abc-123AAo8key+' : '0104600000000022215JgXJ5.T\u001D93dGVz'] }],
        },
      },
      receipts: fiscal ? [{ state: { fiscal }, record: { positions: [{ name: 'Батон' }] } }] : [],
    },
  });
  // The paper's number 8 differs from the 7 in the name 1-7, so "1-8" finds both sales but "чек 8"
  // this one alone. The sign has a leading zero here and is found with or without it.
  const fiscal = {
    fiscalParams: { shiftNumber: '1' },
    lastdoc: {
      num: '8',
      fiscalDocumentNumber: '2015',
      fiscalSign: '0668339987',
      fiscalDateTime: '2026-12-31 17:06:12',
    },
  };
  // The balance has the same 4000 as the payout for water. No expected list has an entry for it,
  // so a text that found it would fail.
  const operations = [
    move('хлеб', 'cash-out', -154_050),
    move('вода', 'cash-out', -4000, fyodorov),
    move('размен', 'cash-in', 200_000),
    { kind: 'balance', cash: 4000, obj: {} },
    sale('1-8'),
    sale('1-7', fyodorov, [50_000, 4000], fiscal),
  ];
  await database.batch([
    cashier('a', 'Каримова', 'Анна'),
    cashier('b', 'Фёдоров', 'Максим'),
    saveShift({ id: 's', number: 1, openedAt: 1 }),
    ...operations.map((operation, at) =>
      saveOperation({ id: `${at}`, shiftId: 's', state: 'done', at, noncash: 0, ...operation } as unknown as Operation),
    ),
  ]);
  const rows = await createHistory(database).find({ shiftId: 's', text, limit: 9 });
  expect(rows.map(({ name, comment }) => name ?? comment).sort()).toEqual(found.toSorted());
});

test('knows of a code whether its piece was sold or has come back last', async () => {
  using database = openTestDatabase();
  const history = createHistory(database);
  // A higher id is a later moment, and saving id 2 again turns the open return into a finished
  // one. The position of 9 has no marks and must not count for any code.
  const deal = (id: string, kind: 'sale' | 'return', state: 'open' | 'done', ...marks: string[]) =>
    saveOperation({
      ...{ id, shiftId: 's', kind, state, at: Number(id), cash: 0, noncash: 0 },
      // The same code twice: two glasses out of one keg.
      obj: {
        id,
        direction: kind,
        payments: [],
        receipts: [],
        body: { document: { positions: [{ marks, quantity: 1.5 }, { quantity: 9 }, { marks, quantity: 1 }] } },
      },
    } as unknown as Operation);
  await database.batch([
    deal('1', 'sale', 'done', 'kept', 'back', 'again'),
    deal('2', 'return', 'open', 'back', 'again'),
  ]);
  expect(await history.takenBack(['back'])).toBeUndefined();
  await database.batch([deal('2', 'return', 'done', 'back', 'again'), deal('3', 'sale', 'done', 'again')]);
  // 'kept' was not returned, 'again' was sold once more by sale 3, and 'unknown' has no operation
  // at all: none of them counts as back.
  expect(await history.takenBack(['kept', 'again', 'unknown'])).toBeUndefined();
  expect(await history.takenBack(['kept', 'again', 'back'])).toBe('back');
  expect(await history.stillSold(['back', 'unknown', 'again'])).toBe('again');
  expect(await history.stillSold(['back', 'unknown'])).toBeUndefined();
  expect((await history.salesOfCodes(['again', 'unknown'])).map(({ id }) => id)).toEqual(['3', '1']);
  // Typed from the pack, and scanned.
  const pack = '04600000000015GOOD002';
  await database.batch([deal('10', 'sale', 'done', pack, '04600000000015GOOD003ACBUkey+')]);
  // The scanned code is longer by its tail, yet leads to the shorter one that was typed; GOOD003
  // from the same sale isn't mixed up with it.
  expect(await history.codesOfPiece(`${pack}ACBUkey+`)).toEqual([pack]);
  // Charged twice by mistake.
  await database.batch([deal('4', 'sale', 'done', 'again'), deal('5', 'return', 'done', 'again')]);
  // 'again' has been sold by 1, 3 and 4 but returned only by 2 and 5: the last operation is a
  // return, and still one sale is left over until return 6 evens it out.
  expect(await history.takenBack(['again'])).toBeUndefined();
  await database.batch([deal('6', 'return', 'done', 'again')]);
  expect(await history.takenBack(['again'])).toBe('again');
  // A weight, part by part.
  await database.batch([deal('7', 'sale', 'done', 'cheese'), deal('8', 'return', 'done', 'cheese', 'kept')]);
  // Sale 7 gives 'cheese' 1.5 + 1 = 2.5. Return 8 lists two codes on the same quantities; shared
  // between them that is 1.25 each, so half of the cheese is still out until return 9.
  expect(await history.takenBack(['cheese'])).toBeUndefined();
  await database.batch([deal('9', 'return', 'done', 'cheese', 'kept')]);
  expect(await history.takenBack(['cheese'])).toBe('cheese');
});

test.each(['recorded-qr', 'recorded-card', 'eps'])(
  'knows whose money a return still owes, until somebody has sent it: %s',
  async (way) => {
    using database = openTestDatabase();
    const payment = {
      id: 'part',
      way,
      isByMenu: way === 'recorded-card',
      sum: 100,
      origin: { transactionId: 'qr' },
      state: { kind: 'moved' },
    };
    const body = { document: { name: '1-2', description: '', counterpartyId: 'buyer' }, isOwedToModule: way === 'eps' };
    const receipts = [{ record: { positions: [{ name: 'Туфли' }] } }];
    const about = { id: 'return', direction: 'return', shiftId: 's', at: 5 };
    const sale = { ...about, payments: [payment], receipts, body } as unknown as Sale;
    const operation = { id: 'return', shiftId: 's', kind: 'return', state: 'done', at: 5, cash: 0, noncash: -100 };
    // Both sources of notices are asked for each way of payment. Together they must leave exactly
    // one 'owed-for-return', as the comparison below also checks the length of the list.
    const notices = [...(await tellOfOwed(sale, async () => ({ name: 'Белов' }))), ...doubtRecorded(sale)];
    await database.batch([saveOperation({ ...operation, obj: sale } as unknown as Operation), ...notices]);
    const { find } = createHistory(database);
    const owed = async (text = '') => (await find({ shiftId: 's', text, limit: 9 })).map(({ owedId }) => owedId);
    expect(await owed()).toEqual(['part']);
    expect(await owed('не возвр')).toEqual(['part']);
    expect(await owed('Деньги ещё не возвращены')).toEqual(['part']);
    const kept = await createJournal(database).notices();
    // The notice names the payment by the `transactionId` of its origin, 'qr', while the history
    // row and `answerNotice` go by the part's own id.
    expect(kept.filter(({ kind }) => kind === 'owed-for-return')).toMatchObject([
      { paymentId: 'qr', receipt: '1-2', whose: 'Белов, Туфли', at: 5 },
    ]);
    await database.batch([answerNotice('part')]);
    // The row stays and only its mark goes, hence [null] and not an empty list.
    expect(await owed()).toEqual([null]);
    expect(await owed('не возвр')).toEqual([]);
  },
);

test('marks what the service has refused until it takes it, and finds it', async () => {
  using database = openTestDatabase();
  // A sale and its document share an id, which ties the refusal to a row of the history.
  const sales = ['a', 'b'].flatMap((id) => [
    saveOperation({ id, shiftId: 's', kind: 'sale', state: 'done', at: 5, cash: 1, noncash: 0, obj: {} } as never),
    insertDocument({ id, type: 'sale', body: { name: `1-${id}` } }),
  ]);
  await database.batch(sales);
  const recipient = { isThere: async () => true, keepsPlace: () => false, rests: () => false };
  const { find } = createHistory(database);
  const marked = async (text = '') =>
    (await find({ shiftId: 's', text, limit: 9 })).flatMap(({ id, isRefused }) => (isRefused ? [id] : []));
  await sendDocuments(database, { ...recipient, send: async ({ id }) => (id === 'a' ? 'taken' : 'rejected') });
  expect([await marked(), await marked('Сервис не принял')]).toEqual([['b'], ['b']]);
  expect(await readRefused(database)).toEqual([{ id: 'b', type: 'sale', name: '1-b' }]);
  await database.run('UPDATE documents SET last_attempt = 0', []);
  // Taking the document deletes its row, and `is_refused` with it. The update before this makes b
  // due at once, since its refusal had started a delay.
  await sendDocuments(database, { ...recipient, send: async () => 'taken' });
  expect(await marked()).toEqual([]);
});
