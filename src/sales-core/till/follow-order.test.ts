import { expect, test, vi } from 'vitest';
import type { ServiceCustomerOrder } from '#api/contract.ts';
import { emptyReceipt } from '#receipt/operations/document.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { followOrder } from './follow-order.ts';

const id = 'e951c4a9-41ac-5274-ad49-a4c0fd3c70df';
const prepaidSum = new Cash(fromKopecks(kopecks(50_000)));
const order = { customerOrderId: `M_${id}_CustomerOrder`, orderName: '00003', prepaidSum };
const receipt = withFields(emptyReceipt({ id: '1', uid: '1', lastName: 'Ким' }, true, true), order);

test.each([
  ['as it was', { prepaid: 50_000 }, undefined, 50_000],
  ['while the service is silent', undefined, undefined, 50_000],
  ['after its buyer has paid more', { prepaid: 70_000 }, /500,00.*700,00/, 70_000],
  ['after another till has sold it', { prepaid: 0, isSold: true }, /00003 уже продан/, 50_000],
  ['when it is gone and the cashier knows that', null, /00003 не продан/, 50_000],
  ['when it is gone and he knows better', null, undefined, 50_000, true],
])('an order is paid %s', async (_, now, told, prepaid, isMeant = false) => {
  const loadDeferredReceipt = vi.fn();
  const ask = async (asked: object) => now && ({ ...asked, ...now } as ServiceCustomerOrder);
  const edges = { orderNow: ask, askCashier: async () => isMeant };
  const advice = await followOrder(receipt, { loadDeferredReceipt }, edges).catch(({ message }: Error) => message);
  expect(advice).toEqual(told && expect.stringMatching(told));
  const [loaded = receipt] = (loadDeferredReceipt.mock.lastCall ?? []) as OfflineReceipt[];
  expect(loaded.prepaidSum.total.toNumber()).toBe(prepaid / 100);
});
