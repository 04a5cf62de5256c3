import { clsx } from 'clsx';
import { type ComponentPropsWithoutRef, type KeyboardEvent, type MouseEvent, useRef } from 'react';
import { useQuestionShown } from '#shared/page/meant-presses.ts';
import { Portal } from '../portal/index.ts';
import '../styles/tokens.css';
import { FocusTrap } from './FocusTrap.tsx';
import styles from './ModalFrame.module.css';
import { useModalFocus } from './use-modal-focus.ts';

type Props = ComponentPropsWithoutRef<'div'> & {
  /** Tells this window's focus trap from the others. */
  trapId: string;
  zIndex?: number;
  /** The content takes the focus itself. */
  autoFocusable?: boolean;
  /** A press of the main button that starts and ends beside the window. */
  onOverlayPress?: () => void;
  overlayClassName?: string;
};

/** The window itself has the focus, and only its content can scroll. */
function scrollContent({ key, target, currentTarget }: KeyboardEvent<HTMLElement>) {
  if (target !== currentTarget || !/^(Arrow(Up|Down)|Page|Home|End)/.test(key)) return;
  currentTarget.querySelector<HTMLElement>('[data-modal-body]')?.focus({ preventScroll: true });
}

/** What every window stands in: an overlay over the page, a focus trap, the window's container. */
export function ModalFrame(props: Props) {
  const { trapId, zIndex, autoFocusable = false, onOverlayPress, overlayClassName, ...container } = props;
  const element = useRef<HTMLDivElement>(null);
  const focusContainer = useModalFocus(element, autoFocusable);
  const pressed = useRef(false);
  useQuestionShown();

  const startPress = (event: MouseEvent) => {
    const isBeside = event.target === event.currentTarget;
    pressed.current = isBeside && event.button === 0;
    // The focus stays in the window.
    if (isBeside) event.preventDefault();
  };
  const endPress = (event: MouseEvent) => {
    if (pressed.current && event.target === event.currentTarget) onOverlayPress?.();
    pressed.current = false;
  };

  return (
    <Portal>
      <FocusTrap id={trapId} autoFocus={autoFocusable} onActivation={focusContainer}>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for the mouse; Escape does the same */}
        <div
          className={clsx(styles.overlay, overlayClassName)}
          style={{ zIndex }}
          onMouseDown={startPress}
          onMouseUp={endPress}
        >
          <div
            role="dialog"
            aria-modal="true"
            tabIndex={-1}
            {...container}
            ref={element}
            data-modal-container=""
            className={clsx(styles.container, container.className)}
            onKeyDown={(event) => {
              scrollContent(event);
              // React hands up the keys of a window opened inside this one, too.
              if (event.currentTarget.contains(event.target as Node)) container.onKeyDown?.(event);
            }}
          />
        </div>
      </FocusTrap>
    </Portal>
  );
}
