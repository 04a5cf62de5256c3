-- Counterparties by name, by any part of phone and discount card, by mail
CREATE VIRTUAL TABLE counterparty_fts_idx USING fts5 (
  name, phone, email, discount_card_number,
  content = '', contentless_delete = 1, tokenize = 'unicode61 remove_diacritics 0'
);

-- What the index holds of a row
CREATE VIEW counterparty_words AS SELECT
  rowid AS id,
  replace(zeroAlphaNumeric(name), 'ё', 'е') AS name,
  tails(phone) AS phone,
  zeroAlphaNumeric(email) AS email,
  tails(discount_card_number) AS discount_card_number
FROM counterparty;

INSERT INTO counterparty_fts_idx (rowid, name, phone, email, discount_card_number) SELECT * FROM counterparty_words
WHERE progress(id, (SELECT max(rowid) FROM counterparty));

CREATE TRIGGER t__counterparty__insert AFTER INSERT ON counterparty BEGIN
  INSERT INTO counterparty_fts_idx (rowid, name, phone, email, discount_card_number) SELECT * FROM counterparty_words WHERE id = NEW.rowid;
END;

CREATE TRIGGER t__counterparty__update AFTER UPDATE ON counterparty
WHEN OLD.name IS NOT NEW.name
  OR OLD.phone IS NOT NEW.phone
  OR OLD.email IS NOT NEW.email
  OR OLD.discount_card_number IS NOT NEW.discount_card_number
BEGIN
  DELETE FROM counterparty_fts_idx WHERE rowid = OLD.rowid;
  INSERT INTO counterparty_fts_idx (rowid, name, phone, email, discount_card_number) SELECT * FROM counterparty_words WHERE id = NEW.rowid;
END;

CREATE TRIGGER t__counterparty__delete AFTER DELETE ON counterparty BEGIN
  DELETE FROM counterparty_fts_idx WHERE rowid = OLD.rowid;
END;
