import { useLayoutEffect } from 'react';
import { checkModalElement } from './focus.ts';
import { refusedFieldAround } from './refused-entry.ts';

/** In milliseconds: who presses sooner after a question has appeared means what stood there before. */
const SHORTEST_LOOK = 600;
/** In milliseconds: so long the cashier may go on pressing a key that has led to a payment, and mean no money by it. */
export const LONGEST_RUN = 1000;
/** In pixels: no farther apart are two taps of a hasty finger at one button. */
const SAME_PLACE = 50;

type Press = 'Enter' | 'Ctrl+Enter' | 'tap';

/** The newest thing on the screen that a press would answer. */
const newest = { look: SHORTEST_LOOK, readFrom: Number.NEGATIVE_INFINITY, heardAtOnce: undefined as Press | undefined };
let shownQuestions = 0;
/** What the cashier has done last, with a key, the mouse or a finger. */
let last: Press | undefined;
let lastAt = 0;
/** What has closed the last question: a hasty hand does that twice. */
let closing: Press | undefined;
/** Where the mouse or a finger has pressed last, and whether the press before was there too. */
const NO_TAP = { x: Number.NaN, y: Number.NaN, isAgain: false };
const tap = { ...NO_TAP };

function showQuestion(heardAtOnce?: Press) {
  // A hasty hand presses the key twice that has led to this question.
  const isOther = heardAtOnce !== last;
  const look = heardAtOnce === undefined || isOther ? SHORTEST_LOOK : LONGEST_RUN;
  Object.assign(newest, {
    look,
    readFrom: performance.now() + look,
    heardAtOnce: isOther ? heardAtOnce : undefined,
  });
}

/** An open window asks something else now. */
export const readAnew = () => showQuestion();

/** Enter has done its work, and the next one would open a payment: who presses Enter several times doesn't mean that. */
export function endRun() {
  // A window that Enter has opened is read sooner.
  if (shownQuestions > 0) return;
  Object.assign(newest, {
    look: LONGEST_RUN,
    readFrom: performance.now() + LONGEST_RUN,
    heardAtOnce: 'Ctrl+Enter',
  });
}

/** Whoever writes into a window, or goes to another of its controls, has seen its question. */
function noteUse() {
  closing = undefined;
  newest.readFrom = Number.NEGATIVE_INFINITY;
}

function noteInput(event: Event) {
  // In the search Enter leaves a line break behind, and nobody has written anything.
  if ((event as InputEvent).inputType !== 'insertLineBreak') noteUse();
}

function suppress(event: Event) {
  event.stopImmediatePropagation();
  event.preventDefault();
}

function siftKey(event: KeyboardEvent) {
  const { key, ctrlKey, repeat, timeStamp } = event;
  // Whoever has pressed a key since taps on purpose.
  Object.assign(tap, NO_TAP);
  // Whoever goes elsewhere in between presses the next Enter on purpose.
  if (key === 'Escape' || key === 'Tab') last = undefined;
  if (key !== 'Enter' && key !== 'Control') closing = undefined;
  if (!repeat && /^(Tab|Arrow)/.test(key)) return noteUse();
  const [target] = event.composedPath();
  const isOn = (selector: string) => target instanceof Element && target.matches(selector);
  const isInText = isOn(':read-write');
  // In a field Delete edits, also where only a grey "0" stands: no window deletes a row by that press.
  if (key === 'Delete' && !ctrlKey && isInText) return event.stopImmediatePropagation();
  const isPress =
    key === 'Enter' || (key === ' ' && isOn('button:not([role]), label')) || (key === 'Delete' && !isInText);
  if (!isPress || event.isComposing) return;
  const press = ctrlKey ? 'Ctrl+Enter' : 'Enter';
  const isClosingTwice = key === 'Enter' && press === closing && timeStamp - lastAt < SHORTEST_LOOK;
  if (!isClosingTwice) closing = undefined;
  const isEarly = timeStamp < newest.readFrom && newest.heardAtOnce !== press;
  last = key === 'Enter' ? press : undefined;
  lastAt = timeStamp;
  // Whoever goes on pressing has not read the question yet; a press from before it was drawn is heard only now.
  if (isEarly) newest.readFrom = performance.now() + newest.look;
  if (repeat && !ctrlKey && target instanceof HTMLTextAreaElement) event.stopImmediatePropagation();
  else if (repeat || isEarly || isClosingTwice) suppress(event);
  else if (key === 'Enter' && !isOn('button:not([data-finishes])')) mendFirst(event, target as Element);
}

/** No number that nobody typed is taken for the one that was refused. */
function mendFirst(event: Event, target: Element) {
  const field = refusedFieldAround(target);
  if (!field) return;
  suppress(event);
  field.focus();
}

/** Two taps in one place are for one button: the second never presses another that has appeared there. */
function isEarlyTap({ timeStamp }: MouseEvent): boolean {
  if (!tap.isAgain) return false;
  if (shownQuestions === 0) return closing === 'tap' && timeStamp - lastAt < SHORTEST_LOOK;
  const isEarly = timeStamp < newest.readFrom;
  if (isEarly) newest.readFrom = performance.now() + newest.look;
  return isEarly;
}

function siftMouseDown(event: MouseEvent) {
  const { clientX: x, clientY: y } = event;
  Object.assign(tap, { x, y, isAgain: Math.hypot(x - tap.x, y - tap.y) <= SAME_PLACE });
  // The press alone would lead the focus, and the next Enter, to the new button.
  if (isEarlyTap(event)) suppress(event);
}

function siftClick(event: MouseEvent) {
  const target = event.target as Element;
  // A key clicks as well.
  const isTap = event.detail > 0;
  if (isTap && isEarlyTap(event)) return suppress(event);
  if (isTap) {
    last = 'tap';
    lastAt = event.timeStamp;
    closing = undefined;
  }
  if (target.closest('[data-finishes]')) mendFirst(event, target);
}

/**
 * From now on no control and no screen of this page hears a press that was meant for something else: the repeats of a held
 * Enter, and an Enter or a second tap that comes before the question that it would answer could be read. None finishes a
 * window in which a number was refused, or deletes anything by a Delete in a field. The reader of scanned codes comes before,
 * and keeps its keys.
 */
export function hearMeantPresses() {
  document.addEventListener('keydown', siftKey, true);
  document.addEventListener('input', noteInput, true);
  document.addEventListener('mousedown', siftMouseDown, true);
  document.addEventListener('click', siftClick, true);
}

type Options = {
  /** With another step the window asks another question, to be read anew. */
  step?: unknown;
  /** The key that pays. Nothing before the payment hears it, so it counts at once, unless it has led here itself. */
  heardAtOnce?: Press | undefined;
  /** It stands on the page: its steps change nothing for a window that covers it. */
  isOnPage?: boolean;
};

/** For whatever waits for an answer, as long as it is shown. A question that it has covered is read anew afterwards. */
export function useQuestionShown({ step, heardAtOnce, isOnPage = false }: Options = {}) {
  const isCovered = () => isOnPage && checkModalElement();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step as it begins
  useLayoutEffect(() => {
    shownQuestions++;
    if (!isCovered()) showQuestion(heardAtOnce);
    return () => {
      shownQuestions--;
      if (isCovered()) return;
      if (shownQuestions > 0) return showQuestion();
      noteUse();
      closing = last;
    };
  }, [step]);
}
