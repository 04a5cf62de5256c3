import { runInBackground } from '#shared/logger/logger.ts';
import { delay } from '#shared/utils/retry.ts';
import { scalesBusClient } from './client.ts';

const PERIOD = 300;

/** A call that fails ends the scales' process: connected anew, they weigh once more. */
async function weigh(): Promise<number> {
  const weight = await scalesBusClient.getWeight().catch(async () => {
    await scalesBusClient.reconnectScales();
    return scalesBusClient.getWeight();
  });
  return Number(weight);
}

/**
 * Tells the weight on the scales in kilograms, now and after each change. Answers how to stop. `onEnd`: there are no
 * scales, or they have stopped answering.
 */
export function followWeight(
  onWeight: (weight: number) => void,
  onEnd: (reason: 'no-scales' | 'no-answer') => void,
): () => void {
  let isStopped = false;
  async function follow() {
    if (!(await scalesBusClient.checkScales())) return onEnd('no-scales');
    for (let last: number | undefined; !isStopped; await delay(PERIOD)) {
      const weight = await weigh();
      if (weight !== last && !isStopped) onWeight(weight);
      last = weight;
    }
  }
  runInBackground(
    follow().catch((failure: unknown) => {
      if (!isStopped) onEnd('no-answer');
      throw failure;
    }),
    'Весы не отвечают: вес вводит кассир',
  );
  return () => {
    isStopped = true;
  };
}
