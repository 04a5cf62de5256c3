/*
 * Plays a cashier's returns from end to end and checks the screen, the printed paper and the
 * documents sent to the service. One shop and one page serve the whole run, so the tests must run
 * in order: a later one starts from the screen the one before has left and relies on codes already
 * sold or returned. The usual path is to sell a piece under a known code, turn the receipt into a
 * return, scan the code again, and check which sale, price and quantity are found.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { chooseInMenu, editNewest, giveDiscount, leave, openPage, payCash, scan, signIn } from './cashier.ts';
import { FOREVER, failNext, LOOK } from './register.ts';
import { openShop } from './shop.ts';

type Sample = (typeof MARKED_SAMPLES)[0];
/**
 * The samples are picked by position, without the first and the fifth, so a change of order in the
 * list would give these names to other goods.
 */
const [, shoes, water, cheese, , cigarillos] = MARKED_SAMPLES as [unknown, Sample, Sample, Sample, unknown, Sample];

const shop = await openShop();
afterAll(shop.close);
const { at, documents, good, holds, paper, press, see, shows, type } = shop;
const butter = good('Масло сливочное');
good(shoes.name).taxSystem = TaxSystem.SimplifiedTaxSystemIncome;
const page = await shop.start();
await signIn(page);

async function openNewestSale() {
  await openPage(page, 'История');
  await at('history-operation-row').first().waitFor();
  await press('ArrowDown', 'Enter');
  await at('operation-view').waitFor();
}

// Butter stays on the return, but the drawer holds 0,00, so Enter pays nothing and the advice
// names the sum available. Once 500,00 has been put in, the payment that is still open loses its
// advice. It is then given up, so no return is left behind.
it('pays out no more than lies in the drawer', async () => {
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  await scan(page, [butter.barcodes[0]!, good('Батон').barcodes[0]!]);
  await at('receipt-item').nth(1).waitFor();
  // Scanned by mistake.
  await editNewest(page);
  await press('Control+Delete');
  await holds(`1 ${butter.name}`);
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await press('Enter');
  await at('payment-advice').getByText('в кассе только 0,00').waitFor();
  await openPage(page, 'Смена');
  await at('cash-in-button').click();
  await at('amount-input').fill('500');
  await at('description-input').fill('Размен');
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await at('drawer-sum').getByText('500,00').waitFor();
  await openPage(page, 'Продажа');
  await at('payment-due').waitFor();
  expect(await at('payment-advice').count()).toBe(0);
  await vi.waitFor(async () => expect(await page.locator(':focus').getAttribute('data-test')).toBe('pay-cash'));
  await press('Escape');
  await at('payment-due').waitFor({ state: 'detached' });
  await editNewest(page);
  await press('Control+Delete');
  await see('Чек пуст');
  await openPage(page, 'Продажа');
  await see('Оплатить');
});

it('takes back only the pair that was sold, under the tax system of its sale', async () => {
  await scan(page, [codeOf(shoes, 'GOOD1'), codeOf(shoes, 'GOOD2')]);
  await see('Код проверен');
  await payCash(page);
  good(shoes.name).taxSystem = TaxSystem.PatentBased;
  await press('Control+F5');
  await openNewestSale();
  await press('Tab', 'Tab', 'Enter');
  await at('sales-return').waitFor();
  await scan(page, codeOf(shoes, 'GOOD1'));
  await see('Вернуть 5 490,00');
  // The mark check is held up without end, so its progress stays on the screen long enough to be
  // seen, and Escape has to break off a check that is still running.
  await failNext(page, { operation: 'checkMark', delay: FOREVER });
  await press('Control+Enter');
  await see('Проверяем 1 код маркировки');
  await press('Escape');
  await at('payment-progress').waitFor({ state: 'detached' });
  await failNext(page);
  await press('Escape');
  await editNewest(page);
  await scan(page, codeOf(shoes, 'GOOD3'));
  await see('Код отсутствует в продаже для данного товара');
  await press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await payCash(page);
  // One mention comes from the sale and one from the return. The goods were changed to the patent
  // system between the two, so a return that took its tax system from the catalogue would print
  // Патент second.
  expect(paper().match(/УСН доход|Патент/g)).toEqual(['УСН доход', 'УСН доход']);
});

