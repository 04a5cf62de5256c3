/*
 * Drives one register by keys, scans and clicks that come early, late or in the wrong window, and
 * checks that goods are neither lost nor doubled and that no money moves by mistake. All tests
 * share one page and go on from each other: several begin with the rows that the test before has
 * left, others end with `clear()` to hand on an empty receipt. A test that is moved, or run alone,
 * may therefore miss its starting state. `pay()` only presses the keys of a cash sale; whether
 * they sold anything is checked by its caller.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { LONGEST_RUN } from '#shared/page/meant-presses.ts';
import { TAB } from '#shared/page/scanner.fixture.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { BY_HAND, chooseInMenu, editNewest, openPage, payCash, scan, signIn } from './cashier.ts';
import { FOREVER, failNext, LOOK } from './register.ts';
import { openShop } from './shop.ts';

/**
 * The cast merely tells the compiler that both entries are there. Nothing checks it at run time,
 * so the list needs at least two samples.
 */
const [tobacco, shoes] = MARKED_SAMPLES as [(typeof MARKED_SAMPLES)[0], (typeof MARKED_SAMPLES)[0]];
const cheese = 'Сыр «Российский край»';

const shop = await openShop();
afterAll(shop.close);
const { at, gone, good, holds, paper, press, see, service } = shop;
const butter = good('Масло сливочное');
const bread = good('Батон');
const loaf = good('Хлеб');
// Butter and bread share 1234567 on purpose, for the test that asks which of the two is meant. The
// goods are changed before `shop.start()`, so that the register meets them from its start.
butter.barcodes.push('SHOP-0012', '1234567');
bread.barcodes.push('1234567');
/**
 * `Object.assign` changes the shop's own product and returns it. The stock of 6 is what the test
 * without the service counts on: 4 sold leave 2.
 */
const wafers = Object.assign(good('Вафли'), { stock: 6, favorite: true });
const page = await shop.start();
await signIn(page, { store: 'вокзал' });

/** No hand reaches for the scanner within a tenth of a second. */
async function type(text: string) {
  await page.keyboard.type(text, BY_HAND);
  await page.waitForTimeout(100);
}

/**
 * Any dialog ends the wait, so none may be open yet when this is called. The search must be on the
 * screen too, as `fill` goes straight to it.
 */
async function choose(name: string) {
  await page.getByTestId('searchbar').fill(name);
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor();
}

/**
 * Clears a return as well as a sale. The button is focused explicitly, so Enter confirms wherever
 * the question has put the focus, and the last line holds the next step back until the receipt is
 * really empty.
 */
async function clear() {
  await page.keyboard.press('F6');
  await page.getByRole('menuitem', { name: 'Очистить чек' }).press('Enter');
  await page.getByTestId('ok-btn').focus();
  await page.keyboard.press('Enter');
  await see('Чек пуст');
}

/** How a sale is paid in cash, whatever the screen shows. */
async function pay(cash = '200') {
  await press('Control+Enter');
  // On some pages Control+Enter brings a dialog instead of the payment, so either will do;
  // `first()` is needed because both may be there, and a locator that matches two elements would
  // throw.
  await at('payment-due').or(page.getByRole('dialog')).first().waitFor();
  await page.waitForTimeout(LOOK);
  await type(cash);
  await page.waitForTimeout(LOOK);
  await press('Enter');
}
const isSold = async () => {
  await at('payment-thanks').waitFor();
  await page.waitForTimeout(LOOK);
};
const isReturning = () => see('К возврату');
const isSelling = () => see('К оплате');

it('keeps the next product while the codes of the last one are checked, and adds it when its turn has come', async () => {
  // The answer about the mark is held back, so the payment is still checking while the next goods
  // are scanned.
  await failNext(page, { operation: 'checkMark', delay: FOREVER });
  await scan(page, codeOf(tobacco, 'GOOD1'));
  await pay();
  await see('Проверяем 1 код маркировки');
  // The scanner has read the same pack once more.
  await scan(page, codeOf(tobacco, 'GOOD1'));
  await see(`${tobacco.name}: Эта упаковка уже в чеке`);
  await scan(page, [butter.barcodes[0]!, loaf.barcodes[0]!]);
  await see('Товар войдёт в следующий чек');
  // Two products are waiting by now, butter and the loaf, but they share one message.
  expect(await page.getByText('Товар войдёт в следующий чек').count()).toBe(1);
  await press('Control+Enter');
  await see('Следующий чек оплатите после неё');
  // The payment comes to nothing: the receipt is still the last customer's.
  await at('payment-cancel').click();
  await page.getByRole('dialog', { name: 'Чей это товар?' }).waitFor();
  await page.getByRole('button', { name: 'Следующему покупателю' }).click();
  await see(`${butter.name}: войдёт в следующий чек`);
  await holds(`1 ${tobacco.name}`);
  await failNext(page);
  await type('200');
  await press('Enter');
  // Rows are named from the newest down: butter was scanned before the loaf and so stands below
  // it.
  await holds(`1 ${loaf.name}`, `1 ${butter.name}`);
  await see(`${butter.name}: добавлено`);
  await pay('500');
  await isSold();
  // Escape would close the message first.
  await gone(/: добавлено/);
});

