import { createId } from '#shared/domain/entity-id.ts';
import type { Statement } from './database.ts';
import { type Sale, signOf } from './sale.ts';

const GOODS = ['Product', 'Variant', 'Bundle'].map((type) => `'M_' || (value ->> '$.id') || '_${type}'`).join();

/** What is left of the goods by now, and of what was reserved for the order; the next synchronisation tells it anew. */
export function bookStock({ direction, body }: Sale): Statement[] {
  const { positions, customerOrderId = '' } = body.document;
  if (positions.length === 0) return [];
  const moved = positions.map(({ id, quantity }) => ({ id, quantity: signOf(direction) * quantity }));
  return [
    {
      sql: `
        WITH row AS (
          SELECT assortment.id, obj, value ->> '$.quantity' AS quantity
            FROM json_each(?) JOIN assortment ON assortment.id IN (${GOODS})
        ), part AS (
          SELECT id, quantity FROM row
          UNION ALL SELECT key, value * quantity FROM row, json_each(obj, '$.components')
        ), change AS (
          SELECT id, sum(quantity) AS quantity, (
            SELECT sum(value ->> '$.reserve') FROM customer_order, json_each(obj, '$.positions')
              WHERE customer_order.id = ? AND value ->> '$.goodId' = substr(part.id, 3, 36)
          ) AS reserved FROM part GROUP BY id
        )
        UPDATE assortment SET obj = json_set(obj,
          '$.stock', format('%.3f', (obj ->> '$.stock') - quantity),
          '$.reserve', format('%.3f', coalesce(obj ->> '$.reserve', 0) - max(0, min(quantity, coalesce(reserved, 0)))))
          FROM change WHERE assortment.id = change.id AND obj ->> '$.stock' IS NOT NULL`,
      params: [JSON.stringify(moved), createId('native', customerOrderId, 'CustomerOrder')],
    },
  ];
}
