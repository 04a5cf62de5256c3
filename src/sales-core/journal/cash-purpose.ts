/** What the shift moves cash for by itself; what the cashier moves has only a comment. */
export type CashPurpose = 'opening' | 'closing';

/** An older version has left only a comment, in the language of that day. */
const OLD_COMMENTS: Readonly<Record<CashPurpose, readonly string[]>> = {
  opening: ['Внесение при открытии смены', 'Smena ochilganda kiritish'],
  closing: ['Выплата при закрытии смены', 'Smena yopilganda chiqarish'],
};

export const purposeOf = ({ purpose, comment }: { purpose?: CashPurpose; comment: string }) =>
  purpose ??
  (['opening', 'closing'] as const).find((old) => OLD_COMMENTS[old].some((beginning) => comment.startsWith(beginning)));
