import { runInBackground } from '#shared/logger/logger.ts';
import { delay } from '#shared/utils/retry.ts';
import { scalesBusClient } from './client.ts';

const PERIOD = 300;
/** So many readings in a row are the same once the goods lie still. */
const STANDING = 3;

/** A call that fails ends the scales' process: connected anew, they weigh once more. */
async function weigh(): Promise<number> {
  const weight = await scalesBusClient.getWeight().catch(async () => {
    await scalesBusClient.reconnectScales();
    return scalesBusClient.getWeight();
  });
  return Number(weight);
}

/**
 * Tells the weight on the scales in kilograms, now and after each change. One that has stood still counts until another one
 * does, or the scales stay empty: a hand that lifts the goods moves them. Answers how to stop. `onEnd`: there are no scales, or they have stopped
 * answering.
 */
export function followWeight(
  onWeight: (weight: number) => void,
  onEnd: (reason: 'no-scales' | 'no-answer') => void,
): () => void {
  let isStopped = false;
  async function follow() {
    if (!(await scalesBusClient.checkScales())) return onEnd('no-scales');
    let told: number | undefined;
    let hasStood = false;
    let alike = 0;
    for (let last: number | undefined; !isStopped; await delay(PERIOD)) {
      const weight = await weigh();
      alike = weight === last ? alike + 1 : 1;
      last = weight;
      const isStanding = weight > 0 && alike >= STANDING;
      // By then the goods have gone, and no Enter for them is on its way.
      const isEmpty = weight <= 0 && alike > STANDING;
      if (isStopped || (hasStood && !isStanding && !isEmpty)) continue;
      hasStood = isStanding;
      if (weight !== told) onWeight(weight);
      told = weight;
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
