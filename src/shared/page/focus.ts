export const MODAL_GROUP_NAME = 'modalComponent';

/** The focus trap of every open modal window carries its group name, which begins like this. */
export const MODAL_FOCUS_LOCK_SELECTOR = `[data-focus-lock^="${MODAL_GROUP_NAME}-"]`;

/** Windows stand in the page's body itself, so that no key searches a long receipt for them. */
export function checkModalElement(): boolean {
  return Array.from(document.body.children).some((element) => element.matches(MODAL_FOCUS_LOCK_SELECTOR));
}

const isWindow = (target: EventTarget) => target instanceof Element && target.matches('[role="dialog"]');

const isOpenMenu = (element: Element) =>
  element.matches('[data-floating-ui-portal]') && element.querySelector('[role="dialog"]') !== null;

/** Whether a key is none of the page's: a window or a menu lies over the page, or has just closed by this very key. */
export const isForWindow = (event: Event): boolean =>
  event.composedPath().some(isWindow) || checkModalElement() || Array.from(document.body.children).some(isOpenMenu);

/** Back to a search: the next words take the place of the old ones. */
export function searchAnew(field: HTMLInputElement | HTMLTextAreaElement | null) {
  field?.focus();
  field?.select();
}

export function getTabIndex(elem: Element): number {
  return Number.parseInt(elem.getAttribute('tabindex') ?? '', 10) || 0;
}

const CONTROLS = ':is(input:not([readonly]), textarea, a, select, button, tr):not([disabled])';
// A switch is reached by its label.
const FOCUSABLE = `:is(div, label, ${CONTROLS})[tabindex]:not([tabindex="-1"])`;

/** The elements of an area that take part in its order of Tab: only those with a tab index of their own. */
export function getFocusableElements(parentId: string): HTMLElement[] {
  const elements = document.getElementById(parentId)?.querySelectorAll<HTMLElement>(FOCUSABLE) ?? [];
  return Array.from(elements).sort((a, b) => getTabIndex(a) - getTabIndex(b));
}

/** One step of Tab round an area of the screen. */
export function stepFocus(parentId: string, isBack: boolean): void {
  const elements = getFocusableElements(parentId);
  const index = elements.indexOf(document.activeElement as HTMLElement);
  if (!document.activeElement || (isBack && index === -1)) return;
  elements.at(isBack ? index - 1 : (index + 1) % elements.length)?.focus();
}

/** Keeps Tab walking round one area of the screen; an open modal window has its own order. */
export function processTabKey(event: KeyboardEvent, parentId: string, revert = event.shiftKey): void {
  if (checkModalElement()) return;
  event.preventDefault();
  event.stopPropagation();
  stepFocus(parentId, revert);
}

export function setFocusToSettings(): void {
  getFocusableElements('settings')[0]?.focus();
}

export function setFocusToMenu(): void {
  for (const element of getFocusableElements('settingsMenu')) {
    if (element.classList.contains('active')) element.focus();
  }
}
