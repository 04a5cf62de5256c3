/*
 * Checks what createReceiptEdits does to a receipt when goods and codes are added, changed or
 * removed, or when a sale is turned into a return and back. The tests open a shop of their own and
 * wrap it in a store whose inTurn runs the change at once on that same shop, so nothing queues
 * here. The journal is a plain object with the answers that a test needs about past sales, and
 * casts let it stand for the real parameter types. Results are read back from shop.receipt(),
 * while messages to the cashier land in one mock shared by the module, which has to be cleared
 * before its calls are counted.
 */
import { expect, it, vi } from 'vitest';
import { baseQuantity } from '#receipt/base-quantity.ts';
import { Mark, Marks, Quantity, QuantityWithMark } from '#receipt/counters.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { decimal, openShop, pack, product } from '#receipt/test-shop.fixture.ts';
import { LocalCounterparty } from '#shared/domain/counterparty.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { CustomerOrderAssortment } from '#shared/domain/goods/imprint.ts';
import { OrderItem } from '#shared/domain/goods/items.ts';
import { MarkType, PackagingType } from '#shared/domain/goods.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { tellOfReceipt } from '../tell-cashier.ts';
import { adviceOnOrder } from '../till/follow-order.ts';
import { isSaleSettled } from '../till/returns/find-sale.ts';
import { createReceiptEdits } from './receipt-edits.ts';

// The rest of the module stays real, so errors told through its other functions still run. The
// replaced function returns undefined, so code under test can't rely on an alert handle here.
vi.mock('../tell-cashier.ts', async (load) => ({ ...(await load<object>()), tellOfReceipt: vi.fn() }));
// The whole module is replaced, not only these two lookups: code that comes to read another export
// of it under test needs an entry here first.
vi.mock('#storage/page/daos.ts', () => ({
  goods: {
    selectByIds: async () => [],
    // The goods come back with the ids that were asked for and otherwise with what product() sets
    // by itself, so a price or mark type given in a test isn't found again by this way.
    items: async (rows: readonly { id: string }[]) => rows.map(({ id }) => product({ id })),
  },
}));

/**
 * Spread it first in a journal: answers written after the spread replace its own, as a later key
 * wins.
 */
const NOTHING_SOLD = { codesOfPiece: async () => [] };

// Beer on tap carries the common NO_CODE instead of a code of its own, so a code that has come
// back says nothing about this particular beer.
it('takes beer back whatever else of its keg has come back before', async () => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const journal = {
    ...NOTHING_SOLD,
    salesOfCodes: async () => [],
    // Answers with the very code it was asked about, as if each one had been returned already. A
    // row dropped on that ground would leave an empty list instead of 1.5.
    takenBack: async ([code]: readonly string[]) => code,
  };
  const [ac, receipt, book] = [shop.host.ac, store, journal] as unknown as Parameters<typeof createReceiptEdits>;
  const { turn } = createReceiptEdits(ac, receipt, book, () => []);
  const beer = product({ markType: MarkType.BEER_ALCOHOL, packagingType: PackagingType.OnTap });
  await shop.addPosition(beer, new QuantityWithMark(decimal(1.5), [Mark.from(NO_CODE)]));
  await turn(false);
  expect(shop.receipt().positions.map(({ quantity }) => Number(quantity))).toEqual([1.5]);
});

// The words name the price that the earlier row really has: 33,33 as typed, or 100 less 10%, which
// is 90,00.
it.each([
  ['price', 'прежняя по 33,33'],
  ['discount', 'прежняя по 90,00'],
])('says once that the next piece does not have the %s that was agreed for the row before', async (agreed, words) => {
  const shop = openShop({ usesEditorMerge: true });
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const [ac, receipt, book] = [shop.host.ac, store, NOTHING_SOLD] as unknown as Parameters<typeof createReceiptEdits>;
  const { add } = createReceiptEdits(ac, receipt, book, () => []);
  const tins = product({ name: 'Тушёнка' });
  const told = vi.mocked(tellOfReceipt).mockClear();
  const own =
    agreed === 'price' ? { price: decimal(33.33) } : { discount: { type: 'PERCENT', value: decimal(10) } as const };
  // The first row has nothing before it to be compared with, so its own price or discount must
  // pass in silence.
  await add(tins, new Quantity(decimal(150)), own);
  expect(told).not.toHaveBeenCalled();
  // Two more additions at the ordinary price are needed to prove "once": a message for both of
  // them would make two calls, and the match below accepts exactly one.
  for (const _ of [1, 2]) await add(tins, new Quantity(decimal(24)));
  expect(told.mock.calls).toMatchObject([[{ content: expect.stringContaining(words) }]]);
});

