/*
 * Drives the built worker through the page's fiscal calls against registers played behind the
 * makers' libraries, and checks what is registered and printed when paper, answers, libraries or
 * whole processes fail. The test and the worker share a register only through its memory file:
 * `register.change` sets a fault there, and `register.memory` shows the result. `makeFRprovider`
 * has to come before `findFR`, and `findFR` before the other calls. State goes on from test to
 * test, so the later ones count differences and take back the faults that would outlast them.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { DriverNotFoundException, OutOfPaperException, ReceiptStateUnknownException } from '#fiscal/errors.ts';
import { PlayedRegister } from '../../stand-ins/native/register.ts';
import { playRegisters } from '../register.ts';
import { calls, host, thread } from './line.ts';
import { cashier, saleOf } from './sale.ts';

const { send } = calls;
const root = join(import.meta.dirname, '../..');
const folder = mkdtempSync(join(tmpdir(), 'native-'));
const memory = join(folder, 'memory');

// Set before the first call starts the worker. The bundle in `dist` must have been built already.
beforeAll(() => {
  thread.start = (workerData) =>
    new Worker(join(root, 'dist/frWorker.js'), {
      workerData,
      env: { ...process.env, ...playRegisters(memory) },
      stdout: true,
      stderr: true,
    });
});
afterAll(async () => {
  await host.terminateWorker();
  rmSync(folder, { recursive: true });
});

const shoes = `01046000000000172100000000000A1\u001D91EE06\u001D92${'k'.repeat(44)}`;
/**
 * Has to reach the paper with the codes, where it is expected as `UUID=a1&Time=17&Ver=1`.
 */
const check = { reqId: 'a1', reqTimestamp: 17, version: '1' };
/**
 * Two codes on one position: each is sold as a piece of its own at 75.25, which together make the
 * 150.50 of the receipt.
 */
const marked = saleOf({
  positions: saleOf().positions.map((position) => ({
    ...position,
    marks: {
      markType: 'SHOES' as const,
      marks: [shoes, shoes.replace('A1', 'A2')].map((value) => ({ value, chzCheckResult: { data: check } })),
    },
  })),
  counterparty: { name: 'ООО «Ёлка»', inn: '7700000000', emailOrPhone: 'a@example.org' },
});

