// Before anything looks for the shell that it stands in for.
import '../fiscal/line.ts';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { afterAll, describe, expect, it, vi } from 'vitest';
import { followConnections, type RegisterConnection } from '#fiscal/page/connection.ts';
import type { FiscalReceiptRecord } from '#fiscal/records.ts';
import { createRegisterCheck } from '#marking/validation-queue/register-check.ts';
import { ValidationQueue } from '#marking/validation-queue/validation-queue.ts';
import { createFrDriverManager } from '#sales-core/till/register/fr-driver-manager.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { PlayedRegister } from '../../stand-ins/native/register.ts';
import { startVikiService } from '../../stand-ins/viki/service.ts';
import { calls, host, thread } from '../fiscal/line.ts';
import { cashier, saleOf } from '../fiscal/sale.ts';
import { newFolder, playRegisters } from '../register.ts';

const memory = join(newFolder(), 'memory');
thread.start = (workerData) =>
  new Worker(join(import.meta.dirname, '../../dist/frWorker.js'), {
    workerData,
    env: { ...process.env, ...playRegisters(memory) },
    stdout: true,
    stderr: true,
  });
const viki = await startVikiService();
afterAll(async () => {
  await host.terminateWorker();
  await viki.stop();
});

function native(vendor: string, library: string) {
  const register = new PlayedRegister(`${memory}-${library}.json`);
  const connection: RegisterConnection = { way: 'port', port: 'COM3', speed: '115200' };
  return { vendor, connection, libpaths: [`/opt/${library}`], paper: () => register.memory.paper };
}
const MAKERS = [
  native('atol10', 'libfptr10'),
  native('pirit', 'PiritLib'),
  {
    vendor: 'viki',
    connection: { address: '127.0.0.1', port: viki.port, config: {} },
    libpaths: [],
    paper: () => viki.printer.paper,
  },
  // It checks no codes, and prints them.
  native('atol', 'libfptr'),
];

/** Of each pack so many are sold, or it is sold whole. */
type Goods = { code: string; quantity?: number; packSize?: number };

function recordOf(goods: readonly Goods[]): FiscalReceiptRecord {
  const [position] = saleOf().positions;
  return saleOf({
    positions: goods.map(({ code, quantity = 1, packSize }) => ({
      ...position!,
      price: '10',
      quantity: String(quantity),
      packSize: packSize && String(packSize),
      marks: { markType: 'OTP', marks: [{ value: code }] },
    })),
  });
}

describe.each(MAKERS)('a register $vendor', ({ paper, ...address }) => {
  const settings: { fr?: FiscalRegisterInfo } = {};
  const manager = createFrDriverManager({
    loadLocalSettings: () => settings,
    updateFr: async (fr: FiscalRegisterInfo | undefined) => void Object.assign(settings, { fr }),
  } as unknown as Parameters<typeof createFrDriverManager>[0]);
  const check = createRegisterCheck(manager.send, () => cashier);
  const [ofSale, ofKeg] = [createQueue(), createQueue()];
  const statuses = new Map<string, string>();
  const isChecking = address.vendor !== 'atol';

  function createQueue() {
    return new ValidationQueue({
      ...check.collaborators,
      ensureShift: () => manager.send('ensureShift', { cashier }),
      getMarksChecker: () => undefined,
      checkSendMarksToChestnyZnak: () => false,
      config: { getCheckMinPriceTypes: () => [] },
      settings: { customValidationStatus: null },
      getProductByMark: () => null,
      analytics: { send: async () => {} },
    });
  }
  const add = (queue: ValidationQueue, ...goods: Goods[]) =>
    void queue.addMarks({
      marks: goods.map(({ code, quantity = 1, packSize }) => ({
        mark: code,
        quantity: new Decimal(quantity),
        packQuantity: packSize ? new Decimal(packSize) : undefined,
        checkCHZ: false,
      })),
      isRefund: false,
      sendResult: (code, status) => void statuses.set(code, status),
    });
  const checked = () =>
    vi.waitFor(() => expect(new Set(statuses.values())).toEqual(new Set(['SUCCESS'])), { timeout: 20_000 });

  async function begin() {
    statuses.clear();
    await manager.clearMarkingCodeValidationResult();
    await Promise.all([ofSale.clean(), ofKeg.clean()]);
  }
  /** Answers what the paper says behind each code. */
  async function print(...goods: Goods[]) {
    await calls.receipt(recordOf(goods));
    return goods.map(({ code }) => paper().at(-1)!.split(code)[1]?.split('\n')[0]?.trim());
  }
  const verdict = isChecking ? expect.stringMatching(/^проверен/) : '';

  it('that is connected anew in the middle of a receipt checks the codes that are on it', async () => {
    await manager.connect(address);
    const stop = followConnections(() => {
      check.beginAnew();
      ofSale.checkInRegisterAgain();
      ofKeg.checkInRegisterAgain();
    });
    await begin();
    const goods = [{ code: 'A1' }, { code: 'A2' }, { code: 'A3' }];
    add(ofSale, ...goods);
    await checked();
    // The cashier chooses it again, then it is lost and comes back by itself.
    await manager.connect(address);
    expect([...statuses.values()]).toContain('INITIAL');
    await checked();
    await host.terminateWorker();
    await manager.send('isOpenedShift');
    expect([...statuses.values()]).toContain('INITIAL');
    await checked();
    expect(await print(...goods)).toEqual([verdict, verdict, verdict]);
    stop();
  });

  it('that is lost while the customer pays checks them before it prints', async () => {
    await begin();
    const goods = [{ code: 'B1' }, { code: 'B2' }];
    add(ofSale, ...goods);
    await checked();
    await host.terminateWorker();
    await manager.send('memstate');
    expect(await print(...goods)).toEqual([verdict, verdict]);
  });

  it('hears how much of a pack is sold, and how much is in it', async () => {
    await begin();
    const goods = [
      { code: 'C1', quantity: 5, packSize: 10 },
      { code: 'C2', quantity: 5, packSize: 20 },
    ];
    add(ofSale, ...goods);
    await checked();
    await print(...goods);
    expect(
      paper()
        .at(-1)!
        .match(/5\/\d+/g),
    ).toEqual(['5/10', '5/20']);
  });

  it('loses no code while a keg is checked beside the receipt', async () => {
    await begin();
    const goods = [{ code: 'D1' }, { code: 'D2' }, { code: 'D3' }];
    add(ofSale, ...goods);
    add(ofKeg, { code: 'KEG' });
    await vi.waitFor(() => expect(statuses.get('D1')).not.toBe('INITIAL'));
    // The window of the keg lets the receipt's codes rest.
    ofSale.pause();
    await vi.waitFor(() => expect(statuses.get('KEG')).toBe('SUCCESS'), { timeout: 20_000 });
    await ofKeg.clean();
    ofSale.resume();
    await checked();
    expect(await print(...goods)).toEqual([verdict, verdict, verdict]);
  });
});
