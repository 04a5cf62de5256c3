/*
 * Drives the test register through its provider and driver, with real paper files in a temporary
 * folder. connect gives a test a new paper and with it a book of its own, while restart opens an
 * earlier paper with freshly loaded modules to show what was kept on disk. The cases vary one
 * receipt of 91.00 paid with 100 in cash. Steps within a test build on each other, because shift,
 * drawer and document numbers carry over.
 */
import { appendFileSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, it, vi } from 'vitest';
import { ShiftExceeds24Hours, UnregisteredTaxationTypeException } from '../../errors.ts';
import type { CorrectionRecord, FiscalReceiptRecord } from '../../records.ts';
import { TestProviderMock } from './provider.ts';

const folder = mkdtempSync(join(tmpdir(), 'paper-'));
afterAll(() => rmSync(folder, { recursive: true }));
// Runs after a failed test too, so a faked clock can't reach the tests that follow.
afterEach(() => vi.useRealTimers());

const cashier = { name: 'Иванова И.' };
const receipt: FiscalReceiptRecord = {
  receiptType: 'Sale',
  name: '1',
  cashier,
  payment: { cash: '100', sum: '100' },
  amount: '91',
  positions: [
    { name: 'Хлеб', price: '45.5', quantity: 2, paymentItemType: 'commodity', packagingType: { type: 'piece' } },
  ],
};
let papers = 0;
/**
 * The counter gives a new path to each call without one: the provider keeps one book a path, and a
 * shared path would mix the documents of several tests.
 */
function connect(paper = join(folder, `${++papers}.txt`), Provider = TestProviderMock) {
  const provider = new Provider('1.05', paper);
  return { paper, provider, driver: provider.connectTS('COM1').driver };
}
/** The register of an earlier paper, after a process that remembers nothing has begun. */
async function restart(paper: string) {
  // The provider module holds its open books in a Map. Without a fresh copy of the module the old
  // book would answer from memory and nothing would be read from disk.
  vi.resetModules();
  return connect(paper, (await import('./provider.ts')).TestProviderMock);
}

it('remembers everything over the end of the process, but for a document that was cut off', async () => {
  const first = connect();
  const { lastdoc } = await first.driver.receipt(receipt);
  // Opening the shift took fiscal document number 1, so the first receipt of the shift is document
  // 2.
  expect(lastdoc).toMatchObject({ num: '1', fiscalDocumentNumber: '2', sum: '91.00' });
  const printed = readFileSync(first.paper, 'utf8');
  expect(printed).toContain('СДАЧА');
  // An entry that breaks off before its closing quote and brace; the document number must still be
  // 2 after the restart.
  appendFileSync(`${first.paper}.book`, '{"at":1,"text":"полчека');

  const second = await restart(first.paper);
  expect(await second.driver.memstate).toMatchObject({ documentNumber: 2, lastReceipt: lastdoc });
  expect(await second.driver.isOpenedShift).toBe(true);
  expect(readFileSync(first.paper, 'utf8')).toBe(printed);
  // Of the 100 paid, 9 went back as change. The drawer therefore holds exactly 91, and 0.01 more
  // is refused.
  await second.driver.cash({ value: 91, cashier, isOutcome: true });
  await expect(second.driver.cash({ value: '0.01', cashier, isOutcome: true })).rejects.toThrow('нет такой суммы');
  await second.driver.receipt(receipt);
  // Opening, receipt, payout, receipt: the refused payout left no entry.
  expect(await (await restart(first.paper)).provider.sendLogs()).toHaveLength(4);
});

it('refuses what a register refuses', async () => {
  const { driver } = connect();
  await driver.ensureShift(cashier);
  const refused = (change: object) =>
    driver.receipt({ ...receipt, ...change }).catch(({ name, message }) => name + message);
  // One kopeck short of 91. The next case pays 92 without cash, so the change of 1 has no cash to
  // come from.
  expect(await refused({ payment: { cash: 90.99, sum: 90.99 } })).toContain('Сумма оплаты меньше');
  expect(await refused({ payment: { nonCash: 92, sum: 92 } })).toContain('Безналичная оплата больше');
  expect(await refused({ taxationType: 'envd' })).toContain(UnregisteredTaxationTypeException.message);
  expect((await driver.memstate).documentNumber).toBe(1);
  // Date alone is faked: real timers go on running while the shift looks 25 hours old.
  vi.useFakeTimers({ now: Date.now() + 25 * 60 * 60 * 1000, toFake: ['Date'] });
  expect(await refused({})).toContain(ShiftExceeds24Hours.message);
  expect(await driver.shiftExceeds24Hours).toBe(true);
});

it('prints every kind of document, but what the buyer gets electronically alone', async () => {
  const { driver, provider } = connect();
  const correction: CorrectionRecord = { ...receipt, correction: { date: '2024-03-05', byOrderOfAuthority: false } };
  await driver.correct(correction);
  expect((await driver.receipt({ ...receipt, isPaperless: true })).lastdoc.num).toBe('2');
  await driver.receipt({ ...receipt, receiptType: 'PrepaymentDeposit', receiptHeader: 'Добро пожаловать' });
  const [bread] = receipt.positions;
  await driver.receipt({ ...receipt, positions: [{ ...bread!, positionDetails: { vatPercent: 12 } }] });
  await driver.demo('Магазин');
  await driver.slip('Слип терминала');
  await driver.qr('https://example.org');
  await driver.infoCheque;
  const texts = await provider.sendLogs();
  // The order counts. The paperless receipt has no place between correction and header, and the
  // header stands as a text of its own before its receipt.
  for (const [index, part] of [
    'ОТКРЫТИЕ СМЕНЫ',
    'КОРРЕКЦИЯ',
    'Добро',
    'Предоплата за Хлеб 2 шт',
    'НДС 12%',
    'Тестовая',
    'Слип',
    '[QR]',
    'ККТ',
  ].entries()) {
    expect(texts[index]).toContain(part);
  }
});

it('checks a code in two steps, one code at a time, and in emergency mode not at all', async () => {
  const { driver } = connect();
  const begin = (mark: string) => driver.beginMarkingCodeValidation(mark, cashier, 1, false);
  // Code '0' gets its answer without occupying the register, or KM-1 would be refused here as KM-2
  // is below.
  expect([await begin('0'), await begin('KM-1')]).toEqual(['SUCCESS', 'IN_PROGRESS']);
  await expect(begin('KM-2')).rejects.toThrow('другой код');
  expect(await driver.checkMarkingCodeValidationStatus()).toBe('SUCCESS');
  await driver.acceptMarkingCode();
  await driver.setKKTValidationStatus('FAILED');
  expect(await begin('KM-2')).toBe('FAILED');
  await driver.cancelMarkingCodeValidation();
  await driver.setKKTValidationStatus(null);
  await driver.toggleEmergencyMode(0);
  expect(await begin('KM-3')).toBe('SUCCESS');
});
