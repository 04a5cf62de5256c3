import { afterAll, expect, it, vi } from 'vitest';
import type { Bridge } from '../src/page/bridge.ts';
import { startService } from '../stand-ins/service/service.ts';
import { signIn } from './cashier.ts';
import { type Register, startRegister } from './register.ts';

declare const api: Bridge['api'];

let service: Awaited<ReturnType<typeof startService>>;
let register: Register;

afterAll(async () => {
  await register.stop();
  await service.stop();
});

it('loads the shop once, and brings to the service after a power cut what it could not take before', async () => {
  service = await startService({ goodsCount: 3000 });
  register = await startRegister({ settings: { apiHostname: service.host } });
  await signIn(register.page);
  const loads = () => service.requests.filter(({ name }) => /entity\/assortment\?(?!updatedFrom)/.test(name)).length;
  expect(loads()).toBe(3);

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
  expect(loads()).toBe(3);
});