// An ordered weight stands on the receipt as a placeholder until the goods are on the scales. The
// first weighing must replace it, and what follows must be added to it.
it('charges an ordered weight once when it is weighed, at the price of the order, and tells what was scanned beside', async () => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const [ac, receipt, book] = [shop.host.ac, store, NOTHING_SOLD] as unknown as Parameters<typeof createReceiptEdits>;
  const { add, limitOf } = createReceiptEdits(ac, receipt, book, () => []);
  const weighed = { name: 'Пряники', packagingType: PackagingType.Weight, stock: 4 };
  const [biscuits, tin] = [product(weighed), product({ name: 'Сгущёнка' })];
  await shop.addPosition(biscuits, new Quantity(decimal(3)));
  await shop.addPosition(tin, new Quantity(decimal(1)));
  const loaded = shop.receipt() as OfflineReceipt;
  // The order is remembered apart from the rows, so that the advice can still compare with 3 and 1
  // after the rows have changed.
  const ordered = loaded.positions.map(({ item: { id, name }, quantity }) => ({ id, name, quantity }));
  const positions = loaded.positions.map((row) => withFields(row, { isUnweighed: row.item.id === biscuits.id }));
  // Puts the flag and the order straight into the state, so the test needs no order to be loaded.
  // Only the biscuits are marked as not yet weighed; the tin counts as it is.
  await shop.host.setState(withFields(loaded, { ordered, positions }));
  const dearer = product({ ...weighed, id: biscuits.id, price: 150 });
  // The whole stock of 4 may still be weighed. Had the 3 that are merely ordered been counted as
  // taken, the limit would be 1.
  expect(limitOf(dearer)?.toNumber()).toBe(4);

  await add(dearer, new Quantity(decimal(2.87)));
  // 2.87 × 100 for the biscuits and 100 for the tin make 387. At the dearer price of 150 it would
  // be 530.50, and with the ordered 3 left in place the sum would be higher still. Less than was
  // ordered calls for no advice.
  expect([shop.receipt().amount().toNumber(), adviceOnOrder(shop.receipt())]).toEqual([387, '']);
  // The next bag comes beside it.
  await add(biscuits, new Quantity(decimal(1)));
  await add(tin, new Quantity(decimal(1)));
  // Another kilogram and another tin add 100 each to 387, which shows that the second bag no
  // longer replaces the first.
  expect(shop.receipt().amount().toNumber()).toBe(587);
  // The text has non-breaking spaces, which would not equal the ordinary ones in the expected
  // string. The 3,87 is 2.87 and 1 together, set against the ordered 3.
  expect(adviceOnOrder(shop.receipt()).replaceAll('\u00a0', ' ')).toBe(
    'Больше, чем в заказе: 3,87 × Пряники вместо 3; 2 × Сгущёнка вместо 1.',
  );
  // A piece whose code was scanned lies beside what was weighed, too.
  await shop.addPosition(biscuits, new QuantityWithMark(decimal(0.1), [Mark.from('a')]));
  // The 0.1 with a code has to be summed with the 3.87 without one, though the two are counted by
  // different kinds of counter.
  expect(adviceOnOrder(shop.receipt())).toContain('3,97');
});

