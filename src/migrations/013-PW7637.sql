-- The customer display of this workstation
CREATE TABLE second_display_settings (
  id TEXT PRIMARY KEY,
  json_version INTEGER NOT NULL,
  obj TEXT NOT NULL
);
