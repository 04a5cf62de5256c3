/*
 * Drives one cash register page in a browser through sales on credit, debt repayments, advances
 * and a return, then checks the screen, the printed paper and what the service recorded. One shop
 * with its service, card terminal and page is opened once and shared, so the tests depend on their
 * order: debts, the terminal's charged total, the drawer sum, operation numbers and even an open
 * screen carry over from one to the next. Units differ by place: customer debts, terminal charges
 * and the return document count hundredths (71_600 is 716,00), while repayment and advance
 * documents hold decimal amounts (1500.5).
 */
import type { Locator } from 'playwright';
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { chooseBuyer, chooseInMenu, leave, openDebt, openPage, scan, signIn, walkTo } from './cashier.ts';
import { failNext, LOOK } from './register.ts';
import { openShop } from './shop.ts';

const shop = await openShop({ hasCardTerminal: true });
afterAll(shop.close);
const { service, terminal, at, good, paper, press, shows, type } = shop;
// Set before the page starts, so the menu item is already allowed when the first test looks for
// it.
service.control({ features: { isAdvancePaymentEnabled: { active: true } } });
const page = await shop.start();
await signIn(page);

it('offers an advance as soon as the service has allowed it', async () => {
  await press('F6');
  await page.getByRole('menuitem', { name: 'Внести аванс' }).waitFor();
  await press('Escape');
});

const tabTo = (control: string | Locator) => walkTo(typeof control === 'string' ? at(control) : control);

/**
 * Reads the rows anew on every call, so a polled debt is the current one. With no matching
 * customer the result is undefined despite the assertion, and reading its debt throws.
 */
const customer = () => service.shop.customers.rows().find(({ name }) => name.startsWith('Егоров'))!;

it('sells on credit, and takes the debt back in cash and by card, once', async () => {
  const [barcode] = good('Масло сливочное').barcodes;
  await scan(page, Array(4).fill(barcode));
  await shows('receipt-total', '716,00');
  await chooseBuyer(page, 'Егоров');
  await press('Control+Enter');
  // The first pass declines and the second accepts. Both expect a resulting debt of 716,00 (four
  // packs at 179,00), so declining must leave nothing recorded and the payment still open.
  for (const answer of ['Не записывать', 'Записать в долг']) {
    await tabTo('pay-debt');
    await press('Enter');
    const question = page.getByRole('dialog', { name: 'Записать в долг?' });
    await question.getByText(/Егоров.*: 716,00, весь долг станет 716,00/).waitFor();
    await tabTo(question.getByRole('button', { name: answer }));
    await press('Enter');
    await question.waitFor({ state: 'detached' });
  }
  await at('payment-thanks').getByText('Записано в долг 716,00').waitFor();
  await vi.waitFor(() => expect(customer().debt).toBe(71_600));
});

it('gives no cash for goods that were never paid for without asking', async () => {
  await press('Enter');
  await chooseInMenu(page, 'Вернуть товар');
  await scan(page, good('Масло сливочное').barcodes.slice(0, 1));
  await chooseBuyer(page, 'Егоров');
  await press('Control+Enter');
  await page.getByRole('dialog', { name: 'Покупатель должен 716,00' }).waitFor();
  await page.getByRole('button', { name: 'Не возвращать' }).click();
  // The count below doesn't wait for anything, so the goods have to be back on screen before the
  // absence of a payment means something.
  await at('receipt-item').waitFor();
  expect(await at('payment-due').count()).toBe(0);
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await at('receipt-item').waitFor({ state: 'detached' });
});

/** What the register has printed of the newest receipt's money. */
function printed() {
  // Everything after the last total belongs to the newest receipt, and the rest of the total's own
  // line is dropped. The optional prefix in the pattern lets the cashless line match as well as
  // the cash one, and the padding before the equals sign is removed, giving entries such as
  // НАЛИЧНЫМИ=300.00.
  const [, ...lines] = paper().split('ИТОГ').at(-1)!.split('\n');
  return lines.flatMap((line) => /^(\S*НАЛИЧНЫМИ|СДАЧА) +=\S+/.exec(line)?.[0].replace(/ +/, '') ?? []);
}

