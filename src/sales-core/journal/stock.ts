/*
 * Builds the SQL that moves stock when a sale is made or taken back; nothing is run here, the
 * caller gets statements to run in their order. The changes are written to `unsent_change` under
 * the sale's id, and `countStock` follows them in both directions. Taking back negates those rows
 * and counts again before the document is deleted.
 */
import { createId } from '#shared/domain/entity-id.ts';
import { countStock } from '#storage/unsent-changes.ts';
import type { Statement } from './database.ts';
import { SOLD_ROWS } from './operations.ts';
import { type Sale, signOf } from './sale.ts';

/**
 * The ids that a sold row may have in `assortment`, one for each kind, as a list for `IN`. A
 * service matches none of them and so changes no stock.
 */
const GOODS = ['Product', 'Variant', 'Bundle'].map((type) => `'M_' || (value ->> '$.id') || '_${type}'`).join();

/** What is left of the goods by now, and of what was reserved for the order. */
export function bookStock({ id, direction, body }: Sale): Statement[] {
  const { positions, customerOrderId = '' } = body.document;
  if (positions.length === 0) return [];
  // Bundles add their components, and equal goods are summed before the insert. Selling 3 with 1
  // reserved gives stock -3 and reserve -1; a return has a negative quantity, so `max(0, …)`
  // leaves the reserve alone. The second parameter fills the place inside `SOLD_ROWS`.
  return [
    {
      sql: `
        WITH row AS (
          SELECT assortment.id, obj, value ->> '$.quantity' * ? AS quantity
            FROM json_each(${SOLD_ROWS}) JOIN assortment ON assortment.id IN (${GOODS})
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
      params: [signOf(direction), id, createId('native', customerOrderId, 'CustomerOrder'), id],
    },
    countStock({ documentId: id }),
  ];
}

/** The same goods are back: their sale has never been, and no document tells of it. */
export const unbookStock = (id: string): Statement[] => [
  { sql: 'UPDATE unsent_change SET stock = -stock, reserve = -reserve WHERE document_id = ?', params: [id] },
  countStock({ documentId: id }),
  { sql: 'DELETE FROM documents WHERE id = ?', params: [id] },
];
