-- The first list of goods waits for their number, and this is the smallest index to count
CREATE INDEX i__assortment__number ON assortment (is_variant);