/** The register can't reach the service until this is called. */
function cutOff() {
  // The caller has to run the returned function, or the tests that follow stay disconnected.
  // Faults are lifted before the key press, since anything requested earlier would still be
  // dropped.
  service.control({ faults: [{ fault: 'drop' }] });
  return async () => {
    service.control({ faults: [] });
    await press('Control+F5');
  };
}
/** Nothing arrives twice. */
async function arrived(path: string) {
  // Demands exactly one document on this path since the shop opened, so it suits only the first of
  // its kind; later repayments are read from the end of the list instead. The arrivals count then
  // catches the same document being sent twice.
  await vi.waitFor(() => expect(service.documents.all(path)).toHaveLength(1));
  const { body, arrivals } = service.documents.all(path)[0]!;
  expect(arrivals).toBe(1);
  return body;
}

it('takes a debt back in cash and by card, once, through a held key, a lost answer and without the service', async () => {
  service.shop.customers.change(customer().id, { debt: 100_000 });
  await press('Control+F5');
  await openDebt(page, 'Егоров');
  // The terminal loses one answer, which is what brings up the question whether the card was
  // charged.
  terminal.control({ lose: 1 });
  const reconnect = cutOff();
  await press('Enter');
  await tabTo('debt-payment-mixed');
  await press('Enter');
  await at('pay-mixed-cash').waitFor();
  await type('300');
  const holdEnter = async () => {
    // Repeated downs with no up between them reach the page as auto-repeat, as from a key that is
    // held. Only the first after a release is a fresh press.
    for (let repeat = 0; repeat < 30; repeat++) await page.keyboard.down('Enter');
  };
  await holdEnter();
  await page.getByRole('dialog', { name: 'Списались ли с карты 700,00?' }).waitFor();
  // The key has been down since before the question appeared, so these repeats must not answer it;
  // the button is still expected below. After the release, one fresh press confirms, and its
  // repeats must not dismiss the success screen either.
  await holdEnter();
  await page.keyboard.up('Enter');
  await tabTo(page.getByRole('button', { name: 'Да, прошла' }));
  await holdEnter();
  await at('debt-payment-success').waitFor();
  await holdEnter();
  await page.keyboard.up('Enter');
  await shows('title-modal', 'Оплачено 1 000,00');
  // Of the 1000,00 owed, 300 is cash, which leaves 700,00 for the card. A second charge caused by
  // the held key or the lost answer would show up in the terminal's total.
  expect([terminal.charged(), printed()]).toEqual([70_000, ['НАЛИЧНЫМИ=300.00', 'БЕЗНАЛИЧНЫМИ=700.00']]);
  await leave(at('debt-payment-success'));

  // While the service can't tell, nobody asks for it again.
  await press('F3');
  await type('Егоров');
  await vi.waitFor(async () => {
    // One matcher in the array also means exactly one row. The amount is written with a no-break
    // space because a plain one would never match, and the negative check would then pass whatever
    // the row showed.
    expect(await at('counterparty-list').locator('tbody tr').allTextContents()).toEqual([
      expect.not.stringContaining('1\u00a0000,00'),
    ]);
  });
  await press('Escape');
  await reconnect();
  expect(await arrived(ServicePath.debtRepayment)).toMatchObject({ sum: 1000, cashSum: 300, noCashSum: 700 });
  expect(customer().debt).toBe(0);

  await openPage(page, 'История');
  await page.getByText('Погашение долга').waitFor();
  await press('ArrowDown', 'Enter');
  await shows('debt-repayment-info-cash', 'Наличными300,00');
  await shows('debt-repayment-info-card', 'Картой700,00');
  await press('Escape');
  await openPage(page, 'Смена');
  // Only the cash part of the repayment reaches the drawer.
  await shows('drawer-sum', '300,00');
  await openPage(page, 'Продажа');
});

