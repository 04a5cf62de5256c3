import { afterAll, expect, it, vi } from 'vitest';
import type { Globals } from '../src/page/globals.ts';
import { startService } from '../stand-ins/service/service.ts';
import { signIn } from './cashier.ts';
import { type Register, startRegister } from './register.ts';

declare const api: Globals['api'];

let service: Awaited<ReturnType<typeof startService>>;
let register: Register;

afterAll(async () => {
  await register.stop();
  await service.stop();
});

it('loads the shop once, through a power cut, and brings to the service what it could not take before another', async () => {
  service = await startService({ goodsCount: 3000 });
  register = await startRegister({ settings: { apiHostname: service.host } });
  service.control({ faults: [{ path: 'entity/assortment?offsetId', fault: 'silence' }] });
  await signIn(register.page, {}, 'Товары: 1');
  await register.kill();
  service.control({ faults: [] });
  service.requests.length = 0;
  register = await startRegister({ folder: register.folder });
  await register.page.getByText('На связи').waitFor();
  const loads = () => service.requests.filter(({ name }) => /entity\/assortment\?(?!updatedFrom)/.test(name));
  expect(loads()).toHaveLength(2);

  service.control({ faults: [{ fault: 'drop' }] });
  const path = 'entity/advancepayment';
  await register.page.evaluate((request) => api.httpClientWithOfflineMode.post(request).then(() => undefined), {
    path,
    body: { meta: { id: 'advance-1' }, cashSum: 100 },
  });
  await register.kill();
  service.control({ faults: [] });
  expect(service.documents.all(path)).toEqual([]);

  register = await startRegister({ folder: register.folder });
  await register.page.getByText('На связи').waitFor();
  const arrived = () => expect(service.documents.all(path)).toMatchObject([{ syncId: 'advance-1', arrivals: 1 }]);
  await vi.waitFor(arrived, { timeout: 20_000 });
  expect(loads()).toHaveLength(2);
});
