import { expect, test } from 'vitest';
import type { ApplicationContext, FoundProduct } from '#shared/domain/context.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import type { BeerKegDao, BeerKegRow } from './keg-dao.ts';
import { BeerKegsStore } from './kegs-store.ts';

const GTIN = '04600000000077';
const keg = (id: string, markCode: string, expired = '') =>
  ({ id, markCode, productId: 'beer', note: id, open: '2024-03-05T09:30:00.000Z', expired }) as BeerKegRow;

test('names each keg by its product, and never brings back one that was taken off', async () => {
  const answers: ((data: FoundProduct[]) => void)[] = [];
  const search = () => new Promise((resolve) => answers.push((data) => resolve({ data })));
  applicationContextService.updateApplicationContext({
    assortmentManager: { search },
  } as unknown as ApplicationContext);
  const rows = [keg('a', `01${GTIN}21a`, String(new Date(2024, 2, 20))), keg('b', `01${GTIN}21b`), keg('c', '0')];
  const store = new BeerKegsStore({ all: async () => rows, deleteById: async () => {} } as unknown as BeerKegDao);

  const loading = store.loadKegs();
  await expect.poll(() => answers.length).toBe(2);
  await store.deleteKeg('a');
  answers[0]!([]);
  answers[1]!([{ id: 'beer', name: 'Пиво', image: { miniature: 'beer.png' } }]);
  await loading;
  expect(store.state.kegs.map(({ id, title, imgSrc }) => [id, title, imgSrc])).toEqual([
    ['b', 'Пиво', 'beer.png'],
    ['c', '', undefined],
  ]);
});
