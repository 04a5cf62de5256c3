import { expect, test } from 'vitest';
import { readSale, SALE_VERSION } from './stored-sale.ts';

test('a receipt that the first version was printing is looked for by the number that it kept', () => {
  const state = { kind: 'printing', before: 7 };
  const sale = {
    id: '1',
    direction: 'sale',
    payments: [],
    receipts: [{ total: 1, record: {}, state }],
    body: { document: {} },
  };
  const read = (json_version: number) => readSale({ json_version, obj: JSON.stringify(sale) })?.receipts[0]?.state;
  expect(read(1)).toEqual({ kind: 'printing', before: { documentNumber: 7 } });
  expect(read(SALE_VERSION + 1)).toBeUndefined();
});
