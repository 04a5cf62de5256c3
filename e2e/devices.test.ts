/*
 * Plays a cashier's work on a register connected to a card terminal, scales and a service that can
 * be told to misbehave. A scenario orders the next behaviour with `terminal.control` or
 * `service.control`, works the page, then compares what the terminal has charged, the newest
 * document at the service and the paper. One shop serves the whole file, so order matters: the
 * terminal's total and the log keep growing, and a receipt left open is met by the next scenario.
 * Killing the register replaces the shared `page`.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { UnitodiDriver } from '#payments/terminals/unitodi/driver.ts';
import { formatPrice } from '#shared/format/price.ts';
import type { Globals } from '../src/page/globals.ts';
import { PRICE_TYPE } from '../stand-ins/service/shop.ts';
import { BY_HAND, leave, openPage, scan, signIn, walkTo } from './cashier.ts';
import { FOREVER } from './register.ts';
import { openShop } from './shop.ts';

/**
 * Lives in the register's page and not in this process, so it can be used inside a callback of
 * `page.evaluate` but not beside it.
 */
declare const devices: Globals['devices'];

const shop = await openShop({ hasCardTerminal: true, hasScales: true });
afterAll(shop.close);
const { service, terminal, at, good, paper } = shop;
let page = await shop.start();
await signIn(page);

/**
 * Without `exact` Playwright accepts a part of the name, so a longer label could match too. `page`
 * is read when the button is pressed, which keeps the helper working after a restart.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * In hundredths, like the terminal's total and the documents: 17 900 is 179,00 on the screen and
 * 179.00 on a slip.
 */
const butter = 17_900;

/** Puts the products on an empty receipt and asks for its payment. */
async function serve(...names: string[]) {
  const goods = names.map(good);
  await scan(
    page,
    goods.map(({ barcodes }) => barcodes[0]!),
  );
  const total = goods.reduce((sum, { salePrices }) => sum + salePrices[PRICE_TYPE]!, 0);
  // Payment must not be opened before the last scan has reached the receipt, or it would be asked
  // for too little. The exact match needs the page's kind of space, so the first plain one in the
  // formatted sum becomes a no-break space.
  await at('receipt-total').getByText(formatPrice(total).replace(' ', '\u00a0'), { exact: true }).waitFor();
  await page.keyboard.press('Control+Enter');
}

it('pays by card at a busy terminal, and in cash what the bank has declined', async () => {
  await serve('Масло сливочное');
  terminal.control({ busy: 2 });
  await at('pay-card').click();
  await at('payment-progress').getByText('Дальше на терминале').waitFor();
  await at('payment-thanks').waitFor();
  // An absolute figure, unlike the differences taken later: nothing was charged before this sale,
  // so this scenario has to stay the first to pay by card.
  expect(terminal.charged()).toBe(butter);

  await serve('Масло сливочное');
  terminal.control({ decline: 1 });
  await at('pay-card').click();
  await at('payment-advice').getByText('Операция отклонена').waitFor();
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();
  // Still the 17 900 of the first sale: neither the declined attempt nor the cash adds to it.
  expect(terminal.charged()).toBe(butter);
  await shop.newest(ServicePath.sale, { cash: butter, noCash: 0 });
});

it('gives the money of two equal products back one after the other', async () => {
  await serve('Масло сливочное', 'Масло сливочное');
  await at('pay-card').click();
  await at('payment-thanks').waitFor();
  const before = terminal.charged();
  const { name } = await shop.newest(ServicePath.sale, { noCash: 2 * butter });
  // Out of the box this terminal is asked for the whole payment alone.
  await page.keyboard.press('Control+Shift+F');
  await page.getByText('(allowUnitodyPartialReturn)').click();
  await page.keyboard.press('Escape');
  // With B charged before, the terminal must stand at B - 17 900 after the first round and at B -
  // 35 800 after the second. The second round also shows that a sale returned in part is still
  // offered for the rest.
  for (const count of [1, 2]) {
    await at('points-menu').click();
    await page.getByText('Вернуть товар').click();
    await serve('Масло сливочное');
    // The pattern below wants the sale's number and time on one line, since a dot doesn't cross a
    // line break, and further down the 358.00 of the slip, which `[^]*` reaches over the lines
    // between.
    const question = page.getByRole('dialog', { name: 'Возврат по этому чеку?' });
    // The slip alone says nothing where several sales have cost the same.
    await question.getByText(new RegExp(`^№ ${name} .*\\d\\d:\\d\\d[^]*358\\.00`)).waitFor();
    await press('Да, вернуть');
    await at('pay-back').click();
    await at('payment-thanks').getByText('Возвращено').waitFor();
    expect(terminal.charged()).toBe(before - count * butter);
  }
  await shop.newest(ServicePath.salesReturn, { noCash: butter });
});

