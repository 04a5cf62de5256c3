import { Decimal } from '#shared/domain/decimal.ts';
import type { Pack } from '#shared/domain/goods/assortment.ts';
import { clearDecimalFormatting, formatQuantity } from '#shared/format/number.ts';
import { formatPrice, MAX_PRICE_IN_KOPECKS } from '#shared/format/price.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import type { BeerKeg } from './keg-dao.ts';

/** The last one enters litres: the product is poured into nothing that has a size. */
export type DispensingStep = 'SELECT_KEG' | 'SELECT_VOLUME' | 'NO_PACK_BEER';

type State = {
  step: DispensingStep;
  keg?: BeerKeg;
  selectedPack?: Pack;
  /** Of the pack, or litres. */
  countProduct: number;
  /** What stays in stock, as a text; empty when nobody knows. */
  currentAmount: string;
  /** Of one pack, or of a litre, as it was typed. */
  price: string;
  /** Of a litre, in kopecks: the last price that could be read. */
  pricePerItem: Decimal;
};

const ZERO = new Decimal(0);
const ONE = new Decimal(1);
const MAX_PRICE = new Decimal(MAX_PRICE_IN_KOPECKS).div(100);

/** The number that a text begins with. */
function readNumber(text: string): Decimal | undefined {
  const [number] = /^-?\d+(\.\d+)?|^\.\d+/.exec(clearDecimalFormatting(text)) ?? [];
  return number === undefined ? undefined : new Decimal(number);
}

/** A price in currency units; nothing when none can be read. */
function readPrice(text: string): Decimal | undefined {
  const price = readNumber(text);
  if (!price || price.lt(0)) return undefined;
  return price.gt(MAX_PRICE) ? MAX_PRICE : price.round(2);
}

const litresIn = (pack: Pack | undefined) => pack?.quantity ?? ONE;

/** How many packs, or litres without one, can be poured from what there is; nothing when nobody knows the stock. */
export function countIn(availableQuantity: string, pack: Pack | undefined): number | undefined {
  const count = readNumber(availableQuantity)?.div(litresIn(pack));
  // Three decimals can be typed. Rounded up, they would be more than there is.
  return count && Math.max(0, count.round(3, 0).toNumber());
}

export class AssortmentDispensingStore extends DialogStore<State> {
  constructor() {
    super({ step: 'SELECT_KEG', countProduct: 0, currentAmount: '', price: '', pricePerItem: ZERO });
  }

  #set(fields: Partial<State>) {
    this.setState((state) => ({ ...state, ...fields }));
  }

  onChangeStep = (step: DispensingStep) => this.#set({ step });
  onSelectKeg = (keg: BeerKeg | undefined) => this.#set({ keg });
  onChangeCountProduct = (countProduct: number) => this.#set({ countProduct });
  onSetCurrentAmount = (currentAmount: string) => this.#set({ currentAmount });

  /** Sets what a litre costs, in kopecks; the price text follows. */
  setLitrePrice(pricePerItem: Decimal) {
    this.#set({ pricePerItem });
    this.#set({ price: this.#priceText() });
  }

  /** Another pack costs what is in it. */
  onSelectPack(selectedPack: Pack | undefined) {
    this.#set({ selectedPack });
    this.#set({ price: this.#priceText() });
  }

  /** Takes the text of the price field. While it holds no price, the last one stays in force. */
  onSelectPrice(text: string) {
    const price = readPrice(text);
    this.#set({
      price: clearDecimalFormatting(text),
      ...(price && { pricePerItem: price.times(100).div(litresIn(this.state.selectedPack)) }),
    });
  }

  /** The price in force, as the price field shows it. */
  onValidatePrice(): string {
    const price = readPrice(this.state.price);
    if (!price) return this.#priceText();
    return price.eq(MAX_PRICE) ? formatPrice(MAX_PRICE_IN_KOPECKS).replaceAll(' ', '') : price.toFixed(2);
  }

  #priceText(): string {
    const { pricePerItem, selectedPack } = this.state;
    return pricePerItem.times(litresIn(selectedPack)).div(100).toFixed(2);
  }

  /** Takes a new count; no more than there is, where the shop watches its stock. */
  onCalcQuantityChangeCount(
    count: number,
    availableQuantity: string,
    controlShippingStock: boolean,
    selectedPack: Pack | undefined,
    isDemand = true,
  ) {
    const available = readNumber(availableQuantity);
    const left = available?.plus(litresIn(selectedPack).times(isDemand ? -count : count));
    if (controlShippingStock && left?.lt(0)) {
      return this.#set({ countProduct: countIn(availableQuantity, selectedPack), currentAmount: '0' });
    }
    this.#set({ countProduct: count, currentAmount: left ? formatQuantity(left.toNumber()) : '' });
  }
}

/** One for the page: each dialog leaves it as it was at first. */
export const storeAssortmentDispensing = new AssortmentDispensingStore();
