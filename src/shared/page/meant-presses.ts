import { useLayoutEffect } from 'react';

/** In milliseconds: a press that comes sooner was meant for what stood there before. */
const SHORTEST_LOOK = 600;

/** The newest thing on the screen that Enter would answer. */
const newest = { readFrom: Number.NEGATIVE_INFINITY, isExpected: false };
let shownQuestions = 0;

function showQuestion(isExpected = false) {
  Object.assign(newest, { readFrom: performance.now() + SHORTEST_LOOK, isExpected });
}

/** Whoever writes into it, or goes to another of its controls, has seen it. */
function noteUse() {
  newest.readFrom = Number.NEGATIVE_INFINITY;
}

function suppress(event: Event) {
  event.stopImmediatePropagation();
  event.preventDefault();
}

function siftKey(event: KeyboardEvent) {
  const { key, ctrlKey, repeat, timeStamp } = event;
  if (!repeat && /^(Tab|Arrow)/.test(key)) return noteUse();
  const [target] = event.composedPath();
  const isOn = (selector: string) => target instanceof Element && target.matches(selector);
  const isPress =
    key === 'Enter' || (key === ' ' && isOn('button:not([role])')) || (key === 'Delete' && !isOn(':read-write'));
  if (!isPress || event.isComposing) return;
  const isEarly = timeStamp < newest.readFrom && (ctrlKey || !newest.isExpected);
  if (repeat && !ctrlKey && target instanceof HTMLTextAreaElement) event.stopImmediatePropagation();
  else if (repeat || isEarly) suppress(event);
}

/** The second click of two was for the button that stood there at the first one. */
function siftClick(event: MouseEvent) {
  if (event.detail > 1 && event.timeStamp < newest.readFrom) suppress(event);
}

/**
 * From now on no control and no screen of this page hears a press that was meant for something else: the repeats of a
 * held Enter, and one that comes before the question that it would answer could be read. The reader of scanned codes
 * comes before, and keeps its keys.
 */
export function hearMeantPresses() {
  document.addEventListener('keydown', siftKey, true);
  document.addEventListener('input', noteUse, true);
  document.addEventListener('click', siftClick, true);
}

type Options = {
  /** Another one is another question, to be read anew. */
  step?: unknown;
  /** Opened by a press that means nothing else: Enter answers it at once, only the same press doesn't. */
  isExpected?: boolean;
};

/** For whatever waits for an answer, as long as it is shown. A question that it has covered is read anew afterwards. */
export function useQuestionShown({ step, isExpected }: Options = {}) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step as it begins
  useLayoutEffect(() => {
    shownQuestions++;
    showQuestion(isExpected);
    return () => {
      shownQuestions--;
      if (shownQuestions > 0) showQuestion();
    };
  }, [step]);
}
