import { afterAll, expect, it, vi } from 'vitest';
import type { Globals } from '../src/page/globals.ts';
import { signIn } from './cashier.ts';
import { openShop } from './shop.ts';

declare const api: Globals['api'];

const shop = await openShop({ service: { goodsCount: 3000 } });
afterAll(shop.close);
const { service } = shop;

it('loads the shop once, through a power cut, and brings to the service what it could not take before another', async () => {
  let page = await shop.start();
  service.control({ faults: [{ path: 'entity/assortment?offsetId', fault: 'silence' }] });
  await signIn(page, {}, 'Товары: 1');
  await shop.register.kill();
  service.control({ faults: [] });
  service.requests.length = 0;
  page = await shop.start();
  await page.getByText('На связи').waitFor();
  const loads = () => service.requests.filter(({ name }) => /entity\/assortment\?(?!updatedFrom)/.test(name));
  expect(loads()).toHaveLength(2);

  service.control({ faults: [{ fault: 'drop' }] });
  const path = 'entity/advancepayment';
  await page.evaluate((request) => api.httpClientWithOfflineMode.post(request).then(() => undefined), {
    path,
    body: { meta: { id: 'advance-1' }, cashSum: 100 },
  });
  await shop.register.kill();
  service.control({ faults: [] });
  expect(service.documents.all(path)).toEqual([]);

  page = await shop.start();
  await page.getByText('На связи').waitFor();
  const arrived = () => expect(service.documents.all(path)).toMatchObject([{ syncId: 'advance-1', arrivals: 1 }]);
  await vi.waitFor(arrived);
  expect(loads()).toHaveLength(2);
});
