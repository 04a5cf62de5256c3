import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import {
  chooseBuyer,
  chooseInMenu,
  editNewest,
  giveDiscount,
  openPage,
  payCash,
  scan,
  signIn,
  spendPoints,
} from './cashier.ts';
import { waitForService } from './register.ts';
import { openShop } from './shop.ts';

const shop = await openShop();
afterAll(shop.close);
const { service, at, gone, good, paper, press, see, shows, type } = shop;
const page = await shop.start();
await signIn(page, { store: 'вокзал' });

const rows = () => at('counterparty-list').locator('tbody tr').allTextContents();
const butter = () => good('Масло сливочное').barcodes[0]!;
const customer = (name: string) => service.shop.customers.rows().find((row) => row.name.includes(name))!;
const lastSale = () => service.documents.all(ServicePath.sale).at(-1)!.body;
const lastReceipt = () => paper().split('ИТОГ').at(-1)!;
/** The next code that a buyer gets on his telephone: its field may be there before. */
async function nextCode() {
  const [code] = await vi.waitFor(() => {
    expect(service.sentCodes).not.toHaveLength(0);
    return service.sentCodes.splice(0);
  });
  return code!;
}

it('creates a buyer by a code in the middle of a sale, and spends his points by another', async () => {
  service.control({ confirmBySms: true });
  await scan(page, Array(4).fill(butter()));
  await shows('receipt-total', '716,00');

  await press('F3');
  await type('9161234567');
  await page.getByText('Никого не нашли').waitFor();
  await press('Enter');
  await at('create-counterparty').waitFor();
  await type('Новикова');
  await press('Enter');
  await at('sms-code').waitFor();
  await type('0000');
  await press('Enter');
  await page.getByText('Код не подошёл').waitFor();
  await type(await nextCode());
  await press('Enter');
  await at('buyer').getByText('Новикова').waitFor();

  await spendPoints(page, 100);
  await at('sms-code').waitFor();
  await at('sms-code').fill(await nextCode());
  await press('Enter');
  await shows('receipt-total', '616,00');

  await scan(page, butter());
  await shows('receipt-total', '895,00');
  await press('Control+Enter');
  await shows('payment-due', '795,00');
  // What the payment shows of the buyer has its keys there, too.
  for (const [key, window] of [
    ['F3', 'counterparty-search'],
    ['F7', 'bonus-view'],
  ] as const) {
    await press(key);
    await at(window).waitFor();
    await press('Escape');
    await at(window).waitFor({ state: 'detached' });
    await shows('payment-due', '795,00');
  }
  await press('Enter');
  await at('payment-thanks').getByText('Оплачено 795,00').waitFor();
  await vi.waitFor(() => expect(service.documents.all(ServicePath.sale)).toHaveLength(1));
  expect(lastSale()).toMatchObject({ sum: 79_500, cash: 79_500, bonus: { spent: 100 } });
  expect(lastReceipt()).toContain('795.00');
  expect(customer('Новикова').bonus!.balance).toBe(200);
});

it('finds a buyer by the plain digits of his telephone, whichever way the service writes it', async () => {
  await press('F3');
  await type('89000000005');
  await vi.waitFor(async () => expect(await rows()).toEqual([expect.stringContaining('Дмитриева')]));
  // A taxpayer's number is no telephone.
  await press('Control+a');
  await type('850101300123');
  await page.getByText('Никого не нашли').waitFor();
  await press('Enter');
  await at('create-counterparty').waitFor();
  expect(await at('counterparty-phone').inputValue()).toBe('');
  await press('Escape');
  await at('create-counterparty').waitFor({ state: 'detached' });
  await press('Escape');
  await at('counterparty-search').waitFor({ state: 'detached' });
});

