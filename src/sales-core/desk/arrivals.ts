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
  /** What isn't in the receipt yet: the product that a window asks about, and those behind it. */
  keep(products: readonly Product[]): void;
};

/** Products on their way into the receipt: one after the other, and none is lost on another's account. */
export function createArrivals<Product>({ takeOver, isOpen, bring, onWaiting, keep }: Edges<Product>) {
  const waiting: Product[] = [];
  /** A window asks about it. */
  let asked: Product | undefined;
  const inTurn = oneByOne();
  let coming = 0;

  async function bringWaiting(): Promise<Arrival> {
    let arrival: Arrival = 'asked';
    const keepAll = () => keep(asked ? [asked, ...waiting] : waiting);
    if (!isOpen()) asked = undefined;
    while (waiting.length > 0 && !isOpen()) {
      const product = waiting.shift()!;
      arrival = await bring(product);
      asked = arrival === 'asked' ? product : undefined;
      keepAll();
    }
    keepAll();
    return waiting.length > 0 ? 'asked' : arrival;
  }

  return {
    /** Settles when all that has come so far is in the receipt or in a window. */
    settled: () => inTurn(() => {}),
    /** Something has come that is in neither yet. */
    isComing: () => coming > 0,

    /** `find` answers what comes; nothing when there is no such product. */
    come(find: () => Promise<Product | undefined>): Promise<Arrival | undefined> {
      coming += 1;
      return inTurn(async () => {
        const product = await find();
        if (!product) return undefined;
        const isFree = await takeOver();
        waiting.push(product);
        if (!isFree) onWaiting(product);
        return bringWaiting();
      }).finally(() => {
        coming -= 1;
      });
    },

    /** A window has been answered: the product that it was about comes before those that wait. */
    goOn: (answered?: Product) =>
      inTurn(() => {
        if (answered) waiting.unshift(answered);
        return bringWaiting();
      }),
  };
}
