/*
 * Checks that goods come back as they were sold: counted the same way, with the same codes and for
 * the same money. The first cases build a stub sale of one row, hand it to `toReturnReceipt` and
 * read the outcome from printed lines or shown rows. The later ones put goods on a receipt in a
 * test shop and let `findSaleOfCodes` or `findSaleOfGoods` go through a stub journal. Their
 * scripted answers are a queue that consecutive searches share, so the order of the calls matters.
 * Stored rows hold kopecks, while printed prices are a hundred times smaller.
 */
import { expect, test } from 'vitest';
import { positionLines } from '#fiscal/worker/register/lines.ts';
import { Mark, Marks, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { recalcOfflineReceipt } from '#receipt/final-receipts.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { decimal, openShop, pack, product } from '#receipt/test-shop.fixture.ts';
import { toReceiptRows } from '#screens/sale/receipt-body/receipt-row.ts';
import { LocalCounterparty } from '#shared/domain/counterparty.ts';
import { COUNTRIES } from '#shared/domain/country.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import { toKopecks } from '#shared/domain/money.ts';
import type { Question } from '../../ask-cashier.ts';
import type { Sale } from '../../journal/sale.ts';
import { toReceiptRecord } from '../register/receipt-record.ts';
import { findSaleOfCodes, findSaleOfGoods, returnableByCode } from './find-sale.ts';
import { isCodeShared, toReturnReceipt } from './return-receipt.ts';
import { returnableRows } from './take-back.ts';

const seller = { payerVat: true, vatRates: COUNTRIES.ru.vatRates, sendNameAndInn: false };
const cigarillos = product({ markType: 'OTP', partialDisposal: true, packs: [pack(20)] });
const cigarettes = product({ markType: 'TOBACCO', packs: [pack(10)] });
const cheese = product({ markType: 'MILK', packagingType: PackagingType.Weight, uom: 'кг' });
/**
 * The pack of 3 is as large as the 3 units returned below under one code. Without the on-tap check
 * in `packOfCodes` they would count as one pack at 779.70 instead of 3 at 259.90.
 */
const beer = product({ markType: 'BEER_ALCOHOL', packagingType: PackagingType.OnTap, packs: [pack(0.5), pack(3)] });

test.each([
  ['a pack with its code', cigarillos, 20, ['a'], 27_000, ['1 × 270 a']],
  ['two packs', cigarillos, 40, ['a', 'b'], 54_001, ['1 × 270.01 a', '1 × 270 b']],
  ['pieces of an opened pack', cigarillos, 5, ['a'], 7500, ['5 × 15 a']],
  ['a pack and pieces of another', cigarillos, 25, ['a', 'b'], 37_500, ['20 × 15 a', '5 × 15 b']],
  ['one piece of it', cigarillos, 1, ['a'], 1500, ['1 × 15 a']],
  ['a block of packs', cigarettes, 10, ['a'], 129_000, ['1 × 1290 a']],
  ['packs one by one', cigarettes, 2, ['a', 'b'], 25_800, ['1 × 129 a', '1 × 129 b']],
  ['beer from a keg, however much it is', beer, 3, ['a'], 77_970, ['3 × 259.9 a']],
])('prints %s as it was sold', (_, item, quantity, marks, sum, lines) => {
  // The price is rounded to a kopeck and may not multiply back to the sum: 54,001 / 40 gives 1350.
  // Two packs at 270 would come to 540.00, so `toPosition` raises the price to 270.01 and takes
  // the spare kopeck off as a discount, which prints as 270.01 and 270.
  const row = { id: item.id, quantity, sum, marks, price: Math.round(sum / quantity) };
  const sale = { id: 'sale', receipts: [], body: { document: { positions: [row] } } } as unknown as Sale;
  const receipt = toReturnReceipt(openShop().receipt(), [{ row, item, quantity, marks }], { sale, returns: [] });
  const [final] = recalcOfflineReceipt(receipt, new Cash(receipt.amount()), receipt.amount());
  const { positions, receiptType } = toReceiptRecord(final!, '1-1', seller);
  const printed = positions.flatMap((position) => positionLines(position, receiptType));
  expect(printed.map(({ quantity, price, mark }) => `${quantity} × ${price} ${mark?.value}`)).toEqual(lines);
  // Pieces of an opened pack are the ones that cost 15 here, and they must be printed with the
  // size of their pack.
  expect(positions[0]!.packSize).toBe(lines[0]!.includes('× 15 ') ? '20' : undefined);
});

// A discount of 1.01 can leave a sum that no single price in kopecks gives: 157 × 2.5 − 1.01 =
// 391.49 lies between 157 × 2.49 and 157 × 2.50. The sale is then printed as two rows, and the
// return has to join them and be split again in the same way.
test.each([
  ['a weighed piece', product({ price: 2.5, markType: 'MILK', packagingType: PackagingType.Weight }), 157],
  ['pieces of an opened pack', cigarillos, 9],
  ['beer from a keg', beer, 2.5],
])('brings %s back in one row, and prints the two that the discount has made of it', async (_, item, quantity) => {
  const shop = openShop();
  await shop.addPosition(item, new QuantityWithMark(decimal(quantity), [Mark.from('a')]));
  await shop.selectDiscount({ type: 'ABSOLUTE', value: decimal(1.01) });
  // Serves both the sale and its return, so equal results mean equal quantities, prices and sums.
  // It answers in kopecks because its output also becomes the rows of the stub sale.
  const print = (receipt: OfflineReceipt) => {
    const [final] = recalcOfflineReceipt(receipt, new Cash(receipt.amount()), receipt.amount());
    return final!.positions.map((row) => ({
      ...{ id: item.id, quantity: row.quantity.toNumber(), marks: ['a'] },
      ...{ price: toKopecks(row.price), sum: toKopecks(row.amount) },
    }));
  };
  const positions = print(shop.receipt() as OfflineReceipt);
  const sale = { id: 'sale', receipts: [], body: { document: { positions } } } as unknown as Sale;
  // Joining leaves one of the two rows at zero. It must be dropped, as `toPosition` divides by the
  // quantity.
  const rows = returnableRows(sale, []).filter((row) => row.quantity > 0);
  const back = rows.map((row) => ({ row, item, quantity: row.quantity, marks: ['a'] }));
  const receipt = toReturnReceipt(shop.receipt(), back, { sale, returns: [] });
  expect([positions.length, receipt.positions.length]).toEqual([2, 1]);
  expect(print(receipt)).toEqual(positions);
});

test.each([
  ['glasses', 'pack-0.5', 1.5, 3, 'Упаковка 0.5'],
  ['what fills no whole glasses', 'pack-0.5', 0.7, 0.7, undefined],
  ['beer of a sale that didn’t keep the glass', undefined, 1.5, 1.5, undefined],
])('names %s as it was sold', (_, packId, quantity, count, glass) => {
  // A price of 100 is far too low for a sum of 15,000, so the amount comes out right only if
  // `toPosition` derives the price from the sum. The glass is named when it divides the quantity:
  // 1.5 / 0.5 gives 3 glasses, while 0.7 leaves a rest of 0.2 and is shown as 0.7.
  const row = { id: beer.id, quantity, sum: 15_000, price: 100, packId };
  const sale = { id: 'sale', receipts: [], body: { document: { positions: [row] } } } as unknown as Sale;
  const back = [{ row, item: beer, quantity, marks: ['a'] }];
  const [shown] = toReceiptRows(toReturnReceipt(openShop().receipt(), back, { sale, returns: [] }));
  expect([shown!.quantity, shown!.pack?.name, shown!.amount]).toEqual([count, glass, 15_000]);
});

test.each([
  [cigarillos, 5, ['a'], true],
  [cigarillos, 20, ['a'], false],
  // Nobody could say of which pack 5 pieces are.
  [cigarillos, 25, ['a', 'b'], false],
  [beer, 3, ['a'], true],
])('any part comes back by a code that stands for more than one piece: %#', (item, quantity, marks, isShared) => {
  expect(isCodeShared({ quantity, marks }, item.imprint)).toBe(isShared);
});

test('a return whose codes tell the sale stays known by its rows, also when one was sold in two', async () => {
  const shop = openShop();
  const bread = product();
  await shop.changeMode(false);
  await shop.addPosition(cigarettes, new Marks(['a', 'b'].map(Mark.from)));
  await shop.addPosition(bread, new Quantity(decimal(1)));
  const row = ({ id }: typeof bread, sum: number, marks?: string[]) => ({
    ...{ id: parseId(id).uuid, quantity: 1, price: sum },
    ...{ sum, marks },
  });
  // The two packs were scanned as one position but sold in two rows, at 90 and 80, so two scanned
  // positions have to become three.
  const positions = [row(cigarettes, 90, ['a']), row(cigarettes, 80, ['b']), row(bread, 50)];
  const sale = { id: 'sale', receipts: [], payments: [], body: { document: { positions } } } as unknown as Sale;
  const journal = { salesOfCodes: async () => [sale], saleWithReturns: async () => ({ sale, returns: [] }) };
  const edges = { journal, soldGoods: async () => [cigarettes, cigarettes, bread], ac: shop.host.ac };
  const found = await findSaleOfCodes(edges as unknown as Parameters<typeof findSaleOfCodes>[0], shop.receipt());
  const [first, last] = shop.receipt().positions.map(({ id }) => ({ id }));
  // The first pack and the bread keep the ids of the scanned positions. `{}` accepts any position
  // between them, yet the array must have exactly three.
  expect(found).toMatchObject({ kind: 'found', receipt: { positions: [first, {}, last] } });
});

test.each([
  ['the pieces of a pack are that has served several customers', cigarillos],
  ['a weight is whose code was sold again', cheese],
])('asks whose %s', async (_, item) => {
  const shop = openShop();
  await shop.changeMode(false);
  await shop.addPosition(item, new QuantityWithMark(decimal(3), [Mark.from('a')]));
  // One code was sold three times, in different amounts. With 3 to come back, the sale of 2 can't
  // cover them, so the cashier is asked about those of 4 and 5.
  const sales = [2, 4, 5].map((quantity) => {
    const row = { id: parseId(item.id).uuid, quantity, price: 1500, sum: quantity * 1500, marks: ['a'] };
    const body = { document: { name: `1-${quantity}`, positions: [row], giftCards: [] } };
    return { id: `sale ${quantity}`, at: 0, receipts: [], payments: [], body } as unknown as Sale;
  });
  const journal = {
    salesOfCodes: async () => sales,
    saleWithReturns: async (id: string) => ({ sale: sales.find((sale) => sale.id === id)!, returns: [] }),
  };
  // The first search gets a no to 4 and a yes to 5, the second a no to both. For the third the
  // queue is empty, and `shift` gives undefined, which stands for a question left without an
  // answer.
  const answers = [false, true, false, false];
  const askCashier = async () => answers.shift();
  const edges = { journal, soldGoods: async () => [item], ac: shop.host.ac, askCashier };
  const find = () => findSaleOfCodes(edges as unknown as Parameters<typeof findSaleOfCodes>[0], shop.receipt());
  expect(await find()).toMatchObject({ kind: 'found', receipt: { returnedSaleId: 'sale 5' } });
  expect(await find()).toEqual({ kind: 'declined' });
  expect(await find()).toEqual({ kind: 'left' });
  // Here the scanned quantity doesn't matter: the sale of 2 is listed, too.
  expect(await returnableByCode(journal, shop.receipt(), item, 'a')).toEqual([2, 4, 5]);
});

test('asks which sale beer comes back from, and offers none that has come back', async () => {
  const shop = openShop();
  await shop.changeMode(false);
  await shop.addPosition(beer, new Quantity(decimal(1)));
  const sales = ['newest', 'returned', 'oldest'].map((id) => {
    // The sale has kept the code of the keg though the cashier adds the beer without one. The
    // found receipt has to take it over.
    const row = { id: parseId(beer.id).uuid, quantity: 1, price: 20_000, sum: 20_000, marks: ['keg'] };
    const body = { document: { name: id, positions: [row], giftCards: [] } };
    return { id, at: 0, direction: 'sale', receipts: [], payments: [], body } as unknown as Sale;
  });
  const journal = {
    recentSales: async () => sales,
    saleWithReturns: async (id: string) => {
      const sale = sales.find((one) => one.id === id)!;
      // This sale is its own return, so nothing of it is left. If it were offered all the same,
      // the yes of the first search would fall on it and not on the oldest.
      return { sale, returns: id === 'returned' ? [sale] : [] };
    },
  };
  const answers = [false, true, false, false, undefined];
  const askCashier = async () => answers.shift();
  const edges = { journal, soldGoods: async () => [beer], ac: shop.host.ac, askCashier };
  const find = () => findSaleOfGoods(edges as unknown as Parameters<typeof findSaleOfGoods>[0], shop.receipt());
  const found = await find();
  expect(found).toMatchObject({ kind: 'found', receipt: { returnedSaleId: 'oldest' } });
  expect(found?.kind === 'found' && toReceiptRows(found.receipt)[0]).toMatchObject({
    amount: 20_000,
    marks: [{ value: 'keg' }],
  });
  // Beer gets the same answer whether the cashier refuses both sales or leaves the question,
  // unlike goods that are searched by their codes.
  expect(await find()).toMatchObject({ kind: 'unproven' });
  expect(await find()).toMatchObject({ kind: 'unproven' });
});

test('asks for the sale of other goods where it was this buyer’s or another sum was paid, and few times', async () => {
  const shop = openShop();
  const bread = product();
  await shop.changeMode(false);
  await shop.addPosition(bread, new Quantity(decimal(1)));
  const buyer = `0${'0'.repeat(35)}`;
  const sales = ['100 as today', '80 first', '70 on credit', '100 his', '80 second', '90 third', '80 fourth'].map(
    (name) => {
      // The number that opens the name is the sum paid: `80 first` gives 8000 kopecks against a
      // price of 10,000.
      const sum = Number.parseInt(name, 10) * 100;
      const positions = [{ id: parseId(bread.id).uuid, quantity: 1, price: 10_000, sum }];
      const document = {
        name,
        sum,
        positions,
        giftCards: [],
        counterpartyId: name.endsWith('his') ? buyer : undefined,
      };
      // The last word of the name chooses the way of payment; a word that isn't listed means cash.
      const way = { credit: 'debt', second: 'card' }[name.split(' ').at(-1)!] ?? 'cash';
      const slip = way === 'card' ? { referenceNumber: '1', receiptData: 'КАРТА **** 4242' } : undefined;
      const payments = [{ way, sum, state: { kind: 'moved', slip } }];
      return { id: name, at: 0, direction: 'sale', receipts: [], payments, body: { document } } as unknown as Sale;
    },
  );
  const asked: (string | undefined)[] = [];
  const shown: (string | undefined)[] = [];
  // The first three answers serve the first search, the undefined one ends the second after a
  // single question, and the last two belong to the search with a buyer.
  const answers: (boolean | undefined)[] = [false, false, false, undefined, false, true];
  const edges = {
    journal: {
      recentSales: async () => sales,
      saleWithReturns: async (id: string) => ({ sale: sales.find((sale) => sale.id === id)!, returns: [] }),
      buyer: async () => undefined,
      repaymentsAfter: async () => [],
    },
    soldGoods: async () => [bread],
    ac: shop.host.ac,
    askCashier: async ({ details }: Question) => {
      // Keeps the word after the number, so `70 on credit` is noted as `on`.
      asked.push(details?.match(/№ \d+ (\w+)/)?.[1]);
      shown.push(details);
      return answers.shift();
    },
  };
  const find = () => findSaleOfGoods(edges as unknown as Parameters<typeof findSaleOfGoods>[0], shop.receipt());
  // `splice(0)` empties the list for the next search and runs after `find` is done, since array
  // elements are evaluated in order. Three refusals end the search, so `third` and `fourth` never
  // come up. `100 as today` is passed over because its sum is the present price, and `100 his`
  // because no buyer is chosen yet.
  expect([await find(), asked.splice(0)]).toEqual([undefined, ['first', 'on', 'second']]);
  // Where the money would go tells whose sale it is.
  expect(shown.slice(0, 3)).toEqual([
    expect.stringMatching(/\nНаличными {2}80,00\nНаличными вернётся/),
    expect.stringMatching(/\nВ долг {2}70,00$/),
    expect.stringMatching(/\nКартой {2}80,00\n(.+\n)+\nКАРТА \*{4} 4242$/),
  ]);
  expect([await find(), asked.splice(0)]).toEqual([undefined, ['first']]);

  // With a buyer chosen, his sale is asked about first, though it stands fourth in the list and
  // its sum equals the present price. The sale holds just the middle part of this id.
  await shop.selectCounterparty(new LocalCounterparty({ id: `M_${buyer}_Counterparty`, name: 'Анна' }));
  const found = await find();
  expect(asked).toEqual(['his', 'first']);
  if (found?.kind !== 'found') throw new Error('Not found');
  // The found sale makes the bread cost the 80 that were paid; forgetting it below brings the
  // price of 100 back.
  await shop.loadDeferredReceipt(withFields(found.receipt, { isSaleFound: true }));
  expect(shop.receipt().amount().toFixed()).toBe('80');
  // His payment was left.
  await shop.forgetFoundSale();
  expect(shop.receipt().amount().toFixed()).toBe('100');
});