it('clears an empty receipt by the same keys, and ends a return by Escape', async () => {
  await press('Enter');
  await press('F6');
  await page.getByRole('menu').waitFor();
  await press('ArrowUp', 'Enter');
  await isSelling();
  await openPage(page, 'Возврат');
  await isReturning();
  await press('Escape');
  await isSelling();
  await chooseInMenu(page, 'Вернуть товар');
  await isReturning();
  await type('хлеб');
  // With text in the search, the first Escape must leave the return as it is; the next one ends
  // it.
  await press('Escape');
  await isReturning();
  await press('Escape');
  await isSelling();
});

it('pays nothing out to whoever types the money of a sale', async () => {
  await chooseInMenu(page, 'Вернуть товар');
  await isReturning();
  await scan(page, butter.barcodes[0]!);
  await at('receipt-item').waitFor();
  await pay();
  await see('Это возврат');
  // Typed while the payment opens.
  await press('Escape');
  await at('payment-due').waitFor({ state: 'detached' });
  // Unlike in `pay()`, there is no pause here: the sum is typed right behind the keys that open
  // the payment, and still must not pay anything out.
  await press('Control+Enter');
  await type('200');
  await press('Enter');
  await see('Это возврат');
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await page.waitForTimeout(LOOK);
  expect(paper()).not.toContain('ВОЗВРАТ ПРИХОДА');
  await press('Tab', 'Escape');
  await at('payment-due').waitFor({ state: 'detached' });
  // The butter has to stay in the receipt when the return becomes a sale. The same keys then do
  // pay: 200 covers its price of 179.
  await chooseInMenu(page, 'Снова продавать');
  await isSelling();
  await pay();
  await isSold();
});

it('leads back to the sale by a scan, and closes no shift while goods wait', async () => {
  // There the keys of a sale would begin the return of another one.
  await openPage(page, 'История');
  await at('history-operation-row').first().waitFor();
  await press('ArrowDown', 'Enter');
  await at('operation-view').waitFor();
  await scan(page, butter.barcodes[0]!);
  await holds(`1 ${butter.name}`);
  // Takes the scanned butter out again, so that the next scan, from the shift page, starts at one
  // and not at two.
  await press('ArrowRight', 'Delete');
  await see('Чек пуст');
  await openPage(page, 'Смена');
  await at('shift-state').waitFor();
  await scan(page, butter.barcodes[0]!);
  await holds(`1 ${butter.name}`);
  await openPage(page, 'Смена');
  await at('shift-state').waitFor();
  // On the shift page these keys ask about the unpaid goods instead of opening a payment. The sum
  // and the Enter that follow must not get past that question.
  await pay();
  await page.getByRole('dialog', { name: 'В чеке неоплаченный товар' }).waitFor();
  await page.waitForTimeout(LOOK);
  await press('Enter');
  // The Enter after the pause leads back to the receipt with its butter, which the next test then
  // pays for.
  await holds(`1 ${butter.name}`);
  expect(paper()).not.toMatch(/ВЫПЛАТА|ЗАКРЫТИИ/);
});

it('takes the cash that was typed once the register has paper again', async () => {
  await holds(`1 ${butter.name}`);
  await failNext(page, { operation: 'receipt', error: 'OutOfPaperException' });
  await pay('300');
  await see('В ККТ закончилась бумага');
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await isSold();
  // The change comes from the sum typed before the paper ran out, without typing it again: 300 -
  // 179 = 121.
  await see('121,00');
  // This butter is the waiting customer's, with whom the next test begins.
  await scan(page, butter.barcodes[0]!);
});

