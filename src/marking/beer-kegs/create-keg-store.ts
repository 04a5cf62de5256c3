import { format, startOfToday } from 'date-fns';
import type { FoundProduct, Managers } from '#shared/domain/context.ts';
import { isOnTapBeer, MarkType } from '#shared/domain/goods.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { logger } from '#shared/logger/logger.ts';
import { parseTypedDay } from '#shared/utils/dates.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { type BeerKegDao, beerKegsDao } from './keg-dao.ts';
import type { NewKeg } from './tap-connection.ts';
import { beerKegsTxt } from './texts.ts';

/** The unit of what is poured from kegs. */
export const BEER_KEG_UOM = 'л; дм3';
export const MOST_PRODUCTS = 100;

export type SearchAssortment = Managers['assortmentManager']['search'];

export type PouredBeer = Omit<FoundProduct, 'image'>;

/** Why a code makes no keg: in words, or the product whose unit is another. */
type Problem = { text: string } | { wrongUnitOf: string };

type State = {
  step: 'SCAN' | 'DESCRIPTION';
  /** What is in the keg whose code is being checked, or described. */
  product?: PouredBeer;
  problem?: Problem;
  keg: NewKeg;
  /** The cashier has tried to save: what is missing is told. */
  isTried: boolean;
};

const NO_KEG: NewKeg = {
  mark: '',
  markType: MarkType.BEER_ALCOHOL,
  validationStatus: '',
  volume: 0,
  note: '',
  open: '',
  expired: '',
  productId: '',
};

const isPoured = ({ markType, packagingType }: FoundProduct) => isOnTapBeer(markType, packagingType);

export const isVolumeMissing = ({ volume }: NewKeg) => !(volume > 0);
export const isNoDay = ({ expired }: NewKeg) => expired !== '' && !parseTypedDay(expired);
/** What is too old, or has the wrong year. */
export const isDayOver = ({ expired }: NewKeg) => (parseTypedDay(expired) ?? Infinity) < startOfToday();

/** A keg on its way to the tap. */
class CreateKegStore extends DialogStore<State> {
  readonly #dao: Pick<BeerKegDao, 'isKmExist' | 'selectFormerDays'>;
  #search: SearchAssortment = async () => ({ data: [] });
  /** Rises with each scan: only the last one counts. */
  #lastScan = 0;

  constructor(dao: Pick<BeerKegDao, 'isKmExist' | 'selectFormerDays'>) {
    super({ step: 'SCAN', keg: NO_KEG, isTried: false });
    this.#dao = dao;
  }

  setSearchAssortment(search: SearchAssortment) {
    this.#search = search;
  }

  override resetState() {
    this.#lastScan++;
    super.resetState();
  }

  /** `wanted`: the beer that the keg is connected for. */
  async takeCode(mark: string, wanted?: PouredBeer): Promise<void> {
    const scan = ++this.#lastScan;
    const answer = await this.#findProduct(mark, wanted).catch((failure: unknown): Problem => {
      logger.error('Товар кеги не найден', failure);
      return { text: beerKegsTxt('create-keg.search-failed') };
    });
    if (scan !== this.#lastScan) return;
    if ('id' in answer) this.chooseProduct(answer, mark);
    else this.setState(({ step, isTried }) => ({ step, isTried, keg: NO_KEG, problem: answer }));
  }

  async #findProduct(mark: string, wanted?: PouredBeer): Promise<FoundProduct | Problem> {
    const gtin = marksService.getGtin(mark);
    if (!gtin) return { text: beerKegsTxt('create-keg.not-a-code') };
    const { data } = await this.#search(gtin, 0, MOST_PRODUCTS);
    const [product] = data;
    if (!product) return { text: beerKegsTxt('create-keg.unknown-product', { gtin }) };
    const beers = data.filter(isPoured);
    const beer = beers.find(({ id }) => id === wanted?.id) ?? beers.find(({ uom }) => uom === BEER_KEG_UOM) ?? beers[0];
    if (!beer) return { text: beerKegsTxt('create-keg.not-on-tap-prefix', { name: product.name }) };
    if (wanted && beer.id !== wanted.id) return { text: beerKegsTxt('create-keg.other-beer', { name: beer.name }) };
    return (await this.#dao.isKmExist(mark)) ? { text: beerKegsTxt('create-keg.already-on-tap') } : beer;
  }

  /** The poured beer with this name. */
  async findBeer(text: string): Promise<FoundProduct[]> {
    const { data } = await this.#search(text, 0, MOST_PRODUCTS);
    return data.filter(isPoured);
  }

  /** Says what is in the keg; its code is to be checked then. */
  chooseProduct(product: PouredBeer, mark: string) {
    const { id, name, uom, markType } = product;
    // Nothing else tells later what is in it.
    const note = mark === NO_CODE ? name : '';
    this.setState(({ step, isTried }) =>
      uom === BEER_KEG_UOM && markType
        ? { step, isTried, product, keg: { ...NO_KEG, mark, markType, note, productId: id } }
        : { step, isTried, keg: NO_KEG, problem: { wrongUnitOf: name } },
    );
  }

  /** The code has passed its checks. */
  async describe(validationStatus: string): Promise<void> {
    const scan = this.#lastScan;
    const former = await this.#dao.selectFormerDays(this.state.keg.mark);
    if (scan !== this.#lastScan) return;
    const open = former?.open ?? new Date().toISOString();
    const expired = former?.expired ? format(new Date(former.expired), 'dd.MM.yyyy') : '';
    this.setState((state) => ({
      ...state,
      step: 'DESCRIPTION',
      keg: { ...state.keg, validationStatus, open, expired },
    }));
  }

  change(fields: Partial<Pick<NewKeg, 'volume' | 'note' | 'expired'>>) {
    this.setState((state) => ({ ...state, keg: { ...state.keg, ...fields } }));
  }

  /** True when the keg may be saved; otherwise the form says what is missing. */
  validateForm(): boolean {
    this.setState((state) => ({ ...state, isTried: true }));
    const { keg } = this.state;
    return !isVolumeMissing(keg) && !isNoDay(keg) && !isDayOver(keg);
  }
}

export const createKegStore = new CreateKegStore(beerKegsDao);
