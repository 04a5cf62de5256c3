/*
 * Follows receipts, customer orders and an expense from the screen to the service's documents and
 * the paper, through power cuts and a stopped service. The scenarios share one shop and depend on
 * their order: a receipt that one leaves open is put aside and emptied by the next, and its order
 * is sold in the one after. A restart replaces `page`, and the last scenario replaces `service`,
 * which the one before has stopped. Orders are altered straight at the service, as if another
 * register had been at work.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { type ServiceGood, ServicePath } from '#api/contract.ts';
import { formatPrice, parsePrice } from '#shared/format/price.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { startService } from '../stand-ins/service/service.ts';
import { BY_HAND, chooseInMenu, editNewest, openPage, payCash, scan, sellOrder, signIn } from './cashier.ts';
import { FOREVER, failNext } from './register.ts';
import { openShop } from './shop.ts';

type Sample = (typeof MARKED_SAMPLES)[0];
/**
 * Picked by position, with the first and the fifth left out, so reordering the samples changes the
 * products here. The cast to a tuple tells the compiler that these places are filled.
 */
const [, shoes, water, cheese, , cigarillos] = MARKED_SAMPLES as readonly Sample[] as [
  Sample,
  Sample,
  Sample,
  Sample,
  Sample,
  Sample,
];

const shop = await openShop();
const { paper, press, see, type } = shop;
let { service } = shop;
// `service` is read at the end, when it names the one that the last scenario has started by
// itself.
afterAll(async () => {
  await shop.close();
  await service.stop();
});
let page = await shop.start();
await signIn(page);
/**
 * Puts the page of the next start into the shared variable, so locators made before the call are
 * of no use after it.
 */
const cutPower = async () => {
  // What was done in the last moment hasn't been written down yet.
  await page.waitForTimeout(1000);
  await shop.register.kill();
  page = await shop.start();
};

it('keeps the open receipt and one put aside through a power cut; one is sold with its marked goods, the shift names the other', async () => {
  const plain = service.shop.goods.rows().find(({ barcodes, markType }) => barcodes.length > 0 && !markType);
  const { name, barcodes } = plain as ServiceGood;
  await scan(page, codeOf(shoes, 'GOOD1'));
  await see(shoes.name);
  await chooseInMenu(page, 'Комментарий к чеку');
  await page.keyboard.type('Заберёт вечером', BY_HAND);
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await chooseInMenu(page, 'Отложить чек');
  await see('Чек отложен');
  await scan(page, barcodes[0]!);
  await page.getByTestId('receipt-item').getByText(name).waitFor();
  await chooseInMenu(page, 'Предчек');
  await vi.waitFor(() => expect(paper()).toMatch(new RegExp(`${name.slice(0, 12)}[^]*ИТОГ:`)));

  await cutPower();
  await see(/Чек на .* сохранён/);
  await openPage(page, 'Отложенные чеки');
  const count = () => page.getByTestId('deferred-receipt-item').count();
  // The receipt that was open when the power went is listed along with the one put aside, which
  // makes two.
  await vi.waitFor(async () => expect(await count()).toBe(2));
  await page.keyboard.press('ArrowDown');
  await page.getByTestId('receipt-position').getByText(shoes.name).waitFor();
  await page.keyboard.press('Enter');
  await page.getByTestId('receipt-item').getByText(shoes.name).waitFor();

  // Taken out, it is still safe.
  await cutPower();
  await page.getByRole('button', { name: 'Продолжить чек' }).click();
  await page.getByTestId('receipt-item').getByText(shoes.name).waitFor();
  await payCash(page);
  // The comment and the mark were entered before two power cuts, so they come from what the
  // register had written down.
  await shop.newest(ServicePath.sale, {
    description: 'Заберёт вечером',
    positions: [{ marks: [codeOf(shoes, 'GOOD1')] }],
  });

  await openPage(page, 'Смена');
  // The unmarked product's receipt is the one that remains. Closing the shift drops it, as the
  // empty list below shows.
  await see('1 отложенный чек на сумму');
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog', { name: 'Закрытие смены' }).waitFor();
  await page.keyboard.press('Enter');
  // The button is found by its new text and has to be enabled, so the wait ends when the shift is
  // really closed.
  await page.locator('[data-test=shift-button]:enabled', { hasText: 'Открыть смену' }).waitFor();
  await openPage(page, 'Отложенные чеки');
  await see('Отложенных чеков нет');
});

