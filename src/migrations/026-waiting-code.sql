-- What was scanned while another customer paid, until it is in a receipt
CREATE TABLE waiting_code (
  id TEXT PRIMARY KEY,
  code TEXT NOT NULL
);
