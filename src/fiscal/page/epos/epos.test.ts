import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { PayType } from '#shared/domain/receipt-rules.ts';
import { logger } from '#shared/logger/logger.ts';
import { maskSecrets } from '#shared/logger/mask.ts';
import { applySettings, createRetailSettings } from '#shared/page/settings/settings.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { startEposModule } from '../../../../stand-ins/epos/module.ts';
import type { FiscalReceiptRecord, PositionDetails, ReceiptDetailsUz, ReceiptPosition } from '../../records.ts';
import { send } from '../calls.ts';
import { calcBonusPoint } from './bonus.ts';
import { FRAGMENTS, getEposErrorCode, getEposErrorMessage, UZ_EPOS_ERROR_MESSAGES } from './errors.ts';

vi.mock('#shell/page/fetch.ts', () => ({ shellFetch: fetch }));
/**
 * `vi.mock` is lifted above the imports, so a spy that its factory uses must come from
 * `vi.hoisted`; a plain constant wouldn't be initialised yet.
 */
const relayed = vi.hoisted(() => vi.fn());
vi.mock('#bus/page/window.ts', () => ({
  createWindowTransport: () => ({ send: relayed, sendWithMeta: relayed, on: vi.fn() }),
}));

let module: Awaited<ReturnType<typeof startEposModule>>;
/**
 * The default is read at call time, so `use()` works only once `beforeAll` has set `module`.
 * Passing other settings replaces the module's own, hence the spreads in the tests.
 */
const use = (settings = module.settings) => applySettings(createRetailSettings({ country: 'uz', ...settings }));

beforeAll(async () => {
  module = await startEposModule();
});
afterAll(() => module.stop());
beforeEach(() => use());

/**
 * `price` is what the customer pays for one unit. Without `details` the price before discount
 * equals it, and without `codes` the position has no marks at all.
 */
const position = (price: number, quantity: number, details: PositionDetails = {}, codes: string[] = []) =>
  ({
    name: 'Non',
    price,
    quantity: String(quantity),
    paymentItemType: 'commodity',
    packagingType: { type: 'piece' },
    marks: codes.length > 0 ? { markType: 'MILK', marks: codes.map((value) => ({ value })) } : undefined,
    positionDetails: { priceWithoutDiscount: price, classCode: '01905', vatPercent: 12, ...details },
  }) as ReceiptPosition;

/**
 * A `payType` in the details, 0 included, moves the whole sum from cash to non-cash.
 */
function record(positions: ReceiptPosition[], details: Partial<ReceiptDetailsUz> = {}): FiscalReceiptRecord {
  const sum = positions.reduce((total, { price, quantity }) => total + Number(price) * Number(quantity), 0);
  const isByApp = details.payType !== undefined;
  return {
    receiptType: 'Sale',
    name: '1-1',
    cashier: { name: 'Karimova N.' },
    payment: { cash: isByApp ? '0' : String(sum), nonCash: isByApp ? String(sum) : '0', sum: String(sum) },
    prepaid: '0',
    amount: String(sum),
    positions,
    receiptDetails: { legalTitle: 'Nonvoy', inn: '302', address: 'Toshkent', ...details },
  };
}

/**
 * A call that succeeds becomes 'answered', so a missing failure shows up as a wrong code instead
 * of passing unnoticed.
 */
const codeOf = (call: Promise<unknown>) =>
  call.then(
    () => 'answered',
    ({ code }) => code,
  );

it('names a failure by what the module says of it', () => {
  for (const [fragment, code] of FRAGMENTS) expect(getEposErrorCode(`«${fragment}»!`)).toBe(code);
  // Each code must be found as itself, which fails if a name that is part of a longer one is moved
  // before it in the table.
  for (const code of Object.keys(UZ_EPOS_ERROR_MESSAGES)) expect(getEposErrorCode(`xato ${code}: 7`)).toBe(code);
  // The message holds two known fragments. The order of `FRAGMENTS` decides, not the position in
  // the text: the one about the balance stands earlier in the list.
  expect(getEposErrorCode('VAT6_NOT_ALLOWED, Недостаточно средств на счету')).toBe('INSUFFICIENT_BALANCE');
  expect([getEposErrorCode('nima?'), getEposErrorCode(undefined)]).toEqual(['ERROR_UNKNOWN', 'ERROR_UNKNOWN']);
  updateAppLanguage('uz');
  // Every object inherits `toString`, so a plain lookup would find a function there; an
  // own-property check has to fall back to the unknown error.
  expect(getEposErrorMessage('toString')).toContain('E-POS rad etdi');
  updateAppLanguage('ru');
});

