/*
 * Shows the window for paying through a customer's application, one step at a time: choice, code,
 * payment. The step lives in the slice, and the children move it on by dispatching. Reaching
 * `payment` mounts `EpsPaying`, which pays from its effect; a refusal puts the step back to the
 * code and shows the advice there.
 */
import { useUnit } from 'effector-react';
import { useEffect, useRef, useState } from 'react';
import { paymentTypesName } from '#payments/model/eps.ts';
import { $stage, payWithEchequeFx } from '#payments/model/payment.ts';
import { paymentTxt } from '#payments/texts.ts';
import { priceInText } from '#shared/format/price.ts';
import { walkButtons } from '#shared/page/walk-buttons.ts';
import { Button, Flex, Loader, Modal, Notification, Text } from '#ui-kit/index.ts';
import styles from './Eps.module.css';
import { EpsQr } from './EpsQr.tsx';
import { epsActions, useEps, useEpsDispatch } from './state.ts';

/** Pays once for the token; answers by `onRefused` why nothing has come of it. */
function EpsPaying({ onRefused }: { onRefused: (advice: string | undefined) => void }) {
  const { selectedEps = '', qrToken } = useEps();
  const stage = useUnit($stage);
  // Keeps the callback of the first render. `scanAgain` is a new function on each render of the
  // dialog, and as a dependency of the effect it would start the payment again.
  const refused = useRef(onRefused);
  useEffect(() => {
    const eps = { type: selectedEps, qrToken };
    void payWithEchequeFx({ cash: 0, noncash: 0, debtSum: 0, eps }).then(() => {
      // Read from the store itself, as `stage` in this closure is the one from before the payment.
      // Back at `choosing` means that nothing was paid.
      const after = $stage.getState();
      if (after.kind === 'choosing') refused.current(after.advice);
    });
  }, [selectedEps, qrToken]);
  return (
    <>
      <Loader />
      <Text role="status">{(stage.kind === 'running' && stage.progress?.text) || paymentTxt('payment.running')}</Text>
    </>
  );
}

/** Leads from the customer's application over its code to the payment. */
export function EpsDialog({ onClose }: { onClose: () => void }) {
  const { step, epsList, selectedEps, requiredSum } = useEps();
  const dispatch = useEpsDispatch();
  const [advice, setAdvice] = useState<string>();
  // With a single application there is no list to go back to, so going back from its code closes
  // the window.
  const hasChoice = epsList.length > 1;

  /** The next code may be a better one. */
  function scanAgain(reason: string | undefined) {
    setAdvice(reason);
    // Selecting the same application again returns the step to `qr` and unmounts `EpsPaying`. The
    // next code mounts it afresh, which is what lets even an equal token be paid again.
    if (selectedEps) dispatch(epsActions.selectEps(selectedEps));
  }
  function goBack() {
    setAdvice(undefined);
    // Old advice is cleared first, so that it doesn't follow the cashier to the list of
    // applications.
    if (step === 'qr' && hasChoice) dispatch(epsActions.back());
    else onClose();
  }

  return (
    <Modal
      open
      title={paymentTxt('eps.title')}
      dataTestId="eps-payment"
      onClose={goBack}
      // What has begun at the module can't be called back.
      options={{ closable: step === 'payment' ? false : undefined, footer: null }}
    >
      <div className={styles.step}>
        <Text variant="header1">{priceInText(requiredSum)}</Text>
        {advice && step !== 'payment' && (
          <Notification type="warning" dataTestId="eps-advice">
            {advice}
          </Notification>
        )}
        {step === 'selectEps' && (
          <Flex direction="column" className={styles.apps} onKeyDown={walkButtons}>
            {epsList.map((app, index) => (
              <Button
                key={app}
                size="big"
                view="secondary"
                fullWidth
                autoFocus={index === 0}
                testId={`eps-${app}`}
                onClick={() => dispatch(epsActions.selectEps(app))}
              >
                {paymentTypesName(app)}
              </Button>
            ))}
          </Flex>
        )}
        {step === 'qr' && <EpsQr onClose={onClose} />}
        {step === 'payment' && <EpsPaying onRefused={scanAgain} />}
      </div>
    </Modal>
  );
}
