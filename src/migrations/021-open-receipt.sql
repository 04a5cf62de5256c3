-- The receipt under the cashier's hands, each row by itself: a scan writes what it has changed. '' is the rest of it
CREATE TABLE open_receipt (
  id TEXT PRIMARY KEY,
  obj TEXT NOT NULL
);
