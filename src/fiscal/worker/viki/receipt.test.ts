/*
 * Checks the bodies sent to the Viki service and the reading of its answer to a purchase. Receipts
 * first go through receiptDocument or expenseDocument, as the mapper takes a prepared document and
 * not the raw record, so these tests also cover how positions are split into lines and how
 * settlement is chosen. The fixtures are shared: each test spreads its own changes over the same
 * receipt or position and leaves the originals untouched.
 */
import { expect, it } from 'vitest';
import { Decimal } from '#shared/domain/decimal.ts';
import { MarkType } from '#shared/domain/goods.ts';
import { kopecks } from '#shared/domain/money.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { InvalidVatException, ReceiptStateUnknownException, UnregisteredTaxationTypeException } from '../../errors.ts';
import type { FiscalReceiptRecord, ReceiptPosition } from '../../records.ts';
import { expenseDocument, receiptDocument } from '../register/document.ts';
import { mapCashToDrawerOperationBody, mapFRReceiptToPurchaseBody, mapPurchaseResponseToReceipt } from './receipt.ts';

const bread: ReceiptPosition = {
  name: 'Хлеб',
  price: '45.5',
  quantity: '2',
  uom: 'шт',
  vat: 'Vat10',
  paymentItemType: 'commodity',
  packagingType: { type: 'piece' },
};
/**
 * Puts the given codes on a copy of the bread position; the change may set a quantity that differs
 * from the number of codes.
 */
const marked = (values: string[], change: Partial<ReceiptPosition>) => ({
  ...bread,
  ...change,
  marks: { markType: MarkType.SHOES, marks: values.map((value) => ({ value })) },
});
/**
 * Three shoes carry two codes, so one is left without. The article has 17 digits, then a character
 * that takes two UTF-16 units, then two more digits, which places the 18-character limit right
 * after the wide one. The counterparty has an empty name, so no buyer is expected in the body.
 */
const receipt: FiscalReceiptRecord = {
  receiptType: 'Sale',
  name: '00001',
  cashier: { name: 'Иванова И.' },
  payment: { cash: '50', nonCash: '100.5', sum: '150.5' },
  prepaid: '40',
  amount: '190.5',
  counterparty: { inn: '7707083893', name: '', emailOrPhone: '+79990001122' },
  positions: [bread, marked(['KM-1', 'KM-2'], { quantity: '3', price: '33', article: '12345678901234567𝟖90' })],
};
/**
 * The second argument lists the tax systems registered in the device; the receipt names none
 * itself, and the body gets its sno from this list.
 */
const bodyOf = (change: Partial<FiscalReceiptRecord> = {}, registered: FiscalTaxationType[] = ['usnIncome']) =>
  mapFRReceiptToPurchaseBody(receiptDocument({ ...receipt, ...change }, registered));
/**
 * Shows the value as it would travel: members that are undefined disappear.
 */
const json = (value: unknown) => JSON.parse(JSON.stringify(value));

it('makes the purchase of a mixed receipt, whether its decimals are texts or numbers', () => {
  const body = bodyOf();
  const line = { unit_price: 33, nds: 'NDS_10', measure: 'шт.', clc_type: 'PAYMENT_FULL', name: 'Хлеб' };
  // The third shoe is expected as this very line, without code_mark but still with the goods type
  // for marked goods.
  const shoe = { ...line, goods_type: 'GOODS_CODE_MARK', barcode: '12345678901234567𝟖', quantity: 1 };
  expect(json(body)).toEqual({
    cashier: { name: 'Иванова И.' },
    payments: [
      { type: 'ADVANCE', sum: 40 },
      { type: 'CASH', sum: 50 },
      { type: 'CASHLESS', sum: 100.5 },
    ],
    type: 'SALE',
    sno: 'SIMPLIFIED_INCOME',
    positions: [
      { ...line, goods_type: 'GOODS', unit_price: 45.5, quantity: 2 },
      { ...shoe, code_mark: 'KM-1' },
      { ...shoe, code_mark: 'KM-2' },
      shoe,
    ],
    phone_email: '+79990001122',
  });
  // Prices and quantities may come as texts or as numbers; both must lead to an equal body.
  const toNumbers = (position: ReceiptPosition) => ({
    ...position,
    price: Number(position.price),
    quantity: Number(position.quantity),
  });
  const inNumbers = {
    ...receipt,
    prepaid: 40,
    payment: { cash: 50, nonCash: 100.5, sum: 150.5 },
    positions: receipt.positions.map(toNumbers),
  };
  expect(bodyOf(inNumbers)).toEqual(body);
});

