-- What the service has read and won't take as it is: somebody has to find it again
ALTER TABLE documents ADD COLUMN is_refused INTEGER NOT NULL DEFAULT 0;
CREATE INDEX i__documents__refused ON documents (id) WHERE is_refused;
