-- Receipts put aside
CREATE TABLE deferred_receipt (
  id TEXT PRIMARY KEY,
  json_version INTEGER NOT NULL,
  obj TEXT NOT NULL,
  moment INTEGER NOT NULL
);
CREATE INDEX i__deferred_receipt__moment ON deferred_receipt (moment);
