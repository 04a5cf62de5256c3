-- Goods by the beginnings of the words of name, code and article, by any part of the Latin letters and digits of code
-- and article, by barcode
CREATE VIRTUAL TABLE assortment_fts_idx USING fts5 (
  name, code, article, barcodes,
  content = '', contentless_delete = 1, tokenize = 'unicode61 remove_diacritics 0'
);

-- What the index holds of a row
CREATE VIEW assortment_words AS SELECT
  rowid AS id,
  replace(zeroAlphaNumeric(concat_ws(' ', name, code, article)), 'ё', 'е') AS name,
  tails(code) AS code,
  tails(article) AS article,
  barcodes AS barcodes
FROM assortment;

INSERT INTO assortment_fts_idx (rowid, name, code, article, barcodes) SELECT * FROM assortment_words
WHERE progress(id, (SELECT max(rowid) FROM assortment));

-- Holds a row while a portion of new goods is written, whose writer indexes all of it by one statement: row by row it
-- takes twice as long
CREATE TABLE bulk_load (id INTEGER PRIMARY KEY);

CREATE TRIGGER t__assortment__insert AFTER INSERT ON assortment WHEN NOT EXISTS (SELECT 1 FROM bulk_load) BEGIN
  INSERT INTO assortment_fts_idx (rowid, name, code, article, barcodes) SELECT * FROM assortment_words WHERE id = NEW.rowid;
END;

CREATE TRIGGER t__assortment__update AFTER UPDATE ON assortment
WHEN OLD.name IS NOT NEW.name
  OR OLD.code IS NOT NEW.code
  OR OLD.article IS NOT NEW.article
  OR OLD.barcodes IS NOT NEW.barcodes
BEGIN
  DELETE FROM assortment_fts_idx WHERE rowid = OLD.rowid;
  INSERT INTO assortment_fts_idx (rowid, name, code, article, barcodes) SELECT * FROM assortment_words WHERE id = NEW.rowid;
END;

CREATE TRIGGER t__assortment__delete AFTER DELETE ON assortment BEGIN
  DELETE FROM assortment_fts_idx WHERE rowid = OLD.rowid;
END;