it('takes off a debt what a silent terminal has charged for it, once that answers', async () => {
  service.shop.customers.change(customer().id, { debt: 50_000 });
  // The first pass pays 100 of 500,00 normally. The second types no amount, so the remaining
  // 400,00 is charged, and it breaks off before the success screen because the terminal is mute.
  for (const isSilent of [false, true]) {
    await openDebt(page, 'Егоров');
    if (isSilent) terminal.control({ lose: 1, mute: 100 });
    else await type('100');
    await press('Enter');
    await tabTo('debt-payment-card');
    await press('Enter');
    if (isSilent) break;
    await at('debt-payment-success').waitFor();
    await leave(at('debt-payment-success'));
    await vi.waitFor(() => expect(customer().debt).toBe(40_000));
  }
  await page.getByRole('dialog', { name: 'Списались ли с карты 400,00?' }).waitFor();
  await press('Escape');
  await page.getByText('касса спишет долг, когда терминал ответит').waitFor();
  // Closes the screens from the top down, so the terminal answers when the payment is no longer
  // open and nobody has answered the question.
  for (const shown of ['debt-payment', 'counterparty-list']) {
    await press('Escape');
    await at(shown).waitFor({ state: 'detached' });
  }
  terminal.control({ mute: 0 });
  await page.getByText('чек готов: Егоров').waitFor();
  await vi.waitFor(() => expect(customer().debt).toBe(0));
  // The total runs across tests: 700,00 from the mixed repayment, then 100,00 and 400,00 here.
  expect(terminal.charged()).toBe(120_000);
});

it('takes an advance with change while the service is away', async () => {
  const reconnect = cutOff();
  await chooseInMenu(page, 'Внести аванс');
  await at('input-sum-advance').waitFor();
  await type('1500,50');
  await press('Enter');
  await at('advance-cash').waitFor();
  await type('2000');
  await shows('advance-change', 'Сдача 499,50');
  await press('Enter');
  await at('advance-deposit-success').getByText('Сдача 499,50').waitFor();
  // Unlike a debt repayment, the paper shows the advance itself, not the 2000 handed over, and has
  // no change line.
  expect(printed()).toEqual(['НАЛИЧНЫМИ=1500.50']);
  await leave(at('advance-deposit-success'));
  await reconnect();
  // The tax is contained in the sum: 1500.50 × 20 / 120 = 250.083…, rounded to 250.08.
  expect(await arrived(ServicePath.advancePayment)).toMatchObject({ cashSum: 1500.5, vat: 20, vatSum: 250.08 });
  await openPage(page, 'Смена');
  // 300,00 from the mixed repayment plus 1500,50 kept from the advance; the change is not counted.
  await shows('drawer-sum', '1 800,50');
  await at('shift-stat-deposit').getByText('1 500,50').first().waitFor();
});

it('finds a receipt by the number on its paper, where a sale on credit before it had none', async () => {
  await openPage(page, 'История');
  await type('1-4');
  await page.getByText('Найдено за всё время').waitFor();
  const names = () => at('history-operation-row').allTextContents();
  // Both match 1-4, the repayment by its own number and the advance by the one on its paper. The
  // sale on credit took an operation number but no paper number, so paper numbers run one behind.
  await vi.waitFor(async () => expect(await names()).toEqual(['Предоплата № 1-5', 'Погашение долга № 1-4']));
  await press('ArrowDown', 'Enter');
  await at('operation-view').getByText('Номер на бумажном чеке').waitFor();
  expect(await at('operation-view').textContent()).toContain('Номер на бумажном чеке№ 1-4');
});

