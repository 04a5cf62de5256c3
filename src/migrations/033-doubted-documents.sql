-- Sent to the service, which hasn't refused it: its figures may hold what the document changes
ALTER TABLE documents ADD COLUMN is_doubted INTEGER NOT NULL DEFAULT 0;
