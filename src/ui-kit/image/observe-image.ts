/**
 * Reports when an element comes into view, with one `IntersectionObserver` for each root, margin
 * and threshold key. `observeImage` finds or creates the pool and adds the callback; `release`
 * takes it out, and the last one to go disconnects the observer and drops the pool.
 */
type Pool = { observer: IntersectionObserver; callbacks: Map<Element, () => void> };
type Pools = Map<string, Pool>;
type Options = { root?: Element | null; rootMargin?: string; thresholdKey?: string };

const viewportObservers: Pools = new Map();
/** By scroll container, weakly, so that a removed one can go. */
export const containerObservers = new WeakMap<Element, Pools>();

/** The distinct thresholds in rising order, as one text. */
export function getThresholdKey(threshold: number | readonly number[]): string {
  // A single number and a list both work: `[0.5, 0, 0.5]` gives `0,0.5`, and an empty list gives
  // `0`.
  const distinct = new Set([threshold].flat() as number[]);
  return [...distinct].sort((a, b) => a - b).join(',') || '0';
}

function poolsOf(root: Element | null | undefined): Pools {
  if (!root) return viewportObservers;
  const pools = containerObservers.get(root) ?? new Map();
  containerObservers.set(root, pools);
  return pools;
}

function createPool(pools: Pools, key: string, { root, rootMargin, thresholdKey = '0' }: Options): Pool {
  const threshold = thresholdKey.split(',').map(Number);
  const callbacks: Pool['callbacks'] = new Map();
  const observer = new IntersectionObserver(
    (entries) => {
      for (const entry of entries) {
        if (!entry.isIntersecting || entry.intersectionRatio < (threshold[0] ?? 0)) continue;
        const onVisible = callbacks.get(entry.target);
        // Released before the call, so that the callback runs once even if it throws or starts a
        // new watch.
        release(pools, key, entry.target, root);
        onVisible?.();
      }
    },
    { root, rootMargin, threshold },
  );
  const pool = { observer, callbacks };
  pools.set(key, pool);
  return pool;
}

function release(pools: Pools, key: string, target: Element, root: Options['root']) {
  const pool = pools.get(key);
  if (!pool?.callbacks.delete(target)) return;
  pool.observer.unobserve(target);
  if (pool.callbacks.size > 0) return;
  pool.observer.disconnect();
  pools.delete(key);
  dropEmpty(pools, root);
}

function dropEmpty(pools: Pools, root: Options['root']) {
  if (root && pools.size === 0) containerObservers.delete(root);
}

/**
 * Calls `onVisible` once, when `target` comes into view; gives the way to stop the watch.
 * Pictures that watch alike share one observer.
 */
export function observeImage(target: Element, onVisible: () => void, options: Options): (() => void) | undefined {
  const pools = poolsOf(options.root);
  const key = JSON.stringify([options.rootMargin, options.thresholdKey]);
  let pool = pools.get(key);
  if (!pool) {
    try {
      pool = createPool(pools, key, options);
    } catch {
      // Without an observer, for instance after a malformed margin, the picture counts as visible
      // at once instead of never loading.
      dropEmpty(pools, options.root);
      onVisible();
      return;
    }
  }
  pool.callbacks.set(target, onVisible);
  pool.observer.observe(target);
  return () => {
    // A later watch of the same element replaces the callback; the comparison keeps an outdated
    // stop from ending it.
    if (pools.get(key)?.callbacks.get(target) === onVisible) release(pools, key, target, options.root);
  };
}
