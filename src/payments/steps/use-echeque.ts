/*
 * Joins a payment step to the electronic check's model. The model's stores come out as one state,
 * its events come out as handlers, and the customer's contacts go in from an effect, so they reach
 * the model after the render. What is typed and chosen lives in the model, not in the component.
 */
import { useUnit } from 'effector-react';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { analyticsClient } from '#api/page/clients.ts';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import * as echeque from '../model/echeque.ts';

type Options = {
  echequeEnabled: boolean;
  isPaperOptional?: boolean;
  counterParty?: { readonly email?: string | null; readonly phone?: string | null };
};

export function useEcheque({ echequeEnabled, isPaperOptional = false, counterParty }: Options) {
  const state = useUnit({
    tab: echeque.$tab,
    target: echeque.$target,
    targetTitle: echeque.$targetTitle,
    print: echeque.$print,
    error: echeque.$error,
    errorVisible: echeque.$errorVisible,
  });
  const { email, phone } = counterParty ?? {};
  const contactField = useRef<HTMLInputElement>(null);
  // `watch` gives back its own unsubscribe, which the effect returns as its cleanup, so no
  // listener outlives the component.
  useEffect(() => echeque.contactMissing.watch(() => contactField.current?.focus()), []);

  // Email and phone are separate dependencies: a new `counterParty` object with the same contacts
  // doesn't set them again. Null becomes undefined on the way.
  useEffect(() => {
    if (echequeEnabled) echeque.setCounterParty({ email: email ?? undefined, phone: phone ?? undefined });
  }, [echequeEnabled, email, phone]);

  // The `echequeEnabled` handed back may be false where the option was true: a fiscal module
  // switches it off here, though the effect above has still set the contacts.
  return {
    ...state,
    contactField,
    isPaperOptional,
    echequeEnabled: echequeEnabled && !Settings.get.rules.hasFiscalModule,
    tabIndexes: [50, 60] as const,
    inputClass: `form-control text-xs-left${state.errorVisible && state.error ? ' has-error' : ''}`,
    handleKeyDown(event: KeyboardEvent) {
      if (event.code === KeyboardKeys.Space) echeque.flipDiscountType();
    },
    handleInputBlur: () => void echeque.showError(),
    setTab(tab: echeque.EchequeTab) {
      // Only a move to another sending tab is counted; the tab is set in either case, without
      // waiting for the count.
      if (tab !== 'NOT_SEND' && tab !== state.tab) {
        runInBackground(analyticsClient.send('sales_receipts'), 'Выбор электронного чека не отмечен');
      }
      echeque.setTab(tab);
    },
    setPrint: echeque.setPrint,
    targetInputChanged: echeque.targetInputChanged,
  };
}