it('splits a sum between cash and card the same way in every book', async () => {
  await serve('Масло сливочное', 'Масло сливочное');
  const before = terminal.charged();
  // 300 and 58 make up the 358,00 of two products. The fields take whole roubles, while the
  // documents and the terminal's total have 30 000 and 5 800.
  const split = async () => {
    await at('pay-mixed').click();
    await at('pay-mixed-cash').fill('300');
    await at('pay-mixed-noncash').fill('58');
    await page.keyboard.press('Enter');
  };
  // The refusal hits the card part when the cash has already been taken. From here to the second
  // `split` the register holds 300,00 that belong to an unfinished sale.
  terminal.control({ decline: 1 });
  await split();
  await at('payment-cash-taken').getByText('300,00').waitFor();
  await page.keyboard.press('Escape');
  // Built anew at each call, so that after the restart it looks in the new page.
  const left = () => at('receipt-cash-left').getByText('300,00');
  await left().waitFor();
  await page.keyboard.press('Control+Enter');
  await left().waitFor({ state: 'detached' });
  // What was done in the last moment hasn't been written down yet.
  await page.waitForTimeout(1000);
  await shop.register.kill();
  page = await shop.start();
  await press('Продолжить чек');
  await at('receipt-item').waitFor();
  // Whoever clears it now must not forget them.
  await left().waitFor();
  await page.keyboard.press('Control+Enter');
  await at('payment-cash-taken').getByText('300,00').waitFor();
  // The same 300 as before is covered by the cash already taken, so nothing is handed back and the
  // terminal is asked for 58 alone.
  await split();
  await at('payment-thanks').waitFor();
  // `count` doesn't wait, so it is read after the thanks have appeared; earlier a zero would prove
  // nothing.
  expect(await at('payment-cash-back').count()).toBe(0);
  expect(terminal.charged() - before).toBe(5800);
  await shop.newest(ServicePath.sale, { cash: 30_000, noCash: 5800 });
  // The paper collects the receipts of the whole file, so the piece after the last heading is the
  // newest. It is read again at each call because printing may still be going on.
  const printed = () => paper().split('КАССОВЫЙ ЧЕК').at(-1);
  await vi.waitFor(() => expect(printed()).toContain('RRN'));
  expect(printed()).toMatch(/НАЛИЧНЫМИ.*300\.00[\s\S]*БЕЗНАЛИЧНЫМИ.*58\.00/);
});