it('keeps a waiting customer apart from the one who brings something back', async () => {
  await holds(`1 ${butter.name}`);
  await openPage(page, 'Возврат');
  await page.getByRole('dialog', { name: 'Что возвращает покупатель?' }).waitFor();
  await scan(page, loaf.barcodes[0]!);
  await see(`${loaf.name}: добавим`);
  await page.waitForTimeout(LOOK);
  // Enter takes the loaf into the return, while the butter is put aside and must not appear among
  // the returned goods.
  await press('Enter');
  await isReturning();
  await holds(`1 ${loaf.name}`);
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await isSold();
  await see('Он отложен на время возврата');
  await page.getByRole('button', { name: 'Продолжить чек' }).click();
  await holds(`1 ${butter.name}`);
});

it('takes a row out by Delete, and clears the receipt by one arrow and Enter', async () => {
  await scan(page, codeOf(tobacco, 'SOLD1'));
  await holds(`1 ${tobacco.name}`, `1 ${butter.name}`);
  // The arrow goes to the top row, the newest one, so Delete takes the tobacco and leaves the
  // butter.
  await press('ArrowRight', 'Delete');
  await holds(`1 ${butter.name}`);
  await scan(page, loaf.barcodes[0]!);
  await holds(`1 ${loaf.name}`, `1 ${butter.name}`);
  const ask = async () => {
    await chooseInMenu(page, 'Очистить чек');
    await page.getByRole('dialog').waitFor();
    await page.waitForTimeout(LOOK);
  };
  await ask();
  await scan(page, loaf.barcodes[0]!);
  await see(`${loaf.name}: добавим`);
  // Enter alone keeps the receipt, and the loaf scanned during the question is added to it: 1 + 1
  // = 2.
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await holds(`2 ${loaf.name}`, `1 ${butter.name}`);
  await ask();
  await scan(page, butter.barcodes[0]!);
  await see(`${butter.name}: добавим`);
  await press('ArrowRight', 'Enter');
  // This is the butter scanned during the question. The old rows are gone, 2 loaves and 1 butter,
  // and what was scanned meanwhile begins the new receipt.
  await holds(`1 ${butter.name}`);
  await clear();
});

it('loses no pack that was scanned into an open row, whoever leaves it by Escape', async () => {
  await scan(page, codeOf(tobacco, 'GOOD2'));
  await holds(`1 ${tobacco.name}`);
  await editNewest(page);
  await scan(page, codeOf(tobacco, 'GOOD3'));
  // Two packs at 129 each: the open row has counted the second one before anybody confirms it.
  await see('258,00');
  await press('Escape');
  await page.getByRole('dialog', { name: 'Добавить отсканированное в чек?' }).waitFor();
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await holds(`2 ${tobacco.name}`);
  await clear();

  // A scan answers for nobody: what he has left out stays out, and the next goods come after his answer.
  await choose(tobacco.name);
  await scan(page, codeOf(tobacco, 'GOOD4'));
  await at('mark-code').waitFor();
  await press('Escape');
  const question = page.getByRole('dialog', { name: 'Добавить отсканированное в чек?' });
  await question.waitFor();
  await scan(page, codeOf(tobacco, 'GOOD5'));
  await see(`${tobacco.name}: добавим`);
  await scan(page, butter.barcodes[0]!);
  await question.getByRole('button', { name: 'Не добавлять' }).click();
  await at('mark-input').waitFor({ state: 'detached' });
  // The one pack is GOOD5, which was scanned while the question stood. Had GOOD4 come in despite
  // the answer, there would be two.
  await holds(`1 ${butter.name}`, `1 ${tobacco.name}`);
  await clear();
});

it('keeps what stands in a window when the next product is scanned', async () => {
  await choose(cheese);
  await type('0,5');
  await scan(page, butter.barcodes[0]!);
  const weighed = good(cheese).name;
  // The scan confirms the open window by itself: the cheese goes in with the 0,5 that was typed,
  // and the butter comes after it.
  await holds(`1 ${butter.name}`, `0,5 ${weighed}`);

  await page.getByTestId('receipt-item').nth(1).click();
  // The sum typed into an opened row replaces the old quantity: 0,5 becomes 2, not 2,5.
  await type('2');
  await scan(page, bread.barcodes[0]!);
  await holds(`1 ${bread.name}`, `1 ${butter.name}`, `2 ${weighed}`);

  // What can't be sold yet stays, and the others come after it.
  await choose(shoes.name);
  await scan(page, [butter.barcodes[0]!, bread.barcodes[0]!]);
  await see(`${butter.name}: добавим`);
  await scan(page, codeOf(shoes, 'GOOD1'));
  await page.keyboard.press('Enter');
  // Goods that are in the receipt already are counted in their old rows, which keep their places.
  // So the shoes stay on top, though butter and bread were added after them.
  await holds(`1 ${shoes.name}`, `2 ${bread.name}`, `2 ${butter.name}`, `2 ${weighed}`);
  await clear();
});

