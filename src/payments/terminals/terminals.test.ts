/*
 * Checks the Unitodi driver over real network requests to a simulated terminal: what is sent, how
 * often, and what the caller learns about the money. Each test gets a new terminal and driver, but
 * remembered returns belong to the module and have to be cleared between tests. `terminal.control`
 * arms faults such as a busy or lost answer, `terminal.requests` keeps what arrived, and
 * `terminal.charged()` tells in kopecks what is still taken from the card. Pauses between attempts
 * are written to `waits` instead of being waited out.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { kopecks } from '#shared/domain/money.ts';
import { addLogOutput } from '#shared/logger/logger.ts';
import { createWebFetch } from '#shell/node/http.ts';
import { startTerminal } from '../../../stand-ins/unitodi/terminal.ts';
import { isPinpadConnection, PinpadVendorFacade } from './contract.ts';
import { createPinpads } from './page/create-pinpads.ts';
import { createSaleTerminal } from './sale-terminal.ts';
import { UnitodiDriver } from './unitodi/driver.ts';

let terminal: Awaited<ReturnType<typeof startTerminal>>;
let driver: UnitodiDriver;
const send = createWebFetch() as unknown as typeof fetch;
/**
 * Only `send` is needed here, so the cast lets the other dependencies be left out.
 */
const pinpads = createPinpads({ send } as Parameters<typeof createPinpads>[0]);
const { resetCacheRefunds, unitodiProvider } = pinpads;

/** The waits between attempts pass at once; what goes over the network takes its own time. */
const waits: number[] = [];
beforeEach(async () => {
  terminal = await startTerminal();
  driver = new UnitodiDriver(terminal.connection, send);
  waits.length = 0;
  // The real timer is taken before the stub replaces it; otherwise the stub would call itself.
  const { setTimeout: real } = globalThis;
  vi.stubGlobal('setTimeout', (callback: () => void, time = 0, ...rest: []) => {
    // Only whole seconds from 1000 to 5000 count as pauses. A timer of 250 or 8000 runs as it was
    // asked, so network limits keep their length.
    if (time % 1000 !== 0 || time === 0 || time > 5000) return real(callback, time, ...rest);
    waits.push(time);
    return real(callback, 0);
  });
});
afterEach(async () => {
  vi.unstubAllGlobals();
  // Without this a return remembered in one test could answer for the same reference number in the
  // next.
  resetCacheRefunds();
  await terminal.stop();
});

const operations = () => terminal.requests.map(({ operation }) => operation);

test('a terminal of yesterday works by its record alone', async () => {
  const { pinpadDevice } = await unitodiProvider.connect(terminal.connection);
  expect(pinpadDevice).toEqual({ connection: terminal.connection });
  const saved = { filename: 'unitodi', vendor: 'unitodi', connection: terminal.connection, device: pinpadDevice };
  // The trip through JSON leaves what a saved record can hold: plain data, with no methods or live
  // objects.
  const paid = await pinpads.driverOf(JSON.parse(JSON.stringify(saved)))!.payment({ id: 'a', amount: 1 });
  expect(paid).toMatchObject({ textResponse: 'ОДОБРЕНО', method: 'card', referenceNumber: expect.any(String) });
  expect(pinpads.driverOf(undefined)).toBeUndefined();

  // Both an address and a port are needed, and the port must be a string: the number 40101 is
  // turned down.
  const cases = [terminal.connection, { ...terminal.connection, port: 40101 }, { port: '1' }, null, 5];
  expect(cases.map(isPinpadConnection)).toEqual([true, false, false, false, false]);
  // The case of the name decides: 'Unitodi' gives 'PBF', 'unitodi' stays itself.
  expect(['Unitodi', 'unitodi'].map(PinpadVendorFacade.getVendor)).toEqual(['PBF', 'unitodi']);
});

