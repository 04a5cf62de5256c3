/*
 * Holds the two windows about the buyer of a sale: one finds or creates him, the other decides on
 * his points. BuyerSearch hands the choice to the desk and closes. BuyerBonus tries out decisions
 * on the live receipt through a trial, so saving merely closes the window, while leaving has to
 * undo what was tried.
 */
import { useMemo, useState } from 'react';
import type { OnlineRecalcReceipt, OnlineReceipt } from '#receipt/receipts.ts';
import type { FoundCounterparty } from '#screens/documents/counterparty/index.ts';
import { CounterpartySearchModal } from '#screens/documents/counterparty/index.ts';
import { Bonus } from '#screens/sale/index.ts';
import type { DemandCounterparty } from '#shared/domain/counterparty.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { createBonusTrial } from '../../desk/buyer.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';
import { tellCashier } from '../../tell-cashier.ts';
import type { PageProps } from '../page-props.ts';

type SearchProps = Pick<PageProps, 'workstation'> & {
  desk: SaleDesk;
  chosen?: string;
  /**
   * Without this handler the search window is told that debts are paid elsewhere.
   */
  onPayOffDebt?: (row: FoundCounterparty) => void;
  onClose: () => void;
};

/** Finds the buyer of the receipt, or creates him. */
export function BuyerSearch({ workstation, desk, chosen, onPayOffDebt, onClose }: SearchProps) {
  const { search, create } = workstation.counterpartyManager;
  // Called with no buyer, it clears the one on the receipt. The window closes at once and doesn't
  // wait for the desk.
  const select = (buyer?: DemandCounterparty) => {
    void desk.selectBuyer(buyer);
    onClose();
  };
  return (
    <CounterpartySearchModal
      search={search}
      create={create}
      chosen={chosen}
      onSelect={select}
      onPayOffDebt={onPayOffDebt}
      arePaidElsewhere={!onPayOffDebt}
      onClear={chosen === undefined ? undefined : () => select()}
      onClose={onClose}
    />
  );
}

type BonusProps = { desk: SaleDesk; receipt: OnlineReceipt | OnlineRecalcReceipt; onClose: () => void };

/** What the buyer's points do to the receipt; left without a decision, they do what they did before. */
export function BuyerBonus({ desk, receipt, onClose }: BonusProps) {
  // Made once, when the window opens: a trial made anew on each render would lose what undo has to
  // go back to.
  const [trial] = useState(() => createBonusTrial(desk.receipt));
  const bonus = useMemo(() => {
    const isAnswered = receipt.kind === 'OnlineRecalcReceipt';
    // Only undefined means earning. A request to spend 0 points still counts as spending and shows
    // as SPEND with 0.
    const isSpent = isAnswered && receipt.originReceipt.bonusToSpend !== undefined;
    const points = isAnswered && (isSpent ? receipt.bonusValueToSpend : receipt.bonusValueToEarn);
    const account = receipt.counterparty?.counterparty?.bonus as { balance?: number } | undefined;
    // Until the receipt is a recalculated one, answered stays undefined and the window starts from
    // EARN.
    return {
      answered: isAnswered ? ({ transaction: isSpent ? 'SPEND' : 'EARN', points: points || 0 } as const) : undefined,
      balance: account?.balance,
      price: toKopecks(receipt.amount()),
      subAmount: toKopecks(receipt.subAmount),
    };
  }, [receipt]);
  // The window doesn't wait for the undo; should that fail, the cashier is still told.
  const leave = () => {
    trial.undo().catch(tellCashier);
    onClose();
  };
  return (
    <Bonus
      bonus={bonus}
      initialTransaction={bonus.answered?.transaction ?? 'EARN'}
      needVerification={receipt.kind === 'OnlineRecalcReceipt' && receipt.needVerification}
      counterparty={receipt.counterparty!}
      recalc={trial.recalc}
      onSave={onClose}
      onClose={leave}
    />
  );
}
