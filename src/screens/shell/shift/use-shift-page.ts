import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { checkModalElement, isForWindow } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { useLostFocus } from '#shared/page/hooks/use-lost-focus.ts';

type Options = {
  /** Any other status counts as closed. */
  state: { status: string };
  /** A dialog of the page itself is open. */
  dialogOpen: boolean;
  /** A new value puts the focus back on the primary button. */
  focusRequest: unknown;
  onOpenShift: () => Promise<unknown>;
  onCloseShift: () => Promise<unknown>;
  onCloseShiftClick: (kind: string) => void;
  onRunSync: (isFast: boolean) => void;
};

/** The keys of the shift page, the focus of its main button, and one action at a time. */
export function useShiftPage(options: Options) {
  const { state, dialogOpen, focusRequest } = options;
  const [root, pageRef] = useState<HTMLElement | null>(null);
  const primaryButtonRef = useRef<HTMLButtonElement>(null);
  // Read by whatever comes before the next drawing.
  const pending = useRef(false);
  const [isPending, setPending] = useState(false);
  const latest = useRef(options);
  useLayoutEffect(() => {
    latest.current = options;
  });

  const isBusy = useCallback(() => latest.current.dialogOpen || pending.current || checkModalElement(), []);

  const runAction = useCallback(
    async (action: () => Promise<unknown>) => {
      if (isBusy()) return;
      pending.current = true;
      setPending(true);
      try {
        await action();
      } finally {
        pending.current = false;
        setPending(false);
      }
    },
    [isBusy],
  );

  const activateShift = useCallback(
    async (kind: string, isHotkey = false) => {
      const { status } = latest.current.state;
      if (status === 'loading') return;
      await runAction(() => {
        const { onCloseShiftClick, onCloseShift, onOpenShift } = latest.current;
        if (status === 'open' || isHotkey) onCloseShiftClick(kind);
        return status === 'open' ? onCloseShift() : onOpenShift();
      });
    },
    [runAction],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them asks for the focus by its change
  useEffect(() => {
    if (!dialogOpen && !checkModalElement()) primaryButtonRef.current?.focus();
  }, [state.status, dialogOpen, focusRequest]);
  useDocumentKeyDown((event) => {
    // Nobody leaves a shift that is being opened or closed.
    if (event.key === 'Escape' && pending.current && !isForWindow(event)) event.preventDefault();
  });
  // The page hears its other keys only from inside.
  useLostFocus(() => primaryButtonRef.current?.focus());

  useEffect(() => {
    function handleKey(event: KeyboardEvent) {
      if (isBusy() || event.defaultPrevented) return;
      const { state: current, onRunSync } = latest.current;
      if (event.key === 'Enter' && event.ctrlKey) {
        event.preventDefault();
        event.stopPropagation();
        void activateShift('keyboard', true);
      } else if (event.key === 'F5' && event.ctrlKey) {
        event.preventDefault();
        onRunSync(true);
      } else if (event.key === 'Enter' && event.target === primaryButtonRef.current && current.status === 'open') {
        // A shift is closed on purpose, never by the key that follows a scan.
        event.preventDefault();
      }
    }
    root?.addEventListener('keydown', handleKey);
    return () => root?.removeEventListener('keydown', handleKey);
  }, [root, activateShift, isBusy]);

  return { pageRef, primaryButtonRef, disabled: dialogOpen || isPending, runAction, activateShift };
}
