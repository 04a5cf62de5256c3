/*
 * Tests two things a keg must keep: its place in the list while product names are still loading,
 * and its days after it leaves the tap and returns. The first test holds back the search answers
 * to delete a keg in between. The second runs real SQL in a test database and then fills the form
 * through `createKegStore`.
 */
import { expect, test, vi } from 'vitest';
import type { ApplicationContext, FoundProduct } from '#shared/domain/context.ts';
import { MarkType } from '#shared/domain/goods.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { BEER_KEG_UOM, createKegStore, type PouredBeer } from './create-keg-store.ts';
import { BeerKegDao, type BeerKegRow, beerKegsDao } from './keg-dao.ts';
import { BeerKegsStore } from './kegs-store.ts';

const GTIN = '04600000000077';
const keg = (id: string, markCode: string, expired = '') =>
  ({ id, markCode, productId: 'beer', note: id, open: '2024-03-05T09:30:00.000Z', expired }) as BeerKegRow;

test('names each keg by its product, and never brings back one that was taken off', async () => {
  // Collects the resolver of each search, so the test decides when and in which order they are
  // answered.
  const answers: ((data: FoundProduct[]) => void)[] = [];
  const search = () => new Promise((resolve) => answers.push((data) => resolve({ data })));
  applicationContextService.updateApplicationContext({
    assortmentManager: { search },
  } as unknown as ApplicationContext);
  const rows = [keg('a', `01${GTIN}21a`, String(new Date(2024, 2, 20))), keg('b', `01${GTIN}21b`), keg('c', '0')];
  const store = new BeerKegsStore({ all: async () => rows, deleteById: async () => {} } as unknown as BeerKegDao);

  const loading = store.loadKegs();
  // Three kegs but two searches: the one whose code is "0" is not looked up, and ends with an
  // empty title.
  await expect.poll(() => answers.length).toBe(2);
  // Deleted while both searches are open. If loading wrote back the list it started with, this keg
  // would reappear.
  await store.deleteKeg('a');
  answers[0]!([]);
  answers[1]!([{ id: 'beer', name: 'Пиво', image: { miniature: 'beer.png' } }]);
  await loading;
  expect(store.state.kegs.map(({ id, title, imgSrc }) => [id, title, imgSrc])).toEqual([
    ['b', 'Пиво', 'beer.png'],
    ['c', '', undefined],
  ]);
});

test('a keg that comes back to a tap is as old as before', async () => {
  // `using` disposes of the database when the test ends, even by a failure.
  using database = openTestDatabase();
  const get = async (...query: Parameters<typeof database.all>) => (await database.all(...query))[0];
  const dao = new BeerKegDao({ ...database, get } as unknown as ConstructorParameters<typeof BeerKegDao>[0]);
  // `createKegStore` took `beerKegsDao` when its module loaded, so the method is replaced on that
  // very object.
  vi.spyOn(beerKegsDao, 'selectFormerDays').mockImplementation((code) => dao.selectFormerDays(code));
  const { id: _, ...started } = keg('a', `01${GTIN}21a`, String(new Date(2024, 2, 20)));
  await dao.write({ ...started, volume: 30, validationStatus: '' });
  // `deleteById` touches `beer_kegs` alone; noting the days in `former_keg` is left to the
  // database.
  for (const { id } of await dao.all()) await dao.deleteById(id);
  // Unit and mark type are both needed: without either, `chooseProduct` sets a problem and an
  // empty keg.
  const beer = { id: 'beer', uom: BEER_KEG_UOM, markType: MarkType.BEER_NON_ALCOHOL } as PouredBeer;
  createKegStore.chooseProduct(beer, started.markCode);
  await createKegStore.describe('SUCCESS');
  // Only the days return, not the 30 litres. Month 2 counts from zero, hence March in the form's
  // day format.
  expect(createKegStore.state.keg).toMatchObject({ volume: 0, open: started.open, expired: '20.03.2024' });
});
