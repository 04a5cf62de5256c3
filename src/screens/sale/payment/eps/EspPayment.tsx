import { useEffect, useRef } from 'react';
import { Provider } from 'react-redux';
import { PaymentTypes } from '#payments/model/eps.ts';
import { EpsDialog } from './EpsDialog.tsx';
import { epsActions, espAppStore } from './state.ts';

type Props = { onClose: () => void; paymentTypes: readonly PaymentTypes[]; requiredSum: number };

/** Takes a payment by an application of Uzbekistan. Another list of them begins it anew. */
export function EspPayment({ onClose, paymentTypes, requiredSum }: Props) {
  const sum = useRef(requiredSum);
  sum.current = requiredSum;
  useEffect(() => {
    espAppStore.dispatch(epsActions.init({ list: paymentTypes, requiredSum: sum.current }));
    return () => void espAppStore.dispatch(epsActions.reset());
  }, [paymentTypes]);
  return (
    <Provider store={espAppStore}>
      <EpsDialog onClose={onClose} />
    </Provider>
  );
}

// One list for good: a new one would drop the code that was just read.
const OFFERED = [PaymentTypes.Payme, PaymentTypes.Uzum, PaymentTypes.ClickPASS];

/** The payment screen's window for it. */
export const AppPayment = (props: Omit<Props, 'paymentTypes'>) => <EspPayment {...props} paymentTypes={OFFERED} />;
