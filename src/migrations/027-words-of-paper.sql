-- The history finds what stands on a printed receipt: its numbers, its fiscal sign, its day and its time; and by which card
-- it was paid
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
    -- On paper: the register counts by itself, "1-8". Then "-чек-8 -фд-2015 -фп-3668339987"
    (SELECT group_concat(concat_ws(' ',
        (value ->> '$.state.fiscal.fiscalParams.shiftNumber') || '-' || (value ->> '$.state.fiscal.lastdoc.num'),
        '-чек-' || ltrim(value ->> '$.state.fiscal.lastdoc.num', '0'),
        '-фд-' || ltrim(value ->> '$.state.fiscal.lastdoc.fiscalDocumentNumber', '0'),
        '-фп-' || ltrim(value ->> '$.state.fiscal.lastdoc.fiscalSign', '0')), ' ')
      FROM json_each(operation.obj, '$.receipts')),
    -- "-дата-31-12-2026 -время-17-06", by our clock and by the register's
    (SELECT group_concat(strftime('-дата-%d-%m-%Y -время-%H-%M', moment), ' ') FROM (
      SELECT datetime(operation.at / 1000, 'unixepoch', 'localtime') AS moment
      UNION SELECT value ->> '$.state.fiscal.lastdoc.fiscalDateTime' FROM json_each(operation.obj, '$.receipts'))),
    -- "-540-00": the total, and what was paid in each way
    (SELECT group_concat(printf('-%d-%02d', sum / 100, sum % 100), ' ') FROM (
      SELECT value ->> '$.sum' AS sum FROM json_each(operation.obj, '$.payments')
      UNION SELECT coalesce(sum(value ->> '$.sum'), abs(operation.cash + operation.noncash))
        FROM json_each(operation.obj, '$.payments'))),
    -- "-rrn -138611561588 -карта -karta -4242", as the slip of a bank's card says it: "RRN: 138611561588", "**** 4242"
    (SELECT group_concat(concat_ws(' ',
        iif(rrn GLOB '[0-9][0-9][0-9][0-9][0-9][0-9][0-9][0-9][0-9][0-9][0-9][0-9]', '-rrn -' || rrn, NULL),
        iif(card GLOB '[0-9][0-9][0-9][0-9]', '-карта -karta -' || card, NULL)), ' ')
      FROM (SELECT
          substr(ltrim(substr(slip, nullif(instr(slip, 'RRN'), 0) + 3), ' :№'), 1, 12) AS rrn,
          substr(ltrim(substr(slip, nullif(instr(slip, '**'), 0)), '* '), 1, 4) AS card
        FROM (SELECT value ->> '$.state.slip.receiptData' AS slip FROM json_each(operation.obj, '$.payments')))),
    -- "-карта -karta -000123 -123", of a gift card
    (SELECT group_concat('-карта -karta -' || replace(zeroAlphaNumeric(value ->> '$.name'), ' ', ' -'), ' ')
      FROM json_each(operation.obj, '$.body.document.giftCards'))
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

-- The number on paper stands among them
DROP VIEW codes_of_operation;
DROP VIEW papers_of_operation;
DELETE FROM operation_code WHERE code GLOB '№*';
CREATE VIEW codes_of_operation AS SELECT DISTINCT code.value AS code, operation.rowid AS id
FROM operation, json_each(obj, '$.body.document.positions') AS position, json_each(position.value, '$.marks') AS code
WHERE kind IN ('sale', 'return');