// A weighing that equals the order changes no quantity, so the quantity alone can't tell whether
// the row has been weighed.
it('charges the next bag beside one that weighs to the gram what was ordered', async () => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const [ac, receipt, book] = [shop.host.ac, store, NOTHING_SOLD] as unknown as Parameters<typeof createReceiptEdits>;
  const { add } = createReceiptEdits(ac, receipt, book, () => []);
  const biscuits = product({ name: 'Пряники', packagingType: PackagingType.Weight });
  const { id, name, assortment, avail } = biscuits;
  const item = new OrderItem(new CustomerOrderAssortment(assortment), avail, { price: decimal(100) });
  const kilogram = new Quantity(decimal(1));
  const order = { id: 'M_order', isDemand: true, reserved: new Map(), paidSum: new Cash(decimal(0)) };
  // The observer answers the question about the weight at once with the ordered kilogram. Without
  // a call of that callback the question would stay unanswered.
  await shop.loadOrder(
    {
      ...{ ...order, positions: [{ item, discount: ZeroDiscount }] },
      ...{ ordered: [{ id, name, quantity: decimal(1) }], exceptions: new Set() },
    },
    { next: ({ callback }) => callback({ type: 'counter', counter: kilogram }), error() {}, complete() {} },
  );
  await add(biscuits, kilogram);
  // If the row were still taken for unweighed, this bag would replace the first one and leave 0.5
  // instead of 1.5.
  await add(biscuits, new Quantity(decimal(0.5)));
  expect(shop.receipt().positions.map(({ quantity }) => Number(quantity))).toEqual([1.5]);
});

// With this control the price comes from the code on a pack, so two packs of the same goods may
// rightly differ, and the cashier needs no word about it.
it('leaves tobacco at the price of each pack', async () => {
  const moneySettings = { priceType: 'retail', tobaccoMrcControlType: 'MrcPrice' };
  const shop = openShop({ remote: { moneySettings } });
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const [ac, receipt, book] = [shop.host.ac, store, NOTHING_SOLD] as unknown as Parameters<typeof createReceiptEdits>;
  const { addMark, update } = createReceiptEdits(ac, receipt, book, () => []);
  const told = vi.mocked(tellOfReceipt).mockClear();
  // The packs share a barcode and differ in the end of the code, which is where the expected
  // prices, 32.6 and 34, part.
  const packs = ['GAAo8', 'IAAqo'].map((end) => `04601234567890ABCDEF${end}abcd`);
  const item = product({ price: 34, markType: MarkType.TOBACCO, barcodes: ['4601234567890'] });
  for (const code of packs) await addMark(item, code);
  expect(shop.receipt().positions.map(({ price }) => Number(price))).toEqual([32.6, 34]);
  expect(told).not.toHaveBeenCalled();
  // Unless less was agreed for one of them.
  await update(shop.receipt().positions[0]!.id, () => ({ price: decimal(30) }));
  // This code ends like the first one, so its pack costs 32.6 again. The message comes because the
  // row before was brought down to 30 by hand, not because two codes differ.
  await addMark(item, '04601234567890ABCDEFHAAo8abcd');
  expect(told.mock.calls).toMatchObject([[{ content: expect.stringContaining('прежняя по 30,00') }]]);
});

// A discount given as a sum stays whole while the row shrinks, so its share grows and has to be
// checked again when the quantity changes.
it('takes no more than the limit off what is left of a row', async () => {
  const moneySettings = { priceType: 'retail', discountSettings: { maxPercent: 30 } };
  const shop = openShop({ remote: { moneySettings } });
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const [ac, receipt, book] = [shop.host.ac, store, NOTHING_SOLD] as unknown as Parameters<typeof createReceiptEdits>;
  const { add, update } = createReceiptEdits(ac, receipt, book, () => []);
  await add(product(), new Quantity(decimal(10)), { discount: { type: 'ABSOLUTE', value: decimal(200) } });
  const keep = (count: number) =>
    update(shop.receipt().positions[0]!.id, () => ({ counter: new Quantity(decimal(count)) }));
  // 200 off 7 × 100 is about 28.6%, still within 30%.
  await keep(7);
  // 200 off 6 × 100 is about 33.3%, over the limit, so the change is refused with an error that
  // the caller has to catch.
  await expect(keep(6)).rejects.toThrow('Скидка не может быть больше 30%');
  // What comes back was paid for.
  const sold = shop.receipt() as OfflineReceipt;
  // The same step from 7 to 6 passes once the row is on a return and holds a price that was really
  // paid: the limit binds new discounts, not old ones.
  const positions = sold.positions.map((row) => withFields(row, { isSoldPrice: true }));
  await shop.host.setState(withFields(sold, { isDemand: false, positions }));
  await keep(6);
});