it('sells a prepaid order whole again when less is left of it than was paid', async () => {
  const { orders } = service.shop;
  const order = orders.rows().find(({ name }) => name === '00003')!;
  // Prepaid in full, the order leaves 0,00 to pay. Removing a row makes the total negative, and
  // the register refuses the payment until the order is whole again.
  orders.change(order.id, { prepaid: order.sum });
  await sellOrder(page, '00003');
  await shop.shows('receipt-total', '0,00');
  await editNewest(page);
  await press('Control+Delete');
  await page.getByTestId('receipt-total').getByText('-').waitFor();
  await press('Control+Enter');
  await see('продайте заказ целиком');
  await sellOrder(page, '00003');
  await shop.shows('receipt-total', '0,00');
  // Changed at the service after the register has read the order, so the sale can't be refused on
  // what was read before.
  orders.change(order.id, { prepaid: 0, isSold: true });
  await press('Control+Enter');
  await see('Заказ 00003 уже продан в другой кассе');
  // `isSold` alone is put back: `prepaid` stays 0 and the receipt stays open, and the next
  // scenario starts from it.
  orders.change(order.id, { isSold: false });
});

it('pays out nothing for an order that nobody has fetched, and tells when its prepayment goes with the last row', async () => {
  // The open order must not become a return that hands out money: its rows leave the screen and
  // wait among the receipts put aside.
  await chooseInMenu(page, 'Вернуть товар');
  await page.getByTestId('receipt-item').first().waitFor({ state: 'detached' });
  await openPage(page, 'Отложенные чеки');
  await page.getByTestId('deferred-receipt-item').waitFor();
  await press('Enter');
  await page.getByTestId('receipt-item').first().waitFor();
  // `left` counts the rows before a removal, so the last has the index left - 1: of three rows
  // `nth(2)` must go before the next is edited. `count` doesn't wait, hence the wait for a first
  // row above.
  for (let left = await page.getByTestId('receipt-item').count(); left > 0; left -= 1) {
    await editNewest(page);
    await press('Control+Delete');
    await page
      .getByTestId('receipt-item')
      .nth(left - 1)
      .waitFor({ state: 'detached' });
  }
  await see('Заказа 00003 в чеке больше нет');
  await see('Чек пуст');
});

it('sells the third of many orders for the half that is left, with its marked goods; a sold one never comes back', async () => {
  const { orders, goods } = service.shop;
  const [third] = orders.rows().filter(({ name }) => name === '00003');
  const [row] = third!.positions;
  const sampleRow = ({ name, price }: typeof cheese, quantity: number) => {
    const { id } = goods.rows().find((good) => good.name === name)!;
    return { goodId: id, quantity, price, vat: 20 };
  };
  const positions = [sampleRow(shoes, 2), sampleRow(cheese, 0.5), sampleRow(cigarillos, 20), row!];
  const sum = positions.reduce((total, { quantity, price }) => total + quantity * price, 0);
  // The order's stored sum has to agree with its new rows, and half of it counts as paid.
  orders.change(third!.id, { positions, sum, prepaid: sum / 2 });
  // Adds 294 orders, 00006 to 00299. The last four characters of the id become 1006 to 1299, so
  // the ids keep their length and differ from one another.
  for (let number = 6; number < 300; number++) {
    orders.put({ ...third!, id: `${third!.id.slice(0, -4)}${number + 1000}`, name: String(number).padStart(5, '0') });
  }

  await sellOrder(page, '00003');
  await see('1 из 2');
  // Water in place of shoes, in one go with the right code, and one pair twice.
  await scan(page, [codeOf(water, 'GOOD1'), codeOf(shoes, 'GOOD2')]);
  await see('Код прочитан не целиком или не подходит товару');
  await see('2 из 2');
  await scan(page, codeOf(shoes, 'GOOD2'));
  await see('Эта упаковка уже в чеке');
  await scan(page, codeOf(shoes, 'GOOD3'));
  await see(cheese.name);
  // A piece that is 100 g heavier, and a pack of 20 with its one code.
  await scan(page, codeOf(cheese, 'GOOD1', 600));
  await see('1 из 1');
  await see(cigarillos.name);
  await scan(page, codeOf(cigarillos, 'GOOD1'));
  await page.getByTestId('receipt-item').nth(3).waitFor();
  // 0,5 kg of cheese was ordered and the code says 600 g, so a tenth of a kilogram's price is
  // added. The prepayment stays at half of the ordered sum, and the buyer pays for the excess in
  // full.
  const due = sum / 2 + cheese.price / 10;
  await shop.shows('receipt-total', formatPrice(due));

  // Its prepayment belongs to its buyer, and her points to other goods.
  await scan(page, '2000000002');
  await see('предоплата покупателя Дмитриева');
  await press('F3');
  await page.getByTestId('counterparty-clear').click();
  await page.getByTestId('counterparty-search').waitFor({ state: 'detached' });
  await scan(page, '2000000005');
  await see('Заказ без баллов');
  // The order keeps its own buyer after the attempt to clear her.
  expect(await page.getByTestId('buyer').textContent()).toContain('Дмитриева');
  await chooseInMenu(page, 'Предчек');
  const dueOnPaper = `ИТОГ:\n${formatPrice(due)}`;
  await vi.waitFor(() => expect(paper()).toContain(dueOnPaper));

  // Put aside, its prepayment can't be spent a second time.
  await chooseInMenu(page, 'Отложить чек');
  await page.getByTestId('receipt-item').first().waitFor({ state: 'detached' });
  await sellOrder(page, '00003');
  await see('Этот заказ уже ждёт в отложенных чеках');
  await openPage(page, 'Отложенные чеки');
  await page.getByTestId('deferred-receipt-item').getByText(formatPrice(due)).waitFor();
  await page.keyboard.press('Enter');
  await page.getByTestId('receipt-item').nth(3).waitFor();
  await press('Control+Enter');
  await page.getByTestId('payment-due').waitFor();
  // Read after the sum due has appeared, since `count` doesn't wait and an earlier zero would
  // prove nothing.
  expect(await page.getByTestId('payment-bonus').count()).toBe(0);
  await press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
  // `sum` is the value of the goods handed over, the heavier cheese included; `prepaid` and `cash`
  // add up to it.
  await shop.newest(ServicePath.sale, {
    customerOrderId: third!.id,
    sum: due + sum / 2,
    prepaid: sum / 2,
    cash: due,
  });

  const names = () => page.getByTestId('order-row').locator('b').allTextContents();
  await openPage(page, 'Заказы');
  await page.getByTestId('order-row').nth(99).waitFor();
  // The service looks for the number alone.
  await page.keyboard.type(service.shop.customers.rows()[2]!.name.split(' ')[0]!, BY_HAND);
  await vi.waitFor(async () => expect(await names()).toEqual(['00002']));
  // Selects the name, so that the next text replaces it.
  await page.keyboard.press('Control+a');
  await page.keyboard.type('0000', BY_HAND);
  await vi.waitFor(async () => expect((await names()).sort()).not.toContain('00003'));
  await service.stop();
  await page.keyboard.type('4', BY_HAND);
  await see('Показаны заказы, которые касса уже знает');
  // The notice may stand there from the text before.
  await vi.waitFor(async () => expect(await names()).toEqual(['00004']));
  await page.keyboard.press('Backspace');
  // Makes 00003, the number of the order sold above. It must not come back from what the register
  // remembers, so the list holds just another order that fits the text.
  await page.keyboard.type('3', BY_HAND);
  // By the buyer's phone.
  await vi.waitFor(async () => expect(await names()).toEqual(['00002']));
});