it('tells a module out of reach, one that is broken and one that refuses apart', async () => {
  const textOf = () => send('readVersion').catch(({ code, msg }) => `${code}: ${msg}`);
  use({ ...module.settings, tokenEPOS: 'WRONG' });
  const refused = await textOf();
  module.control({ status: 500 });
  const broken = await textOf();
  // Nothing is expected to listen on this port, so the fetch itself fails. The receipt below is
  // sent under the same settings and gets the same reason, with the payment prefix of `saleEPS`
  // before it.
  use({ ...module.settings, urlEPOS: '127.0.0.1:1' });
  expect([await textOf(), broken, refused]).toEqual([
    expect.stringMatching(/^CASH_REGISTER_ERROR: .* не отвечает/),
    expect.stringMatching(/^E_POS_ERROR: .* ответил ошибкой/),
    expect.stringMatching(/^ERROR_FORMAT_TOKEN_INVALID: .*tokenEPOS/),
  ]);
  expect(await send('receipt', { rec: record([position(1, 1)], { payType: 0 }) }).catch(({ msg }) => msg)).toMatch(
    /^Оплата через приложение не прошла\. .* не отвечает/,
  );
});

it('keeps the module’s own words for the log', async () => {
  const logged = vi.spyOn(logger, 'error');
  module.control({ message: 'ФМ переполнен' });
  const failure = await send('readVersion').catch((failure: unknown) => failure);
  expect(failure).toMatchObject({ code: 'ERROR_UNKNOWN', msg: expect.stringContaining('причина неизвестна') });
  expect(JSON.stringify(maskSecrets(logged.mock.lastCall))).toContain('ФМ переполнен');
});

it('plays a shift: a sale in cash, one by an application on a closed report, and its return', async () => {
  expect(await send('findTCP', { address: '', port: '' })).toMatchObject({ name: 'E-POS', checkSize: '58' });
  await send('shift', { cashier: { name: '' } });
  // The second opening must resolve too: `shift` takes the answer that the report is already open
  // for success. Closing twice below works the same way.
  await send('shift', { cashier: { name: '' } });
  // Two pieces with two codes become two items of one piece. '0' stands for no code and is sent as
  // an empty label.
  const coded = position(4500, 2, { priceWithoutDiscount: 5000, discount: '500' }, ['code-1', '0']);
  const { lastdoc: first } = await send('receipt', { rec: record([coded, position(99.99, 0.5)]) });
  expect(first).toMatchObject({ num: '1', sum: '9049.995' });
  // The position without codes comes first although it was added last. Its price is 99.99 × 0.5 =
  // 49.995, rounded to 5000 tiyin, and its amount is 0.5 × 1000 = 500.
  expect(module.receipts[0]!.params.items).toMatchObject([
    { price: 5000, amount: 500, label: '' },
    { price: 500_000, discount: 50_000, amount: 1000, label: 'code-1', vat: (450_000 * 12) / 112 },
    { label: '' },
  ]);
  await send('printZ', { cashier: { name: '' } });
  await send('printZ', { cashier: { name: '' } });

  const payme = { payType: PayType.PAYME, qrToken: 'payme_token' };
  // The report is closed by now, so this sale passes only if `receipt` opens one and sends the
  // request again.
  const { lastdoc } = await send('receipt', { rec: record([position(150_000, 1)], payme) });
  expect(module.receipts[1]).toMatchObject({
    method: 'saleEPS',
    payType: 0,
    params: { receivedCash: 0, receivedCard: 0, receivedEps: 15_000_000 },
  });
  // The sale's `lastdoc` goes back in as `frDocUz`. The refund must then name exactly what the
  // module issued, including the date, which was reformatted on the way.
  const back = record([position(150_000, 1)], { payType: PayType.PAYME, frDocUz: lastdoc });
  await send('receipt', { rec: { ...back, receiptType: 'SaleReturn' } });
  expect(module.receipts[2]).toMatchObject({ method: 'refundEPS', refundInfo: module.receipts[1]!.info });
  expect(relayed).not.toHaveBeenCalled();
});

