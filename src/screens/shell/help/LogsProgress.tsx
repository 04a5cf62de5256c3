/*
 * Shows the window that follows a sending of logs, one view for each status in the model. Its
 * closing actions all call abortSend, which resets the status to CLOSED and so takes the window
 * away.
 */
import { useUnit } from 'effector-react';
import { ProgressModal } from '#ui-kit/index.ts';
import { ReloginForm } from '../login/Relogin.tsx';
import { $errorMessage, $logsProgressVisible, $sendStatus, abortSend, SendStatus } from './model.ts';
import { helpTxt } from './texts.ts';

type Props = { onRelogin?: () => void; onReloginSuccess: () => void };

/** How the sending of logs goes; a refused sign-in is mended right here. */
export function LogsProgress({ onRelogin, onReloginSuccess }: Props) {
  const [isVisible, status, message, abort] = useUnit([$logsProgressVisible, $sendStatus, $errorMessage, abortSend]);
  // Past this check the status is one of the four that the switch handles.
  if (!isVisible || status === SendStatus.CLOSED) return null;
  // Closing calls abort in the pending view too: it doesn't stop the handler, but the model then
  // ignores how that sending ends.
  const common = {
    open: true,
    title: helpTxt('help.send-logs-modal-title'),
    onClose: abort,
    dataTestId: 'help-progress',
  };
  const back = (label: string) => ({ label, testId: 'logs-back', onClick: abort });
  switch (status) {
    // There is no button to go back while the sending runs, only onClose.
    case SendStatus.PENDING:
      return (
        <ProgressModal
          {...common}
          status="IN_PROGRESS"
          statusDataTestId="logs-pending"
          contentText={helpTxt('logs-progress.sending-logs')}
        />
      );
    case SendStatus.SUCCESS:
      return (
        <ProgressModal
          {...common}
          status="SUCCESS"
          statusDataTestId="logs-success"
          contentText={helpTxt('logs-progress.send-logs-completed')}
          primaryAction={back(helpTxt('logs-progress.close-window-button'))}
        />
      );
    case SendStatus.ERROR:
      return (
        <ProgressModal
          {...common}
          status="ERROR"
          statusDataTestId="logs-error"
          contentText={message ?? ''}
          primaryAction={back(helpTxt('logs-progress.cancel-button'))}
        />
      );
    // The form takes the place of an action button. When the sign-in succeeds, onReloginSuccess
    // starts the sending again, the status becomes PENDING and the form gives way to the progress
    // view.
    case SendStatus.UNAUTHORIZED:
      return (
        <ProgressModal {...common} status="ERROR">
          <ReloginForm
            authError={message ?? ''}
            onRelogin={onRelogin}
            onReloginSuccess={onReloginSuccess}
            onAbort={abort}
          />
        </ProgressModal>
      );
  }
}
