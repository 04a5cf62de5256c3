import type { ReactNode } from 'react';
import { toast } from 'react-hot-toast';
import { delay } from '#shared/utils/retry.ts';
import { Alert, type AlertType } from './Alert.tsx';

/** How long a dismissed toast stays on its way out, in milliseconds. */
export const ALERT_REMOVE_DELAY = 400;
const PERMANENT_TIMEOUT = Number.POSITIVE_INFINITY;
const FIVE_SECONDS_TIMEOUT = 5000;

export type AlertRequest = {
  content: ReactNode;
  type?: AlertType;
  /** In milliseconds; without it the toast stays until it is closed. */
  duration?: number;
  actionButton?: ReactNode;
  customTitle?: ReactNode;
  onClose?: () => void;
  attachCountdown?: boolean;
  onCountdownExpired?: () => void;
};

/** Those that go by themselves: whoever presses Escape means the page. */
export const passingToasts = new Set<string>();

export type AlertHandle = { close: () => Promise<void> };

export function showAlert(request: AlertRequest): AlertHandle {
  const { type = 'warning', duration: wished = PERMANENT_TIMEOUT, attachCountdown, ...body } = request;
  const duration = attachCountdown && !Number.isFinite(wished) ? FIVE_SECONDS_TIMEOUT : wished;
  const id = toast(
    ({ id, visible }) => (
      <Alert
        {...body}
        toastId={id}
        type={type}
        // A toast that is on its way out has ended already.
        attachCountdown={attachCountdown && visible}
        countdown={duration}
      />
    ),
    // The store's own clock stands still under the pointer, also where a hand at the keyboard has left it.
    { duration: PERMANENT_TIMEOUT },
  );
  if (Number.isFinite(duration)) passingToasts.add(id);
  const endsByCountdown = attachCountdown && duration > 0;
  if (Number.isFinite(duration) && !endsByCountdown) setTimeout(() => toast.dismiss(id), duration);
  return {
    close: () => {
      toast.dismiss(id);
      return delay(ALERT_REMOVE_DELAY);
    },
  };
}
