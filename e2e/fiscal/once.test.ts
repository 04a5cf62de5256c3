/*
 * Breaks sales halfway, by an empty paper roll, a lost connection, a reconnecting page or a killed
 * worker, and checks how often the receipt was registered. REGISTERS gives both registers the same
 * fail and receipts, so one set of scenarios runs on either. Before a scenario the register is
 * connected, its shift opened and its counts noted in before, and the scenario compares with
 * these, because the paper and the document numbers carry over from test to test. The table at the
 * end asks the Viki printer alone, with different answers about its last receipt.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { afterAll, beforeEach, describe, expect, it } from 'vitest';
import {
  DeviceNotFound,
  DriverNotFoundException,
  OutOfPaperException,
  ReceiptStateUnknownException,
} from '#fiscal/errors.ts';
import type { TestFault } from '#fiscal/operations.ts';
import { startVikiService } from '../../stand-ins/viki/service.ts';
import { calls, host, workerData } from './line.ts';
import { cashier, saleOf } from './sale.ts';

const { send } = calls;
const folder = mkdtempSync(join(tmpdir(), 'fiscal-'));
const paper = join(folder, 'paper.txt');
workerData.testRegisterPaper = paper;

const viki = await startVikiService();
// The worker goes first, so that nothing still talks to the service or writes to the folder when
// these are taken away.
afterAll(async () => {
  await host.terminateWorker();
  await viki.stop();
  rmSync(folder, { recursive: true });
});

/**
 * Counts fiscal documents, not receipts: opening a shift takes a number too.
 */
const lastNumber = async () => (await send('memstate')).documentNumber!;

/** The same faults on both registers: what the service refuses or drops, and what the test register is told to do. */
const REGISTERS = [
  {
    vendor: 'test',
    fail: async (fault: TestFault) => send('loadFrSettingsFile', { settingsFile: { failNext: fault } }),
    // Splitting gives one piece more than there are totals: two receipts make three pieces, and 3
    // - 1 = 2. The file must exist by then or the read throws, so beforeEach counts after connect.
    receipts: () => readFileSync(paper, 'utf8').split('ИТОГ').length - 1,
  },
  {
    vendor: 'viki',
    fail: async ({ operation, error, when = 'before', delay = 0 }: TestFault) => {
      const path = operation === 'text' ? 'printText' : 'documents/purchase';
      viki.control.delay = delay;
      if (error === 'OutOfPaperException') viki.control.failNext = { path, error: 8 };
      else if (!delay) viki.control.dropNext = { path, when };
    },
    receipts: () => viki.printer.paper.filter((text) => text.startsWith('ЧЕК')).length,
  },
];