it('takes no piece back twice', async () => {
  // The last return's result doesn't stand beside the next one.
  await chooseInMenu(page, 'Вернуть товар');
  await at('payment-thanks').waitFor({ state: 'detached' });
  await see('К возврату');
  await scan(page, codeOf(shoes, 'GOOD1'));
  await see(/^Ботинки «Тропа», 42: этот код уже вернули, и с тех пор товар не продавали.$/);
  // The whole scene is played once for each key. The row must be gone before the next round, or
  // the wait for receipt-item would be satisfied by the old one.
  for (const key of ['Enter', 'Escape']) {
    await scan(page, codeOf(water, 'GOOD9'));
    await at('receipt-item').waitFor();
    await press('Control+Enter');
    // Taken from the shelf, maybe: neither key gives money for it, and the next one takes it out.
    await page.getByRole('dialog', { name: 'продажи не было' }).waitFor();
    await press(key);
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    await press('Delete');
    await at('receipt-item').waitFor({ state: 'detached' });
  }
  // This code has no sale here either, but it brings up another dialog, in which the cashier can
  // answer for the receipt and go on to pay.
  await scan(page, codeOf(water, 'SOLD9'));
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await page.getByRole('dialog', { name: 'продажа не найдена' }).waitFor();
  await page.getByRole('button', { name: 'Чек проверен, вернуть' }).click();
  await at('payment-due').waitFor();
  await press('Enter');
  await at('payment-thanks').waitFor();
  await shop.newest(ServicePath.salesReturn, { positions: [{ marks: [codeOf(water, 'SOLD9')] }] });
});

// The water is sold for 45,00 by card and then costs 98,70 in the catalogue. The return must still
// come to 45,00, refuse a discount and go back to the card: 4500 as noCash, 0 as cash.
it('gives a scanned piece back the way it was paid', async () => {
  await leave(at('payment-thanks'));
  await scan(page, codeOf(water, 'GOOD8'));
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await at('pay-additional-noncash').click();
  await page.getByRole('button', { name: 'Одобрил', exact: true }).click();
  await at('payment-thanks').waitFor();
  await leave(at('payment-thanks'));
  const { salePrices } = good(water.name);
  for (const type of Object.keys(salePrices)) salePrices[type] = 98_70;
  await press('Control+F5');
  await at('searchbar').fill('Родник');
  // Seeing the new price proves that the changed catalogue has arrived. Without this wait, the
  // 45,00 below could come from the old price and prove nothing.
  await see('98,70');
  await at('searchbar').fill('');
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  await scan(page, codeOf(water, 'GOOD8'));
  await shows('receipt-total', '45,00');
  await giveDiscount(page, '10');
  await press('Control+Enter');
  await see('цену и скидку в возврате не изменить');
  await at('pay-back').getByText('Записать возврат').waitFor();
  await at('payment-advice').getByText('Верните 45,00 в меню терминала').waitFor();
  await press('Enter');
  await page.getByRole('dialog', { name: 'Верните на карту 45,00' }).waitFor();
  await page.getByRole('button', { name: 'Деньги возвращены' }).click();
  await shop.newest(ServicePath.salesReturn, {
    cash: 0,
    noCash: 4500,
    positions: [{ marks: [codeOf(water, 'GOOD8')] }],
  });
});

// The first piece on a return decides which purchase it belongs to. After GOOD6, which has no sale
// here, GOOD7 is refused; after GOOD7, the butter is refused. GOOD7 was paid in cash, so the
// non-cash and mixed payments are disabled.
it('takes back one purchase at a time, and gives to a card no more than it has paid', async () => {
  await leave(at('payment-thanks'));
  await scan(page, codeOf(water, 'GOOD7'));
  await at('receipt-item').waitFor();
  await payCash(page);
  await leave(at('payment-thanks'));
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  // Of another shop.
  await scan(page, codeOf(water, 'GOOD6'));
  await at('receipt-item').waitFor();
  await scan(page, codeOf(water, 'GOOD7'));
  await see(`${water.name}: это из другой покупки`);
  await holds(`1 ${water.name}`);
  await editNewest(page);
  await press('Control+Delete');
  await see('Чек пуст');
  await scan(page, codeOf(water, 'GOOD7'));
  await at('receipt-item').waitFor();
  await scan(page, butter.barcodes[0]!);
  await see(`${butter.name}: это из другой покупки`);
  await holds(`1 ${water.name}`);
  await press('Control+Enter');
  await at('payment-due').waitFor();
  expect(await at('pay-additional-noncash').isDisabled()).toBe(true);
  expect(await at('pay-mixed').isDisabled()).toBe(true);
  await press('Enter');
  await at('payment-thanks').waitFor();
});

