-- Everything that moves money at the till. The drawer and the figures of a shift are sums over it; a sale under way
-- stands here as open, with each step written down before the next device is asked.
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
CREATE INDEX i__operation__state ON operation (state);
CREATE INDEX i__operation__shift_id ON operation (shift_id, at);