it('finds and creates buyers without the service, and tells it of a new one once', async () => {
  service.control({ confirmBySms: false, faults: [{ fault: 'drop' }] });
  await scan(page, butter());
  await scan(page, '2000000005');
  await at('buyer-points').getByText('баллы не начислятся').waitFor();
  await press('F3');
  await page.getByText('Нет связи с сервисом. Ищем').waitFor();
  await type('8 900 000-00-05');
  await vi.waitFor(async () => expect(await rows()).toEqual([expect.stringContaining('Дмитриева')]));
  await type('99');
  await page.getByText('Никого не нашли').waitFor();
  await press('Enter');
  await at('create-counterparty').waitFor();
  await type('Кузьмин');
  await press('Tab', 'Tab', 'Tab');
  await type('89161112233');
  await press('Enter');
  await at('buyer').getByText('Кузьмин').waitFor();
  await press('Control+Enter');
  await shows('payment-due', '179,00');
  await press('Enter');
  await at('payment-thanks').waitFor();

  service.control({ faults: [] });
  await press('Control+F5');
  await vi.waitFor(() => {
    const told = service.shop.customers.rows().filter(({ name }) => name === 'Кузьмин');
    expect(told).toEqual([expect.objectContaining({ phone: '89161112233', id: lastSale().counterpartyId })]);
  });
});

it('knows a buyer by the card that is scanned, and gives him his discount', async () => {
  await scan(page, butter());
  await scan(page, '2000000002');
  await at('buyer').getByText('Белов').waitFor();
  await press('Control+Enter');
  await shows('payment-due', '170,05');
  await press('Enter');
  await at('payment-thanks').waitFor();
});

it('adds the same product from the list to its row, whatever discount the buyer gets', async () => {
  const { name } = good('Масло сливочное');
  await press('Enter');
  await at('payment-thanks').waitFor({ state: 'detached' });
  await chooseBuyer(page, 'Белов');
  for (const quantity of [1, 2]) {
    await at('searchbar').fill(name);
    await press('Enter');
    await shop.holds(`${quantity} ${name}`);
  }
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await at('receipt-item').waitFor({ state: 'detached' });
});

it('knows him also while a window asks for a product’s code', async () => {
  await at('searchbar').fill('Ботинки «Тропа»');
  await press('Enter');
  await page.getByRole('dialog').waitFor();
  await scan(page, '2000000001');
  await see('Покупатель в чеке: Абрамова');
  expect(await page.getByText('Некорректный формат').count()).toBe(0);
  await page.getByText('Покупатель в чеке').waitFor({ state: 'detached' });
  await press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await at('buyer').getByText('Абрамова').waitFor();
  await press('F3');
  await at('counterparty-clear').waitFor();
  await press('Control+Delete');
  await at('buyer').getByText('Абрамова').waitFor({ state: 'detached' });
});

it('gives back the agreed discounts that the service has dropped, and names no sum before it has reckoned', async () => {
  await scan(page, butter());
  await shows('receipt-total', '179,00');
  await editNewest(page);
  await at('discount-input').fill('10');
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await shows('receipt-total', '161,10');
  await giveDiscount(page, '10');
  await shows('receipt-total', '144,99');
  await chooseInMenu(page, 'Отложить чек');
  await openPage(page, 'Отложенные');
  await at('deferred-receipt-item').waitFor();
  await press('Enter');
  await shows('receipt-total', '144,99');
  await press('F4');
  await at('discount-input').waitFor();
  await type('7');
  await scan(page, '2000000001');
  await see('Скидка снята');
  await see('Сумма до скидок');
  await shows('receipt-total', '179,00');
  await press('F3');
  await at('counterparty-clear').waitFor();
  await press('Control+Delete');
  await shows('receipt-total', '144,99');
  await gone('Скидка снята');
  await see('Прежняя скидка снова действует');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await press('F4');
  await shows('total-pay', 'Сумма чека 161,10');
  expect(await at('discount-input').inputValue()).toBe('10');
  await press('Escape');
  await payCash(page);

  await openPage(page, 'История');
  await at('history-operation-row').first().click();
  await at('operation-position').getByText('Скидка 34,01').waitFor();
  await press('Escape');
  await openPage(page, 'Продажа');
});

