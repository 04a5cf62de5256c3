/** A key pressed once and without Control. */
export function isSingleKeyPressed(event: { ctrlKey: boolean; repeat: boolean }): boolean {
  return !event.ctrlKey && !event.repeat;
}

export function suppressEvent(event: { stopPropagation(): void; preventDefault(): void }): void {
  event.stopPropagation();
  event.preventDefault();
}

/** Also keeps a view's event from further listeners on the same element. */
export function stopPropagation(e: {
  stopPropagation(): void;
  nativeEvent: { stopImmediatePropagation(): void };
}): void {
  e.stopPropagation();
  e.nativeEvent.stopImmediatePropagation();
}

/** Keeps the keys of a control from the windows around it; Escape still closes them. */
export const keepKeys = (event: Parameters<typeof stopPropagation>[0] & { key: string }) =>
  event.key !== 'Escape' && stopPropagation(event);
