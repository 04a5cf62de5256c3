-- Goods of the open receipt that wait for a window stand here, too
ALTER TABLE waiting_code ADD COLUMN is_of_receipt INTEGER NOT NULL DEFAULT 0;
