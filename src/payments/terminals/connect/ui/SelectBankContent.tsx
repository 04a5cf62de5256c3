/*
 * Puts the bank picked from the list into the shared store.
 */
import { pinpadStore } from '../store.ts';
import { BankListSelector } from './BankListSelector.tsx';

export const SelectBankContent = () => <BankListSelector onSelect={(bank) => pinpadStore.setBank(bank)} />;
