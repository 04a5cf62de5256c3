-- What documents on their way change of the goods and buyers that the service sends: a load brings them without that
CREATE TABLE unsent_change (
  document_id TEXT NOT NULL REFERENCES documents (id) ON DELETE CASCADE,
  -- The service's id of the product or the buyer
  uuid TEXT NOT NULL,
  stock REAL NOT NULL DEFAULT 0,
  reserve REAL NOT NULL DEFAULT 0,
  debt INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX i__unsent_change__document_id ON unsent_change (document_id);
CREATE INDEX i__unsent_change__uuid ON unsent_change (uuid);

INSERT INTO unsent_change (document_id, uuid, debt)
SELECT id, obj ->> '$.counterpartyId', obj ->> '$.debt' FROM documents
WHERE type = 'entity/retaildemand' AND json_valid(obj) AND obj ->> '$.counterpartyId' IS NOT NULL AND obj ->> '$.debt' > 0
UNION ALL
SELECT id, substr(obj ->> '$.agent.meta.href', -36), -round((obj ->> '$.sum') * 100) FROM documents
WHERE type = 'entity/debtrepayment' AND json_valid(obj);

INSERT INTO unsent_change (document_id, uuid, stock)
SELECT documents.id, value ->> '$.id', (value ->> '$.quantity') * iif(documents.type = 'entity/retaildemand', -1, 1)
FROM documents, json_each(iif(json_valid(obj), obj, '{}'), '$.positions')
WHERE documents.type IN ('entity/retaildemand', 'entity/retailsalesreturn');

DROP INDEX i__documents__type;
