/*
 * Plays payments that stop halfway, through a silent or declining card terminal, a power cut or a
 * bank without news of a QR code, and checks that sales, cash and the next customer's goods come
 * out right. The scenarios share one shop and depend on their order: sales and charges add up, the
 * first two compare them with fixed totals, and later ones mostly with counts taken beforehand.
 * Faults are set on the terminal or the service and lifted again, after which the register settles
 * what was left open. A restart goes through `openAgain`, which replaces the shared `page`.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { TERMINAL_PATIENCE } from '#sales-core/till/left-moves.ts';
import { BY_HAND, chooseInMenu, leave, openPage, payCash, readNotice, scan, signIn } from './cashier.ts';
import { changeLimits, FOREVER, LOOK } from './register.ts';
import { openShop } from './shop.ts';

const shop = await openShop({ hasCardTerminal: true });
afterAll(shop.close);
/**
 * `at` looks up the register's page at each call, so it outlives a restart. `page` is a plain
 * variable and has to be set again, and a locator made from it belongs to the page of that time.
 */
const { service, terminal, at, paper } = shop;
let page = await shop.start();
await signIn(page);

/**
 * Without changes `shop.start` passes no settings, so the workstation comes back with those it
 * has. It has to be called after the old register was stopped or killed.
 */
async function openAgain() {
  page = await shop.start();
  await at('pay-button').waitFor();
}

const press = (name: string) => page.getByRole('button', { name }).click();
/**
 * Counts the rows that stand there at this moment and waits for none, so callers first wait for
 * the screen or repeat the count.
 */
const count = async () => (await at('receipt-item').all()).length;
/**
 * Counts what has arrived since the shop opened, not what one scenario has sold.
 */
const sales = () => service.documents.all(ServicePath.sale).length;
const good = (name: string) => service.shop.goods.rows().find((goods) => goods.name.startsWith(name))!;
/**
 * A list of one code at most, so that the codes of several goods can be joined into one scan.
 */
const barcode = (name: string) => good(name).barcodes.slice(0, 1);

async function clear() {
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await at('receipt-item').waitFor({ state: 'detached' });
}

/**
 * Leaves the payment screen open for one pack of butter at 179,00, which is 17_900 in the sums of
 * the terminal and the service. It expects an empty receipt, or the total would be another.
 */
async function askForMoney() {
  await scan(page, barcode('Масло сливочное'));
  await at('receipt-item').first().waitFor();
  await page.keyboard.press('Control+Enter');
  await at('pay-card').waitFor();
}

it('lets the receipt wait whose card a silent terminal has charged beside cash, serves the next customer, and sells it by itself', async () => {
  await askForMoney();
  await at('pay-card').click();
  await at('payment-thanks').waitFor();
  await askForMoney();
  // The card is to pay 79,00 beside 100,00 in cash. The terminal charges it and then gives no news
  // until `mute` goes back to 0, so the register can't tell by itself whether the money was taken.
  terminal.control({ lose: 1, mute: 100 });
  await at('pay-mixed').click();
  await at('pay-mixed-cash').fill('100');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog', { name: 'Списались ли с карты 79,00?' }).waitFor();
  await page.keyboard.press('Escape');
  await page.waitForTimeout(LOOK);
  await page.getByText('Товар не отдавайте').waitFor();
  await openPage(page, 'Отложенные чеки');
  await at('deferred-receipt-item').getByText('ждёт терминал').waitFor();
  await page.keyboard.press('Escape');
  await scan(page, barcode('Гречка'));
  await at('receipt-item').getByText('Гречка').waitFor();
  await payCash(page);
  terminal.control({ mute: 0 });
  await page.getByText('Карта оплатила 79,00').waitFor();
  // Three sales have arrived: butter by card, buckwheat in cash and butter paid both ways. The
  // cards were charged 179,00 and 79,00, together 25_800.
  await vi.waitFor(() => expect([terminal.charged(), sales()]).toEqual([17_900 + 7900, 3]));
  expect(await count()).toBe(0);
});

it('has nobody wait for a terminal that has answered, and whose card has not paid', async () => {
  await askForMoney();
  terminal.control({ cut: 1, mute: 100 });
  await at('pay-card').click();
  await page.getByRole('dialog', { name: 'Списались ли с карты' }).waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('Товар не отдавайте').waitFor();
  terminal.control({ mute: 0 });
  // The terminal answers again by now, so the cashier's "no" settles the matter: the warning goes
  // and the receipt can be paid in cash.
  await press('Нет, не прошла');
  await page.getByText('Терминал не подтвердил').waitFor();
  await page.getByText('Товар не отдавайте').waitFor({ state: 'detached' });
  await press('Продолжить чек');
  await payCash(page);
  // The three sales of the scenario before and this one, so the two can't change places.
  await vi.waitFor(() => expect(sales()).toBe(4));
});