it('adds what is scanned while a customer or his card is looked for', async () => {
  await scan(page, bread.barcodes[0]!);
  await holds(`1 ${bread.name}`);
  await page.keyboard.press('F3');
  await page.getByTestId('counterparty-search').waitFor();
  await scan(page, codeOf(shoes, 'GOOD2'));
  await see(`${shoes.name}: добавим`);
  // The shop's own label.
  await scan(page, bread.code!);
  await see(`${bread.name}: добавим`);
  await page.getByTestId('counterparty-create').click();
  await page.getByTestId('create-counterparty').waitFor();
  await scan(page, butter.barcodes[0]!);
  await see(`${butter.name}: добавим`);
  // The form has a field for a card number, and the scanned digits must not end up in it.
  expect(await page.getByTestId('counterparty-discountCardNumber').inputValue()).toBe('');
  // Escape would close the message first.
  await gone(`${butter.name}: добавим`);
  await page.keyboard.press('Escape');
  await page.getByTestId('counterparty-search').waitFor();
  await page.keyboard.press('Escape');
  await holds(`1 ${butter.name}`, `1 ${shoes.name}`, `2 ${bread.name}`);

  await page.keyboard.press('Control+Enter');
  await page.getByRole('button', { name: 'Подарочной картой' }).click();
  await page.getByTestId('giftcard-modal').waitFor();
  await scan(page, butter.barcodes[0]!);
  // The scan adds a second butter, so the sum on the gift card window is outdated and the payment
  // closes with it.
  await holds(`2 ${butter.name}`, `1 ${shoes.name}`, `2 ${bread.name}`);
  await see('сумма изменилась');
  await page.getByTestId('giftcard-modal').waitFor({ state: 'detached' });
  await clear();
});

it('sells no more than there is, and names what is sold out', async () => {
  await choose(cheese);
  await type('5000');
  await page.keyboard.press('Enter');
  await see(/Доступно не больше/);
  await page.getByTestId('input-for-weight').fill('0,5');
  await page.keyboard.press('Enter');
  await holds(`0,5 ${good(cheese).name}`);
  await page.getByTestId('receipt-item').click();
  await type('5000');
  await page.keyboard.press('Enter');
  await see('Доступно не больше 68');
  // The refused 5000 must leave the row at 0,5, which the next test still expects to find.
  await page.keyboard.press('Escape');
  const soldOut = good('Лаваш тонкий');
  await scan(page, soldOut.barcodes[0]!);
  await see(`${soldOut.name}: Товара на складе больше нет.`);
});

it('takes a slow scanner for no cashier', async () => {
  await page.keyboard.press('Control+Enter');
  await see('Получено');
  await page.waitForTimeout(500);
  // The sum that was named is no longer right: the payment closes, and nothing is paid.
  await scan(page, butter.barcodes[0]!, { pace: 48 });
  await holds(`1 ${butter.name}`, `0,5 ${good(cheese).name}`);
  await page.getByTestId('searchbar').fill('хле');
  await scan(page, butter.barcodes[0]!, { pace: 48, end: [TAB] });
  await holds(`2 ${butter.name}`, `0,5 ${good(cheese).name}`);
  // The digits of the scan must leave the cashier's unfinished search as it was.
  expect(await page.getByTestId('searchbar').inputValue()).toBe('хле');
  await clear();
});

it('writes into the window what was typed before it was there', async () => {
  const slow = await page.context().newCDPSession(page);
  // Slowing the page down tenfold gives the keys time to arrive before the window does. The rate
  // has to go back to 1 afterwards, as the later tests use the same page.
  await slow.send('Emulation.setCPUThrottlingRate', { rate: 10 });
  await page.getByTestId('searchbar').fill(good(cheese).code!);
  await page.keyboard.press('Enter');
  await type('12');
  await slow.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await vi.waitFor(async () => expect(await page.getByTestId('input-for-weight').inputValue()).toBe('12'));
  await page.keyboard.press('Enter');
  await holds(`12 ${good(cheese).name}`);
  await clear();
});

