-- Beer kegs on tap
CREATE TABLE beer_kegs (
  id TEXT PRIMARY KEY,
  volume,
  open,
  expired TEXT NOT NULL,
  note TEXT NOT NULL,
  markCode TEXT NOT NULL,
  validationStatus TEXT NOT NULL,
  productId TEXT NOT NULL
);
CREATE INDEX i__beer_kegs__markCode ON beer_kegs (markCode);
CREATE INDEX i__beer_kegs__productId ON beer_kegs (productId);