describe.each([
  { vendor: 'atol10', library: 'libfptr10', printed: 'проверен' },
  { vendor: 'atol', library: 'libfptr', printed: '1212: 33' },
  { vendor: 'pirit', library: 'PiritLib', printed: '030 21112023 1944' },
])('a register $vendor behind the library of its maker', ({ vendor, library, printed }) => {
  const register = new PlayedRegister(`${memory}-${library}.json`);
  const receipts = () => register.memory.paper.filter((text) => text.includes('ИТОГ'));
  // COM3 is where the played register answers. Connecting again is also how the later tests get
  // back to it after a crash.
  const connect = async (port = 'COM3') => {
    await calls.makeFRprovider(vendor, [`/opt/${library}`]);
    return send('findFR', { speed: '115200', ports: [port] });
  };

  it('is found, and prints a whole day', async () => {
    // A port without a register gives null and not an error, and the search can go on with the
    // next one.
    expect(await connect('COM8')).toBeNull();
    const device = await connect();
    expect(JSON.parse(device!.config)).toEqual({ type: vendor, kind: 'serial', port: 'COM3', speed: '115200' });
    expect(device).toMatchObject({ port: 'COM3', fiscal: true, sn: await send('readSn') });

    expect(await send('shift', { cashier })).toMatchObject({ shiftNumber: '1' });
    const code = { mark: shoes, cashier, quantity: '1', isRefund: false, uom: 'шт' };
    let verdict = await send('beginMarkingCodeValidation', code);
    // Some libraries give the verdict at once, others only start the check. Those have to be asked
    // for the result, and the code then accepted.
    if (verdict === 'IN_PROGRESS') {
      verdict = await send('checkMarkingCodeValidationStatus');
      await send('acceptMarkingCode');
    }
    expect(verdict).toBe('SUCCESS');
    const { lastdoc } = await calls.receipt(marked);
    // Opening the shift was document 1, so the first receipt is document 2. The refund and the
    // correction become documents 3 and 4 with receipt numbers 2 and 3, and the closing report is
    // document 5. Cash put in, the slip and the X report take no number.
    expect(lastdoc).toMatchObject({ num: '1', fiscalDocumentNumber: '2', sum: '150.50' });
    const [sale] = receipts();
    for (const text of ['Молоко 1 x 75.25', 'A1', 'A2', 'UUID=a1&Time=17&Ver=1', 'Ёлка', '7700000000', printed]) {
      expect(sale).toContain(text);
    }
    await calls.receipt(saleOf({ receiptType: 'SaleReturn', payment: { cash: '150.5', sum: '150.5' } }));
    expect(await send('memstate')).toMatchObject({ documentNumber: 3, lastReceipt: { num: '2', sum: '150.50' } });
    const correction = { date: '2026-03-04', documentNumber: '7', byOrderOfAuthority: false };
    await send('correct', { corr: { ...saleOf(), correction } });
    expect(await send('memstate')).toMatchObject({ documentNumber: 4, lastReceipt: { num: '3', sum: '150.50' } });
    // Read first, because the sales before have already changed the drawer; only the difference of
    // 10 is known.
    const drawer = Number((await send('memstate')).cashInDrawer);
    await send('cash', { cash: { value: '10', cashier, isOutcome: false } });
    expect(Number((await send('memstate')).cashInDrawer)).toBe(drawer + 10);
    await send('slip', { str: 'Слип' });
    await send('printX', { cashier });
    expect(await send('printZ', { cashier })).toMatchObject({ shiftNumber: '1', fiscalDocumentNumber: '5' });
    expect(await send('isOpenedShift')).toBe(false);
  });

  it('goes on when the paper has ended in the middle of a receipt and is put in again', async () => {
    // The day before ended with its shift closed, so a new one is needed to sell.
    await send('ensureShift', { cashier });
    const before = receipts().length;
    register.change({ fault: 'paper-before' });
    // The paper ended before the sale was registered, so it fails as a whole and may be repeated.
    // `checkReceipt` fails the same way until there is paper.
    await expect(calls.receipt(saleOf())).rejects.toThrow(OutOfPaperException.message);
    const check = () => send('checkReceipt', { rec: saleOf() });
    await expect(check()).rejects.toThrow(OutOfPaperException.message);
    register.change({ hasPaper: true });
    await check();
    await calls.receipt(saleOf());
    expect(receipts()).toHaveLength(before + 1);

    // Registered, but only half of it printed: it is no second sale.
    register.change({ fault: 'paper-after' });
    // Resolves although the paper has ended, because the sale is already registered. A rejection
    // here would invite a second one.
    await calls.receipt(saleOf());
    register.change({ hasPaper: true });
    await calls.receipt(saleOf());
    // One from the first half, one that ran out of paper and one after it. A fourth would mean
    // that the half-printed receipt was registered again.
    expect(receipts()).toHaveLength(before + 3);
  });

  it('registers a sale once when its answer is lost', async () => {
    const before = receipts().length;
    register.change({ fault: 'lost' });
    const { lastdoc } = await calls.receipt(saleOf());
    // The answer is lost, so the result has to come from the register itself: its number is that
    // of the last document there.
    expect(lastdoc.fiscalDocumentNumber).toBe(String(register.memory.documentNumber));
    expect(receipts()).toHaveLength(before + 1);
  });

  it('survives a library that crashes: the sale that it had registered is found, not repeated', async () => {
    const before = receipts().length;
    register.change({ fault: 'crash' });
    // The worker can't tell whether the sale went through, so it says just that. Reporting a plain
    // failure could lead to a repeated sale.
    await expect(calls.receipt(saleOf())).rejects.toThrow(ReceiptStateUnknownException.message);
    // The connection isn't restored by itself: until `connect`, even reading calls are refused.
    for (const name of ['memstate', 'readSn'] as const) {
      await expect(send(name)).rejects.toThrow(DriverNotFoundException.message);
    }
    await connect();
    const { documentNumber, lastReceipt } = await send('memstate');
    // The last document is a receipt, so the sale was registered before the crash. The count below
    // shows it once.
    expect(lastReceipt?.fiscalDocumentNumber).toBe(String(documentNumber));
    expect(receipts()).toHaveLength(before + 1);
    await calls.receipt(saleOf());
  });

  it('prints the next receipt after the program has ended in the middle of one', async () => {
    const before = receipts().length;
    // Leaves lines of an unfinished receipt in the register. They must be gone before the next
    // sale, or they would be printed with it.
    register.change({ open: ['Брошено'] });
    await connect();
    await calls.receipt(saleOf());
    expect(receipts()).toHaveLength(before + 1);
    expect(receipts().at(-1)).not.toContain('Брошено');
  });
});

