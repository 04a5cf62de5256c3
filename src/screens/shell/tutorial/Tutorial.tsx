/*
 * Draws the lesson as a modal window, while its place and open flag live in the effector stores of
 * model.ts. Enter, the footer button and the step buttons raise events; the stores change, and the
 * component renders the matching entry of STEP_DATA. Going on from the last step, Escape, the
 * cross or a click on the backdrop turns $opened false, and an effect then calls onClose.
 * Unmounting resets the stores for the next showing.
 */
import { useUnit } from 'effector-react';
import { useEffect, useRef } from 'react';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { pictures } from '#ui-kit/images/pictures.ts';
import { Button, Icon, Portal, Text } from '#ui-kit/index.ts';
import { FocusTrap } from '#ui-kit/modal/FocusTrap.tsx';
import { WindowBody, WindowFooter, WindowHeader } from '#ui-kit/modal/WindowParts.tsx';
import { $opened, $step, close, next, reset, setStep } from './model.ts';
import { STEP_DATA } from './steps.tsx';
import styles from './Tutorial.module.css';
import { tutorialTxt } from './texts.ts';

/** The first lesson: four steps that Enter alone leads through. */
export function Tutorial({ onClose }: { onClose: () => void }) {
  const [isOpen, step, goOn, choose, finish, startOver] = useUnit([$opened, $step, next, setStep, close, reset]);
  const backdrop = useRef<HTMLDivElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: one closing is told once
  useEffect(() => {
    // The ways out meet in $opened turning false, so the parent is told here and not in the
    // handlers. With onClose among the dependencies, a parent that passes a new function on every
    // render would be told again.
    if (!isOpen) onClose();
  }, [isOpen]);
  // The stores outlive the component. Without this reset a closed lesson, mounted again, would
  // find $opened false, draw nothing and call onClose at once.
  useEffect(() => () => startOver(), [startOver]);
  useDocumentKeyDown((event) => {
    // The cross closes.
    const isOnCross = (event.target as Element).matches('[data-test=btn-close]');
    // With the cross focused, Enter means closing, not the next step. A code missing from the
    // table, such as Tab, gives undefined, and the check below leaves that press to the browser.
    const act = { Enter: isOnCross ? finish : goOn, Escape: finish }[event.code];
    // A window over the lesson has its own keys.
    if (!act || !isOpen || isElsewhere(event.target, backdrop.current)) return;
    // The focused button would hear the key too, and skip a step.
    event.preventDefault();
    // Keeps handlers further along the event's path from acting on the same press.
    event.stopPropagation();
    act();
  }, true);

  // Has to stand after the hooks, because React needs the same hooks in every render. Until the
  // parent unmounts a closed lesson, it draws nothing.
  if (!isOpen) return null;
  // The `!` relies on $step staying within 0 to 3: it starts at 0, `next` stops at FINAL_STEP, and
  // the step buttons pass indexes of STEP_DATA itself.
  const { title, text, image } = STEP_DATA[step]!;
  return (
    <Portal>
      <FocusTrap id="tutorial" autoFocus>
        {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: a shortcut for the mouse; Escape does the same */}
        <div
          ref={backdrop}
          id="tutorialDialog"
          data-test="tutorial-modal"
          className={styles.backdrop}
          onClick={() => finish()}
        >
          {/* biome-ignore lint/a11y/useKeyWithClickEvents: only keeps a click from the backdrop */}
          <div
            role="dialog"
            aria-modal="true"
            aria-label={title()}
            data-test="content-tutorial"
            className={styles.content}
            onClick={(event) => event.stopPropagation()}
          >
            <WindowHeader
              close={
                <button
                  type="button"
                  title="Escape"
                  data-test="btn-close"
                  data-log-id="btn-close"
                  tabIndex={2}
                  className={styles.close}
                  onClick={() => finish()}
                >
                  <img src={pictures['cross.svg']} alt="" data-test="close-icon" />
                </button>
              }
            >
              <Text variant="header2" dataTestId="tutorial-header">
                {title()}
              </Text>
            </WindowHeader>
            <WindowBody className={styles.body}>
              <Icon
                data={image}
                width={320}
                height={160}
                viewBox="0 0 320 160"
                testId="tutorial-image"
                aria-hidden="true"
              />
              <Text align="center" className={styles.text} dataTestId="tutorial-main-text">
                {text()}
              </Text>
            </WindowBody>
            <WindowFooter data-test="tutorial-button">
              <div className={styles.steps}>
                {STEP_DATA.map((_, place) => (
                  <button
                    // biome-ignore lint/suspicious/noArrayIndexKey: a step is its place
                    key={place}
                    type="button"
                    tabIndex={3}
                    className={styles.step}
                    aria-current={place === step ? 'step' : undefined}
                    aria-label={tutorialTxt('tutorial.step', { step: place + 1, total: STEP_DATA.length })}
                    onClick={() => choose(place)}
                  />
                ))}
              </div>
              <Button size="medium" testId="next-btn" title="Enter" tabIndex={1} autoFocus onClick={() => goOn()}>
                {tutorialTxt('tutorial.next-button')}
              </Button>
            </WindowFooter>
          </div>
        </div>
      </FocusTrap>
    </Portal>
  );
}

/**
 * Tells whether a press belongs to an element outside the lesson. A press with nothing focused
 * arrives at document.body and counts as the lesson's own, so Enter still works after focus is
 * lost.
 */
const isElsewhere = (target: EventTarget | null, area: HTMLElement | null) =>
  target instanceof HTMLElement && target !== document.body && !area?.contains(target);