test('every operation is asked as the protocol wants it', async () => {
  const log: unknown[] = [];
  onTestFinished(addLogOutput((record) => log.push(record)));
  // The spy lets the real timeouts through and only records their lengths.
  const limits = vi.spyOn(AbortSignal, 'timeout');
  onTestFinished(() => limits.mockRestore());
  const { referenceNumber, transactionId } = await driver.payment({ amount: 100.1 });
  const payment = { amount: 0.1, referenceNumber, transactionId };
  await driver.emergencyCancellation(payment);
  await driver.returnPayment({ ...payment, isSameShift: false });
  const slip = await driver.chequeCopy();
  const full = await driver.fullReport();
  await driver.shortReport();
  const revised = await driver.resultsRevise();
  await driver.testHostConnection();

  // These two fields go together only where money moves; printing and closing the batch name just
  // the receipt format.
  const money = { currency: '643', receiptFormat: 'utf8' };
  const ecrInfo = expect.objectContaining({ name: 'Касса Вармео', protocolVersion: '1.1.6' });
  const common = { ecrInfo, uid: expect.any(String) };
  // The strict comparison also catches extra fields: the refund must not carry the `trxId` that
  // the reversal has, and `terminalinfo` asks for no receipt format.
  expect(terminal.requests).toStrictEqual([
    { operation: 'sale', ...common, ...money, amount: '100.1' },
    { operation: 'customerreversal', ...common, ...money, amount: '0.1', referenceNumber, trxId: transactionId },
    { operation: 'refund', ...common, ...money, amount: '0.1', referenceNumber },
    { operation: 'print', ...common, receiptFormat: 'utf8' },
    { operation: 'print', ...common, receiptFormat: 'utf8', reportType: 'audit' },
    { operation: 'print', ...common, receiptFormat: 'utf8', reportType: 'summary' },
    { operation: 'closebatch', ...common, receiptFormat: 'utf8' },
    { operation: 'terminalinfo', ...common },
  ]);
  // Eight requests, eight different ids: none is used twice.
  expect(new Set(terminal.requests.map(({ uid }) => uid)).size).toBe(8);
  // Only where a customer may look for the card the cashier waits for minutes.
  expect(limits.mock.calls.map(([time]) => time / 1000)).toEqual([180, 180, 180, 8, 180, 180, 180, 8]);
  expect(slip.receiptData).toContain('ВОЗВРАТ');
  expect(JSON.stringify(log)).toContain('ОДОБРЕНО');
  // The slip holds card digits, and they must not reach the log, though the answer's text does.
  expect(JSON.stringify(log)).not.toContain('**** 4242');
  // 100.10 paid, less 0.10 cancelled and 0.10 returned, is 99.90.
  expect(full.receiptData).toContain('99.90');
  expect(revised).toMatchObject({ receiptData: expect.stringContaining('СВЕРКА'), textResponse: 'Операция одобрена' });
});

test('a busy terminal is asked five times, with longer and longer pauses', async () => {
  // Four busy answers and a fifth that succeeds give four pauses, the first of them already 2000.
  terminal.control({ busy: 4 });
  await driver.payment({ amount: 5 });
  expect(waits).toEqual([2000, 3000, 4000, 5000]);
  terminal.control({ busy: 9 });
  await expect(driver.payment({ amount: 5 })).rejects.toThrow(/^Терминал занят\. Если.+«Отмена» и повторите$/);
  // Five attempts for each payment. The second gave up while the terminal was still busy, so only
  // the first 5 roubles were charged.
  expect(operations()).toHaveLength(10);
  expect(terminal.charged()).toBe(500);
});