it('prints what the buyer has given for his debt, and the change, and names him to nobody after him', async () => {
  await press('Escape');
  await at('operation-view').waitFor({ state: 'detached' });
  await openPage(page, 'Продажа');
  service.shop.customers.change(customer().id, { debt: 2_000_055 });
  await chooseBuyer(page, 'Егоров');
  await openDebt(page, 'Егоров');
  await press('Enter');
  await at('pay-cash-input').waitFor();
  await type('25000');
  await press('Enter');
  await at('debt-payment-success').waitFor();
  // The debt is 20 000,55, so 25 000 leaves 4999,45 in change. The paper names the money given,
  // while the document sent to the service holds only the part kept.
  expect(printed()).toEqual(['НАЛИЧНЫМИ=25000.00', 'СДАЧА=4999.45']);
  await leave(at('debt-payment-success'));
  // This buyer was chosen for the sale before the debt was opened, and must not stay on it for the
  // next customer.
  await at('buyer').getByText('Егоров').waitFor({ state: 'detached' });
  await vi.waitFor(() => expect(service.documents.all(ServicePath.debtRepayment).at(-1)!.body.cashSum).toBe(20_000.55));
});

it('subtracts a repayment once that the service has counted, though its answers are lost', async () => {
  service.shop.customers.change(customer().id, { debt: 100_000 });
  await openDebt(page, 'Егоров');
  await type('300');
  service.control({ faults: [{ path: 'entity/debtrepayment', fault: 'lost', times: 2 }] });
  await press('Enter');
  await at('pay-cash-input').waitFor();
  await press('Enter');
  await at('debt-payment-success').waitFor();
  await leave(at('debt-payment-success'));
  await vi.waitFor(() => expect(customer().debt).toBe(70_000));
  await press('F3');
  await type('Егоров');
  // The service has already taken 300 off the 1000,00. Subtracting the unanswered repayment again
  // would show 400,00.
  await at('counterparty-list').getByText('700,00').waitFor();
});

it('tells in a line of a debt that is paid while the next customer’s goods lie there', async () => {
  await press('Escape');
  await openDebt(page, 'Егоров');
  await failNext(page, { operation: 'receipt', error: 'OutOfPaperException' });
  await press('Enter');
  await tabTo('debt-payment-card');
  await press('Enter');
  await at('payment-unfinished').waitFor();
  await page.waitForTimeout(LOOK);
  await press('Escape');
  await at('payment-unfinished').waitFor({ state: 'detached' });
  await scan(page, good('Хлеб').barcodes[0]!);
  await shop.holds(`1 ${good('Хлеб').name}`);
  await press('Control+Enter');
  await at('last-paid').getByText('700,00').waitFor();
  await at('payment-thanks').waitFor({ state: 'detached' });
  // The same check as before the debt was finished: completing it must neither clear nor sell the
  // bread on the receipt.
  await shop.holds(`1 ${good('Хлеб').name}`);
});

it('takes goods on credit back from the history once their debt is paid, also while others are owed for', async () => {
  await vi.waitFor(() => expect(customer().debt).toBe(0));
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  // A new debt for bread makes the register ask again at the return, although the butter has been
  // paid for.
  await scan(page, good('Хлеб').barcodes.slice(0, 1));
  await chooseBuyer(page, 'Егоров');
  await press('Control+Enter');
  await tabTo('pay-debt');
  await press('Enter');
  await tabTo(page.getByRole('button', { name: 'Записать в долг' }));
  await press('Enter');
  await leave(at('payment-thanks'));
  await openPage(page, 'История');
  await type('716');
  await page.getByText('Найдено за всё время').waitFor();
  await press('ArrowDown', 'Enter');
  await tabTo(page.getByRole('button', { name: 'Оформить возврат' }));
  await press('Enter');
  await at('sales-return').waitFor();
  await press('Space', 'Control+Enter');
  await page.getByRole('dialog', { name: 'Покупатель должен' }).waitFor();
  await page.getByRole('button', { name: 'Товары оплачены, вернуть' }).click();
  await at('payment-thanks').waitFor();
  // The debt was paid with 300 in cash and 700 by card.
  expect(await arrived(ServicePath.salesReturn)).toMatchObject({ noCash: 70_000, cash: 1600 });
});
