import { expect, it, vi } from 'vitest';
import { Mark, QuantityWithMark } from '#receipt/counters.ts';
import { decimal, openShop, product } from '#receipt/test-shop.fixture.ts';
import { MarkType, PackagingType } from '#shared/domain/goods.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { createReceiptEdits } from './receipt-edits.ts';

vi.mock('#storage/page/daos.ts', () => ({ goods: { selectByIds: async () => [], items: async () => [] } }));

it('takes beer back whatever else of its keg has come back before', async () => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const journal = { salesOfCodes: async () => [], takenBack: async ([code]: readonly string[]) => code };
  const [ac, receipt, book] = [shop.host.ac, store, journal] as unknown as Parameters<typeof createReceiptEdits>;
  const { turn } = createReceiptEdits(ac, receipt, book, () => []);
  const beer = product({ markType: MarkType.BEER_ALCOHOL, packagingType: PackagingType.OnTap });
  await shop.addPosition(beer, new QuantityWithMark(decimal(1.5), [Mark.from(NO_CODE)]));
  await turn(false);
  expect(shop.receipt().positions.map(({ quantity }) => Number(quantity))).toEqual([1.5]);
});
