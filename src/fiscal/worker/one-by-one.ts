export type InTurn = <T>(work: () => Promise<T>) => Promise<T>;

const queues = new Map<string, InTurn>();

/**
 * The queue of a device: each piece of work starts when the one before has settled, whether it succeeded or not. Every
 * connection to the device shares it: a page that has reloaded connects anew while its last receipt is still printed.
 */
export function inTurnAt(device: string): InTurn {
  const known = queues.get(device);
  if (known) return known;
  let last: Promise<unknown> = Promise.resolve();
  const inTurn: InTurn = (work) => {
    const result = last.then(work);
    last = result.catch(() => undefined);
    return result;
  };
  queues.set(device, inTurn);
  return inTurn;
}
