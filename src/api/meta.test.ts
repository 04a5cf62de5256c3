/*
 * Checks that writeMeta addresses a native id directly and a sync id through the extra syncid
 * segment, and that Cashier becomes employee.
 */
import { expect, test } from 'vitest';
import { createId } from '#shared/domain/entity-id.ts';
import { MetaHelper } from './meta.ts';

test('a reference names an entity by the kind of id that it is known under', () => {
  const helper = new MetaHelper({ posApiUrl: 'https://shop.test/api/posap/1.0' });
  // Both ids share this uuid, so the segment can't come from it.
  const uuid = '88fcb92e-c9b0-5598-85f1-f1b92d109d6e';
  const start = 'https://shop.test/api/posap/1.0/entity';
  expect(
    [createId('native', uuid, 'Product'), createId('sync', uuid, 'Cashier')].map((id) => helper.writeMeta(id)),
  ).toEqual([
    { href: `${start}/product/${uuid}`, id: uuid, idType: 'native', type: 'product' },
    { href: `${start}/employee/syncid/${uuid}`, id: uuid, idType: 'sync', type: 'employee' },
  ]);
});
