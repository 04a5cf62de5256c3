-- Full-text index of what has moved money: by its number, by the goods or the reason, by the buyer
CREATE VIRTUAL TABLE operation_fts_idx USING fts5 (
  number, goods, person,
  content = '', contentless_delete = 1, tokenize = "unicode61 remove_diacritics 0 tokenchars '-'"
);

-- What the index holds of a row: the goods as they were printed or, without a fiscal receipt, as the shop calls them
CREATE VIEW operation_words AS SELECT
  operation.rowid AS id,
  -- "3-117 117 17 7"
  json_extract(obj, '$.body.document.name') || ' ' || tails(substr(json_extract(obj, '$.body.document.name'),
    instr(json_extract(obj, '$.body.document.name'), '-') + 1)) AS number,
  replace(zeroAlphaNumeric(coalesce(
    json_extract(obj, '$.comment'),
    (SELECT group_concat(json_extract(position.value, '$.name'), ' ')
      FROM json_each(operation.obj, '$.receipts') AS receipt, json_each(receipt.value, '$.record.positions') AS position),
    (SELECT group_concat(assortment.name, ' ') FROM json_each(operation.obj, '$.body.document.positions') AS position
      JOIN assortment ON assortment.id IN (
        'M_' || json_extract(position.value, '$.id') || '_Product',
        'M_' || json_extract(position.value, '$.id') || '_Variant',
        'M_' || json_extract(position.value, '$.id') || '_Service',
        'M_' || json_extract(position.value, '$.id') || '_Bundle'
      ))
  )), 'ё', 'е') AS goods,
  replace(zeroAlphaNumeric((SELECT counterparty.name FROM counterparty WHERE counterparty.id IN (
    'M_' || json_extract(operation.obj, '$.body.document.counterpartyId') || '_Counterparty',
    'S_' || json_extract(operation.obj, '$.body.document.counterpartyId') || '_Counterparty'
  ))), 'ё', 'е') AS person
FROM operation;

INSERT INTO operation_fts_idx (rowid, number, goods, person)
SELECT * FROM operation_words
WHERE id IN (SELECT rowid FROM operation WHERE state = 'done') AND progress(id, (SELECT max(rowid) FROM operation));

CREATE TRIGGER t__operation__insert AFTER INSERT ON operation WHEN NEW.state = 'done' BEGIN
  INSERT INTO operation_fts_idx (rowid, number, goods, person) SELECT * FROM operation_words WHERE id = NEW.rowid;
END;

CREATE TRIGGER t__operation__done AFTER UPDATE OF state ON operation WHEN NEW.state = 'done' AND OLD.state != 'done' BEGIN
  INSERT INTO operation_fts_idx (rowid, number, goods, person) SELECT * FROM operation_words WHERE id = NEW.rowid;
END;

-- What has come back of a sale
CREATE INDEX i__operation__returned ON operation (json_extract(obj, '$.body.document.saleSyncId')) WHERE kind = 'return';
