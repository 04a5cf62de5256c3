-- Kegs that were taken off their tap: one that isn't empty comes back
CREATE TABLE former_keg (markCode TEXT PRIMARY KEY, id TEXT NOT NULL, volume);

CREATE TRIGGER t__beer_kegs__former AFTER DELETE ON beer_kegs WHEN OLD.markCode != '0' BEGIN
  INSERT OR REPLACE INTO former_keg (markCode, id, volume) VALUES (OLD.markCode, OLD.id, OLD.volume);
END;
