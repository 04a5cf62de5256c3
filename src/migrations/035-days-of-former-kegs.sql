-- A started keg that comes back to a tap is as old as before
ALTER TABLE former_keg ADD COLUMN open;
ALTER TABLE former_keg ADD COLUMN expired TEXT;

DROP TRIGGER t__beer_kegs__former;

CREATE TRIGGER t__beer_kegs__former AFTER DELETE ON beer_kegs WHEN OLD.markCode != '0' BEGIN
  INSERT OR REPLACE INTO former_keg (markCode, id, volume, open, expired)
  VALUES (OLD.markCode, OLD.id, OLD.volume, OLD.open, OLD.expired);
END;
