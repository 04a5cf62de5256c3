-- What is asked of the documents on their way: however many wait, few of them say anything of gift cards, orders or debts
CREATE INDEX i__documents__gift_cards ON documents (id) WHERE instr(obj, '"giftCards":[{') > 0;
CREATE INDEX i__documents__order ON documents (id) WHERE instr(obj, '"customerOrderId":') > 0;
CREATE INDEX i__documents__type ON documents (type);