it('sells what a customer has paid by QR code while the register was off, when the cashier says so', async () => {
  await serve('Масло сливочное');
  await at('pay-qr').click();
  await at('qr-payment-status').getByText('Ждём оплату').waitFor();
  await shop.register.kill();
  // A Map keeps the order of insertion, so the last value is the payment just opened.
  const { paymentId } = [...service.qrPayments.values()].at(-1)!;
  // Set while the register is dead, so it can't learn of the payment before its next start.
  service.control({ qr: { paymentId, status: 'SUCCESS' } });
  page = await shop.start();
  await press('Записать продажу');
  await page.getByText('QR-код оплатил 179,00, чек готов: Масло').waitFor();
  await shop.newest(ServicePath.sale, { qr: butter });

  // The service sends none of it back: the cashier hears so before and after, with the number that the bank knows.
  await openPage(page, 'История');
  await at('history-operation-row').first().waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await at('operation-view').waitFor();
  await walkTo(page.getByRole('button', { name: 'Оформить возврат' }));
  await page.keyboard.press('Enter');
  await at('sales-return').getByText('личном кабинете банка').waitFor();
  await page.keyboard.press('Control+Enter');
  const owed = page.getByRole('dialog', { name: 'Верните покупателю 179,00' });
  await owed.getByText(`Операция ${paymentId}`).waitFor();
  await owed.getByText(/^Возврат № \S+ от .*: Масло сливочное/).waitFor();
  await press('Ещё не возвращены');
  // After a card return the thanks say this word; here it would be untrue, since the shop still
  // has the money.
  expect(await at('payment-thanks').textContent()).not.toContain('Возвращено');
  // Whoever sends the money later finds it in the history.
  await leave(at('payment-thanks'));
  await openPage(page, 'История');
  // The locator is evaluated at each use: here it finds the marked row, and after the confirmation
  // its detachment shows that the mark has gone.
  const listed = at('history-operation-row').getByText('деньги ещё не возвращены');
  await listed.click();
  await at('operation-view').getByText(paymentId).waitFor();
  await at('given-back').click();
  await at('given-back').waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await listed.waitFor({ state: 'detached' });
  // The sum stands under `qr` and `noCash` stays zero, so the return isn't counted as one by card.
  await shop.newest(ServicePath.salesReturn, { qr: butter, noCash: 0 });
});

it('ends neither the shift nor the sign-in under a payment', async () => {
  await serve('Масло сливочное');
  // Holds the payment open until the wait is set to 0 below; closing the shift and signing out are
  // both tried in between.
  terminal.control({ wait: FOREVER });
  await at('pay-card').click();
  await at('payment-progress').getByText('Дальше на терминале').waitFor();
  await openPage(page, 'Смена');
  await at('shift-button').click();
  await page.getByText('сначала закончите оплату').waitFor();
  await page.keyboard.press('Control+q');
  await at('menu-logout').click();
  await press('Выйти');
  // The refusal to close the shift used the same words, so hidden copies are filtered out.
  await page.getByText('сначала закончите оплату').filter({ visible: true }).waitFor();
  await press('Остаться');
  terminal.control({ wait: 0 });
  await page.getByRole('navigation').getByRole('link', { name: 'Продажа' }).click();
  await at('payment-thanks').waitFor();
  await shop.newest(ServicePath.sale, { noCash: butter });
});

it('asks the next customer for no card while the terminal still waits for that of the one before', async () => {
  const before = terminal.charged();
  await serve('Масло сливочное');
  terminal.control({ wait: FOREVER });
  await at('pay-card').click();
  await press('Не ждать терминал');
  await page.getByText('Товар не отдавайте').first().waitFor();
  await serve('Хлеб');
  await at('pay-card').click();
  await at('payment-progress').getByText('ещё ждёт карту на 179,00').waitFor();
  // The cashier cancels it there.
  terminal.control({ wait: 0, decline: 1 });
  await at('payment-thanks').waitFor();
  // The refusal is spent on the butter that was still pending, so the total has grown by the bread
  // alone. Had both been charged, the difference would exceed the bread's sale by 17 900.
  await shop.newest(ServicePath.sale, { noCash: terminal.charged() - before });
  // The butter's receipt was put aside when the cashier stopped waiting; its fate is told after
  // the next customer has been served.
  await page.getByRole('dialog', { name: 'Отложенный чек на 179,00 не оплачен' }).waitFor();
  await press('Понятно');
});

it('counts for the customer at the terminal what it is paid while it still shows the same sum of the one before', async () => {
  const before = terminal.charged();
  terminal.control({ wait: FOREVER });
  await serve('Масло сливочное');
  await at('pay-card').click();
  await press('Не ждать терминал');
  await page.getByText('Товар не отдавайте').first().waitFor();
  await serve('Масло сливочное');
  await at('pay-card').click();
  // Both customers owe 179,00, so the sum can't tell whose card is awaited. The cashier's answer
  // below decides it.
  await at('payment-progress').getByText('ещё ждёт карту на 179,00').waitFor();
  terminal.control({ wait: 0 });
  await press('Да, этот');
  await at('payment-thanks').waitFor();
  // Two receipts asked for 179,00 but one payment was made, so the total grows by 17 900 and not
  // by 35 800.
  expect(terminal.charged() - before).toBe(17_900);
});

