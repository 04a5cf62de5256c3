import { type ReactNode, useEffect, useState } from 'react';
import { closePayment } from '#page/bridge/payments.ts';
import type { PaymentStage } from '#payments/model/payment.ts';
import type { Receipt } from '#receipt/receipts.ts';
import { hasBonus, isBonusBuyer, selectBuyer } from '../../desk/buyer.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';
import type { PageProps } from '../page-props.ts';
import { BuyerBonus, BuyerSearch } from './BuyerWindows.tsx';

type Options = Pick<PageProps, 'workstation'> & {
  desk: SaleDesk;
  receipt: Receipt;
  stage: PaymentStage['kind'];
  openPayment: () => Promise<void>;
};

/** The windows about the buyer, and the ways into them. */
export function useBuyerWindows({ workstation, desk, receipt, stage, openPayment }: Options) {
  const [open, setOpen] = useState<{ kind: 'search' | 'bonus'; isBeforePayment: boolean }>();
  /** The sum may change: a payment that was open is opened anew afterwards. */
  const show = (kind: 'search' | 'bonus') => {
    setOpen({ kind, isBeforePayment: stage === 'choosing' });
    closePayment();
  };
  const close = () => {
    setOpen(undefined);
    if (open?.isBeforePayment) void openPayment();
  };
  const isBonusGone = open?.kind === 'bonus' && !hasBonus(receipt);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the service has refused to reckon the receipt
  useEffect(() => {
    if (isBonusGone) close();
  }, [isBonusGone]);

  let buyerWindow: ReactNode;
  if (open?.kind === 'search') {
    const { name } = receipt.counterparty ?? {};
    buyerWindow = <BuyerSearch workstation={workstation} desk={desk} chosen={name} onClose={close} />;
  } else if (open && hasBonus(receipt)) {
    buyerWindow = <BuyerBonus desk={desk} receipt={receipt} onClose={close} />;
  }
  return {
    buyerWindow,
    findBuyer: () => show('search'),
    async showBonus() {
      if (!isBonusBuyer(receipt)) return;
      // The service was away when the sum was fixed.
      if (!hasBonus(receipt)) await selectBuyer(desk.receipt, receipt.counterparty);
      if (hasBonus(desk.receipt.getState())) show('bonus');
    },
  };
}