// The prices 34 and 340 are for different units, one piece and a pack of ten, so the gap between
// them is no agreed price that the cashier should hear of.
it('compares no piece of an opened pack with a whole one', async () => {
  const shop = openShop();
  shop.host.ac.localSettings.partialDisposalEnabled = true;
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const journal = { ...NOTHING_SOLD, salesOfCodes: async () => [] };
  const [ac, receipt, book] = [shop.host.ac, store, journal] as unknown as Parameters<typeof createReceiptEdits>;
  const { addMark } = createReceiptEdits(ac, receipt, book, () => []);
  const told = vi.mocked(tellOfReceipt).mockClear();
  const pills = product({ price: 34, partialDisposal: true, barcodes: ['4601234567890'], packs: [pack(10)] });
  await shop.addPosition(pills, new QuantityWithMark(decimal(1), [Mark.from('opened')]));
  await addMark(pills, '0104601234567890215abcdefghijkl');
  expect(shop.receipt().positions.map(({ price }) => Number(price))).toEqual([34, 340]);
  expect(told).not.toHaveBeenCalled();
});

const BARCODE = '4601234567890';
/**
 * A zero and 13 digits of the barcode, then seven characters, make the first 21. The tests below
 * cut the code there to get the form that was typed by hand.
 */
const PACK = `0${BARCODE}ABCDEFGAAo8abcd`;
const CARTON = `010${BARCODE}21ABCDEFG8005032608`;
// The refusal is the text the error must contain, and undefined means that the price is taken. One
// kopeck above 32,60 is too much under NoSale, less is allowed, and UserPrice lets even 40
// through. A carton may go slightly over its 326,08: a tenth of it rounds to 32,61, and ten of
// those make 326,10.
it.each([
  ['NoSale', PACK, 32.61, 'на пачке: 32,60'],
  ['NoSale', PACK, 32, undefined],
  ['UserPrice', PACK, 40, undefined],
  ['MrcPrice', CARTON, 330, 'на пачке: 326,08'],
  // As it was reckoned from the price of a pack.
  ['MrcPrice', CARTON, 326.1, undefined],
])(
  'by the rule %s, tobacco with the code %s is sold at the typed price %s unless %s',
  async (control, code, price, refusal) => {
    const moneySettings = { priceType: 'retail', tobaccoMrcControlType: control };
    const shop = openShop({ remote: { moneySettings } });
    const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
    const [ac, receipt, book] = [shop.host.ac, store, NOTHING_SOLD] as unknown as Parameters<typeof createReceiptEdits>;
    const { addMark, update } = createReceiptEdits(ac, receipt, book, () => []);
    // The carton is sold as a pack of ten, so its row has the price of the whole carton, which is
    // what the typed 330 and 326.1 are compared with.
    const packs = code === CARTON ? [pack(10, BARCODE)] : [];
    await addMark(product({ price: 32.6, markType: MarkType.TOBACCO, barcodes: [BARCODE], packs }), code);
    const [row] = shop.receipt().positions;
    const changed = update(row!.id, () => ({ price: decimal(price) }));
    if (refusal) await expect(changed).rejects.toThrow(refusal);
    else await changed;
    // A refused change must leave the row at the price it had before, not at the typed one nor at
    // the highest one allowed.
    expect(shop.receipt().positions[0]!.price.eq(refusal ? row!.price : price)).toBe(true);
  },
);