test('money comes back once for each return, however often it is asked', async () => {
  const { referenceNumber, transactionId } = await driver.payment({ amount: 30 });
  const half = { amount: 10, referenceNumber, transactionId, isSameShift: true };
  // The first two have the same terms and share one answer. The third differs in its amount while
  // the first still runs, so it is refused.
  const [first, second, other] = await Promise.allSettled([
    driver.returnPayment(half),
    driver.returnPayment(half),
    driver.returnPayment({ ...half, amount: 5 }),
  ]);
  expect(second).toEqual(first);
  expect(other).toMatchObject({ reason: { message: expect.stringContaining('уже идёт возврат'), isRefusal: true } });
  // The finished return is still remembered, so this sends nothing: 3000 less 1000 leaves 2000.
  await driver.returnPayment(half);
  expect(terminal.charged()).toBe(2000);

  // Once it is finished, the same terms mean a new return. The declined one isn't remembered
  // either, so it can be tried again below.
  await driver.returnPaymentFinish(half);
  terminal.control({ decline: 1 });
  await expect(driver.returnPayment(half)).rejects.toThrow(/^Операция отклонена$/);
  // The batch is closed: nothing to reverse any more.
  await driver.resultsRevise();
  await driver.returnPayment(half);
  await driver.returnPayment({ ...half, amount: 1 });
  // From 2000 went 1000 and then 100. Each of these returns tried a reversal first and went on to
  // a refund.
  expect(terminal.charged()).toBe(900);
  expect(operations().slice(-4)).toEqual(['customerreversal', 'refund', 'customerreversal', 'refund']);
  expect(waits).toEqual([5000, 5000]);
});

test('a sale hears whether money has moved, or that nobody knows', async () => {
  const edge = createSaleTerminal(driver, 'unitodi');
  const sum = kopecks(10_010);
  const request = { id: 'a', sum, direction: 'take' } as const;
  const paid = await edge.move(request);
  expect(paid).toMatchObject({ kind: 'moved', slip: { receiptData: expect.stringContaining('100.10') } });

  const origin = paid.kind === 'moved' ? paid.slip : undefined;
  const back = { id: 'b', sum: kopecks(5005), direction: 'give', origin } as const;
  expect(await edge.move(back)).toMatchObject({ kind: 'moved' });
  expect(await edge.move({ ...back, id: 'c', direction: 'undo' })).toMatchObject({ kind: 'moved' });
  // 10 010 kopecks less 5005 given back and 5005 undone leaves nothing, which is why the next
  // return is declined.
  expect(terminal.charged()).toBe(0);
  expect(await edge.move({ ...back, id: 'd' })).toEqual({
    kind: 'refused',
    advice: 'Операция отклонена. Сумма больше остатка',
  });
  expect(await edge.move({ ...back, id: 'e', origin: undefined })).toMatchObject({ kind: 'refused' });
  // Nothing was charged under a number that we know: the cashier gives the money back and says so.
  const byHand = { ...back, direction: 'undo', origin: undefined } as const;
  const advice = expect.stringContaining('в меню терминала');
  expect([await edge.move(byHand), await edge.ask(byHand)]).toEqual(
    Array(2).fill({ kind: 'unknown', advice, isByHand: true }),
  );

  // Either way the card is charged: once the answer is lost, once it comes without a number. Two
  // charges of 10 010 make the 20 020 below, and neither may be called a refusal.
  for (const fault of ['lose', 'unnumbered'] as const) {
    terminal.control({ [fault]: 1 });
    expect(await edge.move(request)).toMatchObject({ kind: 'unknown', advice: expect.stringContaining('списа') });
  }
  expect(await edge.ask(request)).toMatchObject({
    kind: 'unknown',
    advice: expect.stringMatching(/ОПЛАТА\n.+100\.10/),
  });
  expect(terminal.charged()).toBe(20_020);

  await terminal.stop();
  const unplugged = createSaleTerminal(
    new UnitodiDriver({ ipAddress: '255.255.255.255', port: '40101' }, send),
    'unitodi',
  );
  // No connection was made, so no operation can have begun: here the sale may say firmly that the
  // money hasn't moved.
  for (const gone of [edge, unplugged]) {
    expect(await gone.move(request)).toEqual({ kind: 'refused', advice: expect.stringContaining('деньги не списаны') });
    // The return needs some reference number, or it would be refused before it got to the network.
    expect(await gone.move({ ...request, direction: 'give', origin: { referenceNumber: '1' } })).toEqual({
      ...{ kind: 'refused', advice: expect.stringContaining('деньги не возвращены') },
    });
  }
  await expect(driver.testHostConnection()).rejects.toThrow('Проверьте адрес');
  // `afterEach` stops a terminal, so a running one has to stand here again.
  terminal = await startTerminal();
});
