import { logger } from '#shared/logger/logger.ts';

const ATTRIBUTE = 'data-log-id';
const EVENTS = ['click', 'keydown'] as const;

/** Marks a control, so that each press of it stands in the log. */
export const actionLogProps = (logId: string) => ({ [ATTRIBUTE]: logId });

/** Whether the event is a press of the cashier's: a click that follows from a key or a script is none. */
export function isEventShouldLog(event: Event): boolean {
  if (event instanceof PointerEvent) return event.pointerType !== '';
  return event instanceof KeyboardEvent && !event.repeat && (event.key === 'Enter' || event.key === ' ');
}

function logPress(event: Event) {
  if (!isEventShouldLog(event)) return;
  const control = event
    .composedPath()
    .find((target) => target instanceof HTMLElement && target.getAttribute(ATTRIBUTE));
  if (!(control instanceof HTMLElement)) return;
  logger.log({
    logger: control.tagName || 'unknown',
    moment: Date.now(),
    level: 'info',
    message: `${control.getAttribute(ATTRIBUTE)}: ${event.type}`,
  });
}

let stop: (() => void) | undefined;

/** Logs each press of a marked control, once a page however often it is called; answers how to end it. */
export function initLogUserActions() {
  if (!stop) {
    // Capturing: also what a control keeps to itself.
    for (const kind of EVENTS) document.addEventListener(kind, logPress, true);
    stop = () => {
      for (const kind of EVENTS) document.removeEventListener(kind, logPress, true);
    };
  }
  return stop;
}
