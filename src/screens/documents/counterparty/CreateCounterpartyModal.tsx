/*
 * Shows the form for a new customer in a dialog and hands the entered values to the caller for
 * saving. The dialog's confirm button submits the form through its ref; the form checks the values
 * and calls back with them, and they go on as positional parameters. The dialog doesn't close
 * itself after a save: that is up to the owner.
 */
import { useRef, useState } from 'react';
import { keepKeys } from '#shared/keyboard/events.ts';
import { logger } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { ErrorHeader } from '#ui-kit/legacy/components/ErrorBand.tsx';
import { Lightbox } from '#ui-kit/legacy/dialogs/index.ts';
import { IconButton } from '#ui-kit/legacy/primitives/index.ts';
import { type CreateCounterpartyCallback, formValuesToParams, mapRequiredFields } from './creation.ts';
import { CounterpartyForm, type CounterpartyFormRef, type CounterpartyFormValues } from './form/index.ts';
import { createCounterpartyModalTxt } from './texts.ts';

type Props = { onClose: () => void; onCreate: CreateCounterpartyCallback };

/** A new customer as the register keeps him: without a code from the service. */
export function CreateCounterpartyModal({ onClose, onCreate }: Props) {
  // Read once, so the requirements don't change under a customer who is being entered.
  const [requiredFields] = useState(() =>
    mapRequiredFields(applicationContextService.getApplicationContext()?.remoteSettings.uiControl),
  );
  // Confirming is barred until the form first reports its state.
  const [state, setState] = useState({ isConfirmEnabled: false, isValid: true });
  const [error, setError] = useState('');
  const [isSaving, setSaving] = useState(false);
  const form = useRef<CounterpartyFormRef>(null);

  async function save(values: CounterpartyFormValues) {
    // The form can also be submitted with Enter, past the disabled button, so a save under way has
    // to be guarded here too.
    if (isSaving) return;
    setSaving(true);
    try {
      await onCreate(...formValuesToParams(values));
    } catch (failure) {
      // The failure ends here: the log gets the cause, the cashier a plain message, and the form
      // stays mounted with its values for another try.
      logger.error('Покупатель не сохранён', failure);
      setError(createCounterpartyModalTxt('create-counterparty-modal.save-error'));
    }
    // Reached after a failure as well, because the catch doesn't rethrow; otherwise the button
    // would stay disabled.
    setSaving(false);
  }

  return (
    <Lightbox
      id="counterparty-create-modal"
      data-test="counterparty-create-modal"
      title={createCounterpartyModalTxt('create-counterparty-modal.new-buyer')}
      actionButton={<IconButton icon="arrowLeft" title="Escape" onClick={onClose} />}
      onClose={onClose}
      closeByOutsideClick
      textButton={createCounterpartyModalTxt('create-counterparty-modal.save-button')}
      onConfirm={() => form.current?.submit()}
      confirmIsDisabled={!state.isConfirmEnabled || isSaving}
      confirmDataTest="confirm-create-cp"
    >
      {error && <ErrorHeader text={error} testId="alert" />}
      <CounterpartyForm
        ref={form}
        requiredFields={requiredFields}
        onSubmit={save}
        onStateChange={setState}
        onKeyDown={keepKeys}
      />
    </Lightbox>
  );
}
