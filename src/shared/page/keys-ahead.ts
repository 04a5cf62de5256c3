import { checkModalElement } from './focus.ts';

/** Within that a window has opened that was asked for, also on a slow machine, and whoever types on has seen it. */
export const LONGEST_OPENING = 1500;

/** In milliseconds, from key to key of a hand. */
const HAND = 100;

/** What a hand has done ahead of what it means: typed a text, pressed another key, or scanned the next code. */
type Step = { readonly at: number } & (
  | { kind: 'text'; text: string }
  | { kind: 'key'; event: KeyboardEvent }
  | { kind: 'scan'; take: () => void }
);

/** In the cashier's order: what comes after a step that waits, waits too. */
let steps: Step[] = [];
let isStepping = false;
/** A window is on its way, and with it the field for what is typed. */
let stopAwaitingWindow: (() => void) | undefined;
/** A scanned product is on its way into the receipt. */
let awaitedRow: Promise<void> | undefined;
const pressedAgain = new WeakSet<Event>();

export const focusedField = () =>
  document.activeElement?.matches(':is(input, textarea):read-write')
    ? (document.activeElement as HTMLInputElement | HTMLTextAreaElement)
    : undefined;

// Unlike a change of the field's value, this counts as typing: for the screen's handlers and for the field's own limits.
export const type = (text: string) => document.execCommand(text ? 'insertText' : 'delete', false, text);

export function suppress(event: KeyboardEvent) {
  event.preventDefault();
  event.stopImmediatePropagation();
}

const isWaiting = () => awaitedRow !== undefined || stopAwaitingWindow !== undefined;
const isAnyAhead = () => isStepping || steps.length > 0;

/** Presses a key where the focus is by now, as if it came from the keyboard just then. */
function pressAgain(event: KeyboardEvent) {
  const target = document.activeElement ?? document.body;
  const again = new KeyboardEvent('keydown', event);
  // A question that has come since was not read when the key was pressed.
  Object.defineProperty(again, 'timeStamp', { value: event.timeStamp });
  pressedAgain.add(again);
  if (!target.dispatchEvent(again) || again.ctrlKey) return;
  // By itself the browser does nothing for such a key.
  if (again.key === 'Enter' && target instanceof HTMLButtonElement) target.click();
  else if (again.key === 'Enter' && target instanceof HTMLInputElement) target.form?.requestSubmit();
  else if (again.key === 'Enter' && focusedField()) document.execCommand('insertLineBreak');
  else if (again.key === 'Backspace') type('');
  else if (again.key === ' ' && focusedField()) type(' ');
  // Nobody but the browser knows where Tab leads: the next key would press another control.
  else if (again.key === 'Tab') forgetKeys();
}

const forgetKeys = () => {
  steps = steps.filter(({ kind }) => kind === 'scan');
};

async function goOn() {
  if (isStepping) return;
  isStepping = true;
  while (steps.length > 0 && !isWaiting()) {
    const step = steps.shift()!;
    if (step.kind === 'scan') queueMicrotask(step.take);
    else if (step.kind === 'key') pressAgain(step.event);
    else if (focusedField()) type(step.text);
    const [next] = steps;
    // What a key leads to may take a moment.
    if (next) await new Promise((resolve) => setTimeout(resolve, Math.min(next.at - step.at, HAND)));
  }
  isStepping = false;
}

/** No window is on its way any more: what was typed for it belongs to the field that has the focus. */
export function writeEarly(): void {
  stopAwaitingWindow?.();
  stopAwaitingWindow = undefined;
  void goOn();
}

/** A window is on its way: what a hand types from now on is written into its first field. */
export function typeIntoNextWindow(): void {
  stopAwaitingWindow?.();
  const onFocus = ({ target }: FocusEvent) => {
    const isInWindow = (target as Element).closest('[role="dialog"]') && focusedField();
    // The window selects what stands there only after that.
    if (isInWindow) setTimeout(writeEarly);
  };
  document.addEventListener('focusin', onFocus);
  const opening = setTimeout(writeEarly, LONGEST_OPENING);
  stopAwaitingWindow = () => {
    document.removeEventListener('focusin', onFocus);
    clearTimeout(opening);
  };
}

/** This key is meant for a receipt that holds all that was scanned before: it is heard once `scansTaken` settles. */
export function pressAfter(scansTaken: Promise<void>, event: KeyboardEvent): void {
  suppress(event);
  const step: Step = { kind: 'key', at: event.timeStamp, event };
  // One that has waited before goes on before those behind it.
  if (isPressedAgain(event)) steps.unshift(step);
  else steps.push(step);
  if (awaitedRow) return;
  const row = scansTaken.finally(() => new Promise((drawn) => setTimeout(drawn)));
  awaitedRow = row;
  void row.then(() => {
    // A product has asked for something, and these keys don't answer it.
    if (awaitedRow === row) endRow(checkModalElement());
  });
}

function endRow(isOutdated: boolean) {
  awaitedRow = undefined;
  if (isOutdated) forgetKeys();
  void goOn();
}

/** Whether the key was kept until now. */
export const isPressedAgain = (event: KeyboardEvent) => pressedAgain.has(event);

/** Whether what a hand types now is kept for what isn't there yet. */
export const isTypedAhead = () => stopAwaitingWindow !== undefined || isAnyAhead();
export const hasTextAhead = () => steps.some(({ kind }) => kind === 'text');

/** Keeps a text; answers how to take it back, which is false once it was written. */
export function keepText(text: string, at: number): () => boolean {
  const step: Step = { kind: 'text', at, text };
  steps.push(step);
  return () => {
    const index = steps.indexOf(step);
    if (index >= 0) steps.splice(index, 1);
    return index >= 0;
  };
}

/** Keeps a key that must not overtake those before; false when none of them waits. */
export function keepKey(event: KeyboardEvent): boolean {
  if (!isAnyAhead()) return false;
  suppress(event);
  // Whoever doesn't want to wait for a slow service takes back what he has keyed.
  if (awaitedRow && event.key === 'Escape') endRow(true);
  // A held key was meant for what its presser saw.
  else if (!event.repeat) steps.push({ kind: 'key', at: event.timeStamp, event });
  return true;
}

/** Hands over a scan, after all that waits. */
export function takeInOrder(at: number, take: () => void): void {
  if (isAnyAhead()) steps.push({ kind: 'scan', at, take });
  else take();
}
