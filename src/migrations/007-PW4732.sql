-- Goods by the 14-digit codes that their marks carry
CREATE TABLE gtin (
  gtin_code TEXT NOT NULL,
  load_version INTEGER NOT NULL DEFAULT -1,
  assortment_id TEXT NOT NULL REFERENCES assortment (id) ON DELETE CASCADE,
  PRIMARY KEY (assortment_id, gtin_code)
);
CREATE UNIQUE INDEX i__gtin__assortment_id__gtin_code ON gtin (assortment_id, gtin_code);
CREATE INDEX i__gtin__gtin_code ON gtin (gtin_code);
