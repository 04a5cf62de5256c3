-- An operation is also found by the number on its paper alone: the register counts by itself, and prints more than is sold
CREATE VIEW papers_of_operation AS SELECT DISTINCT
  '№' || (receipt.value ->> '$.state.fiscal.lastdoc.num') AS code, operation.rowid AS id
FROM operation, json_each(obj, '$.receipts') AS receipt
WHERE state = 'done' AND receipt.value ->> '$.state.fiscal.lastdoc.num' IS NOT NULL;

INSERT INTO operation_code (code, operation_rowid) SELECT * FROM papers_of_operation
WHERE progress(id, (SELECT max(rowid) FROM operation));

DROP VIEW codes_of_operation;
CREATE VIEW codes_of_operation AS SELECT DISTINCT code.value AS code, operation.rowid AS id
FROM operation, json_each(obj, '$.body.document.positions') AS position, json_each(position.value, '$.marks') AS code
WHERE kind IN ('sale', 'return')
UNION ALL SELECT * FROM papers_of_operation;
