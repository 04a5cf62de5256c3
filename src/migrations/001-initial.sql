-- Counterparty
CREATE TABLE counterparty (
  id TEXT PRIMARY KEY,
  json_version INTEGER NOT NULL,
  load_version INTEGER NOT NULL,
  name TEXT NOT NULL,
  phone TEXT,
  email TEXT,
  discount_card_number TEXT,
  obj TEXT NOT NULL
);

-- Goods
CREATE TABLE product_folder (
  id TEXT PRIMARY KEY,
  name TEXT NOT NULL,
  path TEXT NOT NULL,
  obj TEXT NOT NULL,
  json_version INTEGER NOT NULL,
  load_version INTEGER NOT NULL
);

CREATE TABLE assortment (
  id TEXT PRIMARY KEY,
  json_version INTEGER NOT NULL,
  load_version INTEGER NOT NULL,
  obj TEXT NOT NULL,
  name TEXT NOT NULL,
  code TEXT,
  article TEXT,
  attributes TEXT NOT NULL,
  barcodes TEXT NOT NULL,
  sold_by_weight INTEGER NOT NULL,
  not_favorite INTEGER NOT NULL,
  not_available INTEGER NOT NULL,
  is_variant INTEGER NOT NULL,
  product_folder_id TEXT REFERENCES product_folder (id)
);
CREATE INDEX i__assortment__product_folder_id ON assortment (product_folder_id);

-- Cashiers
CREATE TABLE cashier (
  uid TEXT PRIMARY KEY,
  name TEXT NOT NULL,
  first_name TEXT,
  middle_name TEXT,
  obj TEXT NOT NULL,
  json_version INTEGER NOT NULL,
  load_version INTEGER NOT NULL
);
CREATE INDEX i__cashier__name ON cashier (name);

-- Settings of the signed-in workstation
CREATE TABLE settings (
  id TEXT PRIMARY KEY,
  json_version INTEGER NOT NULL,
  obj TEXT NOT NULL
);