it('asks what comes back while unpaid goods stand on the receipt; its price is shown as it was printed', async () => {
  await leave(at('payment-thanks'));
  await at('searchbar').fill('Сыр «Российский край»');
  await press('Enter');
  await page.getByRole('dialog').waitFor();
  await type('0,333');
  await press('Enter');
  await at('receipt-item').waitFor();
  await chooseInMenu(page, 'Вернуть товар');
  await page.getByRole('dialog', { name: 'Что возвращает покупатель?' }).waitFor();
  await press('Escape');
  await payCash(page);
  await openNewestSale();
  // The price can't be worked back from the sum: 0,333 × 749,00 is 249,417, rounded to 249,42, and
  // 249,42 / 0,333 would show 749,01.
  await at('operation-view').getByText('0,333 × 749,00').waitFor();
});

// The shoes are sold for 5 000,00 instead of 5 490,00 and scanned again as if for a new sale.
// Turning the receipt into a return takes the price of the sale found by the code; selling again
// brings the list price back. The second switch shows that neither price sticks.
it('knows the sale of scanned packs whose receipt is turned into a return', async () => {
  const code = codeOf(shoes, 'GOOD8');
  await leave(at('operation-view'));
  await openPage(page, 'Продажа');
  await scan(page, code);
  await holds(`1 ${shoes.name}`);
  await editNewest(page);
  await at('price').fill('5000');
  await at('total-edit-amount').getByText('5 000,00').waitFor();
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await payCash(page);
  await leave(at('payment-thanks'));
  await scan(page, code);
  await shows('receipt-total', '5 490,00');
  await chooseInMenu(page, 'Вернуть товар');
  await page.getByRole('button', { name: 'Вернуть эти товары' }).click();
  await shows('receipt-total', '5 000,00');
  await chooseInMenu(page, 'Снова продавать');
  await shows('receipt-total', '5 490,00');
  await chooseInMenu(page, 'Вернуть товар');
  await page.getByRole('button', { name: 'Вернуть эти товары' }).click();
  await shows('receipt-total', '5 000,00');
  await press('Control+Enter');
  await shows('payment-due', '5 000,00');
  await press('Enter');
  await at('payment-thanks').waitFor();
});

// The shop's list doesn't know their number: only the sale tells which size it was.
const pairs = ['GOOD1', 'GOOD2'].map((serial) => codeOf({ ...shoes, barcode: '4600000777776' }, serial));
const sneakers = (size: number) => `Кроссовки «Шаг» белые (${size})`;

it('takes a pair back as the size that its code was sold as, whatever size is chosen', async () => {
  const choose = async (name: string) => {
    await at('searchbar').fill(name);
    await press('Enter');
    await page.getByRole('dialog').getByText(name).waitFor();
  };
  await leave(at('payment-thanks'));
  await choose(sneakers(41));
  await scan(page, pairs);
  await at('mark-code').nth(1).waitFor();
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await payCash(page);
  await leave(at('payment-thanks'));
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  await choose(sneakers(40));
  expect(await page.getByRole('dialog').getByText('Останется').count()).toBe(0);
  // Size 40 is chosen, but the code was sold as 41. Typed into the field, it is refused with the
  // name of what was sold; scanned, it puts size 41 on the return in spite of the choice.
  await at('mark-input').fill(pairs[0]!);
  await press('Enter');
  await see(`по этому коду продан другой товар: «${sneakers(41)}»`);
  await scan(page, pairs[0]!);
  await holds(`1 ${sneakers(41)}`);
  await payCash(page);
  // The documents may arrive after the payment, so the check is repeated until it holds. The
  // return must point to its sale and carry one pair, not both that were sold together.
  await vi.waitFor(() => {
    const [sale, back] = [ServicePath.sale, ServicePath.salesReturn].map((path) => documents(path).at(-1)!);
    expect(back).toMatchObject({ saleSyncId: sale!.syncId, positions: [{ marks: [pairs[0]] }] });
  });
});

