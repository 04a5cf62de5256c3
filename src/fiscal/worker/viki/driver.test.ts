/*
 * Tests the Viki provider and driver over HTTP against a local service that plays the printer. The
 * service is started once and shared; through viki.control a test tells it what to answer, which
 * answer to drop and which request to fail. Its record of accepted codes shows what reached the
 * printer, so the tests compare it before and after or look at its last entry.
 */
import { afterAll, beforeEach, describe, expect, it } from 'vitest';
import { startVikiService, VIKI_PLANT_NUMBER } from '../../../../stand-ins/viki/service.ts';
import {
  DeviceNotFound,
  TaxationTypesNotReceivedOnConnectException,
  UnregisteredTaxationTypeException,
} from '../../errors.ts';
import type { ConnectionRecord } from '../../operations.ts';
import { FRLogger } from '../logger.ts';
import { VikiProvider } from './provider.ts';

const cashier = { name: 'Иванова И.' };
const provider = new VikiProvider(new FRLogger('VIKI'));
const viki = await startVikiService();
const connect = (config: ConnectionRecord['config'] = {}, requireTaxationTypes = false) =>
  provider.connectAsync({ address: '127.0.0.1', port: viki.port, config, requireTaxationTypes });
afterAll(() => viki.stop());

describe('connecting', () => {
  // Changes the shared object in place, so the running service sees it, and undoes the mask of 0
  // that a test below sets.
  beforeEach(() => Object.assign(viki.control, { tellsTaxation: true, taxationMask: 1 }));

  it('names the printer as asked, else as the service does', async () => {
    const device = async (config: ConnectionRecord['config']) => (await connect(config)).device;
    expect(await device({})).toEqual({
      config: `{"type":"viki","plantNumber":"${VIKI_PLANT_NUMBER}","deviceName":"Вики Принт 80"}`,
      fiscal: true,
      name: 'Вики Принт 80',
      port: `http://127.0.0.1:${viki.port}`,
      sn: VIKI_PLANT_NUMBER,
    });
    expect(await device({ plantNumber: VIKI_PLANT_NUMBER, deviceName: 'У окна' })).toMatchObject({ name: 'У окна' });
    // A plant number that the service doesn't list must not fall back to the first printer.
    await expect(device({ plantNumber: 'другой' })).rejects.toBe(DeviceNotFound);
  });

  it('refuses a printer without tax systems only where they are needed', async () => {
    viki.control.taxationMask = 0;
    await expect(connect({}, true)).rejects.toBe(TaxationTypesNotReceivedOnConnectException);
    // Without the requirement the connection stands with an empty list. What needs a tax system
    // fails later, while the state of the shift can still be read.
    const { driver } = await connect();
    expect(driver.taxationTypes).toEqual([]);
    const expense = driver.createExpenseReceipt({ receiptItems: [] }, cashier);
    await expect(expense).rejects.toBe(UnregisteredTaxationTypeException);
    expect(await driver.isOpenedShift).toBe(false);
  });

  it('is possible over the service alone', () => {
    expect(() => provider.connectTS()).toThrow('Подключение не поддерживается');
    expect(() => provider.findTCPFromTS()).toThrow('TCP подключение не поддерживается');
    expect(() => provider.connectUSBFromTS()).toThrow('USB подключение не поддерживается');
  });
});

// 11 has bits 0, 1 and 3 set and passes; 3 lacks bit 3 and fails; 10 lacks bit 0, so the check
// counts as not made. Reason 3 makes even a good 11 unknown.
it.each([
  [{ status: 11, reason: 0 }, 'SUCCESS'],
  [{ status: 3, reason: 0 }, 'FAILED'],
  [{ status: 10, reason: 0 }, 'UNKNOWN'],
  [{ status: 11, reason: 3 }, 'UNKNOWN'],
])('takes the check %j as %s and keeps the code', async (answer, verdict) => {
  viki.control.markStatuses = { KM: answer };
  const { driver } = await connect();
  const kept = viki.printer.acceptedCodes.length;
  expect(await driver.beginMarkingCodeValidation('KM', cashier, '2.000', false, 'шт', 0)).toBe(verdict);
  // One more code whatever the verdict: a failed or unknown one is accepted as well, or it would
  // hold up the next check.
  expect(viki.printer.acceptedCodes).toHaveLength(kept + 1);
});

it.each(['checkCodeMark', 'adoptCodeMark'])('goes on checking after a lost answer of %s', async (path) => {
  const { driver } = await connect();
  const check = (mark: string) => driver.beginMarkingCodeValidation(mark, cashier, 1, false);
  // 'before' and 'after' stand for the two moments of the loss, which leave the printer in
  // different states; the driver can't tell them apart.
  for (const when of ['before', 'after'] as const) {
    viki.control.dropNext = { path: `documents/purchase/${path}`, when };
    // Whether this check fails depends on which answer was lost, so either end is taken. What
    // counts is that KM-2 gets through.
    await check('KM-1').catch(() => undefined);
    expect(await check('KM-2')).toBe('SUCCESS');
    expect(viki.printer.acceptedCodes.at(-1)).toBe('KM-2');
  }
});

it('goes on checking after a check that failed, and clears what there is', async () => {
  const { driver } = await connect();
  viki.control.failNext = { path: 'documents/purchase/checkCodeMark', error: 97 };
  const check = (mark: string) => driver.beginMarkingCodeValidation(mark, cashier, 1, false);
  // Both are started without waiting for each other: the failure of the first must not take the
  // second with it.
  const [first, second] = await Promise.allSettled([check('KM-1'), check('KM-2')]);
  expect([first.status, second.status]).toEqual(['rejected', 'fulfilled']);
  await driver.clearMarkingCodeValidationResult();
  // The second call finds nothing to clear and must still succeed.
  await driver.clearMarkingCodeValidationResult();
  expect(viki.printer.acceptedCodes).toEqual([]);
});