it('does without a buyer by the key that says so, and leaves the selected row alone, also behind the menu', async () => {
  await scan(page, butter());
  await chooseBuyer(page, 'Белов');
  await press('ArrowRight', 'F3');
  await at('counterparty-clear').waitFor();
  await press('Control+Delete');
  await at('counterparty-search').waitFor({ state: 'detached' });
  expect(await at('buyer').textContent()).toContain('Покупатель');
  await shop.holds(`1 ${good('Масло сливочное').name}`);
  await press('ArrowRight', 'F6');
  await page.getByRole('menu').waitFor();
  await press('Delete', 'Escape');
  await page.getByRole('menu').waitFor({ state: 'detached' });
  await shop.holds(`1 ${good('Масло сливочное').name}`);
  await payCash(page);
});

it('waits for the buyer of a card that is looked up slowly, and gives him to no other receipt', async () => {
  await press('Enter');
  service.control({ faults: [{ path: 'entity/counterparty', delay: 2500 }] });
  await scan(page, butter());
  await scan(page, '2000000001');
  await page.getByText('Узнаём скидку и баллы').waitFor();
  await press('Control+Enter');
  await shows('payment-due', '170,05');

  // One more card in the open payment.
  await scan(page, '2000000002');
  await page.getByText('Покупатель найден').waitFor();
  await press('Control+Enter');
  await shows('payment-due', '170,05');
  await at('buyer').getByText('Белов').waitFor();
  await at('pay-qr').click();
  await at('qr-payment-status').getByText('Ждём оплату').waitFor();
  await scan(page, '2000000001');
  await page.getByText('карта покупателя в него не войдёт').waitFor();
  const [paymentId] = service.qrPayments.keys();
  service.control({ qr: { paymentId: paymentId!, status: 'SUCCESS' } });
  await at('payment-thanks').waitFor();

  await scan(page, butter());
  await scan(page, '2000000001');
  await at('buyer').getByText('Абрамова').waitFor();
  await chooseInMenu(page, 'Отложить чек');
  await at('receipt-item').waitFor({ state: 'detached' });
  await openPage(page, 'Отложенные чеки');
  await page.getByRole('button', { name: 'Продолжить чек' }).click();
  await at('buyer').getByText('Абрамова').waitFor();
  await press('Control+Enter');
  await shows('payment-due', '170,05');
  await press('Enter');
  await at('payment-thanks').waitFor();

  await scan(page, butter());
  await scan(page, '2000000001');
  await at('buyer').getByText('Абрамова').waitFor();
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await scan(page, butter());
  await page.waitForTimeout(3000);
  expect(await at('buyer').textContent()).toContain('Покупатель');
  await shows('receipt-total', '179,00');
  service.control({ faults: [] });
  await press('Control+Enter');
  await shows('payment-due', '179,00');
  await press('Enter');
  await at('payment-thanks').waitFor();
});

it('tells in the payment that the sum has changed, where the service is silent', async () => {
  await scan(page, butter());
  await scan(page, '2000000002');
  await at('buyer').getByText('Белов').waitFor();
  await shows('receipt-total', '179,00');
  service.control({ faults: [{ fault: 'silence' }] });
  await press('Control+Enter');
  await shows('payment-due', '170,05');
  await at('payment-advice').getByText('Было 179,00, теперь 170,05: сервис не отвечает').waitFor();
  await at('buyer-points').getByText('баллы не начислятся').waitFor();
  await press('Enter');
  await at('payment-thanks').waitFor();

  // The requests have told, long before the next regular check.
  await at('connection').getByText('Нет связи').waitFor();
  const putBack = await waitForService(page);
  await press('F3');
  await at('counterparty-list').getByText('Белов').waitFor();
  await putBack();
  service.control({ faults: [] });
  await type('Белов');
  await page.getByText('На связи').waitFor();
  await press('Escape');
  await at('counterparty-search').waitFor({ state: 'detached' });
});