it('names the product that a register doesn’t take, and prints the receipt without it', async () => {
  await calls.makeFRprovider('pirit', ['/opt/PiritLib']);
  await send('findFR', { speed: '115200', ports: ['COM3'] });
  await send('ensureShift', { cashier });
  const register = new PlayedRegister(`${memory}-PiritLib.json`);
  register.change({ refused: 'Сыр' });
  const [milk] = saleOf().positions;
  // Two positions of 150.50 make the 301. They differ only in the name, so the error has to pick
  // out the right one.
  const both = saleOf({ positions: [milk!, { ...milk!, name: 'Сыр' }], amount: '301' });
  await expect(calls.receipt(both)).rejects.toThrow('ККТ не принимает товар «Сыр»');
  // Goes through only if the refused receipt has not stayed open in the register.
  await calls.receipt(saleOf());
  register.change({ refused: undefined });
});

it('says why a library does not load, and leaves the register that was connected', async () => {
  await calls.makeFRprovider('atol10', ['/opt/libfptr10']);
  const device = await send('findFR', { speed: '115200', ports: ['COM3'] });
  // A library for machines of 32 bits, as far as the system reads it.
  writeFileSync(join(folder, 'other.so'), Buffer.concat([Buffer.from('\x7fELF\x01\x01\x01'), Buffer.alloc(512)]));
  // The first path leads nowhere; the second has a file that can't be loaded, named here without
  // its `.so`.
  for (const path of ['/nowhere/driver', join(folder, 'other')]) {
    await calls.makeFRprovider('atol', [path]);
    const search = send('findFR', { speed: '115200', ports: ['COM4'] });
    // The pattern asks for some text after `Error:`, so the reason given by the system must not
    // get lost.
    await expect(search).rejects.toThrow(/^Не удалось загрузить библиотеку\. Error: .+/);
  }
  // The same serial number as before: a failed load doesn't displace the register in use.
  expect(await send('readSn')).toBe(device?.sn);
  expect(await send('memstate')).toMatchObject({ documentNumber: expect.any(Number) });
});

it('waits no longer for a register that another replaces, and finds its receipt once it is back', async () => {
  const connect = async (vendor: 'atol10' | 'pirit', library: string) => {
    await calls.makeFRprovider(vendor, [`/opt/${library}`]);
    return send('findFR', { speed: '115200', ports: ['COM3'] });
  };
  await connect('atol10', 'libfptr10');
  await send('ensureShift', { cashier });
  const { documentNumber } = await send('memstate');
  const register = new PlayedRegister(`${memory}-libfptr10.json`);
  // Ten seconds of printing keep the receipt unfinished while the register is closed and replaced.
  register.change({ printTime: 10_000 });
  // Not awaited yet, but the expectation is attached at once, so that a rejection during the next
  // calls is already handled.
  const receipt = expect(calls.receipt(saleOf())).rejects.toThrow(ReceiptStateUnknownException.message);
  await send('frClose');
  // Connects while the first library may still be busy, so one maker's register doesn't hold up
  // another's.
  expect(await connect('pirit', 'PiritLib')).toMatchObject({ port: 'COM3' });
  await receipt;
  await connect('atol10', 'libfptr10');
  // One document more than before: the receipt reported as unknown had been registered after all.
  expect(await send('memstate')).toMatchObject({ documentNumber: documentNumber! + 1 });
  register.change({ printTime: undefined });
});

it('gives up a library that hangs, and finds the register on another port meanwhile', async () => {
  await calls.makeFRprovider('atol10', ['/opt/libfptr10']);
  const search = (...ports: string[]) => send('findFR', { speed: '115200', ports });
  // Both searches start together. With a single port that doesn't answer the error comes out; with
  // a second port that does, the register found there is the result.
  await Promise.all([
    expect(search('COM9')).rejects.toThrow('Драйвер ККТ не отвечает'),
    expect(search('COM90', 'COM3')).resolves.toMatchObject({ port: 'COM3' }),
  ]);
});