it('serves the next customer while a terminal hangs, and sells what it has charged in the end', async () => {
  // The limit is set to 500 for this scenario, and `putBack` is called at its end so that the
  // later ones don't run with it.
  const putBack = await changeLimits(page, { [TERMINAL_PATIENCE]: 500 });
  const [charged, sold] = [terminal.charged(), sales()];
  await askForMoney();
  terminal.control({ wait: FOREVER });
  await at('pay-card').click();
  await press('Не ждать терминал');
  await page.getByText('Товар не отдавайте').waitFor();
  await scan(page, barcode('Гречка'));
  await at('receipt-item').getByText('Гречка').waitFor();
  await payCash(page);
  terminal.control({ wait: 0 });
  await page.getByText('Карта оплатила 179,00, чек готов: Масло').waitFor();
  // Two sales more, butter by card and buckwheat in cash, but 17_900 more on cards, since the
  // buckwheat never went to the terminal.
  await vi.waitFor(() => expect([terminal.charged() - charged, sales() - sold]).toEqual([17_900, 2]));
  await putBack();
});

it('counts the cash that was taken beside a declined card, or has its own customer get it back', async () => {
  // Leaves a receipt of 179,00 with 100,00 already taken in cash and the card for the other 79,00
  // declined.
  const split = async () => {
    await askForMoney();
    terminal.control({ decline: 1 });
    await at('pay-mixed').click();
    await at('pay-mixed-cash').fill('100');
    await page.keyboard.press('Enter');
    await at('payment-cash-taken').waitFor();
  };
  // Pays with a banknote of 200,00 and checks the change. After a split the 100,00 taken before
  // counts too: 100 + 200 - 179 = 121,00. A receipt with nothing taken gives 200 - 179 = 21,00.
  const payBanknote = async (change: string) => {
    await at('pay-cash-input').fill('200');
    await at('pay-cash').click();
    await at('payment-change').getByText(change, { exact: true }).waitFor();
  };
  await split();
  await payBanknote('121,00');
  // The document holds the price of 17_900, not the 300,00 that the customer handed over.
  await vi.waitFor(() => expect(shop.documents(ServicePath.sale).at(-1)).toMatchObject({ cash: 17_900 }));

  await split();
  await page.keyboard.press('Escape');
  await at('receipt-cash-left').waitFor();
  await chooseInMenu(page, 'Отложить чек');
  await at('receipt-item').waitFor({ state: 'detached' });
  // The next customer buys the same butter while the first receipt is put aside with its 100,00.
  // Change of 21,00 shows that the money has stayed with its own receipt.
  await askForMoney();
  await payBanknote('21,00');
  expect(await page.getByText('100,00').count()).toBe(0);

  const giveBack = async () => {
    await page.getByRole('dialog', { name: 'Верните покупателю 100,00' }).waitFor();
    await press('Деньги возвращены');
  };
  await openPage(page, 'Отложенные чеки');
  await at('deferred-receipt-item').getByText('взято 100,00').waitFor();
  // To delete the deferred receipt is to give up its sale, so the register has the cashier hand
  // back the 100,00 first taken for it.
  await page.keyboard.press('Delete');
  await press('Подтвердить');
  await giveBack();
  await page.keyboard.press('Escape');
  await split();
  await page.keyboard.press('Escape');
  await openPage(page, 'Смена');
  // The shift can't be closed over a receipt that holds a customer's cash. The cashier is sent
  // back to it, and clearing it asks for the 100,00 to be returned.
  await at('shift-button').click();
  const unpaid = page.getByRole('dialog', { name: 'В чеке неоплаченный товар' });
  await unpaid.getByText('Покупатель уже дал наличными 100,00').waitFor();
  await press('Вернуться к чеку');
  await clear();
  await giveBack();
});

