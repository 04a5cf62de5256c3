// Before anything looks for the shell that it stands in for.
import '../fiscal/line.ts';
import { describe, expect, it, vi } from 'vitest';
import { followConnections } from '#fiscal/page/connection.ts';
import type { FiscalReceiptRecord } from '#fiscal/records.ts';
import { createRegisterCheck } from '#marking/validation-queue/register-check.ts';
import { createRegisterQueue } from '#marking/validation-queue/validation-queue.fixture.ts';
import type { ValidationQueue } from '#marking/validation-queue/validation-queue.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { calls, host } from '../fiscal/line.ts';
import { createManager, makers } from '../fiscal/makers.ts';
import { cashier, saleOf } from '../fiscal/sale.ts';

/** Of each pack so many are sold, or it is sold whole. */
type Goods = { code: string; quantity?: number; packSize?: number };

/**
 * Makes a sale of the given goods at 10 each, out of the sample's first position. A missing pack
 * size stays undefined instead of becoming a string.
 */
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

// Each vendor runs the same scenarios on one manager, two queues and one map of statuses. Only the
// first test connects, so the others need it to have run; `begin` clears what the test before
// left.
describe.each(Object.entries(makers))('a register %s', (vendor, { paper, address }) => {
  const manager = createManager();
  const check = createRegisterCheck(manager.send, () => cashier);
  // Both queues work through the same register check, as a receipt and a keg's window do that
  // share one device.
  const createQueue = () =>
    createRegisterQueue({ ...check.collaborators, ensureShift: () => manager.send('ensureShift', { cashier }) });
  const [ofSale, ofKeg] = [createQueue(), createQueue()];
  const statuses = new Map<string, string>();

  const add = (queue: ValidationQueue, ...goods: Goods[]) =>
    void queue.addMarks({
      marks: goods.map(({ code, quantity = 1, packSize }) => ({
        mark: code,
        quantity: new Decimal(quantity),
        packQuantity: packSize ? new Decimal(packSize) : undefined,
        checkCHZ: false,
      })),
      isRefund: false,
      // Only the latest status of a code is kept, so INITIAL after SUCCESS means that it is being
      // checked anew.
      sendResult: (code, status) => void statuses.set(code, status),
    });
  // The set must be exactly SUCCESS, so an empty map keeps it waiting as well.
  const checked = () =>
    vi.waitFor(() => expect(new Set(statuses.values())).toEqual(new Set(['SUCCESS'])), { timeout: 20_000 });

  async function begin() {
    // Old statuses go first: a leftover SUCCESS would end the next `checked` too early.
    statuses.clear();
    await manager.clearMarkingCodeValidationResult();
    await Promise.all([ofSale.clean(), ofKeg.clean()]);
  }
  /** Answers what the paper says behind each code. */
  async function print(...goods: Goods[]) {
    await calls.receipt(recordOf(goods));
    // Takes what follows the code up to the end of its line: an empty string if nothing does,
    // undefined if the code isn't on the paper, which fails for every vendor.
    return goods.map(({ code }) => paper().at(-1)!.split(code)[1]?.split('\n')[0]?.trim());
  }
  // The older ATOL checks no codes, and prints them.
  const verdict = vendor === 'atol' ? '' : expect.stringMatching(/^проверен/);

  it('that is connected anew in the middle of a receipt checks the codes that are on it', async () => {
    await manager.connect(address);
    // The check starts over before the queues hand in their codes again. `stop` at the end keeps
    // this from helping the next test.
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
    // Read without waiting: by the time `connect` is done, the followers have already set codes
    // back.
    expect([...statuses.values()]).toContain('INITIAL');
    await checked();
    await host.terminateWorker();
    // The call after the worker's end brings a new one up, and with it the connection that the
    // followers hear of.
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
    // Nobody follows the connections in this test, so no queue checks again. The verdicts on the
    // paper can only come from the receipt's own check before it prints.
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
    // Sold over contained, in the order of the goods: 5 of 10, then 5 of 20.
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
    // The pause has to fall into a check that is under way, so D1 must have left its first status.
    await vi.waitFor(() => expect(statuses.get('D1')).not.toBe('INITIAL'));
    // The window of the keg lets the receipt's codes rest.
    ofSale.pause();
    await vi.waitFor(() => expect(statuses.get('KEG')).toBe('SUCCESS'), { timeout: 20_000 });
    // Cleaning the keg's queue must not wipe the results of D1 to D3, which the printed verdicts
    // prove.
    await ofKeg.clean();
    ofSale.resume();
    await checked();
    expect(await print(...goods)).toEqual([verdict, verdict, verdict]);
  });
});
