import { useEffect, useState } from 'react';
import { smsClient } from '#api/page/clients.ts';
import { uiTestFields } from '#shared/page/ui-test-fields.ts';
import { BonusView, type BonusViewProps } from '#ui-kit/widgets/bonus/index.ts';
import { CreateCounterparty, type CreateCounterpartyProps } from '#ui-kit/widgets/create-counterparty/index.ts';
import {
  ConfirmationSMSStoreContext,
  type RequestCode,
  SMSConfirmationStore,
} from '#ui-kit/widgets/sms-confirmation/index.ts';
import { demandTxt } from '../texts/demand-txt.ts';

const MESSAGE_FOR_CASHIER = demandTxt('create-counterparty.cashier-verification-code-entry-screen-message');

/** One confirmation for as long as the window is shown. */
function useConfirmation(requestCode: RequestCode, messageForCashier?: string) {
  const [store] = useState(() => new SMSConfirmationStore(requestCode, messageForCashier));
  useEffect(() => () => store.resetState(), [store]);
  return store;
}

/** The buyer's points, which he may have to confirm by a code. */
export function Bonus(props: BonusViewProps) {
  return (
    <ConfirmationSMSStoreContext value={useConfirmation((data) => smsClient.verify(data))}>
      <BonusView {...props} needVerification={props.needVerification || uiTestFields.bonusNeedVerification} />
    </ConfirmationSMSStoreContext>
  );
}

/** A new buyer, whom the service may want to confirm by a code. */
export function CreateCounterpartyContainer(props: CreateCounterpartyProps) {
  const store = useConfirmation((data) => smsClient.verifyCounterparty(data), MESSAGE_FOR_CASHIER);
  return (
    <ConfirmationSMSStoreContext value={store}>
      <CreateCounterparty {...props} />
    </ConfirmationSMSStoreContext>
  );
}
