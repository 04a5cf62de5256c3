/** A display of this workstation, in the pixels of its desktop. */
export type Display = { id: number; bounds: { x: number; y: number; width: number; height: number } };

type DisplayEvent = 'display-added' | 'display-removed';
type BrowserScreen = { left: number; top: number; width: number; height: number; isPrimary: boolean };
type ScreenDetails = EventTarget & { screens: readonly BrowserScreen[] };

const listeners: Record<DisplayEvent, ((display: Display) => void)[]> = { 'display-added': [], 'display-removed': [] };
let known: { primary: Display; all: readonly Display[] } = read([
  { left: 0, top: 0, width: screen.width, height: screen.height, isPrimary: true },
]);

function read(screens: readonly BrowserScreen[]) {
  const all = screens.map(({ left, top, width, height }) => ({
    // The browser has no names for displays; each is known by its place on the desktop, as it was yesterday.
    id: (left & 0xffff) * 0x10000 + (top & 0xffff),
    bounds: { x: left, y: top, width, height },
  }));
  return { all, primary: all[screens.findIndex(({ isPrimary }) => isPrimary)] ?? all[0]! };
}

/** The displays that are there now. */
export const displays = {
  getPrimaryDisplay: () => known.primary,
  getAllDisplays: () => known.all,
  on: (event: DisplayEvent, listener: (display: Display) => void) => void listeners[event].push(listener),
};

/** Keeps the list current from now on. */
export async function watchDisplays() {
  const details = await (globalThis as unknown as { getScreenDetails(): Promise<ScreenDetails> }).getScreenDetails();
  const update = () => {
    const before = known.all;
    known = read(details.screens);
    tell('display-added', known.all, before);
    tell('display-removed', before, known.all);
  };
  details.addEventListener('screenschange', update);
  update();
}

function tell(event: DisplayEvent, displays: readonly Display[], others: readonly Display[]) {
  for (const display of displays) {
    if (others.some(({ id }) => id === display.id)) continue;
    for (const listener of listeners[event]) listener(display);
  }
}
