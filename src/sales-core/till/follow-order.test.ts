/*
 * Runs `followOrder` on one receipt, whose order of two units was prepaid with 500,00, against
 * made-up answers of the service and the cashier. Each case checks what the cashier is told, be it
 * advice or the message of a failure, and which prepayment the receipt is left with.
 */
import { expect, test, vi } from 'vitest';
import type { ServiceCustomerOrder } from '#api/contract.ts';
import { emptyReceipt } from '#receipt/operations/document.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { followOrder } from './follow-order.ts';

const id = 'e951c4a9-41ac-5274-ad49-a4c0fd3c70df';
const prepaidSum = new Cash(fromKopecks(kopecks(50_000)));
/**
 * 43 800 kopecks for two make 219,00 apiece, the default price in `berries`: so `berries(2)`
 * counts as unchanged, and six come to 1 314,00.
 */
const ordered = [{ id: 'berries', name: 'Брусника', quantity: new Decimal(2), sum: kopecks(43_800) }];
const order = { customerOrderId: `M_${id}_CustomerOrder`, orderName: '00003', prepaidSum, ordered };
const receipt = withFields(emptyReceipt({ id: '1', uid: '1', lastName: 'Ким' }, true, true), order);
const berries = (quantity: number, price = 21_900) => ({
  prepaid: 50_000,
  positions: [{ goodId: 'berries', quantity, price }],
});

test.each([
  ['as it was', berries(2), undefined],
  ['while the service is silent', undefined, /^Сервис не отвечает/],
  ['after its buyer has paid more', { ...berries(2), prepaid: 70_000 }, /^Предоплата.*500,00.*700,00\.$/, 70_000],
  ['after he has ordered more', berries(6), /^Заказ изменился.* 6 × .* на 1 314,00\.$/],
  ['after its price was lowered', berries(2, 20_000), /^Заказ изменился.* 2 × .* на 400,00\.$/],
  ['after he has ordered something else', { ...berries(2), positions: [] }, /^Заказ изменился.* 0 × Брусника/],
  ['after another till has sold it', { prepaid: 0, isSold: true }, /00003 уже продан/],
  ['when it is gone and the cashier knows that', null, /00003 не продан/],
  ['when it is gone and he knows better', null, undefined, 50_000, true],
])('an order is paid %s', async (_, now, told, prepaid = 50_000, isMeant = false) => {
  const loadDeferredReceipt = vi.fn();
  const edges = {
    // `undefined` (no answer) and `null` (no such order) pass through as they are, since
    // `followOrder` treats them differently.
    orderNow: async (asked: object) => now && ({ ...asked, ...now } as ServiceCustomerOrder),
    orderRows: async ({ positions }: ServiceCustomerOrder) => positions.map((position) => ({ position })),
    askCashier: async () => isMeant,
  };
  // A failure's message takes the place of the advice, so that both are matched alike.
  const advice = await followOrder(receipt, { loadDeferredReceipt }, edges).catch(({ message }: Error) => message);
  expect(advice?.replaceAll('\u00a0', ' ')).toEqual(told && expect.stringMatching(told));
  // Without a reload the first receipt stands: a sold order leaves its 50 000 kopecks alone,
  // though the service names 0.
  const [loaded = receipt] = (loadDeferredReceipt.mock.lastCall ?? []) as OfflineReceipt[];
  expect(loaded.prepaidSum.total.toNumber()).toBe(prepaid / 100);
});
