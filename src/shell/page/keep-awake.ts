/** Keeps the display on for as long as the page is open. */
export function keepDisplayAwake() {
  const take = () => {
    // The browser lets go of it whenever the page is out of sight.
    if (document.visibilityState === 'visible') navigator.wakeLock.request('screen').catch(console.warn);
  };
  document.addEventListener('visibilitychange', take);
  take();
}