// In binary numbers 314.1 × 100 gives 31410.000000000004 and 1.001 × 1000 gives
// 1000.9999999999999; the module must get 31410 and 1001.
it('sends what is whole without the noise of binary numbers', async () => {
  const payme = { payType: PayType.PAYME, qrToken: 'payme_whole' };
  await send('receipt', { rec: record([position(314.1, 1)], payme) });
  await send('receipt', { rec: record([position(100, 1.001)]) });
  const [byApp, weighed] = module.receipts.slice(-2);
  expect([byApp!.params.receivedEps, weighed!.params.items[0]!.amount]).toEqual([31_410, 1001]);
});

it('sends nothing that it can’t put right, and nothing twice that the module has taken', async () => {
  const count = module.receipts.length;
  const { positionDetails: _, ...bare } = position(1, 1);
  expect(await codeOf(send('receipt', { rec: record([bare]) }))).toBe('ERROR_FIELD');
  const prepayment = { ...record([position(1, 1)]), receiptType: 'PrepaymentDeposit' } as const;
  await expect(send('receipt', { rec: prepayment })).rejects.toThrow('Method not implemented.');
  // The module takes this receipt but answers without its number. That failure must not lead to a
  // second sending, so the count grows by one for all three calls.
  module.control({ unnumbered: 1 });
  expect(await codeOf(send('receipt', { rec: record([position(1, 1)]) }))).toBe('RECEIPT_REGISTERED');
  expect(module.receipts).toHaveLength(count + 1);
});

it('answers what the module doesn’t know without asking it', async () => {
  const { length } = module.requests;
  await expect(send('printX', { cashier: { name: '' } })).rejects.toThrow('Method not implemented.');
  await send('cash', { cash: { value: 5, cashier: { name: '' }, isOutcome: false } });
  expect([await send('readSn'), await send('taxationTypes'), await send('fnNumber')]).toEqual([
    '123123123',
    [],
    undefined,
  ]);
  expect(module.requests).toHaveLength(length);
});

it('refuses before a card is charged what the module would refuse after it', async () => {
  await send('checkReceipt', { rec: record([position(1, 1)]) });
  const unclassed = position(1, 1, { classCode: undefined });
  expect(await codeOf(send('checkReceipt', { rec: record([unclassed]) }))).toBe('INCORRECT_CLASSCODE');
});

const spread = (rows: [price: number, quantity: number][], points: number) =>
  calcBonusPoint(rows.map(([price, quantity]) => position(price, quantity, { other: points }))).map(
    ({ price, positionDetails }) => [price, positionDetails!.other],
  );

it('spreads the points over the items and loses none', () => {
  // Points are split by unit price, not by the cost of the line: 3000 to 1000 gives 750 and 250,
  // whatever the quantities. In the next rows the point lost to rounding down goes to the first
  // item, and the dearer item comes first: 26 points over 200 and 50 are 20.8 and 5.2, so 21 and
  // 5.
  expect(spread([[3000, 2], [1000, 1]], 1000)).toEqual([[3000, 750], [1000, 250]]); // biome-ignore format: rows
  expect(spread([[100, 1], [100, 1], [100, 1]], 100)).toEqual([[100, 34], [100, 33], [100, 33]]); // biome-ignore format: rows
  expect(spread([[50, 1], [200, 1]], 26)).toEqual([[200, 21], [50, 5]]); // biome-ignore format: rows
  for (let seed = 1; seed < 2000; seed += 1) {
    // Gives repeatable values from 1 to `most`, so a failing seed can be run again. Seed 1 makes
    // three rows, 32 × 5, 49 × 6 and 66 × 7, with a total of 916 and 102 points.
    const next = (step: number, most: number) => 1 + ((seed * step) % most);
    const rows = Array.from({ length: next(7, 5) }, (_, row): [number, number] => [
      next(31 + row * 17, 997),
      next(13 + row, 9),
    ]);
    const total = rows.reduce((sum, [price, quantity]) => sum + price * quantity, 0);
    // At most the total, so there is always a way to place all the points.
    const points = next(101, total);
    const parts = calcBonusPoint(rows.map(([price, quantity]) => position(price, quantity, { other: points })));
    expect(parts.reduce((sum, { positionDetails }) => sum + Number(positionDetails!.other), 0)).toBe(points);
    for (const { price, quantity, positionDetails } of parts) {
      // A split by unit price alone could break this: 8000 points over 3000 × 1 and 1000 × 5 would
      // put 6000 on a line that costs 3000.
      expect(positionDetails!.other).toBeLessThanOrEqual(Number(price) * Number(quantity));
    }
  }
});