// 'constructor' is a name that plain objects inherit, so a table lookup that doesn't check for own
// keys would find something under it. A rate of 12 percent has no code in the VAT table.
it.each([
  ['no tax system', {}, [], UnregisteredTaxationTypeException],
  ['an abolished tax system', { taxationType: 'envd' }, [], UnregisteredTaxationTypeException],
  ['an unknown VAT', { positions: [{ ...bread, vat: 'Vat19' }] }, ['osn'], InvalidVatException],
  [
    'a rate of another country',
    { positions: [{ ...bread, vat: undefined, positionDetails: { vatPercent: 12 } }] },
    ['osn'],
    InvalidVatException,
  ],
  [
    'an unknown kind of goods',
    { positions: [{ ...bread, paymentItemType: 'x' }] },
    ['osn'],
    new Error('Неизвестный тип позиции x'),
  ],
  ['an unknown receipt type', { receiptType: 'constructor' }, ['osn'], new Error('Неизвестный тип чека constructor')],
])('refuses %s', (_, change, registered, error) => {
  expect(() => bodyOf(change as Partial<FiscalReceiptRecord>, registered as FiscalTaxationType[])).toThrow(error);
});

it('pays an empty receipt with no cash', () => {
  // All three sums are zero and get filtered out, yet one cash payment of 0 has to remain.
  expect(bodyOf({ prepaid: 0, payment: { cash: '0', sum: 0 } }).payments).toEqual([{ type: 'CASH', sum: 0 }]);
});

it('tells what the marking system answered of a code', () => {
  const data = { reqId: 'R', reqTimestamp: 5, version: '7' };
  const marks = { markType: MarkType.MILK, marks: [{ value: 'KM', chzCheckResult: { data } }] };
  // The value is put together from the request id, its timestamp and the version of the check.
  expect(bodyOf({ positions: [{ ...bread, quantity: 1, marks }] }).positions[0]).toMatchObject({
    code_mark: 'KM',
    industry_props: { date: '21112023', identifier: '030', number: '1944', value: 'UUID=R&Time=5&Ver=7' },
  });
});

it('tells an advance from the whole price', () => {
  // Two loaves at 50 cost 100 but only 2 × 45.5 = 91 is paid, which makes the line a partial
  // prepayment. Bread without the higher price is paid in full at 91.
  const dearer = { ...bread, positionDetails: { priceWithoutDiscount: 50 } };
  const [part, whole] = bodyOf({ receiptType: 'PrepaymentDeposit', positions: [dearer, bread] }).positions;
  expect(part).toMatchObject({ unit_price: 100, prepayment: 91, clc_type: 'PREPAYMENT', nds: 'NDS_10_110' });
  expect(json(whole)).toMatchObject({ unit_price: 91, clc_type: 'PREPAYMENT_FULL' });
  // Asserted on the body itself, since toMatchObject above passes over members it isn't given.
  expect(whole!.prepayment).toBeUndefined();
});

it('reads the answer to a purchase; one without its numbers says nothing', () => {
  // Shift and document numbers arrive as numbers and leave as texts, while doc_in_shift is told
  // twice: as the text '2' and as the count 2.
  const fiscal_data = { date: '2024-03-05T14:07:09+03:00', shift: 3, fd: 41, fpd: '123', doc_in_shift: 2 };
  const reference = {
    num: '2',
    fiscalDocumentNumber: '41',
    fiscalSign: '123',
    fiscalDateTime: '2024-03-05 14:07:09',
    fnNumber: 'FN',
    sum: '10',
  };
  expect(mapPurchaseResponseToReceipt({ fiscal_data }, 'FN', '10')).toMatchObject({
    lastdoc: reference,
    fiscalParams: { shiftNumber: '3', receiptsCount: 2 },
  });
  // An answer with a document number but no fiscal sign is as useless as an empty one.
  for (const answer of [{}, { fiscal_data: { ...fiscal_data, fpd: undefined } }]) {
    expect(() => mapPurchaseResponseToReceipt(answer, 'FN', '10')).toThrow(ReceiptStateUnknownException);
  }
});

it('makes the bodies of cash and of expenses', () => {
  // Minus 150 050 kopecks become 1500.5; the sign survives only in the type.
  expect(mapCashToDrawerOperationBody(kopecks(-150_050), 'И.', 'osn')).toEqual({
    amount: 1500.5,
    banknote_name: ' ',
    cashier: { name: 'И.' },
    sno: 'TOTAL',
    type: 'RESERVE',
  });
  // Each line costs 0.333 × 10.01 = 3.33333, rounded to 3.33, and three make 9.99. Rounding only
  // the total of 9.99999 would give 10.00, so the payment below pins rounding by line.
  const item = { name: 'Такси', quantity: new Decimal('0.333'), price: new Decimal(1001), uom: 'шт' };
  const expense = {
    receiptItems: [item, item, item].map((one) => ({ ...one, type: 'услуга' as const })),
    comment: ' ',
  };
  const body = mapFRReceiptToPurchaseBody(expenseDocument(expense, 'И.', 'patent', []));
  expect(body.payments).toEqual([{ type: 'CASH', sum: 9.99 }]);
  expect(body).toMatchObject({
    type: 'OUTFLOW',
    sno: 'PATENT',
    positions: [{ unit_price: 10.01, goods_type: 'SERVICE' }, {}, {}],
  });
  // The comment was a single blank, which must not reach the service as a requisite.
  expect(json(body)).not.toHaveProperty('add_requisite');
});
