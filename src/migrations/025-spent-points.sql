-- Few of the documents on their way say that a buyer has spent points
CREATE INDEX i__documents__points ON documents (id) WHERE instr(obj, '"spent":') > 0 AND instr(obj, '"spent":0}') = 0;
