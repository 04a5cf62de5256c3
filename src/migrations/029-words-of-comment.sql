-- The history finds a sale by what the cashier has written on its receipt
DROP VIEW operation_index;
CREATE VIEW operation_index AS SELECT
  words.id, concat_ws(' ', number, (SELECT group_concat(words, ' ') FROM numbers_at_bank WHERE id = words.id)) AS number,
  concat_ws(' ', goods, replace(zeroAlphaNumeric(obj ->> '$.body.document.description'), 'ё', 'е')) AS goods,
  person
FROM operation_words AS words JOIN operation ON operation.rowid = words.id;

INSERT OR REPLACE INTO operation_fts_idx (rowid, number, goods, person)
SELECT * FROM operation_index
WHERE id IN (SELECT rowid FROM operation WHERE state = 'done' AND obj ->> '$.body.document.description' != '')
  AND progress(id, (SELECT max(rowid) FROM operation));
