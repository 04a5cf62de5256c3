/*
 * Checks how a final receipt becomes the record that goes to the fiscal register. Most cases share
 * sell, which builds one discounted, marked position in a test shop and pays for it, as a sale or
 * a return, on paper or not. The cases then vary the seller's settings, since these decide the VAT
 * and what is told of the buyer.
 */
import { expect, test } from 'vitest';
import { Mark, Marks, QuantityWithMark } from '#receipt/counters.ts';
import { createChildBasedOnArgs } from '#receipt/paid-sum.ts';
import { decimal, openShop, pack, product } from '#receipt/test-shop.fixture.ts';
import { LocalCounterparty } from '#shared/domain/counterparty.ts';
import { COUNTRIES } from '#shared/domain/country.ts';
import { MarkType } from '#shared/domain/goods.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { toReceiptRecord } from './receipt-record.ts';

const seller = { payerVat: true, vatRates: COUNTRIES.ru.vatRates, sendNameAndInn: true };

async function sell(isDemand = true, isOnPaper = true) {
  const shop = openShop();
  await shop.selectCounterparty(new LocalCounterparty({ id: 'M_1', name: 'ООО «Ромашка»', inn: '7707083893' }));
  const heets = product({
    price: 12.4,
    vat: 20,
    taxSystem: TaxSystem.PatentBased,
    paymentItemType: 'EXCISABLE_GOOD',
    markType: MarkType.OTP,
    partialDisposal: true,
    packs: [pack(20)],
  });
  // A counter with both a quantity and a mark, on goods that may be sold in parts, is the one case
  // in which toPosition fills packSize: five pieces out of a pack of 20.
  const counter = new QuantityWithMark(decimal('5.000'), [Mark.from('code')]);
  await shop.addPosition(heets, counter, undefined, 'pack-20');
  await shop.selectDiscount({ type: 'PERCENT', value: decimal(50) });
  const data = { reqId: 'r', reqTimestamp: 1 };
  // The bigint in minPrice can't be written by JSON.stringify, so the record may take only data
  // from this result, not productInfo.
  shop.updateMarkStatus('code', 'SUCCESS', {
    mark: 'code',
    status: 'OK',
    data,
    productInfo: { minPrice: 5n, quantity: 20 },
  });
  if (!isDemand) await shop.changeMode(false);
  // The gift card counts as prepaid: its 1 shows up in prepaid and stays out of the payment's sum
  // of 100 + 10 = 110.
  const card = { giftCard: { name: '1', status: 'CAN_BE_USED' }, paymentSum: decimal(1) };
  const paidSum = createChildBasedOnArgs(decimal(100), decimal(10), decimal(0), [card]);
  const contact = { type: 'PHONE', value: '+79161234567' } as const;
  return shop.createFinalReceipts(paidSum, shop.receipt().amount(), isOnPaper, contact)[0]!;
}

test('a paid receipt as the register prints it', async () => {
  const record = toReceiptRecord(await sell(), '1-1', seller);
  // Half off 12.4 gives the price 6.2, and five of them the amount 31; the price before the
  // discount stays in positionDetails.
  expect(record).toMatchObject({
    receiptType: 'Sale',
    taxationType: 'patent',
    payment: { cash: '100', nonCash: '10', sum: '110' },
    prepaid: '1',
    amount: '31',
    counterparty: { inn: '7707083893', name: 'ООО «Ромашка»', emailOrPhone: '+79161234567' },
    positions: [
      {
        price: '6.2',
        quantity: '5',
        vat: 'Vat20',
        paymentItemType: 'excise',
        packSize: '20',
        marks: { markType: 'OTP', marks: [{ value: 'code', chzCheckResult: { data: { reqId: 'r' } } }] },
        positionDetails: { priceWithoutDiscount: 12.4 },
      },
    ],
  });
  expect(record.isPaperless).toBeUndefined();
  // The record is paperless only where printing is off and a contact is there to receive the
  // receipt; sell gives the phone number.
  expect(toReceiptRecord(await sell(true, false), '1-1', seller).isPaperless).toBe(true);
  // It crosses the bus as JSON.
  expect(() => JSON.stringify(record)).not.toThrow();
});

test('a whole pack is named, as far as the register prints it', async () => {
  const shop = openShop();
  // With " (Упаковка 10)" the second name would have 120 + 14 = 134 characters, over the limit of
  // 128, so it is printed without the pack.
  const names = ['Сигареты', 'С'.repeat(120)];
  for (const [index, name] of names.entries()) {
    const barcode = `0460123456789${index}`;
    // The mark repeats the pack's 14-digit barcode after the GS1 prefix 01, and a serial number
    // follows 21.
    const tobacco = product({ name, markType: MarkType.TOBACCO, packs: [pack(10, barcode)] });
    await shop.addPosition(tobacco, new Marks([Mark.from(`01${barcode}210000001`)]));
  }
  const paidSum = createChildBasedOnArgs(shop.receipt().amount(), decimal(0), decimal(0), []);
  const [receipt] = shop.createFinalReceipts(paidSum, shop.receipt().amount(), true);
  const { positions } = toReceiptRecord(receipt!, '1-4', seller);
  expect(positions.map(({ name }) => name)).toEqual(['Сигареты (Упаковка 10)', names[1]]);
});

test('a return, for a shop without VAT that keeps its buyers to itself', async () => {
  const record = toReceiptRecord(await sell(false), '1-2', { ...seller, payerVat: false, sendNameAndInn: false });
  expect(record).toMatchObject({ receiptType: 'SaleReturn', positions: [{ vat: 'NoVat' }] });
  // Here toEqual passes over keys that are undefined, as inn and name are when the seller keeps
  // them back.
  expect(record.counterparty).toEqual({ emailOrPhone: '+79161234567' });
});

test('outside Russia the rate goes as it is, for other countries have others', async () => {
  const told = async (payerVat: boolean) => {
    const [position] = toReceiptRecord(await sell(), '1-3', { ...seller, payerVat, vatRates: 'any' }).positions;
    return [position!.vat, position!.positionDetails!.vatPercent];
  };
  // With any rate allowed, vat stays empty and the percentage travels in positionDetails; a seller
  // who pays no VAT leaves both empty.
  expect([await told(true), await told(false)]).toEqual([
    [undefined, 20],
    [undefined, undefined],
  ]);
});
