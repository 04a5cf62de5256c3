import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { Decimal } from '#shared/domain/decimal.ts';
import { MarkType } from '#shared/domain/goods.ts';
import { InvalidVatException, UnregisteredTaxationTypeException } from '../../errors.ts';
import type { FiscalReceiptRecord, ReceiptPosition } from '../../records.ts';
import { mapCashToDrawerOperationBody, mapExpenseReceiptToPurchaseBody } from './bodies.ts';
import { mapFRReceiptToPurchaseBody, mapPayment, mapPosition, mapPurchaseResponseToReceipt } from './receipt.ts';

const bread: ReceiptPosition = {
  name: 'Хлеб',
  price: '45.5',
  quantity: '2',
  uom: 'шт',
  vat: 'Vat10',
  paymentItemType: 'commodity',
  packagingType: { type: 'piece' },
};
const marked = (values: string[], change: Partial<ReceiptPosition> = {}, markType = MarkType.SHOES as MarkType) => ({
  ...bread,
  ...change,
  marks: { markType, marks: values.map((value) => ({ value })) },
});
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
const json = (value: unknown) => JSON.parse(JSON.stringify(value));

it('makes the purchase of a mixed receipt, whether its decimals are texts or numbers', () => {
  const body = mapFRReceiptToPurchaseBody(receipt, 'usnIncome');
  const line = { unit_price: 33, nds: 'NDS_10', measure: 'шт.', clc_type: 'PAYMENT_FULL', name: 'Хлеб' };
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
  expect(mapFRReceiptToPurchaseBody(inNumbers, 'usnIncome')).toEqual(body);
});

it.each([
  ['no tax system', {}, undefined, UnregisteredTaxationTypeException],
  ['an abolished tax system', { taxationType: 'envd' }, 'osn', UnregisteredTaxationTypeException],
  ['an unknown VAT', { positions: [{ ...bread, vat: 'Vat19' }] }, 'osn', InvalidVatException],
  [
    'an unknown kind of goods',
    { positions: [{ ...bread, paymentItemType: 'x' }] },
    'osn',
    new Error('Неизвестный тип позиции x'),
  ],
  ['an unknown receipt type', { receiptType: 'constructor' }, 'osn', new Error('Неизвестный тип чека constructor')],
])('refuses %s', (_, change, taxationType, error) => {
  const call = () =>
    mapFRReceiptToPurchaseBody({ ...receipt, ...change } as FiscalReceiptRecord, taxationType as 'osn');
  expect(call).toThrow(error);
});

it('pays an empty receipt with no cash', () => {
  expect(mapPayment({ cash: '0' })).toEqual([{ type: 'CASH', sum: 0 }]);
});

describe('a marked position', () => {
  it('keeps the kind of marked goods without a real code, and tells what the marking system answered', () => {
    expect(json(mapPosition(marked(['0']), 'Sale'))).toEqual([
      expect.objectContaining({ goods_type: 'GOODS_CODE_MARK', quantity: 2 }),
    ]);
    const data = { reqId: 'R', reqTimestamp: 5, version: '7' };
    const position = {
      ...bread,
      quantity: 1,
      marks: { markType: MarkType.MILK, marks: [{ value: 'KM', chzCheckResult: { data } }] },
    };
    expect(mapPosition(position, 'Sale')[0]).toMatchObject({
      code_mark: 'KM',
      industry_props: { date: '21112023', identifier: '030', number: '1944', value: 'UUID=R&Time=5&Ver=7' },
    });
  });

  it('is one line of a prepayment, at the price of the whole', () => {
    const [line, ...others] = mapPosition(
      marked(['KM-1', 'KM-2'], { positionDetails: { priceWithoutDiscount: 50 } }),
      'PrepaymentDeposit',
    );
    expect(others).toEqual([]);
    expect(line).toMatchObject({
      quantity: 1,
      unit_price: 100,
      prepayment: 91,
      clc_type: 'PREPAYMENT',
      nds: 'NDS_10_110',
    });
    const full = mapPosition(bread, 'PrepaymentDeposit')[0]!;
    expect(json(full)).toMatchObject({ unit_price: 91, clc_type: 'PREPAYMENT_FULL' });
    expect(full.prepayment).toBeUndefined();
  });

  it('adds up to the position, whatever is marked', () => {
    const sum = (lines: { quantity: number; unit_price: number }[]) =>
      lines.reduce(
        (total, { quantity, unit_price }) => total.plus(new Decimal(quantity).times(unit_price).round(2)),
        new Decimal(0),
      );
    const milk = { packagingType: { type: 'weight' as const }, uom: 'кг' };
    fc.assert(
      fc.property(
        fc.integer({ min: 1, max: 500_000 }),
        fc.integer({ min: 1, max: 6 }),
        fc.integer({ min: 200, max: 30_000 }),
        fc.constantFrom<Partial<ReceiptPosition>>(milk, { packSize: 20 }, {}),
        (price, codes, thousandths, kind) => {
          const quantity = kind === milk ? thousandths / 1000 : codes + (thousandths % 5);
          const values = Array.from({ length: codes }, (_, index) => `KM-${index}`);
          const position = marked(values, { ...kind, price: price / 100, quantity }, MarkType.MILK);
          const lines = mapPosition(position, 'Sale');
          expect(sum(lines).toFixed(2)).toBe(sum([{ quantity, unit_price: price / 100 }]).toFixed(2));
          expect(lines.filter(({ code_mark }) => code_mark)).toHaveLength(codes);
          expect(lines.every((line) => line.quantity > 0)).toBe(true);
        },
      ),
    );
  });
});

it('reads the answer to a purchase, and refuses one without fiscal data', () => {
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
  expect(() => mapPurchaseResponseToReceipt({}, 'FN', '10')).toThrow('фискальные данные');
});

it('makes the bodies of cash and of expenses', () => {
  const cash = { value: '1500.50', cashier: { name: 'И.' }, isOutcome: true };
  expect(mapCashToDrawerOperationBody(cash, 'osn')).toEqual({
    amount: 1500.5,
    banknote_name: ' ',
    cashier: { name: 'И.' },
    sno: 'TOTAL',
    type: 'RESERVE',
  });
  const item = {
    name: 'Такси',
    quantity: new Decimal('0.333'),
    price: new Decimal(1001),
    uom: 'шт',
    type: 'услуга' as const,
  };
  const body = mapExpenseReceiptToPurchaseBody({ receiptItems: [item, item, item], comment: ' ' }, 'И.', 'patent');
  expect(body.payments).toEqual([{ type: 'CASH', sum: 9.99 }]);
  expect(body).toMatchObject({
    type: 'OUTFLOW',
    sno: 'PATENT',
    positions: [{ unit_price: 10.01, goods_type: 'SERVICE' }, {}, {}],
  });
  expect(json(body)).not.toHaveProperty('add_requisite');
  const stranger = { ...item, type: 'подарок' as 'товар' };
  expect(() => mapExpenseReceiptToPurchaseBody({ receiptItems: [stranger] }, 'И.', 'osn')).toThrow('расхода подарок');
});
