-- What the register asks of its operations again and again, however many there are by now

-- The cash in the drawer is the sum of all that ever moved: it goes along
CREATE TABLE drawer (
  id INTEGER PRIMARY KEY CHECK (id = 1),
  cash INTEGER NOT NULL
);
INSERT INTO drawer SELECT 1, coalesce(sum(cash), 0) FROM operation WHERE state = 'done';
DROP INDEX i__operation__cash;

CREATE TRIGGER t__operation__cash_insert AFTER INSERT ON operation WHEN NEW.state = 'done' BEGIN
  UPDATE drawer SET cash = cash + NEW.cash;
END;

CREATE TRIGGER t__operation__cash_update AFTER UPDATE OF state, cash ON operation BEGIN
  UPDATE drawer SET cash = cash + iif(NEW.state = 'done', NEW.cash, 0) - iif(OLD.state = 'done', OLD.cash, 0);
END;

-- The newest, also of those that moved money outside the drawer
CREATE INDEX i__operation__done ON operation (at, noncash) WHERE state = 'done';

-- The pieces that were sold or have come back, by their codes
CREATE TABLE operation_code (
  code TEXT NOT NULL,
  operation_rowid INTEGER NOT NULL,
  PRIMARY KEY (code, operation_rowid)
) WITHOUT ROWID;

CREATE VIEW codes_of_operation AS SELECT DISTINCT code.value AS code, operation.rowid AS id
FROM operation, json_each(obj, '$.body.document.positions') AS position, json_each(position.value, '$.marks') AS code
WHERE kind IN ('sale', 'return');

INSERT INTO operation_code (code, operation_rowid) SELECT * FROM codes_of_operation
WHERE id IN (SELECT rowid FROM operation WHERE state = 'done') AND progress(id, (SELECT max(rowid) FROM operation));

CREATE TRIGGER t__operation__codes_insert AFTER INSERT ON operation WHEN NEW.state = 'done' BEGIN
  INSERT INTO operation_code (code, operation_rowid) SELECT * FROM codes_of_operation WHERE id = NEW.rowid;
END;

CREATE TRIGGER t__operation__codes_done AFTER UPDATE OF state ON operation WHEN NEW.state = 'done' AND OLD.state != 'done' BEGIN
  INSERT INTO operation_code (code, operation_rowid) SELECT * FROM codes_of_operation WHERE id = NEW.rowid;
END;
