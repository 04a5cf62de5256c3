/*
 * Puts a confirmation dialog between the link and the start of the module's initialization, and
 * warns if that fails. Whether the dialog is open is local state; whether initialization is under
 * way comes from the store, so the link is also disabled when it was started elsewhere.
 */
import { useState } from 'react';
import { useAppDispatch, useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { Button, Dialog, Link, showAlert, Text } from '#ui-kit/index.ts';
import { chzLocalModuleSlice } from './slice.ts';
import { offlineCheckMarkTxt } from './texts.ts';

const { selectors, actions } = chzLocalModuleSlice;

/** Offers to begin anew with a module that doesn't work. */
export function ReinitializationInfo() {
  const dispatch = useAppDispatch();
  const isInitializing = useAppSelector(selectors.status) === 'initialization';
  const [isAsking, setAsking] = useState(false);
  const close = () => setAsking(false);

  async function initialise() {
    // Closes before the wait, so that the dialog neither stays up for the whole operation nor
    // takes a second confirmation.
    close();
    const outcome = await dispatch(actions.init());
    // The dispatch doesn't throw on failure, so a rejection must be matched here. Success shows no
    // alert.
    if (!actions.init.rejected.match(outcome)) return;
    const fallback = offlineCheckMarkTxt('offline-check-mark.init-fallback-error');
    // A rejection may carry no payload, or one with an empty message; both get the fallback.
    showAlert({ type: 'warning', content: outcome.payload?.message || fallback });
  }

  return (
    <Text variant="body-s">
      {offlineCheckMarkTxt('diagnostic-screen.reinitialization-info-text')}{' '}
      <Link disabled={isInitializing} onClick={() => setAsking(true)}>
        {offlineCheckMarkTxt('diagnostic-screen.reinitialize-module-link')}
      </Link>
      .
      <Dialog
        open={isAsking}
        title={offlineCheckMarkTxt('diagnostic-screen.reinitialization-dialog-title')}
        okText={offlineCheckMarkTxt('diagnostic-screen.reinitialize-button')}
        okButtonProps={{ view: 'primary' }}
        onOk={initialise}
        onCancel={close}
        cancelButton={
          <Button view="secondary" size="medium" onClick={close}>
            {offlineCheckMarkTxt('diagnostic-screen.cancel-button')}
          </Button>
        }
      >
        <Text variant="body-l">{offlineCheckMarkTxt('reinitialization-info.operation-duration-text')}</Text>
      </Dialog>
    </Text>
  );
}