it('adds one typed code after the other while the register is slow over the first', async () => {
  // The first product is held up for 700 ms, so the next codes are typed while it is still on its
  // way. The order of the rows shows that none overtook another.
  await failNext(page, { operation: 'clearMarks', delay: 700 });
  const typed = [butter, bread, wafers];
  for (const { code } of typed) {
    await type(code!);
    await page.keyboard.press('Enter');
  }
  await holds(...typed.map(({ name }) => `1 ${name}`).reverse());
  // Sooner, the next Enter would be one more for the search.
  await page.waitForTimeout(LONGEST_RUN);
  await clear();
});

it('finds every barcode of the shop, and asks which of two goods has it', async () => {
  await scan(page, 'SHOP-0012');
  await holds(`1 ${butter.name}`);
  // A label of the shop's own, with the product's code.
  await scan(page, butter.code!, { pace: 4 });
  await holds(`2 ${butter.name}`);
  // Two goods have this barcode, so the register has to ask. One step down and Enter choose the
  // butter, which makes 2 + 1 = 3.
  await scan(page, '1234567');
  await page.getByRole('dialog', { name: 'Этот код у нескольких товаров' }).waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await holds(`3 ${butter.name}`);
  await clear();
});

it('begins a return by the keyboard alone, and sells again once it is cleared', async () => {
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  await scan(page, bread.barcodes[0]!);
  await holds(`1 ${bread.name}`);
  await clear();
  await see('К оплате');
});

it('counts at once what it has sold, also while the service is away', async () => {
  // No path is given, so the fault isn't limited to one kind of request. It stays until the empty
  // list at the end of the test, without which later tests would have no service.
  service.control({ faults: [{ fault: 'drop' }] });
  const [code] = wafers.barcodes;
  await scan(page, Array(4).fill(code));
  await holds(`4 ${wafers.name}`);
  await payCash(page);
  await scan(page, Array(3).fill(code));
  await see('Товара на складе больше нет');
  // Of 6 packs 4 are sold, so the third of these scans is refused although the service hasn't
  // confirmed the sale.
  await holds(`2 ${wafers.name}`);
  await clear();
  service.control({ faults: [] });
});

it('asks for each quantity where the cashier wants that, and lets a product that is sold out hold up none', async () => {
  await openPage(page, 'Настройки');
  // The setting is never switched back. That is harmless to the last test, which scans nothing.
  await page.getByText('Быстрый ввод количества').click();
  await openPage(page, 'Продажа');
  await scan(page, [good('Лаваш тонкий').barcodes[0]!, bread.barcodes[0]!, butter.barcodes[0]!]);
  await see('Доступно не больше 0');
  // Escape gives up the sold-out product alone; the bread and the butter behind it still get their
  // turn.
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').getByText(bread.name).waitFor();
  await type('3');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByText(butter.name).waitFor();
  await page.keyboard.press('Enter');
  await holds(`1 ${butter.name}`, `3 ${bread.name}`);
  const food = good('Корм для кошек');
  await scan(page, food.packs![0]!.barcode!);
  await page.getByRole('dialog').getByText(food.name).waitFor();
  // A pack's barcode stands for all that is in it, so Enter without typing takes 24 and not 1.
  await page.keyboard.press('Enter');
  await holds(`24 ${food.name}`, `1 ${butter.name}`, `3 ${bread.name}`);
  await clear();
});

it('hears the next key after a press beside all controls, and comes back to the sale by Escape', async () => {
  for (const title of ['Смена', 'История', 'Заказы', 'Отложенные чеки']) {
    await openPage(page, title);
    // A click beside all controls takes the focus away from them, and the shortcut must be heard
    // nevertheless.
    await page.getByTestId('status-bar').click();
    await page.waitForTimeout(100);
    await page.keyboard.press('Control+q');
    await page.getByRole('navigation').waitFor();
    await page.keyboard.press('Escape');
    await page.getByRole('navigation').waitFor({ state: 'detached' });
    // The first one may close a message that still stands there.
    await vi.waitFor(async () => {
      await page.keyboard.press('Escape');
      await page.getByTestId('pay-button').waitFor({ timeout: 2000 });
    });
  }
  await chooseInMenu(page, 'Комментарий к чеку');
  await page.getByRole('dialog').waitFor();
  await page.keyboard.press('Escape');
  await vi.waitFor(() =>
    expect(page.getByTestId('searchbar').evaluate((it) => it === document.activeElement)).resolves.toBe(true),
  );
});
