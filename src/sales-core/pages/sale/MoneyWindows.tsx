/*
 * Holds two windows that take money outside a sale: paying off a debt and leaving an advance.
 * DebtRepayment asks for the debt when it opens and once more before the payment goes out, so the
 * sum is checked against a newer figure than the one on screen. Advance builds a slip from the
 * sum, customer and change, and sends it to the fiscal register or to the paper printer.
 */
import { useEffect, useState } from 'react';
import { AdvanceDeposit } from '#screens/documents/advance/index.ts';
import type { FoundCounterparty } from '#screens/documents/counterparty/index.ts';
import { DebtPaymentModal } from '#screens/documents/debt-repayment/index.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { kopecks } from '#shared/domain/money.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { priceInText } from '#shared/format/price.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { cashForDebt } from '../../journal/notices.ts';
import { tellCashier } from '../../tell-cashier.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import { plainSlip } from '../history/goods-check.ts';
import type { PageProps } from '../page-props.ts';
import { usePaperPrinter } from '../use-paper-printer.tsx';

type Props = Pick<PageProps, 'workstation'> & { onClose: () => void };

/** A buyer pays off what he owes by now: another till may have taken a part of it since he was found. */
export function DebtRepayment(props: Props & { row: FoundCounterparty; onDone: () => void }) {
  const { workstation, onClose, onDone } = props;
  const { context, counterpartyManager, journal, getDesk, tillDevices } = workstation;
  const [row, setRow] = useState(props.row);
  // The function is passed, not called: React runs it once for the first value, and askAgain keeps
  // the state current afterwards.
  const [isOutdated, setOutdated] = useState(counterpartyManager.isSilent);
  const { name, debt = 0 } = row.counterparty;
  const buyerId = parseId(row.buyer.id).uuid;
  const newest = useLatest(row);
  // The outer arrow is needed because useState calls a function it is given; the inner one is what
  // gets stored. It stays the same for the life of the window, so it reads the row through newest
  // instead of a value caught on the first render.
  const [askAgain] = useState(() => async () => {
    const now = await counterpartyManager.rowNow(newest.current);
    setRow(now);
    setOutdated(counterpartyManager.isSilent());
    // mostDebt goes before the plain debt, and a buyer with neither owes 0.
    return kopecks(now.mostDebt ?? now.counterparty.debt ?? 0);
  });
  useEffect(() => void askAgain(), [askAgain]);
  // Does nothing on opening. Its cleanup runs when the window closes, or when the buyer changes,
  // and settles what was left of the debt money.
  useEffect(
    () => () => runInBackground(getDesk().checkout.leaveDebt(buyerId), 'О деньгах за долг не напомнено'),
    [getDesk, buyerId],
  );
  // Wraps the real manager so that the window can't pay without a fresh look at the debt. With 500
  // owed by now, a payment of 700 is refused before anything is sent; exactly 500 goes through.
  const debtRepaymentManager: typeof context.debtRepaymentManager = {
    async repayDebt(amount, ...terms) {
      const owed = await askAgain();
      if (amount > owed) throw new Error(salePageTxt('debt.paid-elsewhere', { sum: priceInText(owed) }));
      await context.debtRepaymentManager.repayDebt(amount, ...terms);
    },
  };
  return (
    <DebtPaymentModal
      ac={{ debtRepaymentManager }}
      counterparty={{ id: row.buyer.id, name, debt, mostDebt: row.mostDebt }}
      isOutdated={isOutdated}
      findCashTaken={async () => (await cashForDebt(journal, buyerId)).sum}
      hasTerminal={tillDevices.getTerminal() !== undefined}
      onClose={onClose}
      onNewSale={onDone}
    />
  );
}

/** A customer leaves money for what he will buy. */
export function Advance({ workstation, onClose }: Props) {
  const { counterpartyManager, frDriverManager, cashierManager, context, signIn } = workstation;
  const paper = usePaperPrinter(workstation);
  async function printReceipt({ sum, change, customer }: { sum: number; change: number; customer?: string }) {
    const cashier = { name: formatCashierName(cashierManager.mainOrFirstCashier()) };
    const told = [
      salePageTxt('advance.sum', { sum: priceInText(sum) }),
      customer,
      change > 0 && salePageTxt('advance.change', { sum: priceInText(change) }),
    ];
    // Drops the line of an unnamed customer and that of the change when there is none, so the slip
    // has no blank lines.
    const lines = told.filter((line): line is string => Boolean(line));
    // The register gets the cashier as a field of his own. The paper slip has no such field, so
    // there the shop's name and the cashier become its first and last lines.
    if (context.localSettings.fr)
      return frDriverManager.send('slip', { str: lines.join('\n'), cashier }).catch(tellCashier);
    await paper.print(plainSlip([signIn.store.name, ...lines, cashier.name]), priceInText(sum));
  }
  // The printer's dialog has to be rendered beside the window, or its questions would never
  // appear.
  return (
    <>
      <AdvanceDeposit
        search={counterpartyManager.search}
        create={counterpartyManager.create}
        printReceipt={printReceipt}
        onClose={onClose}
      />
      {paper.dialog}
    </>
  );
}