it('finds the sale of a pair that is scanned in the history; Enter gives back what was scanned', async () => {
  await leave(at('payment-thanks'));
  await openPage(page, 'История');
  await scan(page, pairs[1]!);
  await at('operation-view').getByText(sneakers(41)).waitFor();
  await press('Tab', 'Tab', 'Enter');
  await at('sales-return').waitFor();
  await scan(page, pairs[1]!);
  await see('Вернуть 3 990,00');
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await at('payment-thanks').waitFor();
  await vi.waitFor(() => expect(documents(ServicePath.salesReturn).at(-1)!.positions[0].marks).toEqual([pairs[1]]));
});

/**
 * Sets the number of pieces in the newest row. It doesn't wait for the dialog to close, because
 * some callers ask for too many and look for the refusal.
 */
async function part(count: number) {
  await editNewest(page);
  await at('otp-counter-input').fill(String(count));
  await page.waitForTimeout(LOOK);
  await press('Enter');
}

// A piece costs 15,00 and a pack holds 20. Selling 5 gives 75,00 and leaves 15, so 16 is refused
// and 15 makes 225,00. As a return, the receipt falls back to the 5 that were paid for: 6 is
// refused, 2 go back for 30,00, and the next scan offers the remaining 3.
it('gives back of an opened pack what was sold of it, once, and sells no more than is left in it', async () => {
  const code = codeOf(cigarillos, 'GOOD1');
  const beginReturn = async () => {
    await leave(at('payment-thanks'));
    await chooseInMenu(page, 'Вернуть товар');
    await see('К возврату');
    await scan(page, code);
  };
  await leave(at('payment-thanks'));
  await scan(page, code);
  await part(5);
  await shows('receipt-total', '75,00');
  await payCash(page);
  await leave(at('payment-thanks'));
  await scan(page, code);
  await see('в этой упаковке осталось 15 из 20');
  await holds(`1 ${cigarillos.name}`);
  await part(16);
  await see('можно продать не больше 15');
  await press('Escape');
  await part(15);
  await shows('receipt-total', '225,00');
  await chooseInMenu(page, 'Вернуть товар');
  await page.getByRole('button', { name: 'Вернуть эти товары' }).click();
  await shows('receipt-total', '75,00');
  await part(6);
  await see('можно вернуть не больше 5 шт');
  await press('Escape');
  await part(2);
  await shows('receipt-total', '30,00');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await payCash(page);
  await beginReturn();
  await holds(`3 ${cigarillos.name}`);
  await payCash(page);
  await beginReturn();
  await see(`${cigarillos.name}: этот код уже вернули`);
  await openPage(page, 'История');
  await at('history-operation-row').nth(2).waitFor();
  // The two returns just made are the newest rows, so the sale of 5 pieces is the third one down.
  await press('ArrowDown', 'ArrowDown', 'ArrowDown', 'Enter');
  await at('operation-view').getByText('5 × 15,00').waitFor();
  await see('Все товары этой продажи уже вернули');
  await leave(at('operation-view'));
  await openPage(page, 'Продажа');
});