// An edit of a return may price its rows anew from the sale. When the edit itself fails, none of
// that may remain on the receipt.
it('leaves a return at the prices of the sale that was found for it, where a change is refused', async () => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const [ac, receipt, book] = [shop.host.ac, store, NOTHING_SOLD] as unknown as Parameters<typeof createReceiptEdits>;
  const { update } = createReceiptEdits(ac, receipt, book, () => []);
  await shop.changeMode(false);
  // The row is given 70 while the goods cost 100, so a row priced anew from the goods would show
  // in the comparison below.
  await shop.addPosition(product({ price: 100 }), new Quantity(decimal(1)), undefined, undefined, decimal(70));
  const found = withFields(shop.receipt() as OfflineReceipt, { returnedSaleId: 'sale', isSaleFound: true });
  await shop.loadDeferredReceipt(found);
  // No row has this id, so the change is refused before it gets to a row, and the whole receipt
  // has to equal the one that was loaded.
  await expect(update('gone', () => ({}))).rejects.toThrow();
  expect(shop.receipt()).toEqual(found);
});

// Goods without codes can't prove which sale they are from, so the link that the cashier agreed to
// must outlive edits and go only with the return itself.
it('keeps goods without codes to the sale that the cashier has agreed to, also when they came back meanwhile', async () => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const bag = product({ price: 149 });
  // Sums are in kopecks: 12 bags at 149.00 were sold for 1341.00 in all, which is 111.75 for a
  // bag.
  const positions = [{ id: parseId(bag.id).uuid, quantity: 12, price: 14_900, sum: 134_100 }];
  const sale = { id: 'sale', payments: [], receipts: [], body: { document: { positions, giftCards: [] } } };
  const returns: (typeof sale)[] = [];
  const journal = { saleWithReturns: async () => ({ sale, returns }) };
  const [ac, receipt, book] = [shop.host.ac, store, journal] as unknown as Parameters<typeof createReceiptEdits>;
  const { update, remove, turn } = createReceiptEdits(ac, receipt, book, () => []);
  await shop.changeMode(false);
  await shop.addPosition(bag, new Quantity(decimal(12)));
  const counterparty = new LocalCounterparty({ id: 'M_1', name: 'Пётр' });
  const found = { returnedSaleId: 'sale', isSaleFound: true, counterparty };
  await shop.loadDeferredReceipt(withFields(shop.receipt() as OfflineReceipt, found));
  const change = async (count: number) => {
    await update(shop.receipt().positions[0]!.id, () => ({ counter: new Quantity(decimal(count)) }));
    return [Number(shop.receipt().amount()), await isSaleSettled(book, shop.receipt())];
  };
  // 11 × 111.75 is 1229.25, so the return follows what was paid and not the price of 149.
  expect(await change(11)).toEqual([1229.25, false]);
  const told = vi.mocked(tellOfReceipt).mockClear();
  // A typed price doesn't hold on a return whose sale is known: the amount stays, and the cashier
  // is told why instead of getting an error.
  await update(shop.receipt().positions[0]!.id, () => ({ price: decimal(50) }));
  expect(Number(shop.receipt().amount())).toBe(1229.25);
  expect(told.mock.calls).toMatchObject([[{ content: expect.stringContaining('сколько заплатил покупатель') }]]);
  // The sale stands as its own return, as if all 12 bags had come back while the receipt was open.
  // The journal reads the array on each call, so the push takes effect at once.
  returns.push(sale);
  // The amount is left open on purpose. What matters is that the sale now counts as settled, and
  // that the receipt still keeps its link and its customer.
  expect(await change(10)).toEqual([expect.any(Number), true]);
  expect(shop.receipt()).toMatchObject(found);
  const agreed = shop.receipt() as OfflineReceipt;
  // The next sale is somebody else's.
  await turn(true);
  // Turning into a sale must drop both fields, or the next customer would buy in the name of the
  // one who returned goods.
  expect(shop.receipt()).toMatchObject({ isDemand: true, returnedSaleId: undefined, counterparty: undefined });
  await shop.loadDeferredReceipt(agreed);
  // With the last row gone nothing ties the receipt to the sale, so the link goes too, and goods
  // added next may be from elsewhere.
  await remove(shop.receipt().positions[0]!.id);
  expect(shop.receipt()).toMatchObject({ returnedSaleId: undefined });
});

