import { checkModalElement } from './focus.ts';
import { LONGEST_PAUSE, release, SHORTEST_CODE, type } from './scanner.ts';

/** A page that nobody sees is never told that it rests. */
const LONGEST_REST = 1000;

/** Settles when the page has nothing else to do: what was opened has the focus then. */
const rest = () => new Promise((resolve) => requestIdleCallback(resolve, { timeout: LONGEST_REST }));

const held: KeyboardEvent[] = [];
/** Windows that are on their way, and those that have just come. */
let awaited = 0;
let arriving = 0;
let pressing = Promise.resolve();

/** Forgets what hands have typed. */
function keepScans() {
  const bursts: KeyboardEvent[][] = [];
  let last = Number.NEGATIVE_INFINITY;
  for (const event of held.splice(0)) {
    if (event.timeStamp - last > LONGEST_PAUSE) bursts.push([]);
    bursts.at(-1)!.push(event);
    last = event.timeStamp;
  }
  held.push(...bursts.filter((keys) => keys.length > SHORTEST_CODE).flat());
}

function hold(event: KeyboardEvent) {
  // What is pressed again here is no longer held.
  if (!event.isTrusted) return;
  // A window that asks something meanwhile hears the answer, and what was typed before is for nobody.
  if (awaited > 0 && checkModalElement()) return keepScans();
  // None overtakes those that are held.
  if (awaited === 0 && arriving === 0 && held.length === 0) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (!event.repeat) held.push(event);
}

/** Once, before anything else hears keys: nothing may take one that is held. */
export const mindHeldKeys = () => window.addEventListener('keydown', hold, true);

/** Does what the browser does for a real key. False where a script can't. */
function act({ key, ctrlKey, altKey, metaKey }: KeyboardEvent, target: HTMLElement): boolean {
  if (ctrlKey || altKey || metaKey) return true;
  if (key === 'Tab') return false;
  const isField = target.matches(':is(input, textarea):read-write');
  if (isField && key === 'Backspace') type('');
  else if (isField && key.length === 1) type(key);
  else if (target instanceof HTMLInputElement && key === 'Enter') target.form?.requestSubmit();
  else if (!isField && (key === 'Enter' || key === ' ')) target.click();
  return true;
}

function pressAgain(event: KeyboardEvent): boolean {
  const target = (document.activeElement ?? document.body) as HTMLElement;
  // Its own time tells a scanner from a hand, and what was pressed before a window could be read.
  const again = Object.defineProperty(new KeyboardEvent('keydown', event), 'timeStamp', { value: event.timeStamp });
  return !target.dispatchEvent(again) || act(event, target);
}

async function pressHeldKeys() {
  let last = Number.NEGATIVE_INFINITY;
  while (held[0]) {
    const { timeStamp } = held[0];
    // What the key before has written or opened stands first; a scanner's keys make one code together.
    if (timeStamp - last > LONGEST_PAUSE) {
      release();
      await rest();
    }
    if (awaited > 0) return;
    last = timeStamp;
    const isDone = pressAgain(held[0]);
    held.shift();
    // The keys after it would go to the wrong control.
    if (!isDone) held.length = 0;
  }
}

/**
 * Holds the keys for a window that is on its way, `limit` milliseconds at most. The answered function presses them again;
 * where the window has not come, only those of a scanner.
 */
export function holdKeys(limit?: number): (hasCome?: boolean) => void {
  awaited++;
  let isOver = false;
  async function end(hasCome = true) {
    if (isOver) return;
    isOver = true;
    clearTimeout(timer);
    if (!hasCome) keepScans();
    awaited--;
    arriving++;
    await rest();
    arriving--;
    pressing = pressing.then(pressHeldKeys);
  }
  const timer = limit === undefined ? undefined : setTimeout(end, limit, false);
  return end;
}
