/** Changes on their way to the service: those of one document, or all that concern these rows. */
type Which = { readonly documentId: string } | { readonly rowIds: readonly unknown[] };

const condition = (which: Which) =>
  'documentId' in which ? 'document_id = ?' : 'uuid IN (SELECT substr(value, 3, 36) FROM json_each(?))';
const params = (which: Which) => ['documentId' in which ? which.documentId : JSON.stringify(which.rowIds)];

/** Under which ids the row of a change may stand. */
const idsOf = (...forms: [prefix: string, type: string][]) =>
  forms.map(([prefix, type]) => `'${prefix}_' || uuid || '_${type}'`).join();

const GOODS = idsOf(['M', 'Product'], ['M', 'Variant'], ['M', 'Bundle']);
const BUYERS = idsOf(['M', 'Counterparty'], ['S', 'Counterparty']);

const IS_DOUBTED = 'EXISTS (SELECT 1 FROM documents WHERE documents.id = document_id AND is_doubted)';

/** Of a debt that the service may have counted already nobody pays twice: the lower sum is told until it has answered. */
export const COUNTED_DEBT = `iif(debt > 0 AND ${IS_DOUBTED}, 0, debt)`;

/** By how much a buyer may owe more than is told by that: a repayment may be counted already, too. */
export const UNCLEAR_DEBT = `iif(${IS_DOUBTED}, abs(debt), 0)`;

/** What is left of the goods, and of what is reserved of them. */
export const countStock = (which: Which) => ({
  sql: `
    WITH own AS MATERIALIZED (
      SELECT uuid, sum(stock) AS stock, sum(reserve) AS reserve FROM unsent_change
        WHERE ${condition(which)} AND NOT ${IS_DOUBTED} GROUP BY uuid
    )
    UPDATE assortment SET obj = json_set(obj,
      '$.stock', format('%.3f', (obj ->> '$.stock') + stock),
      '$.reserve', format('%.3f', coalesce(obj ->> '$.reserve', 0) + reserve))
      FROM own WHERE assortment.id IN (${GOODS}) AND obj ->> '$.stock' IS NOT NULL`,
  params: params(which),
});

/** What buyers owe. */
export const countDebts = (which: Which) => ({
  sql: `
    WITH own AS MATERIALIZED (
      SELECT uuid, sum(${COUNTED_DEBT}) AS debt FROM unsent_change WHERE ${condition(which)} AND debt != 0 GROUP BY uuid
    )
    UPDATE counterparty SET obj = json_set(obj, '$.debt', max(0, coalesce(obj ->> '$.debt', 0) + debt))
      FROM own WHERE counterparty.id IN (${BUYERS})`,
  params: params(which),
});