it('says after a power cut in the night what the last customer gets back, and asks to renew the shift before the card is charged', async () => {
  await askForMoney();
  await at('pay-cash-input').fill('1000');
  await at('pay-cash').click();
  await at('payment-change').getByText('821,00', { exact: true }).waitFor();
  // The register is killed while the change is on the screen: 1000 - 179 = 821,00. It has to be
  // down before its book is rewritten below.
  await shop.register.kill();
  // The register's own book, a day later.
  const book = `${shop.paperFile}.book`;
  const lines = readFileSync(book, 'utf8').trimEnd().split('\n');
  // The book holds one JSON record to a line. The last one alone is altered and put back behind
  // the others.
  const last = JSON.parse(lines.pop()!);
  // Moves the opening of the shift back by 25 hours, in milliseconds, which is just past the day
  // after which the register warns.
  last.state.shift.openedAt -= 25 * 3_600_000;
  writeFileSync(book, `${[...lines, JSON.stringify(last)].join('\n')}\n`);
  await openAgain();
  await at('last-paid').getByText('821,00').waitFor();
  await press('Перейти к смене');
  await at('shift-warning').getByText('больше суток').waitFor();
  await page.keyboard.press('Escape');
  await at('old-shift').waitFor();
  await scan(page, barcode('Масло сливочное'));
  await at('receipt-item').first().waitFor();
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog', { name: 'Смена открыта больше суток' }).waitFor();
  // Closes the old shift and leads on to the payment, so the card is charged in shift 2 and one
  // closing report has been printed.
  await press('Закрыть и продолжить');
  await at('old-shift').waitFor({ state: 'detached' });
  await at('pay-card').click();
  await at('payment-thanks').getByText('Оплачено 179,00').waitFor();
  await page.getByText('Смена № 2').waitFor();
  expect(paper().match(/ОТЧЕТ О ЗАКРЫТИИ СМЕНЫ/g)).toHaveLength(1);
  // The next scenario counts what has arrived.
  await shop.newest(ServicePath.sale, { noCash: 17_900 });
});

it('says which sale it has finished after a power cut, and keeps the goods of the next customer', async () => {
  const [before, charged] = [sales(), terminal.charged()];
  await askForMoney();
  terminal.control({ wait: FOREVER });
  await at('pay-card').click();
  await page.getByText('Дальше на терминале').waitFor();
  // Scanned while the terminal is busy with the butter, the buckwheat must not join the receipt
  // being paid.
  await scan(page, barcode('Гречка'));
  await page.getByText('войдёт в следующий чек').waitFor();
  await shop.register.kill();
  // Else the register may be back sooner than the customer has entered his code.
  terminal.control({ wait: 0 });
  // The charge has to be complete before the register starts, so that it finds a card that has
  // paid and can finish the sale without a question.
  await vi.waitFor(() => expect(terminal.charged()).toBe(charged + 17_900));
  await openAgain();
  await page.getByRole('dialog', { name: 'Продажа на 179,00' }).waitFor();
  await page.keyboard.press('Escape');
  await readNotice(page, 'Продажа на 179,00');
  await at('receipt-item').getByText('Гречка').waitFor();
  expect(await count()).toBe(1);
  await clear();
  // One sale more, for the butter. The buckwheat was still there after the restart, alone in its
  // receipt, and was cleared unpaid.
  await vi.waitFor(() => expect(sales()).toBe(before + 1));
});

it('keeps what is scanned behind a question for the next receipt where the answer brings back the old one', async () => {
  await askForMoney();
  terminal.control({ wait: FOREVER, decline: 1 });
  await at('pay-card').click();
  await page.getByText('Дальше на терминале').waitFor();
  await shop.register.kill();
  terminal.control({ wait: 0 });
  await openAgain();
  await page.getByRole('dialog', { name: 'Списались ли с карты 179,00?' }).waitFor();
  // Both goods are scanned while the question about the old card is still open, so the register
  // must hold them until it is answered.
  await scan(page, [...barcode('Хлеб'), ...barcode('Гречка')]);
  await page.getByText(`${good('Гречка').name}: добавим`).waitFor();
  await press('Нет, не прошла');
  await page.getByText('Чек на 179,00 сохранён').waitFor();
  // The newest row comes first, so buckwheat stands above bread. The butter is not among them: its
  // receipt was saved apart.
  await shop.holds(`1 ${good('Гречка').name}`, `1 ${good('Хлеб').name}`);
  await clear();
});

