/*
 * Drives the page's fiscal calls with the window transport replaced by one spy, so whatever would
 * leave the page over the bus ends up in `sent`. The country in the settings decides the way:
 * under "uz" the calls go to the E-POS client and leave the spy untouched. Settings outlive a
 * test, and the last two rely on the country set before them, so their order matters.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { Decimal } from '#shared/domain/decimal.ts';
import { logger } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { applySettings, createRetailSettings } from '#shared/page/settings/settings.ts';
import { layUnderRequests } from '#shell/page/fetch.ts';
import { DeviceNotFound } from '../errors.ts';
import type { FiscalReceiptRecord, ReceiptPosition } from '../records.ts';
import { createExpenseReceipt, makeFRprovider, receipt, send } from './calls.ts';

/**
 * Hoisted because `vi.mock` runs before the imports, and its factory needs the spy by the time
 * calls.ts builds its client on loading.
 */
const sent = vi.hoisted(() => vi.fn(async (..._call: unknown[]): Promise<unknown> => undefined));
vi.mock('#bus/page/window.ts', () => ({
  // Both ways of sending share the spy; a call with meta is recorded as channel and method, then
  // meta, then payload.
  createWindowTransport: () => ({ send: sent, sendWithMeta: sent, on: vi.fn() }),
}));
// Clears the recorded calls only and keeps the default answer; the counts and `calls[0]` below
// depend on it.
beforeEach(() => sent.mockClear());

const workstationWith = (remoteSettings: object) =>
  applicationContextService.updateApplicationContext({ remoteSettings } as never);

// Marking and the "esp" mode are both needed for the flag. In the second row the flag stays true
// though there are no special libraries, and the plain ones are used.
it.each([
  [{ isMarkingEnabled: true, piotSettings: { mode: 'esp' } }, ['esp'], ['esp'], true],
  [{ isMarkingEnabled: true, piotSettings: { mode: 'esp' } }, undefined, ['plain'], true],
  [{ isMarkingEnabled: true, piotSettings: { mode: 'base' } }, ['esp'], ['plain'], false],
  [{ isMarkingEnabled: false, piotSettings: { mode: 'esp' } }, ['esp'], ['plain'], false],
])('chooses the libraries for %j', async (remoteSettings, espLibpaths, libpaths, isESPPIoTEnabled) => {
  workstationWith(remoteSettings);
  await makeFRprovider('atol10', ['plain'], espLibpaths);
  const correlation = { correlationId: expect.any(String) };
  expect(sent).toHaveBeenCalledWith('fr-driver:makeFRprovider', correlation, {
    vendorType: 'atol10',
    libpaths,
    isESPPIoTEnabled,
  });
});

it('waits for no fiscal module that hangs, but for the receipt that a customer is still paying', async () => {
  // The fake clock has to be in place before the calls start, or their limits would run on real
  // time.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  applySettings(createRetailSettings({ country: 'uz' }));
  // Requests never settle, so nothing but a time limit can end a call.
  onTestFinished(layUnderRequests(() => new Promise(() => {})));
  const ends = vi.fn();
  // Both outcomes go to `ends`, so the receipt would show up there whichever way it finished.
  void receipt({ receiptType: 'Sale', positions: [], cashier: {}, payment: {} } as unknown as FiscalReceiptRecord).then(
    ends,
    ends,
  );
  send('shift', { cashier: { name: '' } }).catch(({ msg }) => ends(msg));
  send('printZ', { cashier: { name: '' } }).catch(({ msg }) => ends(msg));
  const silent = [expect.stringContaining('E-POS не отвечает')];
  await vi.advanceTimersByTimeAsync(10_000);
  expect(ends.mock.calls).toEqual([silent]);
  // Its report goes to the tax office.
  await vi.advanceTimersByTimeAsync(20_000);
  // 10,000 + 20,000 ms reaches the 30,000 that `printZ` is given; the receipt is still pending and
  // adds no third entry.
  expect(ends.mock.calls).toEqual([silent, silent]);
});

it('asks a register that hangs for its state no longer than half a minute, and lets it print as long as it takes', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  applySettings(createRetailSettings({ country: 'ru' }));
  // The two endless answers are used up in call order: the first by `isOpenedShift`, the second by
  // `printX`.
  sent.mockReturnValueOnce(new Promise(() => {})).mockReturnValueOnce(new Promise(() => {}));
  const ends = vi.fn();
  send('isOpenedShift').catch(ends);
  send('printX', { cashier: { name: '' } }).catch(ends);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(ends.mock.calls).toEqual([[DeviceNotFound]]);
});

it('follows the country of the moment', async () => {
  applySettings(createRetailSettings({ country: 'uz' }));
  // The answer comes without the bus, and the switch to "kz" works at once because the country is
  // read at each call, not on loading.
  expect(await send('readSn')).toBe('123123123');
  expect(sent).not.toHaveBeenCalled();
  applySettings(createRetailSettings({ country: 'kz' }));
  await send('readSn');
  expect(sent).toHaveBeenCalledOnce();
});

it('sends the decimals of an expense as plain texts', async () => {
  // As JavaScript numbers both values would print with an exponent, 1e+21 and 1e-7.
  const item = {
    name: 'x',
    uom: 'шт',
    type: 'товар' as const,
    price: new Decimal('1e21'),
    quantity: new Decimal('1e-7'),
  };
  await createExpenseReceipt({ receiptItems: [item] }, { name: 'И.' }, 'osn');
  expect(sent.mock.calls[0]?.[2]).toMatchObject({
    formData: { receiptItems: [{ price: `1${'0'.repeat(21)}`, quantity: '0.0000001' }] },
  });
});

it('sends a receipt with an unchecked code, and tells the log whose', async () => {
  const info = vi.spyOn(logger, 'info');
  // Each boolean makes one code, and false leaves it without a check result.
  const position = (name: string, ...checked: boolean[]): ReceiptPosition => ({
    name,
    price: 1,
    quantity: 1,
    paymentItemType: 'commodity',
    packagingType: { type: 'piece' },
    marks: {
      markType: 'MILK',
      marks: checked.map((done, index) => ({
        value: `KM-${index}`,
        chzCheckResult: done ? { data: { reqId: 'R', reqTimestamp: 1 } } : undefined,
      })),
    },
  });
  // The search stops at the first position with an unchecked code: "second" is logged with both
  // its codes, even the checked one, and "third" not at all.
  const positions = [position('first', true), position('second', true, false), position('third', false)];
  await receipt({ positions, payment: { sum: 3 } } as FiscalReceiptRecord);
  expect(
    // Between the line before the receipt and the one with its answer.
    info.mock.calls.slice(1, -1).map(([message, detail]) => [message, (detail as { value?: string }).value ?? detail]),
  ).toEqual([
    ['Позиция чека:', 'second'],
    ['КМ 1:', 'KM-0'],
    ['КМ 2:', 'KM-1'],
  ]);
  expect(sent).toHaveBeenCalledOnce();
});