it('tells in the log alone how a disputed sale was paid, and what has become of its document', async () => {
  await serve('Масло сливочное');
  // After `lose` the register can't tell whether the card was charged and has to ask. `undated` is
  // put back to 0 at the end of the next scenario, not here.
  terminal.control({ lose: 1, undated: 1 });
  await at('pay-card').click();
  await page.getByRole('dialog', { name: 'Списались ли с карты' }).waitFor();
  await press('Нет, не прошла');
  service.control({ faults: [{ path: ServicePath.sale, times: 1, code: 58_001, error: 'Смена закрыта' }] });
  await at('pay-cash').click();
  await press('Нет, за другой');
  await at('payment-thanks').waitFor();
  // Each pattern is tried on a message followed by its details as JSON, hence the quotes and
  // brackets. An id is recognised by its 36 characters.
  const story = [
    /^Чек (\d+-\d+): начат .*card 179,00: planned/,
    /^Вопрос кассиру: Списались ли с карты 179,00.*"rule":"money-moved","ids":\["[\da-f-]{36}"\]/,
    /^Нет, не прошла: click/,
    /^Ответ кассира: Нет, не прошла/,
    // By this the terminal and the bank know the payment, if it was made after all.
    /^Чек (\d+-\d+): не состоялся.*card 179,00: refused [\da-f-]{36}"/,
    // Why the cashier is asked once more.
    /^Деньги под вопросом .*"direction":"take","sum":"179,00"/,
    /^Вопрос кассиру: .*"rule":"late-move".*терминал позже ответил/,
    /^Чек (\d+-\d+): начат .*cash 179,00"/,
    /^Чек (\d+-\d+): завершён .*179,00: printed \d+/,
    /^Документ чека (\d+-\d+) не принят сервисом .*Смена закрыта/,
  ];
  await vi.waitFor(() => {
    const lines = shop.register.log().map(({ message, details }) => `${message} ${JSON.stringify(details)}`);
    // Earlier scenarios have written similar lines to the same log, so the last match is taken as
    // this sale's.
    const places = story.map((line) => lines.findLastIndex((text) => line.test(text.replaceAll('\u00a0', ' '))));
    // A missing line gives -1, which in first place would still pass the comparison of order
    // below.
    expect(places).not.toContain(-1);
    // Places such as 40, 42, 47 equal their sorted copy; 40, 47, 42 don't, which means that the
    // story was logged in another order.
    expect(places).toEqual(places.toSorted((one, other) => one - other));
  });
});

it('finds a payment that the terminal tells of late: while the cashier is asked, after his no, and in the totals', async () => {
  const before = terminal.charged();
  // Serves three payments below, since a locator looks for its dialog anew at each use. The name
  // is matched as a part, so the sum in the title needn't be given.
  const question = page.getByRole('dialog', { name: 'Списались ли с карты' });
  await serve('Масло сливочное');
  terminal.control({ lose: 1, wait: FOREVER });
  await at('pay-card').click();
  await at('payment-progress').getByText('Дальше на терминале').waitFor();
  terminal.control({ mute: 1, wait: 0 });
  await question.getByText('Терминал молчит').waitFor();
  // It is back by now, and shows the slip by itself.
  await question.getByText('179.00').waitFor();
  await press('Да, прошла');
  await at('payment-thanks').waitFor();

  await serve('Масло сливочное');
  terminal.control({ cut: 1 });
  await at('pay-card').click();
  await question.getByText('прошлую операцию').waitFor();
  await press('Нет, не прошла');
  // A trial click waits until the button can be clicked but doesn't click it. The cashier's no has
  // to be settled before the late card reaches the terminal.
  await at('pay-card').click({ trial: true });
  // The terminal has still waited for the card.
  await new UnitodiDriver(terminal.connection, fetch).payment({ amount: 179 });
  await at('pay-card').click();
  const late = page.getByRole('dialog', { name: 'С карты могли списаться 179,00' });
  await late.getByText('**** 4242').waitFor();
  await press('Да, за этот');
  await at('payment-thanks').waitFor();
  // The direct payment is the second charge; the button pressed after it has added none, because
  // the register found the late money first.
  expect(terminal.charged() - before).toBe(2 * butter);

  // This time he overlooks it on the slip.
  await serve('Масло сливочное');
  terminal.control({ lose: 1 });
  await at('pay-card').click();
  await question.getByText('179.00').waitFor();
  await press('Нет, не прошла');
  await at('pay-cash').click();
  await late.getByText('**** 4242').waitFor();
  await press('Нет, за другой');
  await at('payment-thanks').waitFor();
  // The third charge stands although the sale was settled in cash. With the disputed sale of the
  // scenario before, it makes the two that come up when the shift is closed.
  expect(terminal.charged() - before).toBe(3 * butter);
  terminal.control({ undated: 0 });
});