// The columns are the number of sales found by the code, whether the first of them has come back
// meanwhile, what the receipt must hold about the sale, and whether it counts as settled. One sale
// by the code leaves no doubt; with two, the cashier still has to be asked.
it.each([
  ['is paid back by it unasked', 1, false, { isSaleTold: true }, true],
  ['is refused when it came back meanwhile', 1, true, { isSaleTold: true }, true],
  ['is asked about when others have bought by that code', 2, false, { isSaleTold: undefined }, false],
])(
  'what a marked piece leaves behind on a return stays with its sale, and %s',
  async (_, count, isBack, found, isSettled) => {
    const shop = openShop();
    const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
    const [boots, bag] = [product({ price: 5000, markType: MarkType.SHOES }), product({ price: 149 })];
    // The boots were paid 4500.00 with a discount, and the two bags 268.00 together. Only the
    // boots have a code, so the bags can be traced to the sale through them alone.
    const rows = [
      { id: parseId(boots.id).uuid, quantity: 1, price: 500_000, sum: 450_000, marks: ['boots'] },
      { id: parseId(bag.id).uuid, quantity: 2, price: 14_900, sum: 26_800 },
    ];
    const sales = Array.from({ length: count }, (_, index) => {
      const document = { positions: rows, giftCards: [] };
      return { id: `sale ${index}`, payments: [], receipts: [], body: { document } };
    });
    const returns: typeof sales = [];
    const journal = {
      ...NOTHING_SOLD,
      salesOfCodes: async () => sales,
      saleWithReturns: async (id: string) => ({ sale: sales.find((sale) => sale.id === id), returns }),
    };
    const [ac, receipt, book] = [shop.host.ac, store, journal] as unknown as Parameters<typeof createReceiptEdits>;
    const { add, remove } = createReceiptEdits(ac, receipt, book, () => []);
    await shop.changeMode(false);
    await shop.addPosition(boots, new Marks([Mark.from('boots')]));
    await add(bag, new Quantity(decimal(2)));
    // 4500 and 268 make 4768, so the bags already take their price from the sale of the boots,
    // though the receipt doesn't name that sale yet.
    expect([shop.receipt().amount().toFixed(), shop.receipt()]).toMatchObject(['4768', { returnedSaleId: undefined }]);
    // Pushed after the rows were priced and before the boots go, so that the return is found only
    // on the next look at the journal.
    if (isBack) returns.push(sales[0]!);
    // Removes the one row that had a code. From here the receipt itself has to remember the sale,
    // or the bags would lose the 268 that was paid for them.
    await remove(shop.receipt().positions[0]!.id);
    expect(shop.receipt()).toMatchObject({ returnedSaleId: 'sale 0', isSaleFound: true, ...found });
    expect(shop.receipt().amount().toFixed()).toBe('268');
    expect(await isSaleSettled(book, shop.receipt())).toBe(isSettled);
  },
);

