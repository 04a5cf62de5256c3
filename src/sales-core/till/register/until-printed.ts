import { delay } from '#shared/utils/retry.ts';

/** Seconds that a fiscal register may go on printing after it fell silent. */
const LONGEST_PRINT = 30;

/**
 * What a fiscal register remembers right after a print that broke off is "not known yet": its memory is read again until it
 * `isClear`, or a print can take no longer.
 */
export async function untilPrinted<Memory>(
  read: () => Promise<Memory>,
  isClear: (memory: Memory) => boolean,
): Promise<Memory> {
  const end = performance.now() + LONGEST_PRINT * 1000;
  for (let pauses = 0; ; pauses += 1) {
    const memory = await read();
    if (isClear(memory) || pauses === LONGEST_PRINT || performance.now() > end) return memory;
    await delay(1000);
  }
}