describe.each(REGISTERS)('a receipt on the register "$vendor" is registered once', ({ vendor, fail, receipts }) => {
  async function connect() {
    // A delay left by an earlier scenario would slow this connection as well.
    viki.control.delay = 0;
    await calls.makeFRprovider(vendor, []);
    await send('connectAsync', { address: '127.0.0.1', port: viki.port, config: {} });
    await send('ensureShift', { cashier });
  }
  let before: { receipts: number; documentNumber: number };
  beforeEach(async () => {
    await connect();
    // Noted after connect, since opening the shift may itself have taken a number.
    before = { receipts: receipts(), documentNumber: await lastNumber() };
  });
  const expectOneMore = async () => {
    expect(await lastNumber()).toBe(before.documentNumber + 1);
    expect(receipts()).toBe(before.receipts + 1);
  };

  it('when the paper ends and is put in again', async () => {
    await fail({ operation: 'receipt', error: 'OutOfPaperException' });
    // toBe compares identity: the call rejects with the imported value itself, not with an
    // instance of it.
    await expect(calls.receipt(saleOf())).rejects.toBe(OutOfPaperException);
    expect(receipts()).toBe(before.receipts);
    // Nobody's card is charged meanwhile.
    const check = () => send('checkReceipt', { rec: saleOf() });
    // The first check uses the fault up while printing text, so the second goes through. Neither
    // may add a receipt, which expectOneMore proves at the end.
    await fail({ operation: 'text', error: 'OutOfPaperException' });
    await expect(check()).rejects.toBe(OutOfPaperException);
    await check();
    await calls.receipt(saleOf());
    await expectOneMore();
  });

  it('when the text after it fails', async () => {
    await fail({ operation: 'text', error: 'OutOfPaperException' });
    // The receipt is already registered when its footer fails, so the call has to resolve: a
    // rejection would have the cashier sell the goods twice.
    const { lastdoc } = await calls.receipt(saleOf({ receiptFooter: 'Спасибо за покупку' }));
    expect(lastdoc.fiscalDocumentNumber).toBe(String(before.documentNumber + 1));
    await expectOneMore();
  });

  it('when the connection drops before it, and the cashier pays again', async () => {
    await fail({ operation: 'receipt', error: 'DeviceNotFound' });
    await expect(calls.receipt(saleOf())).rejects.toBe(DeviceNotFound);
    await calls.receipt(saleOf());
    await expectOneMore();
  });

  it('when the connection drops after it', async () => {
    await fail({ operation: 'receipt', error: 'DeviceNotFound', when: 'after' });
    // The answer is lost but the document exists, so the call resolves with what the register
    // tells of it. The sum may come back as 150.5 or 150.50.
    const { lastdoc } = await calls.receipt(saleOf());
    expect(lastdoc).toMatchObject({ fiscalDocumentNumber: String(before.documentNumber + 1), sum: /^150\.50?$/ });
    await expectOneMore();
  });

  it('when the page connects anew meanwhile: the register answers once it is printed', async () => {
    await fail({ operation: 'receipt', delay: 100 });
    // Left pending on purpose: the page connects anew while the register is still busy. It is
    // awaited after expectOneMore, which shows that memstate itself waited for the printing.
    const receipt = calls.receipt(saleOf());
    await calls.makeFRprovider(vendor, []);
    await send('connectAsync', { address: '127.0.0.1', port: viki.port, config: {} });
    await expectOneMore();
    await receipt;
  });

  it('when the shift is closed meanwhile: the report waits', async () => {
    // expectOneMore would not fit here: the Z report takes a document number after the receipt's.
    const [{ lastdoc }] = await Promise.all([calls.receipt(saleOf()), send('printZ', { cashier })]);
    expect(lastdoc.fiscalDocumentNumber).toBe(String(before.documentNumber + 1));
    expect(receipts()).toBe(before.receipts + 1);
  });

  it('when the worker is killed meanwhile: the register still knows', async () => {
    await fail({ operation: 'receipt', when: 'after', delay: 300 });
    const receipt = calls.receipt(saleOf());
    // The expectation is attached before the kill, or the rejection could arrive with nobody
    // handling it.
    const failed = expect(receipt).rejects.toThrow('до ответа на «fr-driver:receipt»');
    // Waits for the receipt on paper, so that the kill falls after the printing and, thanks to the
    // 300 ms, before the answer.
    while (receipts() === before.receipts) await delay(10);
    await host.terminateWorker();
    await failed;
    await expect(send('memstate')).rejects.toBe(DriverNotFoundException);
    await connect();
    await expectOneMore();
  });
});

// A row holds what the printer tells of its last receipt, where the answer is lost and the error
// expected. With storage and before, the printer shows that the sale did not happen, so
// DeviceNotFound lets it be repeated; with nothing and after, neither outcome can be proved, hence
// ReceiptStateUnknownException. In the unnumbered rows no connection drops, but the printer leaves
// out the fiscal data.
it.each([
  ['document', 'after', undefined],
  ['document', 'before', DeviceNotFound],
  ['storage', 'after', undefined],
  ['storage', 'before', DeviceNotFound],
  ['nothing', 'after', ReceiptStateUnknownException],
  ['storage', 'unnumbered', undefined],
  ['nothing', 'unnumbered', ReceiptStateUnknownException],
] as const)(
  'a printer that tells the %s of its last receipt is understood when the answer is lost %s it',
  async (lastReceiptTells, lost, failure) => {
    Object.assign(viki.control, { delay: 0, lastReceiptTells, tellsFiscalData: lost !== 'unnumbered' });
    await calls.makeFRprovider('viki', []);
    await send('connectAsync', { address: '127.0.0.1', port: viki.port, config: {} });
    await send('ensureShift', { cashier });
    if (lost !== 'unnumbered') viki.control.dropNext = { path: 'documents/purchase', when: lost };
    const receipts = () => viki.printer.paper.filter((text) => text.startsWith('ЧЕК'));
    const before = receipts().length;
    const outcome = calls.receipt(saleOf());
    if (failure) await expect(outcome).rejects.toBe(failure);
    else {
      const { lastdoc } = await outcome;
      // The line break ends the number: without it, document 1 would also be found in a receipt
      // with number 12.
      expect(receipts().at(-1)).toContain(`ФД ${lastdoc.fiscalDocumentNumber}\n`);
    }
    // The receipt is printed in the unknown cases too, although the call fails; one lost before
    // the request leaves the paper as it was.
    expect(receipts()).toHaveLength(lost === 'before' ? before : before + 1);
  },
);