it('keeps a return to the sale whose receipt the customer shows, and names what is not from there', async () => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const [bag, other] = [product({ price: 149 }), product({ price: 10 })];
  // Each sale has the id of the goods it sold, so the test can ask for a sale by the id of a
  // product.
  const sales = new Map(
    [bag, other].map(({ id }) => {
      const positions = [{ id: parseId(id).uuid, quantity: 2, price: 14_900, sum: 26_800 }];
      return [id, { id, payments: [], receipts: [], body: { document: { positions, giftCards: [] } } }];
    }),
  );
  const journal = {
    ...NOTHING_SOLD,
    find: async ({ text }: { text: string }) => [{ id: text, kind: 'sale' }],
    saleWithReturns: async (id: string) => ({ sale: sales.get(id), returns: [] }),
  };
  const [ac, receipt, book] = [shop.host.ac, store, journal] as unknown as Parameters<typeof createReceiptEdits>;
  const { takeSaleOf } = createReceiptEdits(ac, receipt, book, () => []);
  await shop.changeMode(false);
  await shop.addPosition(bag, new Quantity(decimal(2)));
  const before = shop.receipt();
  // A refusal is returned as text and not thrown, and the receipt stays as it was. The elements
  // are evaluated from left to right, so the receipt is read after the attempt.
  expect([await takeSaleOf(other.id), shop.receipt()]).toEqual([expect.stringContaining('в чеке нет'), before]);
  // Three bags now stand against a sale of two. The sale pays 268 for its two, and the third has
  // to be named to the cashier as bought elsewhere.
  await shop.addPosition(bag, new Quantity(decimal(1)));
  const told = vi.mocked(tellOfReceipt).mockClear();
  expect([await takeSaleOf(bag.id), shop.receipt().amount().toFixed()]).toEqual([undefined, '268']);
  expect(shop.receipt()).toMatchObject({ returnedSaleId: bag.id });
  expect(told.mock.calls).toMatchObject([[{ content: expect.stringContaining('из другой покупки') }]]);
  expect(await isSaleSettled(book, shop.receipt())).toBe(true);
});

// The code was printed for the whole piece, so the weight that comes with the scan can't be
// trusted once a part has been returned.
it('takes back what is left of a piece, though its code tells the whole weight', async () => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const cheese = product({ markType: MarkType.MILK, packagingType: PackagingType.Weight, barcodes: ['4600000000053'] });
  const code = '010460000000005321GOOD971000000\u001D93dGVz\u001D3103000157';
  const sale = (quantity: number) => {
    const row = { id: parseId(cheese.id).uuid, quantity, price: 250, sum: quantity * 250, marks: [code] };
    return { id: 'sale', payments: [], receipts: [], body: { document: { positions: [row], giftCards: [] } } };
  };
  const journal = {
    ...NOTHING_SOLD,
    salesOfCodes: async () => [sale(157)],
    saleWithReturns: async () => ({ sale: sale(157), returns: [sale(78)] }),
  };
  const [ac, receipt, book] = [shop.host.ac, store, journal] as unknown as Parameters<typeof createReceiptEdits>;
  const { addMarks } = createReceiptEdits(ac, receipt, book, () => []);
  await shop.changeMode(false);
  await addMarks(cheese, [code], { quantity: decimal(157) });
  // 157 were sold and 78 have come back, so 79 may still be returned, whatever the scan says.
  expect(shop.receipt().positions.map(({ quantity }) => Number(quantity))).toEqual([79]);
});

// Seven pieces of a pack of 20 were sold, and `kept` of them were not brought back. With 6 kept,
// 14 of 20 are left: the next piece can be sold where parts are allowed, and otherwise the pack is
// refused. With 0 kept the pack is full again and goes as a whole.
it.each([
  ['sells the next piece of an opened pack', true, 6, 1],
  ['sells no opened pack as a whole one', false, 6, /осталось 14 из 20\. С этой ККТ .* только целиком/],
  ['sells a whole pack again that has come back', false, 0, 20],
])('%s, where parts can be sold: %s', async (_, partialDisposalEnabled, kept, expected) => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const cigarillos = product({ markType: MarkType.OTP, partialDisposal: true, barcodes: [BARCODE], packs: [pack(20)] });
  const code = `010${BARCODE}21GOODP21\u001D93dGVz`;
  const sale = (quantity: number) => {
    const row = { id: parseId(cigarillos.id).uuid, quantity, price: 1500, sum: quantity * 1500, marks: [code] };
    return { id: 'sale', payments: [], receipts: [], body: { document: { positions: [row], giftCards: [] } } };
  };
  const journal = {
    ...NOTHING_SOLD,
    salesOfCodes: async () => [sale(7)],
    saleWithReturns: async () => ({ sale: sale(7), returns: [sale(7 - kept)] }),
  };
  // Copies the settings instead of writing into them, so the shop itself keeps its own value and
  // only the edits under test see this one.
  const own = { ...shop.host.ac, localSettings: { ...shop.host.ac.localSettings, partialDisposalEnabled } };
  const [ac, receipt, book] = [own, store, journal] as unknown as Parameters<typeof createReceiptEdits>;
  // Not awaited here, as the same promise is expected to fail in one case and to succeed in the
  // others.
  const added = createReceiptEdits(ac, receipt, book, () => []).addMark(cigarillos, code);
  if (expected instanceof RegExp) await expect(added).rejects.toThrow(expected);
  else await added;
  // Counted in pieces, so that a whole pack shows as 20 and a single piece as 1, although both are
  // one unit on their row.
  expect(shop.receipt().positions.map((row) => baseQuantity(row).toNumber())).toEqual(
    expected instanceof RegExp ? [] : [expected],
  );
});

