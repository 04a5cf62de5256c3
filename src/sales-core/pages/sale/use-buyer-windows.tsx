import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import type { PaymentStage } from '#payments/model/contract.ts';
import { closePayment } from '#payments/model/payment.ts';
import { hasBonus, isBonusBuyer } from '#receipt/points.ts';
import type { Receipt } from '#receipt/receipts.ts';
import type { FoundCounterparty } from '#screens/documents/counterparty/index.ts';
import { typeIntoNextWindow } from '#shared/page/keys-ahead.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { remoteSettingsSlice } from '#shared/page/store/settings.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';
import { Later } from '../../Later.tsx';
import { takesMoneyAlone } from '../../till/place.ts';
import type { PageProps } from '../page-props.ts';

type Context = PageProps['workstation']['context'];

function useIsAdvanceTaken(context: Context) {
  const isOn = useFeatureFlag('isAdvancePaymentEnabled');
  const isWanted = useAppSelector(remoteSettingsSlice.selectSlice).isAdvancePaymentEnabled === true;
  return isOn && isWanted && takesMoneyAlone(context);
}

type Options = Pick<PageProps, 'workstation'> & {
  desk: SaleDesk;
  receipt: Receipt;
  stage: PaymentStage['kind'];
  openPayment: () => Promise<void>;
  /** Of a payment that is on its way. */
  callOff: () => void;
};

type Window = { kind: 'search' | 'bonus' | 'advance' } | { kind: 'debt'; row: FoundCounterparty };

/** The windows about the buyer and his money, and the ways into them. */
export function useBuyerWindows({ workstation, desk, receipt, stage, openPayment, callOff }: Options) {
  const isAdvanceTaken = useIsAdvanceTaken(workstation.context);
  const [open, setOpen] = useState<Window & { isBeforePayment: boolean }>();
  /** Ends the wait of the goods that are scanned while a window is open. */
  const uncover = useRef(() => {});
  useEffect(() => () => uncover.current(), []);
  /** The sum may change: a payment that was open is opened anew afterwards. */
  const show = (kind: 'search' | 'bonus' | 'advance') => {
    callOff();
    uncover.current();
    uncover.current = desk.editor.cover();
    if (kind === 'search') typeIntoNextWindow();
    setOpen({ kind, isBeforePayment: stage === 'choosing' });
    closePayment();
  };
  const close = () => {
    uncover.current();
    setOpen(undefined);
    if (open?.isBeforePayment) void openPayment();
  };
  const isTakingMoney = open?.kind === 'debt' || open?.kind === 'advance';
  useEffect(() => {
    // The payment itself asks the cashier now.
    if (!isTakingMoney || stage !== 'unfinished') return;
    uncover.current();
    setOpen(undefined);
  }, [isTakingMoney, stage]);

  const isBonusGone = open?.kind === 'bonus' && !hasBonus(receipt);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the service has refused to reckon the receipt
  useEffect(() => {
    if (isBonusGone) close();
  }, [isBonusGone]);

  let buyerWindow: ReactNode;
  if (open?.kind === 'search') {
    const { name } = receipt.counterparty ?? {};
    const payOff = (row: FoundCounterparty) => setOpen({ ...open, kind: 'debt', row });
    buyerWindow = (
      <Later
        view="BuyerSearch"
        workstation={workstation}
        desk={desk}
        chosen={name}
        onPayOffDebt={takesMoneyAlone(workstation.context) ? payOff : undefined}
        onClose={close}
      />
    );
  } else if (open?.kind === 'debt') {
    const goBack = () => setOpen({ kind: 'search', isBeforePayment: open.isBeforePayment });
    const finish = () => {
      // The next customer is somebody else.
      if (receipt.counterparty && receipt.positions.length === 0) void desk.selectBuyer();
      close();
    };
    buyerWindow = (
      <Later view="DebtRepayment" workstation={workstation} row={open.row} onClose={goBack} onDone={finish} />
    );
  } else if (open?.kind === 'advance') buyerWindow = <Later view="Advance" workstation={workstation} onClose={close} />;
  else if (open && hasBonus(receipt)) {
    // What one buyer has chosen is nothing to the next, whose card is scanned meanwhile.
    buyerWindow = (
      <Later key={receipt.counterparty?.id} view="BuyerBonus" desk={desk} receipt={receipt} onClose={close} />
    );
  }
  return {
    buyerWindow,
    findBuyer: () => show('search'),
    /** Absent where advances aren't taken. */
    takeAdvance: isAdvanceTaken ? () => show('advance') : undefined,
    async showBonus() {
      callOff();
      // The points of a card that was scanned just now are still on their way.
      await desk.scansTaken();
      const current = desk.receipt.getState();
      if (!isBonusBuyer(current)) return;
      // The service was away when the sum was fixed.
      if (!hasBonus(current)) await desk.selectBuyer(current.counterparty);
      if (hasBonus(desk.receipt.getState())) show('bonus');
    },
  };
}