it('brings his points to a buyer who was named while the service was away', async () => {
  service.control({ faults: [{ status: 503 }] });
  await scan(page, butter());
  await giveDiscount(page, '10');
  await chooseBuyer(page, 'Белов');
  // Long before the next regular check.
  await at('connection').getByText('Нет связи').waitFor();
  await at('buyer-points').getByText('За эту покупку баллы не начислятся').waitFor();
  service.control({ faults: [] });
  await page.evaluate('doOnline()');
  await at('buyer-bonus').waitFor();
  // What the customer was promised stays until the cashier takes it back.
  await at('buyer-points').getByText('Со скидкой на чек баллы не начислятся').waitFor();
  await shows('receipt-total', '153,04');
  await giveDiscount(page, '0');
  await at('buyer-points').getByText('баллы не начислятся').waitFor({ state: 'detached' });
  await press('Control+Enter');
  await shows('payment-due', '170,05');
  await press('Enter');
  await at('payment-thanks').waitFor();
  await vi.waitFor(() => expect(lastSale().bonus?.earned).toBeGreaterThan(0));

  // Away for a moment, and no check has noticed that.
  service.control({ faults: [{ fault: 'drop' }] });
  await scan(page, [butter(), '2000000002']);
  await at('buyer-points').getByText('За эту покупку баллы не начислятся').waitFor();
  service.control({ faults: [] });
  await press('Control+Enter');
  await at('bonus-to-earn').waitFor();
  await press('Enter');
  await at('payment-thanks').waitFor();
});

it('spends the points of nobody but the buyer who has agreed, and tells that they stay where the service is silent', async () => {
  await scan(page, Array(2).fill(butter()));
  await scan(page, '2000000001');
  await at('buyer').getByText('Абрамова').waitFor();
  await spendPoints(page, 42);
  await at('bonus-view').getByText('-42 балла').waitFor();
  // The next customer is in a hurry.
  await scan(page, '2000000002');
  await at('bonus-view').getByText('Белов').waitFor();
  await page.getByRole('radio', { name: 'Начислить', checked: true }).waitFor();
  await press('Escape');
  await at('buyer-points').getByText('+').waitFor();

  await spendPoints(page, 42);
  await at('bonus-view').getByText('-42 балла').waitFor();
  await at('bonus-submit').click();
  await at('buyer-points').getByText('-42 балла').waitFor();
  service.control({ faults: [{ fault: 'silence' }] });
  await scan(page, butter());
  await press('Control+Enter');
  await shows('payment-due', '510,15');
  await at('buyer-points').getByText('42 балла не спишутся').waitFor();
  await press('Enter');
  await at('payment-thanks').waitFor();
  service.control({ faults: [] });
  await page.evaluate('doOnline()');
  await page.getByText('На связи').waitFor();
});

it('waits once for a silent service, not in each search', async () => {
  service.control({ faults: [{ fault: 'silence' }] });
  await press('F3');
  await page.getByText('Нет связи с сервисом. Ищем').waitFor();
  const putBack = await waitForService(page);
  await type('Белов');
  await vi.waitFor(async () => expect(await at('counterparty-list').locator('tbody tr').count()).toBe(1));
  await putBack();
  service.control({ faults: [] });
  await press('Escape');
  await at('counterparty-search').waitFor({ state: 'detached' });
  await page.evaluate('doOnline()');
  await page.getByText('На связи').waitFor();
});

it('asks for the code also when the service has come back during the search', async () => {
  service.control({ confirmBySms: true, faults: [{ fault: 'drop' }] });
  await press('F3');
  await page.getByText('Нет связи с сервисом. Ищем').waitFor();
  await type('Зимина');
  await page.getByText('Никого не нашли').waitFor();
  service.control({ faults: [] });
  await press('Enter');
  await at('create-counterparty').waitFor();
  await press('Tab', 'Tab', 'Tab');
  await type('89162223344');
  await press('Enter');
  await at('sms-code').waitFor();
  await type(await nextCode());
  await press('Enter');
  await at('buyer').getByText('Зимина').waitFor();
  service.control({ confirmBySms: false });
});