// A typed code lacks the tail of a scanned one, so the two differ as text but mean the same pack.
// The receipt must then keep the form that the journal knows, or the sale and the return would not
// meet.
it.each([
  ['comes back by the code that it was sold by', false, 0, [PACK.slice(0, 21)]],
  ['is sold once more by that code, for the cashier to be asked', true, 0, [PACK.slice(0, 21)]],
  ['is on a receipt once', true, 1, [PACK]],
])('a pack whose code was typed once and scanned once %s', async (_, isDemand, before, codes) => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const sold = before > 0 ? [] : [PACK.slice(0, 21)];
  const journal = {
    codesOfPiece: async () => sold,
    stillSold: async () => sold[0],
    takenBack: async () => undefined,
    salesOfCodes: async () => [],
  };
  const [ac, receipt, book] = [shop.host.ac, store, journal] as unknown as Parameters<typeof createReceiptEdits>;
  const { addMark } = createReceiptEdits(ac, receipt, book, () => []);
  const item = product({ price: 32.6, markType: MarkType.TOBACCO, barcodes: [BARCODE] });
  await shop.changeMode(isDemand);
  await addMark(item, PACK);
  // The short code comes after the full one for the same pack, and a comparison of whole strings
  // would let it in as a second pack.
  if (before > 0) await expect(addMark(item, PACK.slice(0, 21))).rejects.toThrow();
  expect(
    shop
      .receipt()
      .allMarks()
      .map(({ value }) => value),
  ).toEqual(codes);
});

it.each([
  ['is on the receipt as it was scanned in place of that', [], [PACK]],
  ['does not come back twice where the receipt is turned into a return', [PACK.slice(0, 21)], []],
])('a pack whose code was typed before %s', async (_, back, codes) => {
  const shop = openShop();
  const store = { getState: shop.receipt, inTurn: (change: (on: typeof shop) => unknown) => change(shop) };
  const journal = {
    codesOfPiece: async () => back,
    stillSold: async () => undefined,
    // Knows the pack only by the short code, while the full one was scanned. The pack is found
    // here only if the question is asked with the code that the journal has.
    takenBack: async ([code]: readonly string[]) => back.find((other) => other === code),
    salesOfCodes: async () => [],
  };
  const [ac, receipt, book] = [shop.host.ac, store, journal] as unknown as Parameters<typeof createReceiptEdits>;
  const { addMark, update, turn } = createReceiptEdits(ac, receipt, book, () => []);
  const item = product({ price: 32.6, markType: MarkType.TOBACCO, barcodes: [BARCODE] });
  await addMark(item, back.length > 0 ? PACK : PACK.slice(0, 21));
  // The pack was added to a sale, where its earlier return is no obstacle. Turned into a return,
  // the receipt must lose it, since it can't come back twice. In the other case the full code
  // takes the place of the short one and must not be refused as a duplicate of it.
  if (back.length > 0) await turn(false);
  else await update(shop.receipt().positions[0]!.id, () => ({ counter: new Marks([Mark.from(PACK)]) }));
  expect(
    shop
      .receipt()
      .allMarks()
      .map(({ value }) => value),
  ).toEqual(codes);
});