it('pays an expense once when the power goes before the register has answered', async () => {
  // Takes the old port, because the register still looks for the service there. The new one has
  // none of the earlier documents, so the expense can be counted below.
  service = await startService({ port: Number(service.host.split(':')[1]), markedCodes: shop.codes });
  const drawer = async () => parsePrice((await page.getByTestId('drawer-sum').textContent())!);
  await openPage(page, 'Смена');
  await page.locator('[data-test=expense-button]:enabled').waitFor();
  const before = await drawer();

  // The way to the button and through the fields follows the order of focus, so a control added
  // between them would send the typing elsewhere.
  await press('Tab', 'Tab', 'Tab', 'Enter');
  await page.getByTestId('expense-receipt-modal').waitFor();
  await type('Мытьё окон');
  await press('Tab', 'Tab');
  await type('100');
  await press('Tab', 'Tab', 'Tab', 'Enter');
  await type('Сахар к чаю');
  await press('Tab', 'Tab');
  await type('333,33');
  await press('Tab', 'Tab', ' ', 'ArrowDown', 'Enter', 'Shift+Tab');
  await type('0,333');
  // The register rounds the second row up, and what it prints leaves the drawer.
  await page.getByTestId('expense-total').getByText('210,99').waitFor();
  // The receipt gets printed but the answer doesn't come back, so after the restart the register
  // has to find out by itself that the expense was paid.
  await failNext(page, { operation: 'receipt', when: 'after', delay: FOREVER });
  await press('Control+Enter');
  await page.getByRole('dialog', { name: 'Напечатать фискальный чек расхода?' }).waitFor();
  await page.getByRole('button', { name: 'Фискальный чек' }).click();
  // The kill has to come after the printing; without this wait it could strike before, which is
  // another case.
  await vi.waitFor(() => expect(paper()).toContain('Сахар к чаю'));

  await shop.register.kill();
  page = await shop.start();
  await vi.waitFor(() => expect(service.documents.all(ServicePath.cashOut)).toHaveLength(1));
  // 333,33 × 0,333 is 110,99889. The screen and the description cut it to 110,99, which gives
  // 210,99 in all, while the printed receipt has 111,00: `sum` is 100,00 + 111,00 in hundredths.
  expect(service.documents.all(ServicePath.cashOut)[0]!.body).toMatchObject({
    sum: 21_100,
    description: 'Мытьё окон, Товар, 100,00, 1, шт, 100,00\nСахар к чаю, Товар, 333,33, 0,333, кг, 110,99\n',
  });
  // The paper outlives the restart, so a second printing would show as a second line with this
  // word alone.
  expect(paper().match(/^ *РАСХОД *$/gm)).toHaveLength(1);
  await openPage(page, 'Смена');
  // Lowered once, by the printed 211,00 and not by the 210,99 shown before.
  await vi.waitFor(async () => expect(await drawer()).toBe(before - 21_100));
});
