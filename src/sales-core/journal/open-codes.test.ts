/*
 * Checks the store of open QR codes, first over a stubbed journal that counts reads and holds a
 * write back, then over a real test database.
 */
import { expect, test, vi } from 'vitest';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { createJournal, type Journal } from './journal.ts';
import { createOpenCodes, type KeptCode } from './open-codes.ts';

test('where no code is open the database is asked once; one that is written meanwhile is found', async () => {
  const written: KeptCode[] = [];
  const openCodes = vi.fn(async () => [...written]);
  let write = () => {};
  // Hands the promise's resolver to `write`, so the test decides when the journal's write ends.
  const note = () => new Promise<void>((done) => (write = done));
  const codes = createOpenCodes({ openCodes, note } as unknown as Journal);
  await codes.all();
  await codes.all();
  expect(openCodes).toHaveBeenCalledOnce();

  const keeping = codes.keep({ operationId: '1' } as KeptCode, '');
  // `keep` raises its counter only once `note` settles: until then it is still 0, the value for
  // which emptiness was remembered. At 1, the next `all` asks again.
  expect(await codes.all()).toEqual([]);
  written.push({ operationId: '1' } as KeptCode);
  write();
  await keeping;
  expect(await codes.all()).toHaveLength(1);
});

test('a code tells whether its receipt waits aside, and that its sale is to be recorded', async () => {
  using database = openTestDatabase();
  const codes = createOpenCodes(createJournal(database));
  for (const row of ['row-1', 'row-2']) {
    await codes.keep({ operationId: row, amount: 1, rowIds: [row], draft: row } as unknown as KeptCode, '');
  }
  await database.run("INSERT INTO deferred_receipt VALUES ('1', 1, ?, 7)", [JSON.stringify({ rowIds: ['row-2'] })]);
  const payment = { uuid: 'row-1', amount: 1, transactionId: '1', acquiringType: 'SBP', externalOperationId: '2' };
  // The payment's `uuid` picks the code's record, so only row-1 gets `payment` and `isSeenPaid`;
  // `authCode` is dropped before storing.
  await codes.confirm({ ...payment, authCode: '3' });
  expect(await codes.all()).toMatchObject([{ payment, isSeenPaid: true }, { asideAt: 7 }]);
});
