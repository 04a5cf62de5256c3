-- Everything that moves money at the till; what is open is finished before the next sale begins
CREATE TABLE operation (
  id TEXT PRIMARY KEY,
  shift_id TEXT NOT NULL,
  kind TEXT NOT NULL,
  state TEXT NOT NULL,
  at INTEGER NOT NULL,
  cash INTEGER NOT NULL,
  noncash INTEGER NOT NULL,
  obj TEXT NOT NULL
);
CREATE INDEX i__operation__shift_id ON operation (shift_id, at);
CREATE INDEX i__operation__open ON operation (at) WHERE state = 'open';
-- The drawer is the sum of all cash that ever moved
CREATE INDEX i__operation__cash ON operation (cash) WHERE state = 'done';
