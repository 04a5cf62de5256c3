/*
 * Draws the steps of the Viki flow inside one modal: the search, a loader while connecting, and an
 * error with a retry. The state belongs to `useVikiPrintModalFlow`, which runs in an inner
 * component mounted while the window is open. Closing therefore unmounts the flow, which aborts a
 * running attempt and drops a late list of printers. The current step also decides which buttons
 * the window has.
 */
import { useEffect, useRef } from 'react';
import { Button, Flex, Loader, Modal, type ModalOptions } from '#ui-kit/index.ts';
import { connectionErrorText } from './error-messages.ts';
import { type FlowParams, type Step, useVikiPrintModalFlow } from './flow.ts';
import { loadVikiKktList } from './printer-list.ts';
import { VikiErrorState, VikiPrintConnection } from './search-step.tsx';
import { vikiTxt } from './texts.ts';

/**
 * The list loader is left out because `VikiPrintModal` supplies its own; `VikiPrintModalComponent`
 * takes it as a prop, so another source of printers can be put in.
 */
type Props = Partial<Omit<FlowParams, 'loadKktList'>> & {
  open?: boolean;
  onClose?: () => void;
  onBack?: () => void;
};

const doNothing = () => {};
/**
 * The rejection ends up in the flow's `catch`, so a window without `connectAsync` shows the error
 * step and never reports a connection.
 */
const refuseToConnect: FlowParams['connectAsync'] = async () => {
  throw new Error('Не задан обработчик подключения VikiPrint');
};

function VikiConnectProgressContent({ onCancel }: { onCancel: () => void }) {
  return (
    <Flex direction="column" alignItems="center" gap={24} data-test="viki-connect-progress">
      <Loader dataTestId="viki-connect-progress-loading" />
      <Button view="outlined-info" size="medium" fullWidth testId="viki-connect-progress-cancel" onClick={onCancel}>
        {vikiTxt('kkt-connection-progress.cancel')}
      </Button>
    </Flex>
  );
}

type ErrorProps = { errorMessage?: string; onCancel: () => void; onRetry: () => void };

function VikiConnectErrorContent({ errorMessage, onCancel, onRetry }: ErrorProps) {
  const retry = useRef<HTMLButtonElement>(null);
  // The loader replaces this content during a retry, so it mounts again after each failure and the
  // focus returns to the button: Enter tries once more.
  useEffect(() => retry.current?.focus(), []);
  return (
    <Flex direction="column" gap={24} data-test="viki-connect-error">
      <VikiErrorState message={errorMessage ?? vikiTxt('kkt-connection-progress.connection-error')} />
      <Flex gap={12}>
        <Button view="outlined-info" size="medium" fullWidth testId="viki-connect-error-cancel" onClick={onCancel}>
          {vikiTxt('kkt-connection-progress.error-cancel')}
        </Button>
        <Button ref={retry} size="medium" fullWidth testId="viki-connect-error-retry" onClick={onRetry}>
          {vikiTxt('kkt-connection-progress.retry')}
        </Button>
      </Flex>
    </Flex>
  );
}

/**
 * Spread last into the modal's options, so these win over the common ones. The `null` for
 * `actionButton` hides the back arrow in `connecting` and `connectError` even where `onBack` is
 * given; `search` leaves it to the common setting.
 */
const OPTIONS: Record<Step, ModalOptions> = {
  search: { closable: true, overlayClosable: true },
  connecting: { actionButton: null, closeButton: null },
  connectError: { closable: true, actionButton: null },
};

/** Its steps live while it is shown: opened again, it begins with the search. */
function OpenModal(props: Props & Pick<FlowParams, 'loadKktList'>) {
  const { onClose = doNothing, onBack, connectAsync = refuseToConnect, ...rest } = props;
  const flow = useVikiPrintModalFlow({ ...rest, connectAsync });
  // While connecting, the cancel button and closing the window do the same: they give the attempt
  // up and return to the search. In the error step they differ: the button returns to the search,
  // closing calls `onClose`.
  const { step, connectError, handleCancelConnect, handleRetryConnect } = flow;
  return (
    <Modal
      open
      // Escape goes one step back: here it gives the attempt up.
      onClose={step === 'connecting' ? handleCancelConnect : onClose}
      onBack={onBack}
      title={vikiTxt(step === 'search' ? 'connect-kkt.title' : 'kkt-connection-progress.title')}
      dataTestId="vikiPrintConnection"
      options={{
        footer: null,
        okButton: null,
        cancelButton: null,
        autoFocusable: true,
        // Without a step back the arrow would do what the cross does.
        actionButton: onBack ? undefined : null,
        ...OPTIONS[step],
      }}
    >
      {step === 'search' && <VikiPrintConnection flow={flow} />}
      {step === 'connecting' && <VikiConnectProgressContent onCancel={handleCancelConnect} />}
      {step === 'connectError' && (
        <VikiConnectErrorContent
          errorMessage={connectError ? connectionErrorText(connectError) : undefined}
          onCancel={handleCancelConnect}
          onRetry={handleRetryConnect}
        />
      )}
    </Modal>
  );
}

export function VikiPrintModalComponent({ open = false, ...props }: Props & Pick<FlowParams, 'loadKktList'>) {
  // Hiding the window by a prop of `OpenModal` would keep the old step and list; leaving it out of
  // the tree discards them.
  return open && <OpenModal {...props} />;
}

/** Finds the printers of a Viki service and connects one as the workstation's fiscal register. */
export const VikiPrintModal = (props: Props) => <VikiPrintModalComponent {...props} loadKktList={loadVikiKktList} />;
