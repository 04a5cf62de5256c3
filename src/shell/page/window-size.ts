/** Brings the window back to a size that the page fits into. */
export function keepMinimumSize(width: number, height: number) {
  let timer = 0;
  const grow = () => {
    if (innerWidth >= width && innerHeight >= height) return;
    const frame = { width: outerWidth - innerWidth, height: outerHeight - innerHeight };
    resizeTo(Math.max(innerWidth, width) + frame.width, Math.max(innerHeight, height) + frame.height);
  };
  // Only after the hand has let go of the frame.
  addEventListener('resize', () => {
    clearTimeout(timer);
    timer = window.setTimeout(grow, 200);
  });
  grow();
}

/** Lets `window.open` name a place with `x` and `y`, which the browser calls `left` and `top`. */
export function namePlaces() {
  const open = window.open.bind(window);
  window.open = (url, target, features) =>
    open(url, target, features?.replace(/(^|[,\s])x=/, '$1left=').replace(/(^|[,\s])y=/, '$1top='));
}
