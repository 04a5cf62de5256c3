/*
 * Leads the cashier through the creation of a customer in one lightbox: the form, the code from
 * the customer, or the failure with a button to try again. The step, the texts and the marks live
 * in a store made for this screen, which also gets the SMS store to send and verify the code. The
 * form's fields reach that store through bind, and the main button and Enter both end in submit,
 * which leaves it to the store what to do in the current step.
 */
import { type FormEvent, useEffect, useState } from 'react';
import { localDigits } from '#shared/format/phone.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { ErrorHeader } from '../../legacy/components/ErrorHeader.tsx';
import { Lightbox } from '../../legacy/dialogs/index.ts';
import { IconButton } from '../../legacy/primitives/index.ts';
import { Loader } from '../../loader/index.ts';
import { SMSConfirmation, useSMSConfirmation } from '../sms-confirmation/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import { type BoundField, CounterpartyFields, type FieldPath } from './CounterpartyFields.tsx';
import styles from './CreateCounterparty.module.css';
import { CreateCounterpartyError } from './CreateCounterpartyError.tsx';
import type { CreateCounterparty as Create } from './store.ts';
import { CreateCounterpartyStore, type CounterpartyFields as Fields, type RequiredField } from './store.ts';

export type CreateCounterpartyProps = {
  /** Resolves once the customer is there: this screen is closed by its caller. */
  createCounterparty: Create;
  /**
   * Checked by the store on submission; "fio" is met by any part of the name.
   */
  requiredFields: readonly RequiredField[];
  /** What the customer was searched for by: the beginning of his name, or his phone. */
  searchedFor?: string;
  /**
   * Called when the cashier goes back from the form; from the other steps going back leads to the
   * form first.
   */
  onClose: () => void;
};

/**
 * Puts the search text where it belongs: digits, spaces, brackets, plus and minus alone make it a
 * number, anything else becomes the last name. A number too long for a phone and without a plus is
 * dropped, so the form starts empty.
 */
function begin(store: CreateCounterpartyStore, searchedFor: string) {
  if (/^[\d\s()+-]+$/.test(searchedFor)) {
    const { digits, prefixes } = Settings.get.rules.phone;
    const typed = searchedFor.trim();
    // A taxpayer's number or that of a card has more digits than any telephone here.
    const isPhone = localDigits(typed).length <= digits;
    // Whole and without its prefix: the numbers of Kazakhstan begin with a 7 that is none.
    const isLocal = !typed.startsWith('+') && typed.replace(/\D/g, '').length === digits;
    // With 10 digits and "+7" as the last prefix, "9161234567" is kept as "+7 9161234567". A text
    // that starts with a plus is taken as typed, whatever its length.
    if (isPhone || typed.startsWith('+')) store.setFormData('phone', isLocal ? `${prefixes.at(-1)} ${typed}` : typed);
  } else store.setName('lastName', searchedFor.trim());
  return store;
}

/** A new customer, created in the middle of a sale. */
export function CreateCounterparty(props: CreateCounterpartyProps) {
  const { createCounterparty, requiredFields, searchedFor = '', onClose } = props;
  const sms = useSMSConfirmation();
  // Built by the initial state function, so a later change of searchedFor doesn't overwrite what
  // was typed.
  const [store] = useState(() => begin(new CreateCounterpartyStore(sms), searchedFor));
  const { step, formData, errors, errorMessage, errorMessageLoyalty, isCreating } = useSelector(store, (all) => all);
  const { code, isSending } = useSelector(sms, (all) => all);

  // biome-ignore lint/correctness/useExhaustiveDependencies: with each change of the form
  useEffect(() => store.setIsValidForm(store.validateForm()), [formData]);

  const isConfirming = step === 'CONFIRM';
  // The form is checked here directly, because isValidForm in the store is only set by the effect
  // after the render. That flag is what the store itself looks at on submission.
  const isDisabled = isCreating || isSending || (isConfirming ? !code : !store.validateForm());
  // Checks isDisabled itself: Enter in the form comes here through the hidden submit input, past
  // the lightbox's button.
  const submit = (event?: FormEvent) => {
    event?.preventDefault();
    if (!isDisabled) void store.handleCreateCounterparty(createCounterparty, requiredFields);
  };
  const goBack = () => (step === 'REGISTRATION' ? onClose() : store.changeStep('REGISTRATION'));

  // Ties a row to the store. The three parts of the name share one mark, so a missing name marks
  // all of them, and typing in one part clears it for all.
  function bind(path: FieldPath): BoundField {
    if (path.startsWith('fio.')) {
      const part = path.slice('fio.'.length) as keyof Fields['fio'];
      return { value: formData.fio[part], error: errors.fio, onChange: (text) => store.setName(part, text) };
    }
    const field = path as Exclude<keyof Fields, 'fio'>;
    return {
      value: formData[field],
      error: field !== 'description' && errors[field],
      onChange: (text) => store.setFormData(field, text),
    };
  }

  // In the ERROR step there is no text for the main button, as the retry has its own. While a
  // retry runs, the loader takes the place of that button, so it can't be pressed twice.
  return (
    <Lightbox
      id="create-counterparty"
      data-test="create-counterparty"
      title={uikitTxt('create-counterparty.title')}
      actionButton={<IconButton icon="arrowLeft" title="Escape" onClick={goBack} />}
      onClose={goBack}
      textButton={
        step !== 'ERROR' &&
        uikitTxt(isConfirming ? 'sms-confirmation.confirm-button' : 'create-counterparty.create-button')
      }
      onConfirm={submit}
      confirmIsDisabled={isDisabled}
      confirmDataTest="create-counterparty-submit"
    >
      {step === 'ERROR' && isCreating && <Loader />}
      {step === 'ERROR' && !isCreating && (
        <CreateCounterpartyError
          message={errorMessageLoyalty}
          createCounterparty={() => void store.createCounterparty(createCounterparty)}
        />
      )}
      {step !== 'ERROR' && (
        <form noValidate className={styles.form} onSubmit={submit}>
          {errorMessage && <ErrorHeader text={errorMessage} testId="alert" />}
          {isConfirming ? <SMSConfirmation /> : <CounterpartyFields bind={bind} required={requiredFields} />}
          <input type="submit" hidden />
        </form>
      )}
    </Lightbox>
  );
}
