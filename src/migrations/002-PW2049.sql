-- Goods by the beginnings of their words, by parts of code and article, by barcode
CREATE VIRTUAL TABLE assortment_fts_idx USING fts5 (
  name, code, article, barcodes,
  content = '', contentless_delete = 1, detail = full, tokenize = 'unicode61 remove_diacritics 0'
);

CREATE TRIGGER t__assortment__insert AFTER INSERT ON assortment BEGIN
  INSERT INTO assortment_fts_idx (rowid, name, code, article, barcodes) VALUES (
    NEW.rowid, replace(zeroAlphaNumeric(NEW.name), 'ё', 'е'), tails(NEW.code), tails(NEW.article), NEW.barcodes
  );
END;

CREATE TRIGGER t__assortment__update AFTER UPDATE ON assortment
WHEN OLD.name IS NOT NEW.name OR OLD.code IS NOT NEW.code
  OR OLD.article IS NOT NEW.article OR OLD.barcodes IS NOT NEW.barcodes
BEGIN
  DELETE FROM assortment_fts_idx WHERE rowid = OLD.rowid;
  INSERT INTO assortment_fts_idx (rowid, name, code, article, barcodes) VALUES (
    NEW.rowid, replace(zeroAlphaNumeric(NEW.name), 'ё', 'е'), tails(NEW.code), tails(NEW.article), NEW.barcodes
  );
END;

CREATE TRIGGER t__assortment__delete AFTER DELETE ON assortment BEGIN
  DELETE FROM assortment_fts_idx WHERE rowid = OLD.rowid;
END;
