import { createId } from '#shared/domain/entity-id.ts';
import { countStock } from '#storage/unsent-changes.ts';
import type { Statement } from './database.ts';
import { type Sale, signOf } from './sale.ts';

const GOODS = ['Product', 'Variant', 'Bundle'].map((type) => `'M_' || (value ->> '$.id') || '_${type}'`).join();

/** What is left of the goods by now, and of what was reserved for the order. */
export function bookStock({ id, direction, body }: Sale): Statement[] {
  const { positions, customerOrderId = '' } = body.document;
  if (positions.length === 0) return [];
  const moved = positions.map((row) => ({ id: row.id, quantity: signOf(direction) * row.quantity }));
  return [
    {
      sql: `
        WITH row AS (
          SELECT assortment.id, obj, value ->> '$.quantity' AS quantity
            FROM json_each(?) JOIN assortment ON assortment.id IN (${GOODS})
        ), part AS (
          SELECT substr(id, 3, 36) AS uuid, quantity FROM row
          UNION ALL SELECT substr(key, 3, 36), value * quantity FROM row, json_each(obj, '$.components')
        ), change AS (
          SELECT uuid, sum(quantity) AS quantity, (
            SELECT sum(value ->> '$.reserve') FROM customer_order, json_each(obj, '$.positions')
              WHERE customer_order.id = ? AND value ->> '$.goodId' = uuid
          ) AS reserved FROM part GROUP BY uuid
        )
        INSERT INTO unsent_change (document_id, uuid, stock, reserve)
          SELECT ?, uuid, -quantity, -max(0, min(quantity, coalesce(reserved, 0))) FROM change`,
      params: [JSON.stringify(moved), createId('native', customerOrderId, 'CustomerOrder'), id],
    },
    countStock({ documentId: id }),
  ];
}
