-- The scales of this workstation
CREATE TABLE scales_settings (
  id TEXT PRIMARY KEY,
  json_version INTEGER NOT NULL,
  obj TEXT NOT NULL
);
