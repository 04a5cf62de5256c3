import { oneByOne } from '#shared/utils/turns.ts';

/** `asked`: a window asks for what the product lacks, or has to be answered first. */
export type Arrival = 'added' | 'asked' | 'refused';

type Edges<Product> = {
  /** Saves what stands in the open window; false when it can't, and the window says why. */
  takeOver(): Promise<boolean>;
  isOpen(): boolean;
  /** Puts the product into the receipt, or opens the window that asks for the rest. */
  bring(product: Product): Promise<Arrival>;
  /** The product comes when the open window has been answered. */
  onWaiting(product: Product): void;
};

/** Products on their way into the receipt: one after the other, and none is lost on another's account. */
export function createArrivals<Product>({ takeOver, isOpen, bring, onWaiting }: Edges<Product>) {
  const waiting: Product[] = [];
  const inTurn = oneByOne();

  async function bringWaiting(): Promise<Arrival> {
    let arrival: Arrival = 'asked';
    while (waiting.length > 0 && !isOpen()) arrival = await bring(waiting.shift()!);
    return waiting.length > 0 ? 'asked' : arrival;
  }

  return {
    /** Settles when all that has come so far is in the receipt or in a window. */
    settled: () => inTurn(() => {}),

    /** `find` answers what comes; nothing when there is no such product. */
    come: (find: () => Promise<Product | undefined>): Promise<Arrival | undefined> =>
      inTurn(async () => {
        const product = await find();
        if (!product) return undefined;
        const isFree = await takeOver();
        waiting.push(product);
        if (!isFree) onWaiting(product);
        return bringWaiting();
      }),

    /** A window has been answered. */
    goOn: () => inTurn(bringWaiting),
  };
}
