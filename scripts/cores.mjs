// How many programs this machine runs at full speed beside each other: fewer than it has cores where it shares them.
import { availableParallelism } from 'node:os';
import { isMainThread, parentPort, Worker } from 'node:worker_threads';

/** Milliseconds. */
const TIME = 500;

/** Does one piece of work again and again; answers how often, and the shortest time that it took. */
function work() {
  let count = 0;
  let shortest = Number.POSITIVE_INFINITY;
  for (const end = performance.now() + TIME; performance.now() < end; count++) {
    const start = performance.now();
    for (let step = 0; step < 1e6; ) step++;
    shortest = Math.min(shortest, performance.now() - start);
  }
  return { count, shortest };
}

const beginWork = () =>
  new Promise((resolve, reject) => {
    new Worker(new URL(import.meta.url)).once('message', resolve).once('error', reject);
  });

/** All cores work for half a second: what they do together, by the time that a piece takes where nothing disturbs it. */
export async function measureCores() {
  const done = await Promise.all(Array.from({ length: availableParallelism() }, beginWork));
  const shortest = Math.min(...done.map((one) => one.shortest));
  return done.reduce((sum, { count }) => sum + count, 0) * (shortest / TIME);
}

if (!isMainThread) parentPort.postMessage(work());
