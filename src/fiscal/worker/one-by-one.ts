import { type InTurn, oneByOne } from '#shared/utils/turns.ts';

const queues = new Map<string, InTurn>();

/**
 * The queue of a device: each piece of work starts when the one before has settled, whether it succeeded or not. Every
 * connection to the device shares it: a page that has reloaded connects anew while its last receipt is still printed.
 */
export function inTurnAt(device: string): InTurn {
  const inTurn = queues.get(device) ?? oneByOne();
  queues.set(device, inTurn);
  return inTurn;
}
