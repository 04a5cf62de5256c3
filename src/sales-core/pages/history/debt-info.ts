/*
 * Turns a past operation into the texts of the debt window; the cashier's name is left out when no
 * cashier is given.
 */
import { format } from 'date-fns';
import type { DebtRepaymentInfo } from '#screens/shell/history/index.ts';
import type { CashierInfo } from '#shared/domain/context.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { priceInText } from '#shared/format/price.ts';
import type { PastOperation } from '../../journal/history.ts';
import { operationSum } from './operation-row.ts';

/** A repaid debt as its window shows it. */
export function debtRepaymentInfo(operation: PastOperation, cashier: CashierInfo | undefined): DebtRepaymentInfo {
  const { name, at, buyer, cash, noncash } = operation;
  // A part of zero or less gives undefined rather than a zero price: a debt repaid wholly in cash
  // has no card text.
  const sum = (part: number) => (part > 0 ? priceInText(part) : undefined);
  return {
    cashier: cashier && formatCashierName(cashier),
    ...{ number: name, time: format(at, 'dd.MM.yyyy HH:mm'), customer: buyer },
    ...{ cash: sum(cash), card: sum(noncash), total: operationSum(operation) },
  };
}
