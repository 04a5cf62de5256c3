-- The history finds a payment by its number at the bank also where that stands on no slip of ours: one by QR code, or by an
-- application at a terminal
CREATE VIEW numbers_at_bank AS SELECT
  operation.rowid AS id,
  -- "-операция -amali -6f1c2a -42", word by word as somebody types it
  '-операция -amali -' || replace(zeroAlphaNumeric(concat_ws(' ',
    value ->> '$.state.slip.referenceNumber', value ->> '$.state.slip.transactionId')), ' ', ' -') AS words
FROM operation, json_each(obj, '$.payments')
WHERE state = 'done' AND noncash != 0
  AND coalesce(value ->> '$.state.slip.referenceNumber', value ->> '$.state.slip.transactionId') IS NOT NULL
  AND instr(coalesce(value ->> '$.state.slip.receiptData', ''), 'RRN') = 0;

CREATE VIEW operation_index AS SELECT
  id, concat_ws(' ', number, (SELECT group_concat(words, ' ') FROM numbers_at_bank WHERE id = operation_words.id)) AS number,
  goods, person
FROM operation_words;

DROP TRIGGER t__operation__insert;
CREATE TRIGGER t__operation__insert AFTER INSERT ON operation WHEN NEW.state = 'done' BEGIN
  INSERT INTO operation_fts_idx (rowid, number, goods, person) SELECT * FROM operation_index WHERE id = NEW.rowid;
END;

DROP TRIGGER t__operation__done;
CREATE TRIGGER t__operation__done AFTER UPDATE OF state ON operation WHEN NEW.state = 'done' AND OLD.state != 'done' BEGIN
  INSERT INTO operation_fts_idx (rowid, number, goods, person) SELECT * FROM operation_index WHERE id = NEW.rowid;
END;

INSERT OR REPLACE INTO operation_fts_idx (rowid, number, goods, person)
SELECT * FROM operation_index
WHERE id IN (SELECT id FROM numbers_at_bank) AND progress(id, (SELECT max(rowid) FROM operation));