it('takes the weight of goods from the scales', async () => {
  const cheese = good('Сыр «Российский край»');
  await page.getByPlaceholder('Название, код').fill(cheese.name);
  await page.keyboard.press('Enter');
  // The weight may arrive after the field has opened, so it is polled. 264,40 for 0,353 kg is a
  // price of about 749 a kilogram.
  await vi.waitFor(async () => expect(await at('input-for-weight').inputValue()).toBe('0,353'));
  await page.keyboard.press('Enter');
  await at('receipt-total').getByText('264,40').waitFor();
  // Whoever types one knows better.
  await page.getByTestId('searchbar').fill(cheese.name);
  await page.keyboard.press('Enter');
  await vi.waitFor(async () => expect(await at('input-for-weight').inputValue()).toBe('0,353'));
  await page.keyboard.type('2', BY_HAND);
  // Typing replaces the weight from the scales: the field reads 2 and not 0,3532.
  await vi.waitFor(async () => expect(await at('input-for-weight').inputValue()).toBe('2'));
  // The comma is left out: the usual answer leads to the weight.
  await page.keyboard.type('353', BY_HAND);
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog', { name: /^Продать .*353 кг/ }).waitFor();
  await page.keyboard.press('Enter');
  await at('input-count').waitFor();
  // Enter has led to correcting the count and not to the payment. With 0,353 typed here the
  // receipt costs 264,40 again, the price of one weighing and not of two.
  await page.keyboard.type('0,353', BY_HAND);
  await page.keyboard.press('Enter');
  await at('receipt-total').getByText('264,40').waitFor();

  await page.evaluate(async () => {
    await devices.scalesBusClient.recordScalesSettings({ vendor: 'massa-k', port: 'COM9' });
    // A failed connection is what this step wants; uncaught, its rejection would pass through
    // `evaluate` and end the scenario.
    await devices.scalesBusClient.reconnectScales().catch(() => {});
  });
  await page.getByTestId('searchbar').fill(cheese.name);
  await page.keyboard.press('Enter');
  await page.getByText('Весы не отвечают: введите вес.').waitFor();
  // Leaves this question unanswered, but the cheese weighed above stays in the receipt, and the
  // next scenario counts on it.
  await page.keyboard.press('Escape');
});

it("compares the terminal's totals when the shift is closed, and prints them", async () => {
  await openPage(page, 'Смена');
  await at('shift-button').click();
  // The cheese has found no buyer, and the next customer doesn't pay it.
  await page.getByRole('dialog', { name: 'В чеке неоплаченный товар' }).getByText('чек очистится').waitFor();
  await press('Закрыть смену');
  await at('modal-submit-button').click();
  await at('shift-state').getByText('Смена закрыта').waitFor();
  await vi.waitFor(() => expect(paper()).toContain('СВЕРКА ИТОГОВ'));
  // Its slip names both customers who have paid twice, as the cashier has denied.
  await vi.waitFor(() => expect(page.getByText('С карты всё-таки списались 179,00').count()).resolves.toBe(2));
  await press('Остальное позже');
  await openPage(page, 'Продажа');
  await page.getByText('Чек пуст').waitFor();
});
