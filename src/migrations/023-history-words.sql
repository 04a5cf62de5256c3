-- The history is searched by all that it shows of an operation, not by number, goods and buyer alone
CREATE INDEX i__cashier__id ON cashier (substr(obj ->> '$.id', 3, 36));

DROP VIEW operation_words;

-- What the index holds of a row. Behind a "-" stand labels: only the whole word finds them, for the beginnings of a sum or
-- of a cashier's name would bury the goods that somebody looks for
CREATE VIEW operation_words AS SELECT
  operation.rowid AS id,
  concat_ws(' ',
    -- "3-117 117 17 7"
    obj ->> '$.body.document.name',
    tails(substr(obj ->> '$.body.document.name', instr(obj ->> '$.body.document.name', '-') + 1)),
    -- Cash has no number of its own, but belongs to a shift
    iif(kind IN ('cash-in', 'cash-out'), (SELECT shift.obj ->> '$.number' FROM shift WHERE shift.id = shift_id) || '-', NULL),
    -- A receipt's number on paper: the register counts by itself. Then its fiscal document
    (SELECT group_concat(concat_ws(' ',
        (value ->> '$.state.fiscal.fiscalParams.shiftNumber') || '-' || (value ->> '$.state.fiscal.lastdoc.num'),
        '-фд -' || (value ->> '$.state.fiscal.lastdoc.fiscalDocumentNumber')), ' ')
      FROM json_each(operation.obj, '$.receipts')),
    -- "-540-00": the total, and what was paid in each way
    (SELECT group_concat(printf('-%d-%02d', sum / 100, sum % 100), ' ') FROM (
      SELECT value ->> '$.sum' AS sum FROM json_each(operation.obj, '$.payments')
      UNION SELECT coalesce(sum(value ->> '$.sum'), abs(operation.cash + operation.noncash))
        FROM json_each(operation.obj, '$.payments')))
  ) AS number,
  replace(zeroAlphaNumeric(concat_ws(' ',
    CASE kind
      WHEN 'return' THEN 'возврат qaytarish'
      WHEN 'deposit' THEN 'предоплата oldindan toʻlov'
      WHEN 'deposit-return' THEN 'возврат предоплаты oldindan toʻlovni qaytarish'
      WHEN 'cash-in' THEN 'внесение pul kiritish'
      WHEN 'cash-out' THEN 'выплата расход pul chiqarish'
      WHEN 'debt' THEN 'погашение долга qarzni toʻlash'
    END,
    coalesce(
      obj ->> '$.comment',
      (SELECT group_concat(json_extract(position.value, '$.name'), ' ')
        FROM json_each(operation.obj, '$.receipts') AS receipt, json_each(receipt.value, '$.record.positions') AS position),
      (SELECT group_concat(assortment.name, ' ') FROM json_each(operation.obj, '$.body.document.positions') AS position
        JOIN assortment ON assortment.id IN (
          'M_' || json_extract(position.value, '$.id') || '_Product',
          'M_' || json_extract(position.value, '$.id') || '_Variant',
          'M_' || json_extract(position.value, '$.id') || '_Service',
          'M_' || json_extract(position.value, '$.id') || '_Bundle'
        ))
    )
  )), 'ё', 'е') AS goods,
  replace(concat_ws(' ',
    (SELECT zeroAlphaNumeric(counterparty.name) FROM counterparty WHERE counterparty.id IN (
      'M_' || (operation.obj ->> '$.body.document.counterpartyId') || '_Counterparty',
      'S_' || (operation.obj ->> '$.body.document.counterpartyId') || '_Counterparty'
    )),
    iif(kind = 'sale', '-продажа -sotuv', NULL),
    -- "-иванова -а -п"
    (SELECT '-' || replace(zeroAlphaNumeric(concat_ws(' ', name, substr(first_name, 1, 1), substr(middle_name, 1, 1))), ' ', ' -')
      FROM cashier WHERE substr(cashier.obj ->> '$.id', 3, 36) =
        coalesce(operation.obj ->> '$.body.document.cashierId', operation.obj ->> '$.cashierId'))
  ), 'ё', 'е') AS person
FROM operation WHERE kind NOT IN ('balance', 'qr-code', 'notice');

INSERT INTO operation_fts_idx (operation_fts_idx) VALUES ('delete-all');
INSERT INTO operation_fts_idx (rowid, number, goods, person)
SELECT * FROM operation_words
WHERE id IN (SELECT rowid FROM operation WHERE state = 'done') AND progress(id, (SELECT max(rowid) FROM operation));
