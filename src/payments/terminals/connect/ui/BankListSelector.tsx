/*
 * Lists the known banks in their table's order, with 'another' at the end, and reports each choice
 * to the parent. Nothing is marked at first and `onSelect` isn't called for it, so until a choice
 * is made the parent's own value stands.
 */
import { useState } from 'react';
import { RadioList } from '#ui-kit/legacy/radio/index.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import { bankKeysList, banks } from '../../banks.ts';
import type { Bank } from '../store.ts';

/** The banks with which a terminal may work, and "another one". */
export function BankListSelector({ onSelect }: { onSelect: (bank: Bank) => void }) {
  const [chosen, setChosen] = useState<Bank>();
  // 'another' is no key of `banks`, so it has to be added by hand to cover the whole of `Bank`.
  const list = [
    ...bankKeysList.map((name) => ({ name, label: banks[name] })),
    { name: 'another', label: uikitTxt('pinpad.bank-list.other-bank-label') },
  ];
  return (
    <RadioList
      name="bank"
      list={list}
      value={chosen}
      onChange={({ target }) => {
        const bank = target.value as Bank;
        setChosen(bank);
        onSelect(bank);
      }}
    />
  );
}
