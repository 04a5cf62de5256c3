-- The receipt of which an open sale was made, as text: apart from the sale, whose steps write its record again and again
CREATE TABLE receipt_draft (
  operation_id TEXT PRIMARY KEY,
  draft TEXT NOT NULL
);
