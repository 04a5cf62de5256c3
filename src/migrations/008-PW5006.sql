-- Orders of customers
CREATE TABLE customer_order (
  id TEXT PRIMARY KEY,
  json_version INTEGER NOT NULL,
  load_version INTEGER NOT NULL,
  name TEXT NOT NULL,
  moment TEXT NOT NULL,
  obj TEXT NOT NULL
);
CREATE INDEX i__customer_order__moment ON customer_order (moment);
