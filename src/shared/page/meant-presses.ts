import { useLayoutEffect } from 'react';
import { refusedFieldAround } from './refused-entry.ts';

/** In milliseconds: a press that comes sooner was meant for what stood there before. */
const SHORTEST_LOOK = 600;
/** The same for what moves money, when the press that answers it has led there as well: one more of a run of them. */
export const LONGEST_RUN = 1000;
/** In pixels: no farther apart are two taps of a hasty finger at one button. */
const SAME_PLACE = 50;

type Press = 'Enter' | 'Ctrl+Enter';

/** The newest thing on the screen that a press would answer. */
const newest = { look: SHORTEST_LOOK, readFrom: Number.NEGATIVE_INFINITY, heardAtOnce: undefined as Press | undefined };
let shownQuestions = 0;
/** The cashier's last press; a click is none of them. */
let last: Press | undefined;
let lastAt = 0;
/** The press that has closed the last question: it may come twice. */
let closing: Press | undefined;
/** Where the mouse or a finger has pressed last, and whether the press before was there too. */
const NO_TAP = { x: Number.NaN, y: Number.NaN, isAgain: false };
const tap = { ...NO_TAP };

function showQuestion(heardAtOnce?: Press) {
  // The press that has led here may come twice.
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

/** Enter has done its work, and now means something that moves money: one more of a run of them doesn't mean that. */
export function endRun() {
  // A window that it has opened is read sooner.
  if (shownQuestions > 0) return;
  Object.assign(newest, {
    look: LONGEST_RUN,
    readFrom: performance.now() + LONGEST_RUN,
    heardAtOnce: 'Ctrl+Enter',
  });
}

/** Whoever writes into it, or goes to another of its controls, has seen it. */
function noteUse() {
  closing = undefined;
  newest.readFrom = Number.NEGATIVE_INFINITY;
}

function noteInput(event: Event) {
  // An Enter leaves it behind in the search, and nobody has written anything.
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
  // It edits, also where only a grey "0" stands, and never reaches the window that deletes by this key.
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
  // Whoever goes on pressing has not read it yet; a press from before it was drawn is heard only now.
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

/** A tap is early where the one before was too: it was for the button that stood there then. */
function isEarlyTap({ timeStamp }: MouseEvent): boolean {
  const isEarly = tap.isAgain && timeStamp < newest.readFrom;
  if (isEarly) newest.readFrom = performance.now() + newest.look;
  return isEarly;
}

function siftMouseDown(event: MouseEvent) {
  const { clientX: x, clientY: y } = event;
  Object.assign(tap, { x, y, isAgain: Math.hypot(x - tap.x, y - tap.y) <= SAME_PLACE });
  // It would also lead the focus, and the next Enter, to that button.
  if (isEarlyTap(event)) suppress(event);
}

function siftClick(event: MouseEvent) {
  const target = event.target as Element;
  // A key clicks as well.
  const isTap = event.detail > 0;
  if (isTap) last = closing = undefined;
  if (isTap && isEarlyTap(event)) suppress(event);
  else if (target.closest('[data-finishes]')) mendFirst(event, target);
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
  /** Another one is another question, to be read anew. */
  step?: unknown;
  /** Moves money. It can't have been meant for what stood there before, unless the same press has led here. */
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
      if (shownQuestions > 0) return showQuestion();
      noteUse();
      closing = last;
    };
  }, [step]);
}
