-- Cashiers by last, first and middle name
CREATE VIRTUAL TABLE cashier_fts_idx USING fts5 (
  name,
  content = '', contentless_delete = 1, tokenize = 'unicode61 remove_diacritics 0'
);

-- What the index holds of a row
CREATE VIEW cashier_words AS SELECT
  rowid AS id,
  replace(zeroAlphaNumeric(concat_ws(' ', name, first_name, middle_name)), 'ё', 'е') AS name
FROM cashier;

INSERT INTO cashier_fts_idx (rowid, name) SELECT * FROM cashier_words;

CREATE TRIGGER t__cashier__insert AFTER INSERT ON cashier BEGIN
  INSERT INTO cashier_fts_idx (rowid, name) SELECT * FROM cashier_words WHERE id = NEW.rowid;
END;

CREATE TRIGGER t__cashier__update AFTER UPDATE ON cashier
WHEN OLD.name IS NOT NEW.name
  OR OLD.first_name IS NOT NEW.first_name
  OR OLD.middle_name IS NOT NEW.middle_name
BEGIN
  DELETE FROM cashier_fts_idx WHERE rowid = OLD.rowid;
  INSERT INTO cashier_fts_idx (rowid, name) SELECT * FROM cashier_words WHERE id = NEW.rowid;
END;

CREATE TRIGGER t__cashier__delete AFTER DELETE ON cashier BEGIN
  DELETE FROM cashier_fts_idx WHERE rowid = OLD.rowid;
END;
