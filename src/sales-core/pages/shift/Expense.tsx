import type { ComponentProps } from 'react';
import * as fiscalCalls from '#fiscal/page/calls.ts';
import { ExpenseReceipt, formatFormData } from '#screens/documents/expense-receipt/index.ts';
import { kopecks } from '#shared/domain/money.ts';
import { sumBy } from '#shared/format/decimal.ts';
import { showAlert } from '#ui-kit/index.ts';
import type { Workstation } from '../../session/workstation.ts';
import { tryForCashier } from '../../tell-cashier.ts';
import { documentTxt } from '../../texts/document-txt.ts';
import { canPrint, ownTaxation } from '../../till/place.ts';

type Props = { workstation: Workstation; onClose: () => void };

/** The form of an expense, whose money goes the way of every cash that leaves the drawer. */
export function Expense({ workstation, onClose }: Props) {
  const { shiftManager, journal, context } = workstation;

  const pay: ComponentProps<typeof ExpenseReceipt>['onSubmit'] = async (data, { fiscal }) => {
    const { description, amount } = formatFormData(data);
    // What the paper says leaves the drawer: the register rounds each row half up.
    const printed = sumBy(data.receiptItems, ({ price, quantity }) => price.times(quantity).round(0));
    const sum = kopecks((fiscal ? printed : amount).toNumber());
    const print = (cashier: { name: string }) => fiscalCalls.createExpenseReceipt(data, cashier, ownTaxation(context));
    const isPaid = await tryForCashier(() =>
      shiftManager.moveCash('cash-out', sum, description, fiscal ? { printDocument: print } : undefined),
    );
    if (isPaid) return;
    // Whoever entered it once more would pay twice.
    if ((await journal.openCashMoves()).length === 0) throw new Error('Расход не проведён');
    showAlert({ type: 'warning', content: documentTxt('expense.unclear') });
  };
  return <ExpenseReceipt isFiscalAllowed={canPrint(context)} onSubmit={pay} onClose={onClose} />;
}
