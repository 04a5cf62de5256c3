import { useLayoutEffect } from 'react';
import { refusedFieldAround } from './refused-entry.ts';

/** In milliseconds: a press that comes sooner was meant for what stood there before. */
const SHORTEST_LOOK = 600;

type Press = 'Enter' | 'Ctrl+Enter';

/** The newest thing on the screen that a press would answer. */
const newest = { readFrom: Number.NEGATIVE_INFINITY, heardAtOnce: undefined as Press | undefined };
let shownQuestions = 0;
/** The cashier's last press; a click is none of them. */
let last: Press | undefined;

function showQuestion(heardAtOnce?: Press) {
  // The press that has led here may come twice.
  const isOther = heardAtOnce !== last;
  Object.assign(newest, {
    readFrom: performance.now() + SHORTEST_LOOK,
    heardAtOnce: isOther ? heardAtOnce : undefined,
  });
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
    key === 'Enter' || (key === ' ' && isOn('button:not([role]), label')) || (key === 'Delete' && !isOn(':read-write'));
  if (!isPress || event.isComposing) return;
  const press = ctrlKey ? 'Ctrl+Enter' : 'Enter';
  const isEarly = timeStamp < newest.readFrom && newest.heardAtOnce !== press;
  last = key === 'Enter' ? press : undefined;
  if (repeat && !ctrlKey && target instanceof HTMLTextAreaElement) event.stopImmediatePropagation();
  else if (repeat || isEarly) suppress(event);
  else if (key === 'Enter' && !isOn('button:not([data-finishes])')) mendFirst(event, target as Element);
}

/** No number that nobody typed is taken for the one that was refused. */
function mendFirst(event: Event, target: Element) {
  const field = refusedFieldAround(target);
  if (!field) return;
  suppress(event);
  field.focus();
}

function siftClick(event: MouseEvent) {
  const target = event.target as Element;
  // A key clicks as well.
  if (event.detail > 0) last = undefined;
  // The second click of two was for the button that stood there at the first one.
  if (event.detail > 1 && event.timeStamp < newest.readFrom) suppress(event);
  else if (target.closest('[data-finishes]')) mendFirst(event, target);
}

/**
 * From now on no control and no screen of this page hears a press that was meant for something else: the repeats of a
 * held Enter, and one that comes before the question that it would answer could be read; and none finishes a window in which a
 * number was refused. The reader of scanned codes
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
  /** Can't have been meant for what stood there before. */
  heardAtOnce?: Press | undefined;
};

/** For whatever waits for an answer, as long as it is shown. A question that it has covered is read anew afterwards. */
export function useQuestionShown({ step, heardAtOnce }: Options = {}) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step as it begins
  useLayoutEffect(() => {
    shownQuestions++;
    showQuestion(heardAtOnce);
    return () => {
      shownQuestions--;
      if (shownQuestions > 0) showQuestion();
      else noteUse();
    };
  }, [step]);
}
