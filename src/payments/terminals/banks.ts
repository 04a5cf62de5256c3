/** The banks that the cashier chooses from when a terminal wants to know its bank, in the order shown. */
export const banks = {
  Alfa_Bank: 'Альфа-банк',
  Gazprombank: 'Газпромбанк',
  Bank_MTS: 'МТС банк',
  MKB: 'Московский Кредитный Банк',
  Bank_opening: 'Открытие',
  Raiffeisenbank: 'Райффайзен',
  Rosselkhozbank: 'Россельхоз',
  Russian_Standard_Bank: 'Русский Стандарт',
  T_bank: 'Т-Банк',
  Uralsib_bank: 'Уралсиб',
} as const;

export type BankKey = keyof typeof banks;

export const bankKeysList = Object.keys(banks) as BankKey[];
