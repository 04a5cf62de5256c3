/*
 * Keeps the list of kegs, each with the name and picture of its product. A load reads the kegs
 * through the DAO, looks up their products side by side and replaces the list in one step. A
 * deletion goes to the DAO first, then trims the list and notes the id for a load that is still
 * running.
 */
import { marksService } from '#shared/domain/marks/service.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { DialogStore } from '#shared/utils/dialog-store.ts';
import { MOST_PRODUCTS } from './create-keg-store.ts';
import { type BeerKeg, type BeerKegDao, beerKegsDao, convertBeerKegDaoFromBeerKeg } from './keg-dao.ts';
import { beerKegsTxt } from './texts.ts';

/** Names a keg by what is poured from it. */
async function withProduct(keg: BeerKeg): Promise<BeerKeg> {
  const gtin = marksService.getGtin(keg.markCode);
  const goods = applicationContextService.ac?.assortmentManager;
  // Without a GTIN or an assortment manager no search is made and the title stays empty; a search
  // that lacks the product gives the not-found text instead.
  if (!gtin || !goods) return { ...keg, title: '' };
  const { data } = await goods.search(gtin, 0, MOST_PRODUCTS);
  const product = data.find(({ id }) => id === keg.productId);
  return {
    ...keg,
    title: product?.name ?? beerKegsTxt('beer-kegs.product-not-found'),
    imgSrc: product?.image?.miniature,
  };
}

/** The kegs on tap. */
export class BeerKegsStore extends DialogStore<{ kegs: readonly BeerKeg[] }> {
  readonly #dao: BeerKegDao;
  #lastLoad = 0;
  /** A list that was read before a deletion would bring the keg back. */
  readonly #deleted = new Set<string>();

  constructor(dao: BeerKegDao) {
    super({ kegs: [] });
    this.#dao = dao;
  }

  async loadKegs(): Promise<void> {
    // Numbers this load. If loads 1 and 2 overlap and 1 ends last, 1 no longer equals the counter
    // and its list is dropped.
    const load = ++this.#lastLoad;
    // One that was taken off before may be back.
    this.#deleted.clear();
    // One failed product search rejects the whole load, and the list shown before stays.
    const kegs = await Promise.all(convertBeerKegDaoFromBeerKeg(await this.#dao.all()).map(withProduct));
    if (load === this.#lastLoad) this.setState({ kegs: kegs.filter(({ id }) => !this.#deleted.has(id)) });
  }

  async deleteKeg(id: string): Promise<void> {
    await this.#dao.deleteById(id);
    // Noted only after the DAO has deleted it, so a failed deletion hides nothing.
    this.#deleted.add(id);
    this.setState(({ kegs }) => ({ kegs: kegs.filter((keg) => keg.id !== id) }));
  }
}

export const beerKegsStore = new BeerKegsStore(beerKegsDao);

export const removeKeg = (id: string) => runInBackground(beerKegsStore.deleteKeg(id), 'Не удалось удалить кегу');
