/** Moves the focus to the next or the previous link of the menu; from the last to the first and back. */
export function focusAdjacentMenuItem(
  event: Pick<KeyboardEvent, 'preventDefault' | 'stopPropagation'>,
  reverse: boolean,
  root: Element | null | undefined,
) {
  event.preventDefault();
  event.stopPropagation();
  const items = Array.from(root?.querySelectorAll<HTMLElement>('a[href]') ?? []);
  const position = items.indexOf(document.activeElement as HTMLElement);
  // Backwards from outside the menu nothing moves; forwards begins at the first.
  if (reverse && position < 0) return;
  items.at(reverse ? position - 1 : (position + 1) % items.length)?.focus();
}
