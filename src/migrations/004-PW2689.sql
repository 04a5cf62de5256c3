-- Shifts
CREATE TABLE shift (
  id TEXT PRIMARY KEY,
  json_version INTEGER NOT NULL,
  obj TEXT NOT NULL,
  opened INTEGER NOT NULL,
  closed INTEGER
);
CREATE INDEX i__shift__opened ON shift (opened);