it('charges a table once whose answer is lost before a power cut, and tells its bill from the next guest’s', async () => {
  await scan(page, barcode('Масло сливочное'));
  await at('receipt-item').first().waitFor();
  await chooseInMenu(page, 'Комментарий к чеку');
  await page.keyboard.type('Стол 7', BY_HAND);
  await page.keyboard.press('Enter');
  await at('receipt-note').getByText('Стол 7').waitFor();
  await page.keyboard.press('Control+Enter');
  const before = sales();
  const charged = terminal.charged();
  // A function, because the register restarts below and a locator made now would go on looking at
  // the page that has ended.
  const question = () => page.getByRole('dialog', { name: 'Списались ли с карты' });
  // All that the terminal has to show is the slip of the customer before.
  const denyOldSlip = async () => {
    terminal.control({ cut: 1 });
    await at('pay-card').click();
    await question().getByText('прошлую операцию').waitFor();
    await press('Нет, не прошла');
    await at('payment-next-try').waitFor();
  };
  // This try charges nothing. The cashier sees that the slip is of an earlier operation, says no,
  // and the card may be tried again.
  await denyOldSlip();
  terminal.control({ lose: 1, mute: 100 });
  await at('pay-card').click();
  // A silent terminal may have charged the card the first time.
  await page.getByRole('dialog', { name: 'Списались ли всё-таки с карты' }).waitFor();
  await press('Нет, не прошла');
  await question().waitFor();
  // The question is open when the power goes. The register has to ask it again after the start,
  // and the note "Стол 7" tells whose bill it means.
  await shop.register.kill();
  await openAgain();
  await question().getByText('Стол 7').waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('Товар не отдавайте').waitFor();
  // The terminal can be asked again, so the register may find out about the table's charge by
  // itself while the next guest is served.
  terminal.control({ mute: 0 });

  await scan(page, barcode('Гречка'));
  await at('receipt-item').waitFor();
  // The slip that has spoken for this guest says nothing of the next.
  await press('Оплатить');
  await denyOldSlip();
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();
  // Of all the tries one has charged the card, for 179,00. The buckwheat was paid in cash, so the
  // sales grow by two: the table's and the next guest's.
  expect(terminal.charged() - charged).toBe(17_900);
  await vi.waitFor(() => expect(sales()).toBe(before + 2));
});

it('has the cashier give back the cash for a receipt that a code has paid after all', async () => {
  const before = sales();
  const told = page.getByRole('dialog', { name: 'Покупатель уже заплатил по QR' });
  // With Enter the 1000 counts as taken, and the whole sum goes back, not just the change. Without
  // Enter it was merely typed, so the register can only say what to do if the cash was taken.
  for (const [isTaken, text] of [
    [true, 'Верните ему наличные: 1 000,00.'],
    [false, 'а если уже взяли, верните их'],
  ] as const) {
    await askForMoney();
    await press('QR-код');
    await vi.waitFor(async () => expect(await at('qr-payment-status').textContent()).toBe('Ждём оплату'));
    const paymentId = [...service.qrPayments.keys()].at(-1)!;
    // The code is paid at the service, but the answers about it are held back. The register goes
    // on to cash without knowing, and learns of the payment when the faults are lifted.
    service.control({ qr: { paymentId, status: 'SUCCESS' }, faults: [{ path: 'payment/qr', delay: FOREVER }] });
    await page.keyboard.press('Escape');
    await page.keyboard.type('1000', BY_HAND);
    if (isTaken) await page.keyboard.press('Enter');
    service.control({ faults: [] });
    await told.getByText(text).waitFor();
    // The next customer's goods may stand behind it.
    await told.getByText(/Чек \d+-\d+ на 179,00 оплачен/).waitFor();
    await told.getByText('1 × Масло сливочное').waitFor();
    await at('payment-thanks').getByText('по QR-коду').waitFor();
    for (const shown of [told, at('payment-thanks')]) {
      await page.waitForTimeout(LOOK);
      await leave(shown);
    }
  }
  // The service keeps its codes between scenarios. Later ones count them, so those of this one are
  // removed.
  service.qrPayments.clear();
  await vi.waitFor(() => expect(sales()).toBe(before + 2));
});

/**
 * Waits until the code stands ready for payment. `payUnheard` takes the newest code from the
 * service and would find none, or an older one, if it came sooner.
 */
async function showCode() {
  await askForMoney();
  await press('QR-код');
  await vi.waitFor(async () => expect(await at('qr-payment-status').textContent()).toBe('Ждём оплату'));
}

/** The customer pays a code that can neither be cancelled nor asked about. */
function payUnheard(fault: 'drop' | 'silence') {
  const paymentId = [...service.qrPayments.keys()].at(-1)!;
  service.control({ qr: { paymentId, status: 'SUCCESS' }, faults: [{ path: 'payment/qr', fault }] });
}

