/**
 * Builds checks of whether an event's target is, or lies within, a matching element; null and
 * non-elements give false.
 */
const isInside = (selector: string) => (target: EventTarget | null) =>
  target instanceof Element && target.closest(selector) !== null;

export const isTextEntry = isInside('input, select, textarea, [contenteditable="true"]');
export const isReceiptListItem = isInside('[data-test="deferred-receipt-item"]');
export const isActionButton = isInside('button, a, [role="button"]');
