/*
 * Shows a button with the current cashier's name and, while the model says so, the search dialog.
 * The name comes from the props, whereas the dialog's state and the active cashier come from the
 * model.
 */
import { useUnit } from 'effector-react';
import { createRef, useEffect, useState } from 'react';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { ButtonWithInfo } from '#ui-kit/legacy/components/ButtonWithInfo.tsx';
import { CashierSearch, type SetActiveCashierInCore } from './CashierSearch.tsx';
import * as model from './model.ts';
import { CASHIER_MESSAGES } from './texts.ts';

type Props = {
  /** Who serves now. */
  cashier: model.ListedCashier;
  setActiveCashierInCore: SetActiveCashierInCore;
};

export const cashierButton = createRef<HTMLDivElement>();

/** Names the receipt's cashier, and lets another one be chosen. */
export function Cashiers({ cashier, setActiveCashierInCore }: Props) {
  const [isOpen, active] = useUnit([model.$modalState, model.$activeCashier]);
  // Read once, on the first render; a later change of the stored uid isn't noticed here. It is
  // null when nothing is stored.
  const [defaultUid] = useState(() => localStorage.getItem('uid'));
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when it is first shown
  useEffect(() => {
    // Hands the model its starting cashier before mount() runs; a later change of the prop alters
    // the button's text but not the model.
    model.setActiveCashier(cashier);
    model.mount();
  }, []);
  return (
    <>
      <ButtonWithInfo
        ref={cashierButton}
        testId="cashier-modal-open"
        name={CASHIER_MESSAGES['cashier-btn-label']}
        value={formatCashierName(cashier)}
        imgActive="payment-cashier_a.svg"
        imgInactive="payment-cashier.svg"
        tabIndex={6}
        enabled
        alwaysClickable
        optionalActive={active?.uid === defaultUid}
        onClick={() => model.openModal()}
      />
      {isOpen && <CashierSearch setActiveCashierInCore={setActiveCashierInCore} />}
    </>
  );
}
