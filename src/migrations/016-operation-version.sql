-- The form of what `obj` holds: a later version of the register must know how to read it
ALTER TABLE operation ADD COLUMN json_version INTEGER NOT NULL DEFAULT 1;