async function payLostCode(fault: 'drop' | 'silence') {
  await showCode();
  payUnheard(fault);
  // Leaving the window has the register cancel the code, and the fault set just before keeps it
  // from learning that the code was paid.
  await page.keyboard.press('Escape');
}

it('has the cashier say in the code’s own window that the customer has paid it, where the bank is silent', async () => {
  const before = sales();
  await showCode();
  payUnheard('silence');
  // The cashier's word is enough to free the screen, but not to record the sale: that waits until
  // the bank can be reached.
  await press('Да, заплатил');
  await at('receipt-item').waitFor({ state: 'detached' });
  await page.getByText('Касса запишет продажу сама').waitFor();
  service.control({ faults: [] });
  await page.keyboard.press('Control+F5');
  await page.getByText('QR-код оплатил 179,00, чек готов: Масло').waitFor();
  await seeSoldByCode(before);
});

it('takes cash without a second question where the cashier has said there that nobody has paid', async () => {
  await showCode();
  // Unlike in the scenario before, the code is not paid at the service, so the cashier's "no" is
  // true and cash can be taken at once.
  service.control({ faults: [{ path: 'payment/qr', fault: 'silence' }] });
  await press('Нет, не заплатил');
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();
  service.control({ faults: [] });
  await leave(at('payment-thanks'));
  service.qrPayments.clear();
});

/**
 * With `drop` the cancelling fails and the register says so. With `silence`, which other scenarios
 * use, no answer comes and the code stays in doubt.
 */
async function loseCode() {
  await payLostCode('drop');
  await page.getByText('не удалось отменить').waitFor();
}

/**
 * `before` is the number of sales without the one paid by code, so a caller that has sold
 * something else meanwhile adds it. At the end it closes the message and removes the codes for the
 * next scenario.
 */
async function seeSoldByCode(before: number) {
  await vi.waitFor(() => expect(sales()).toBe(before + 1));
  expect(shop.documents(ServicePath.sale).at(-1)).toMatchObject({ qr: 17_900 });
  await page.keyboard.press('Enter');
  service.qrPayments.clear();
}

it('takes no cash for a receipt whose QR code could not be cancelled before somebody knows that it is unpaid', async () => {
  const before = sales();
  await loseCode();
  await page.keyboard.press('Enter');
  const question = page.getByRole('dialog', { name: 'Заплатил ли покупатель 179,00 по QR-коду?' });
  await question.waitFor();
  // Escape leaves the question unanswered, and that counts neither as paid nor as unpaid: no sale
  // arrives.
  await page.keyboard.press('Escape');
  await question.waitFor({ state: 'detached' });
  expect(sales()).toBe(before);

  service.control({ faults: [] });
  // The same press now finds the bank reachable. The register learns that the code was paid, so it
  // tells the cashier instead of asking, and takes no cash.
  await page.keyboard.press('Enter');
  await press('Понятно');
  await seeSoldByCode(before);
});

it('has the receipt that a QR code has paid wait for the news apart from the next customer’s goods', async () => {
  const before = sales();
  await payLostCode('silence');
  // One press is enough, though the bank is silent.
  await at('pay-cash').click();
  await press('Да, заплатил');
  const told = () => page.getByText('Касса запишет продажу сама').waitFor();
  await told();
  await at('receipt-item').waitFor({ state: 'detached' });
  // Whoever misses it scans it anew, with what the customer has taken since.
  await scan(page, [barcode('Гречка'), barcode('Масло сливочное')].flat());
  await vi.waitFor(async () => expect(await count()).toBe(2));
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog', { name: 'Это тот покупатель, который платил по QR-коду' }).waitFor();
  // The butter was paid by the code already, so it leaves the new receipt, and the buckwheat that
  // was taken since stays to be paid.
  await press('Да, это он');
  await at('receipt-item').getByText('Масло сливочное').waitFor({ state: 'detached' });
  await at('receipt-item').getByText('Гречка').waitFor();
  expect(await count()).toBe(1);
  await clear();

  await shop.register.kill();
  service.control({ faults: [{ path: 'payment/qr', fault: 'drop' }] });
  await openAgain();
  await told();
  // The cashier's word has outlived the power cut, but there is still no news from the bank, so
  // the sale has not been sent.
  expect(sales()).toBe(before);
  service.control({ faults: [] });
  await page.keyboard.press('Control+F5');
  await page.getByText('QR-код оплатил 179,00, чек готов: Масло').waitFor();
  await seeSoldByCode(before);
});