it('takes goods back from a buyer with points; the points of the purchase go too', async () => {
  const { balance } = customer('Гусев').bonus!;
  await at('connection').getByText('На связи').waitFor();
  await scan(page, Array(2).fill(butter()));
  await chooseBuyer(page, '00-04', 'Гусев');
  await press('Control+Enter');
  await shows('payment-due', '358,00');
  await press('Escape');
  await at('points-menu').click();
  await page.getByText('Вернуть товар').click();
  await page.getByRole('button', { name: 'Вернуть эти товары' }).click();
  await page.getByText('К возврату').waitFor();
  await press('Control+Enter');
  // Others have paid another sum for it.
  await page.getByRole('dialog', { name: 'Возврат по этому чеку?' }).waitFor();
  await press('Escape');
  await shows('payment-due', '358,00');
  await press('Enter');
  await at('payment-thanks').waitFor();
  await vi.waitFor(() => expect(service.documents.all(ServicePath.salesReturn)).toHaveLength(1));
  expect(customer('Гусев').bonus!.balance).toBe(balance - 17);
});

it('gives back the price that was typed, whatever discount the product or its buyer has', async () => {
  const setPrice = async (price: string) => {
    await editNewest(page);
    const before = await at('price').inputValue();
    await at('price').fill(price);
    await at('total-edit-amount').getByText(price).waitFor();
    await press('Enter');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    return before;
  };
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  await scan(page, good('Чай').barcodes[0]!);
  await at('receipt-item').waitFor();
  const own = await setPrice('9,50');
  await scan(page, '2000000001');
  await at('buyer').getByText('Абрамова').waitFor();
  await press('Control+Enter');
  await shows('payment-due', '9,50');
  await press('Escape');
  await setPrice('8,50');
  await press('Control+Enter');
  await shows('payment-due', '8,50');
  await press('Escape');
  await setPrice(own);
  await press('Control+Enter');
  await shows('payment-due', own);
  await press('Enter');
  await at('payment-thanks').waitFor();
});

it('spends no point twice while the first sale is on its way to the service', async () => {
  service.control({ confirmBySms: false, faults: [{ path: ServicePath.sale, fault: 'drop' }] });
  const told = () => service.documents.all(ServicePath.sale).length;
  const before = told();
  for (const [points, spent] of [
    [900, 900],
    [undefined, 75],
  ] as const) {
    await scan(page, Array(12).fill(butter()));
    await scan(page, '2000000010');
    await at('buyer').getByText('Ковалёв').waitFor();
    await spendPoints(page, points);
    await at('bonus-view').getByText(`-${spent} балл`).waitFor();
    await at('bonus-submit').click();
    await at('buyer-points').getByText(`-${spent} балл`).waitFor();
    await payCash(page);
  }
  expect(told()).toBe(before);

  service.control({ faults: [] });
  await press('Control+F5');
  await vi.waitFor(() => expect(told()).toBe(before + 2));
  expect(customer('Ковалёв').bonus!.balance).toBe(0);
});

it('refuses a buyer whose tax number the receipt could not bear', async () => {
  await openPage(page, 'Настройки');
  await page.getByRole('tab', { name: 'Фискальный регистратор' }).click();
  await page.getByText('Печатать на чеке покупателя и его ИНН').click();
  await openPage(page, 'Продажа');
  service.shop.customers.change(customer('Кафе').id, { inn: '7712345672' });
  await press('F3');
  await type('Кафе');
  await press('Enter');
  await page.getByText('В карточке покупателя неверный ИНН').waitFor();
  expect(await at('buyer').textContent()).toContain('Покупатель');
});
