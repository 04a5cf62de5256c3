-- Counterparties by name, phone, mail and discount card
CREATE VIRTUAL TABLE counterparty_fts_idx USING fts5 (
  name, phone, email, discount_card_number,
  content = '', contentless_delete = 1, tokenize = 'unicode61 remove_diacritics 0'
);

CREATE TRIGGER t__counterparty__insert AFTER INSERT ON counterparty BEGIN
  INSERT INTO counterparty_fts_idx (rowid, name, phone, email, discount_card_number) VALUES (
    NEW.rowid, replace(zeroAlphaNumeric(NEW.name), 'ё', 'е'), tails(NEW.phone),
    zeroAlphaNumeric(NEW.email), tails(NEW.discount_card_number)
  );
END;

CREATE TRIGGER t__counterparty__update AFTER UPDATE ON counterparty
WHEN OLD.name IS NOT NEW.name OR OLD.phone IS NOT NEW.phone
  OR OLD.email IS NOT NEW.email OR OLD.discount_card_number IS NOT NEW.discount_card_number
BEGIN
  DELETE FROM counterparty_fts_idx WHERE rowid = OLD.rowid;
  INSERT INTO counterparty_fts_idx (rowid, name, phone, email, discount_card_number) VALUES (
    NEW.rowid, replace(zeroAlphaNumeric(NEW.name), 'ё', 'е'), tails(NEW.phone),
    zeroAlphaNumeric(NEW.email), tails(NEW.discount_card_number)
  );
END;

CREATE TRIGGER t__counterparty__delete AFTER DELETE ON counterparty BEGIN
  DELETE FROM counterparty_fts_idx WHERE rowid = OLD.rowid;
END;
