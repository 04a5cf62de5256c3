type Key = Pick<KeyboardEvent, 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

/** What the browser does for the cashier: edit a text, reload, show its tools, fill the screen, undo a zoom. */
const LET_THROUGH = /^(F11|(Key[ZYXCVAR]|Shift\+Key[ZVRI]|Digit0|Numpad0))$/;
const COMMAND = /^(Key.|Digit.|Numpad[\dAS].*|Minus|Equal)$/;

/** True for a key that a browser takes for itself and a register must not leave to it. */
export function isBrowserKey({ code, ctrlKey, metaKey, altKey, shiftKey }: Key): boolean {
  // With Alt the system speaks, or a layout types its further characters.
  if (altKey) return false;
  const isCommand = /^F\d+$/.test(code) || ((ctrlKey || metaKey) && COMMAND.test(code));
  return isCommand && !LET_THROUGH.test(shiftKey ? `Shift+${code}` : code);
}

/** Keeps the browser's own keys from the browser: what a screen lets pass must not search, print, save or zoom. */
export function holdBrowserKeys() {
  addEventListener(
    'keydown',
    (event) => {
      if (!isBrowserKey(event)) return;
      // A screen that stops the key on its way would keep it from the last listener.
      event.stopPropagation = () => {
        event.preventDefault();
        Event.prototype.stopPropagation.call(event);
      };
    },
    { capture: true },
  );
  addEventListener('keydown', (event) => {
    if (isBrowserKey(event)) event.preventDefault();
  });
  // A file that misses its field would open in place of the page.
  for (const kind of ['dragover', 'drop'] as const) {
    addEventListener(kind, (event) => {
      if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
    });
  }
}
