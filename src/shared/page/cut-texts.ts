/** How far above the pointer's element the one that cuts it off may stand. */
const NEAR = 3;

const isCut = (element: Element) => {
  const { textOverflow, webkitLineClamp } = getComputedStyle(element);
  return (
    (textOverflow === 'ellipsis' && element.scrollWidth > element.clientWidth) ||
    (webkitLineClamp !== 'none' && element.scrollHeight > element.clientHeight)
  );
};

/** Under the pointer, a text for which its place has no room shows itself whole. */
export function showCutTexts() {
  const own = new WeakSet<Element>();
  document.addEventListener('pointerover', ({ target }) => {
    let element = target as Element | null;
    for (let step = 0; element && step < NEAR; step++, element = element.parentElement) {
      // Whoever has given a title knows better.
      if (element.hasAttribute('title') && !own.has(element)) return;
      if (isCut(element)) {
        element.setAttribute('title', element.textContent ?? '');
        own.add(element);
        return;
      }
      // The text had less room before.
      if (own.delete(element)) element.removeAttribute('title');
    }
  });
}