// The pack is sold twice, 2 pieces for 30,00 and then 5 for 75,00. A scan offers the later sale,
// and its full 5 raise no question. Cut to 2, the return could belong to either sale, so paying
// asks, beginning with 75,00.
it('asks once more whose pieces of an opened pack come back when there are fewer than were about to be paid for', async () => {
  const code = codeOf(cigarillos, 'GOOD2');
  const savePart = async (count: number) => {
    await part(count);
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    await shows('receipt-total', `${count * 15},00`);
  };
  for (const count of [2, 5]) {
    await scan(page, code);
    await at('receipt-item').waitFor();
    await savePart(count);
    await payCash(page);
    await leave(at('payment-thanks'));
  }
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  await scan(page, code);
  await holds(`5 ${cigarillos.name}`);
  await press('Control+Enter');
  await shows('payment-due', '75,00');
  await press('Escape');
  await at('payment-due').waitFor({ state: 'detached' });
  await savePart(2);
  await press('Control+Enter');
  const question = page.getByRole('dialog', { name: 'Возврат по этому чеку?' });
  await question.getByText('75,00').waitFor();
  await page.waitForTimeout(LOOK);
  await page.getByRole('button', { name: 'Нет, другой чек' }).press('Enter');
  await question.getByText('75,00').waitFor({ state: 'detached' });
  await page.waitForTimeout(LOOK);
  // The second refusal leaves no sale to offer, and nothing is paid. Paying again starts the
  // questions over at 75,00; one refusal and one consent then choose the other sale, with 30,00
  // due.
  await page.getByRole('button', { name: 'Нет, другой чек' }).press('Enter');
  await see('Других чеков с этим товаром здесь нет');
  await press('Control+Enter');
  await question.getByText('75,00').waitFor();
  await page.waitForTimeout(LOOK);
  await page.getByRole('button', { name: 'Нет, другой чек' }).press('Enter');
  await question.getByText('75,00').waitFor({ state: 'detached' });
  await page.waitForTimeout(LOOK);
  await page.getByRole('button', { name: 'Да, вернуть' }).press('Enter');
  await shows('payment-due', '30,00');
  await press('Enter');
  await leave(at('payment-thanks'));
});

it('sells an opened pack in a row of its own, whatever is scanned beside it', async () => {
  const [opened, second, third] = ['GOOD2', 'GOOD3', 'GOOD4'].map((serial) => codeOf(cigarillos, serial));
  await see('Чек пуст');
  await page.waitForTimeout(LOOK);
  await at('searchbar').fill(cigarillos.name);
  await press('Enter');
  await at('mark-input').waitFor();
  await scan(page, opened!);
  // In the test before, 2 and 5 pieces of this pack were sold and 2 came back: 20 − 7 + 2 = 15.
  await see('В упаковке осталось 15 из 20');
  await scan(page, second!);
  await shows('receipt-total', '315,00');
  await press('F2');
  await editNewest(page);
  // The newest row is GOOD3, cut to 2 pieces and not confirmed before the next scan. The total
  // shows that the number is kept: 15,00 + 30,00 + 300,00 = 345,00.
  await at('otp-counter-input').fill('2');
  await scan(page, third!);
  await shows('receipt-total', '345,00');
  await chooseInMenu(page, 'Отложить чек');
  await see('Чек пуст');
});

it('sells the next customer a piece of an opened pack of which another is put aside, and no whole pack of his', async () => {
  const [part, whole] = ['GOOD3', 'GOOD4'].map((serial) => codeOf(cigarillos, serial));
  await scan(page, [part!, whole!]);
  // The receipt put aside holds 2 pieces of GOOD3 and the whole of GOOD4, so 18 pieces of the
  // first can still be sold and the second is refused.
  await see('осталось 18 из 20');
  await see('Эта упаковка в отложенном чеке');
  await holds(`1 ${cigarillos.name}`);
  await editNewest(page);
  await press('Control+Delete');
  await see('Чек пуст');
});

// The cheese is scanned last, so it is the newest row, and its price is changed to 500: 0,2 kg for
// 100,00. On the return, 0,201 is a gram too much, 0,15 gives 75,00 at the price of the sale, and
// the 0,05 left gives 25,00.
it('takes back no more than the weight that was sold, at its price, also beside what else was bought', async () => {
  const weigh = async (weight: string) => {
    await at('input-for-weight').fill(weight);
    await page.waitForTimeout(LOOK);
    await press('Enter');
  };
  const goods = [butter.barcodes[0]!, codeOf(cheese, 'GOOD1')];
  await scan(page, goods);
  await weigh('0,2');
  await at('receipt-item').nth(1).waitFor();
  await editNewest(page);
  await at('price').fill('500');
  await at('total-edit-amount').getByText('100,00').waitFor();
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await payCash(page);
  await leave(at('payment-thanks'));
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  await scan(page, goods);
  await weigh('0,201');
  await see('можно вернуть не больше 0,2 кг');
  await weigh('0,15');
  await at('receipt-item').getByText('75,00').waitFor();
  await payCash(page);
  await leave(at('payment-thanks'));
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  await scan(page, goods[1]!);
  await weigh('0,05');
  await at('receipt-item').getByText('25,00').waitFor();
});
