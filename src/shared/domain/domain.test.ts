/*
 * Pins down the small domain rules on entity ids, fiscal data versions and kinds of goods, calling
 * the functions directly with literal values.
 */
import { expect, test } from 'vitest';
import { createId, parseId } from './entity-id.ts';
import { createInfo } from './ffd.ts';
import { isBeerMarkType, isMilkWithWeight, isOnTapBeer, MarkType, PackagingType } from './goods.ts';

test('an identifier comes apart as it was put together', () => {
  const uuid = '88fcb92e-c9b0-5598-85f1-f1b92d109d6e';
  expect(createId('sync', uuid, 'Product')).toBe(`S_${uuid}_Product`);
  expect(parseId(createId('native', uuid, 'Advance_Payment'))).toEqual({
    tag: 'M',
    uuid,
    entityTypeName: 'Advance_Payment',
  });
  // Parsing cuts at fixed positions, with 36 characters for the uuid, so a shorter id yields
  // whatever is there and an empty type name.
  expect(parseId('S_0123456789')).toEqual({ tag: 'S', uuid: '0123456789', entityTypeName: '' });
});

// The VAT flag matters only for device 1.00, and the storage only for 1.10. Any unlisted device
// text, such as "1.2", falls through to 1.20.
test.each([
  ['1.00', '1.20', true, '1.05'],
  ['1.00', '1.20', false, '1.00'],
  ['1.05', '1.00', true, '1.05'],
  ['1.10', '1.00', true, '1.05'],
  ['1.10', '1.10', true, '1.10'],
  ['1.2', '1.00', true, '1.20'],
])('a register of %s with storage of %s, VAT flag %s, works in %s', (device, memory, vatFlag, version) => {
  expect(createInfo({ device, memory, vatFlag }).version).toBe(version);
});

test('poured beer and weighed milk are known by group, packaging and unit', () => {
  expect([MarkType.BEER_ALCOHOL, MarkType.BEER_NON_ALCOHOL, MarkType.BEER, undefined].map(isBeerMarkType)).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // A structured clone of an object has the same content but another identity, so the packaging
  // must be recognised by what it holds.
  const fromTheBus = structuredClone(PackagingType.OnTap);
  expect(isOnTapBeer('NABEER', fromTheBus)).toBe(true);
  expect(isOnTapBeer('NABEER', PackagingType.Piece)).toBe(false);
  // The unit is matched with its case: "Кг" doesn't count as "кг".
  expect(['кг', 'Кг', undefined].map((uom) => isMilkWithWeight('MILK', PackagingType.Weight, uom))).toEqual([
    true,
    false,
    false,
  ]);
  expect(isMilkWithWeight('MILK', PackagingType.Piece, 'кг')).toBe(false);
});
