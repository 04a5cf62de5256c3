import { clsx } from 'clsx';
import { useCallback, useEffect, useLayoutEffect, useRef, useSyncExternalStore } from 'react';
import { type DefaultToastOptions, ToastBar, Toaster, toast, useToasterStore } from 'react-hot-toast';
import { suppressEvent } from '#shared/keyboard/events.ts';
import { isForWindow } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { subscribeModals, topModal } from '../modal/stack.ts';
import { useModalExists } from '../modal/use-modal-exists.ts';
import styles from './Alert.module.css';
import { ALERT_REMOVE_DELAY, passingToasts } from './showAlert.tsx';

const TOASTS_COUNT = 3;
// Over every window: a toast may tell why a window can't go on.
const Z_INDEX = 100000;

// At the foot of the receipt: its newest rows, the goods and the ways to pay stay free, and so does the status bar. A
// page with buttons there lifts them.
const OVER_PAGE = {
  position: 'bottom-center',
  top: 16,
  bottom: 'calc(var(--toasts-bottom, 48px) + var(--keyboard-height, 0px))',
} as const;
// Beside the windows, which stand in the middle.
const OVER_WINDOW = { position: 'top-right', top: 64, bottom: 16 } as const;

const DEFAULT_TOAST_OPTIONS: DefaultToastOptions = {
  className: styles.toast,
  removeDelay: ALERT_REMOVE_DELAY,
  style: { padding: 0, maxWidth: 520, background: 'none', boxShadow: 'none' },
  ariaProps: { role: 'status', 'aria-live': 'polite' },
};

/** Shows the toasts, one container a page: at most three, the oldest goes first, also by Escape. */
export function AlertContainer() {
  const visible = useToasterStore()
    .toasts.filter((item) => item.visible)
    .map((item) => item.id);
  const newestFirst = useRef(visible);
  const lastDismissed = useRef<string>(undefined);
  const isOverWindow = useModalExists();
  const { position, top, bottom } = isOverWindow ? OVER_WINDOW : OVER_PAGE;
  const topWindow = useSyncExternalStore(subscribeModals, topModal);

  useLayoutEffect(() => {
    newestFirst.current = visible;
  });

  const dismissOldest = useCallback(() => {
    const oldest = newestFirst.current.at(-1);
    // The list may not have caught up with the last dismissal yet.
    if (!oldest || oldest === lastDismissed.current) return;
    lastDismissed.current = oldest;
    toast.dismiss(oldest);
  }, []);

  const isCrowded = visible.length > TOASTS_COUNT;
  const oldest = visible.at(-1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new oldest toast of a crowd goes in its turn
  useEffect(() => {
    if (isCrowded) dismissOldest();
  }, [isCrowded, oldest, dismissOldest]);

  // Before the page, which would go a step back by the same key. An open window keeps it.
  useDocumentKeyDown((event) => {
    if (event.key !== 'Escape' || visible.length === 0 || isForWindow(event)) return;
    if (!passingToasts.has(visible.at(-1)!)) suppressEvent(event);
    dismissOldest();
  }, true);

  return (
    <Toaster
      position={position}
      toastOptions={DEFAULT_TOAST_OPTIONS}
      containerClassName={clsx(visible.length >= TOASTS_COUNT && styles.crowded, isOverWindow && styles.besideWindow)}
      containerStyle={{ zIndex: Z_INDEX, top, bottom }}
    >
      {(item) => {
        // What was told before a window has opened waits behind it: the window has to be read now.
        const isBehind = topWindow !== undefined && item.createdAt < topWindow.openedAt;
        return <ToastBar toast={item} position={position} style={isBehind ? { visibility: 'hidden' } : undefined} />;
      }}
    </Toaster>
  );
}