it('takes the next customer’s cash while a QR code is being cancelled, and none from the one who has paid it and comes back', async () => {
  const before = sales();
  await payLostCode('silence');
  await at('qr-payment-status').waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await clear();
  await scan(page, barcode('Гречка'));
  await payCash(page);
  // The receipt of the unpaid code was cleared, so the next customer's payment must not be
  // disturbed by news of it.
  expect(await page.getByText('не удалось отменить').count()).toBe(0);

  await scan(page, barcode('Масло сливочное'));
  await at('receipt-item').getByText('Масло сливочное').waitFor();
  await page.keyboard.press('Control+Enter');
  await press('Да, заплатил');
  await at('receipt-item').waitFor({ state: 'detached' });
  service.control({ faults: [] });
  await page.keyboard.press('Control+F5');
  await page.getByText('QR-код оплатил 179,00, чек готов: Масло').waitFor();
  // The buckwheat sold for cash comes on top of `before`, and the sale by code is the one after
  // it.
  await seeSoldByCode(before + 1);
});

it('shows no second QR code before somebody knows what became of the first', async () => {
  const before = sales();
  await loseCode();
  await press('QR-код');
  const question = page.getByRole('dialog', { name: 'Заплатил ли покупатель 179,00 по QR-коду?' });
  await question.waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog', { name: 'Оплата по QR-коду' }).getByText('Проверьте, не заплатил ли').waitFor();

  service.control({ faults: [] });
  await press('Новый код');
  await press('Понятно');
  await at('payment-thanks').getByText('по QR-коду').waitFor();
  // The request for a new code found the first one paid, so the service was never asked to make a
  // second. This relies on the codes having been cleared by earlier scenarios.
  expect(service.qrPayments.size).toBe(1);
  await seeSoldByCode(before);
});

it('lets nobody wait for a QR code that was left open, and has the cashier say what its money is for', async () => {
  const before = sales();
  await askForMoney();
  await press('QR-код');
  await vi.waitFor(() => expect(service.qrPayments.size).toBe(1));
  await vi.waitFor(async () => expect(await at('qr-payment-status').textContent()).toBe('Ждём оплату'));
  await shop.register.kill();
  const [paymentId] = [...service.qrPayments.keys()];
  service.control({ qr: { paymentId: paymentId!, status: 'SUCCESS' } });
  // It takes each request about codes and answers none.
  service.control({ faults: [{ path: 'payment/qr', delay: FOREVER }] });
  await openAgain();
  // The next customer takes the same; the money of this one belongs to the receipt that waits.
  await askForMoney();
  await page.keyboard.press('Enter');
  await at('payment-thanks').getByText('Оплачено 179,00').waitFor();
  await page.keyboard.press('Enter');

  await shop.register.stop();
  service.control({ faults: [] });
  await openAgain();
  await page.getByRole('dialog', { name: 'По QR-коду заплатили 179,00' }).waitFor();
  await press('Вернуть деньги');
  // Looked up anew at each call, since the debt is checked on both sides of a restart: closing the
  // window does not settle it, and the register asks again.
  const owed = () => page.getByRole('dialog', { name: 'Верните покупателю 179,00' });
  await owed().waitFor();
  await page.keyboard.press('Escape');
  await shop.register.stop();
  await openAgain();
  await owed().waitFor();
  await page.keyboard.press('Enter');
  await press('Деньги возвращены');
  await press('Наличными из кассы');
  await openPage(page, 'История');
  await page.getByText('Возврат оплаты').first().waitFor();
  await page.keyboard.press('Escape');
  // The cash sale is the one that counts. The money of the code was given back, so no sale came of
  // it.
  await vi.waitFor(() => expect(sales()).toBe(before + 1));

  // The service refuses the cash-in, so its document stays unsent, and signing out has to warn of
  // it. No scenario follows that would need the fault lifted.
  service.control({ faults: [{ path: ServicePath.cashIn, status: 500 }] });
  await openPage(page, 'Смена');
  await at('cash-in-button').click();
  await at('amount-input').fill('200');
  await at('description-input').fill('Размен');
  await press('Сохранить');
  // A trial click checks that the button can be pressed without pressing it, which waits for the
  // form above it to go.
  await at('cash-out-button').click({ trial: true });
  await page.keyboard.press('Control+q');
  await at('menu-logout').click();
  await at('logout-warning').getByText('1 документ').waitFor();
});
