/** Known to Chromium alone. */
type VirtualKeyboard = EventTarget & { overlaysContent: boolean; readonly boundingRect: DOMRect };

/** The page ends where the system's on-screen keyboard begins: what is typed is for a field and a button below it. */
export function makeRoomForKeyboard(): void {
  const { virtualKeyboard } = navigator as { virtualKeyboard?: VirtualKeyboard };
  if (!virtualKeyboard) return;
  virtualKeyboard.overlaysContent = true;
  virtualKeyboard.addEventListener('geometrychange', () => {
    const { height } = virtualKeyboard.boundingRect;
    const root = document.documentElement;
    root.toggleAttribute('data-keyboard', height > 0);
    root.style.setProperty('--keyboard-height', `${height}px`);
    document.activeElement?.scrollIntoView({ block: 'nearest' });
  });
}
