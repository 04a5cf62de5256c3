/*
 * Checks what keeps marked goods from being sold: a price below the minimum, refused codes, a
 * missing keg, an opened pack at some registers, and a failed check that the cashier may overrule.
 * Each case fills a receipt in a test shop and reads the verdict of `markObstacle`, or the text of
 * `adviceOnMarks` or `findUnsellable`. As `markObstacle` takes the receipt alone, the keg and
 * register cases put their settings into the shared application context before they call it.
 */
import { expect, test, vi } from 'vitest';
import { Mark, Marks, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { decimal, openShop, pack, product } from '#receipt/test-shop.fixture.ts';
import type { ChzValidationData } from '#shared/domain/check-record.ts';
import { type ApplicationContext, createLocalSettings } from '#shared/domain/context.ts';
import type { Discount } from '#shared/domain/discount.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import { DEFAULT_LOCAL_SETTINGS } from '#shared/domain/local-settings.fixture.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import type { AskCashier } from '../ask-cashier.ts';
import { markObstacle } from './mark-obstacle.ts';
import { adviceOnMarks, findUnsellable } from './wait-for-marks.ts';

/**
 * The minimum is a bigint in kopecks, so 15_000n is 150.00.
 */
const chzCheckResult = { mark: 'code', status: 'OK', productInfo: { minPrice: 15_000n, quantity: null } } as const;
const checked = new Marks([new Mark({ value: 'code', status: 'SUCCESS', chzCheckResult })]);
const percent = (value: number): Discount => ({ type: 'PERCENT', value: decimal(value) });

// From 200, 15 percent off leaves 170, above the minimum of 150; a second 15 percent on the
// receipt brings it below. Water carries the same minimum in its check and falls far under it, yet
// passes: the limit depends on the mark type.
test.each([
  ['the discounts of row and receipt together', 'NCP', 15, 15, true],
  ['a discount that leaves enough', 'NCP', 15, 0, false],
  ['goods without a minimum price', 'WATER', 50, 50, false],
] as const)('nicotine is sold no cheaper than allowed: %s', async (_, markType, ofRow, ofReceipt, isRefused) => {
  const shop = openShop();
  const item = product({ price: 200, markType });
  await shop.addPosition(item, checked, undefined, undefined, undefined, percent(ofRow));
  await shop.selectDiscount(percent(ofReceipt));
  expect(markObstacle(shop.receipt())?.kind).toBe(isRefused ? 'too-cheap' : undefined);
});

// The limit itself is allowed, and one kopeck less is refused.
test.each([
  [199, undefined],
  [198.99, 'too-cheap'],
])('a pack of 17 pieces whose lowest price is 199,00 is sold for %s: %s', async (price, kind) => {
  const shop = openShop();
  // The price of a piece isn't a whole number of kopecks: 199 / 17 is about 11.7059. Rounded to
  // 11.71, both cases would come to 199.07 for the pack, and the kopeck between them would be
  // lost.
  const cigarillos = product({ price: price / 17, markType: 'OTP', partialDisposal: true, packs: [pack(17)] });
  const record = { ...chzCheckResult, productInfo: { minPrice: 19_900n, quantity: 17 } };
  const mark = new Mark({ value: 'code', status: 'SUCCESS', chzCheckResult: record });
  await shop.addPosition(cigarillos, new QuantityWithMark(decimal(17), [mark]));
  // The total has to be exact first, or the verdict below would say nothing about the limit.
  expect(shop.receipt().amount().toNumber()).toBe(price);
  expect(markObstacle(shop.receipt())?.kind).toBe(kind);
});

test('refused packs are told of at once, in whichever rows they are', async () => {
  const shop = openShop();
  const refused = { mark: 'code', status: 'INVALID', description: 'Код выведен из оборота' } as const;
  // The mark itself says SUCCESS; it is the INVALID inside its check result that refuses it.
  const markOf = (value: string) => new Mark({ value, status: 'SUCCESS', chzCheckResult: refused });
  const [water, shoes] = [product({ name: 'Вода', markType: 'WATER' }), product({ markType: 'SHOES' })];
  await shop.addPosition(water, new Marks([markOf('a'), markOf('b')]));
  await shop.addPosition(shoes, new Marks([markOf('c')]));
  // Three codes are refused in two rows: the text names the goods of the first and counts the
  // other two, 'b' and 'c', together.
  expect(adviceOnMarks(shop.receipt())).toBe('Вода и ещё 2: Код выведен из оборота. Уберите товар из чека.');
});

test('beer on tap is sold from a keg; an ordered one has to be chosen still', async () => {
  const shop = openShop({ remote: { isMarkingEnabled: true } });
  applicationContextService.updateApplicationContext(shop.host.ac as unknown as ApplicationContext);
  const beer = product({ markType: 'BEER_ALCOHOL', packagingType: PackagingType.OnTap });
  // A plain quantity carries no mark, so nothing tells which keg the half litre comes from.
  await shop.addPosition(beer, new Quantity(decimal(0.5)));
  expect(markObstacle(shop.receipt())?.kind).toBe('keg-missing');
});

test.each([
  ['a register that sells whole packs only', 'viki', 'refused'],
  ['one that sells parts', 'atol', undefined],
  ['no register', undefined, undefined],
])('pieces of an opened pack, once there is %s', async (_, type, kind) => {
  const shop = openShop();
  const cigarillos = product({ markType: 'OTP', partialDisposal: true, packs: [pack(20)] });
  // Two pieces of a pack of twenty: less than a whole pack, under one code.
  await shop.addPosition(cigarillos, new QuantityWithMark(decimal(2), [Mark.from('code')]));
  const fr = type && { settings: { vendor: type, config: { type } } };
  // Without a type `fr` stays undefined, which stands for a shop with no register.
  const localSettings = createLocalSettings({ ...DEFAULT_LOCAL_SETTINGS, fr: fr || undefined });
  const ac = { ...shop.host.ac, localSettings };
  applicationContextService.updateApplicationContext(ac as unknown as ApplicationContext);
  expect(markObstacle(shop.receipt())?.kind).toBe(kind);
});

test('what the fiscal register alone calls wrong is sold only if the cashier means it, who is asked once', async () => {
  let packs = 0;
  // Each call takes a fresh code unless one is given, so that an answer for one pack can't decide
  // the next case. The result pairs how often the cashier was asked with the advice; no advice
  // means that the sale may go on.
  const sell = async (status: string, check: Partial<ChzValidationData>, isMeant: boolean, value = `${++packs}`) => {
    const shop = openShop();
    const mark = new Mark({ value, status, chzCheckResult: { mark: value, status: 'UNKNOWN', ...check } });
    await shop.addPosition(product({ name: 'Вода', markType: 'WATER' }), new Marks([mark]));
    const asked = vi.fn(async () => isMeant);
    // The store never reports a change, so the verdict rests on the receipt as it is now.
    const store = { getState: shop.receipt, subscribe: () => () => undefined };
    const advice = await findUnsellable(store, () => {}, asked as unknown as AskCashier);
    return [asked.mock.calls.length, advice];
  };
  const refusal = 'Вода: код не прошёл проверку. Уберите товар из чека.';
  expect(await sell('FAILED', {}, false)).toEqual([1, refusal]);
  expect(await sell('FAILED', {}, true)).toEqual([1, undefined]);
  // The card was declined, and the customer pays in cash.
  expect(await sell('FAILED', {}, true, `${packs}`)).toEqual([0, undefined]);
  // An OK that was given offline doesn't outweigh the failure, so the cashier is asked; one given
  // online does, and nobody is.
  expect(await sell('FAILED', { status: 'OK', mode: 'OFFLINE' }, false)).toEqual([1, refusal]);
  expect(await sell('FAILED', { status: 'OK', mode: 'ONLINE' }, false)).toEqual([0, undefined]);
  // A timeout is no verdict on the code: the pack passes without a question, though this cashier
  // would have said no.
  expect(await sell('TIMEOUT_ERROR', {}, false)).toEqual([0, undefined]);
});
