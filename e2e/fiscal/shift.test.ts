import { afterAll, describe, expect, it } from 'vitest';
import { Decimal } from '#shared/domain/decimal.ts';
import { startVikiService } from '../../stand-ins/viki/service.ts';
import { calls, host } from './line.ts';
import { cashier, saleOf } from './sale.ts';

const { send } = calls;
const viki = await startVikiService();
afterAll(async () => {
  await host.terminateWorker();
  await viki.stop();
});

// The test register takes marked goods like the type that it names.
describe.each([
  ['test', 'pirit'],
  ['viki', 'viki'],
])('a shift on the register "%s"', (vendor, type) => {
  const paper = async () => (vendor === 'viki' ? viki.printer.paper : await send('sendLogs', {}));

  it('is worked from the opening to the Z report', async () => {
    await calls.makeFRprovider(vendor, []);
    const device = await send('connectAsync', { address: '127.0.0.1', port: viki.port, config: {} });
    expect(JSON.parse(device.config)).toMatchObject({ type });
    expect(await send('isOpenedShift')).toBe(false);
    expect(await send('shift', { cashier })).toMatchObject({ shiftNumber: '1', fiscalDocumentNumber: '1' });

    const sale = await calls.receipt(saleOf());
    // Receipts and documents are counted apart: the opening took document 1, so the first receipt
    // is document 2.
    expect(sale.lastdoc).toMatchObject({ num: '1', fiscalDocumentNumber: '2', fnNumber: await send('fnNumber') });
    await calls.receipt(saleOf({ receiptType: 'SaleReturn' }));
    const taxi = {
      name: 'Такси',
      quantity: new Decimal(1),
      price: new Decimal(50_000),
      uom: 'шт',
      type: 'услуга',
    } as const;
    await calls.createExpenseReceipt({ receiptItems: [taxi] }, cashier);
    await send('cash', { cash: { value: '1000.50', cashier, isOutcome: false } });
    // The amount may be text, as in the line above, or a number.
    await send('cash', { cash: { value: 500, cashier, isOutcome: true } });
    await send('printX', { cashier });
    // The sale, the return and the expense receipt make 3; cash put in or taken out and the X
    // report are no receipts.
    expect(await send('printZ', { cashier })).toMatchObject({ shiftNumber: '1', receiptsCount: 3 });
    expect(await send('isOpenedShift')).toBe(false);
    // One opening, three receipts, two movements of cash, the X report and the Z report: 1 + 3 + 2
    // + 1 + 1 = 8.
    expect(await paper()).toHaveLength(8);
  });
});
