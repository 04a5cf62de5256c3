/*
 * Plays one trading day at a till, from the first sign-in to the closing of the shift, mostly by
 * keyboard and scanner. All tests share one shop and one page, and each goes on from the screen,
 * drawer and receipts that the one before has left, so they can be neither reordered nor run
 * alone. Every sum taken or paid out on the way counts in the last test, which compares drawer,
 * printed report, card terminal, service and history.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import {
  chooseBuyer,
  chooseInMenu,
  leave,
  openDebt,
  openPage,
  payCash,
  returnAll,
  scan,
  sellOrder,
  spendPoints,
  walkTo,
} from './cashier.ts';
import { openShop } from './shop.ts';

const shoes = MARKED_SAMPLES[1]!;

/**
 * With the tutorial unseen, the first test meets its dialogs and must step through them.
 */
const shop = await openShop({ settings: { isTutorialSeen: false } });
afterAll(shop.close);
const { service, terminal, at, documents, good, paper, press, see, shows, type } = shop;
const page = await shop.start();

const scanGood = (...names: string[]) =>
  scan(
    page,
    names.map((name) => good(name).barcodes[0]!),
  );

it('signs in for the first time, learns the keys that matter, and connects terminal and scales', async () => {
  await page.getByLabel('Имя пользователя').waitFor();
  await type('demo');
  await press('Tab');
  await type('demo');
  await press('Enter');
  await page.getByRole('button', { name: 'Садовая' }).waitFor();
  await press('Enter');
  // Each step's own dialog is awaited before Enter, since a key pressed too early would go to the
  // step before.
  for (const step of ['Найдите товар', 'Примите оплату', 'Откройте и закройте смену', 'Спросите']) {
    await page.getByRole('dialog', { name: step }).waitFor();
    await press('Enter');
  }
  await at('tutorial-modal').waitFor({ state: 'detached' });

  await openPage(page, 'Настройки');
  await walkTo(page.getByRole('tab', { name: 'Терминал для карт' }), 'ArrowDown');
  await press('Enter');
  await walkTo(at('vendor-unitodi'));
  await press('Enter');
  await walkTo(at('ip-unitodi'));
  // Selects what the field may already hold, so that the typed port replaces it.
  await press('Tab', 'Control+a');
  await type(terminal.connection.port);
  await press('Enter');
  await walkTo(page.getByRole('button', { name: 'Отключить терминал' }));
  await press('Escape');
  await walkTo(page.getByRole('tab', { name: 'Весы' }), 'ArrowDown');
  await press('Enter');
  await walkTo(page.getByRole('button', { name: 'Подключить весы' }));
  await press('Enter');
  // Real scales answer at their port; those for tries have a hidden button.
  await at('test-scale').dispatchEvent('click');
  await see('massa-k-test, порт test-port');
});

it('opens the shift with a thousand in the drawer', async () => {
  await openPage(page, 'Смена');
  await press('Control+Enter');
  await page.getByRole('dialog').waitFor();
  await type('1000');
  await press('Enter');
  await see('Смена № 1 открыта');
});

it('sells by scan, by weight and by code to a buyer with points, a gift card and cash', async () => {
  await openPage(page, 'Продажа');
  await scanGood('Масло сливочное');
  await at('receipt-item').waitFor();
  await page.keyboard.insertText('Сыр «Российский край»');
  await press('Enter');
  // The weight comes in its own time, so the field is read again and again until it shows 0,353;
  // only then may Enter accept it.
  await vi.waitFor(async () => expect(await at('input-for-weight').inputValue()).toBe('0,353'));
  await press('Enter');
  await at('receipt-item').nth(1).waitFor();
  await scan(page, codeOf(shoes, 'GOOD1'));
  await see('Код проверен');
  // 179,00 for the butter, 264,40 for the cheese, 5 490,00 for the shoes.
  await shows('receipt-total', '5 933,40');

  await chooseBuyer(page, 'Дмитриева');
  await spendPoints(page, 100);
  await at('bonus-view').getByText('-100 баллов').waitFor();
  await press('Enter');
  await at('bonus-view').waitFor({ state: 'detached' });
  // Whole kopecks for each unit leave one to the customer.
  await shows('receipt-total', '5 833,39');

  await press('Control+Enter');
  await walkTo(page.getByRole('button', { name: 'Подарочной картой' }));
  await press('Enter');
  await at('add-giftcard-input').waitFor();
  await type('1001');
  await press('Enter');
  await see('Останется оплатить');
  await press('Enter');
  // The gift card pays 500,00 of 5 833,39, which leaves 5 333,39; from 6 000 in cash, 666,61 goes
  // back as change.
  await shows('payment-due', '5 333,39');
  await type('6000');
  await press('Enter');
  await at('payment-thanks').getByText('666,61').waitFor();
});

it('puts a receipt aside, serves the next customer, and goes on selling without the network', async () => {
  await scanGood('Гречка', 'Батон');
  await at('receipt-item').nth(1).waitFor();
  await chooseInMenu(page, 'Отложить чек');
  await see('Чек отложен');
  await scanGood('Масло сливочное');
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await walkTo(at('pay-card'));
  await press('Enter');
  await at('payment-thanks').getByText('179,00').waitFor();

  // Both earlier sales must have reached the service before the network fails, or one still on its
  // way would upset the counts below.
  await vi.waitFor(() => expect(documents(ServicePath.sale)).toHaveLength(2));
  service.control({ faults: [{ fault: 'drop' }] });
  await openPage(page, 'Отложенные чеки');
  await at('deferred-receipt-item').waitFor();
  await press('Enter');
  await at('receipt-item').nth(1).waitFor();
  await payCash(page);
  // The sale is paid, yet the service has not got it; it arrives as the third once the fault is
  // lifted and Control+F5 is pressed.
  expect(documents(ServicePath.sale)).toHaveLength(2);
  service.control({ faults: [] });
  await press('Control+F5');
  await vi.waitFor(() => expect(documents(ServicePath.sale)).toHaveLength(3));
});

it('sells what a customer has ordered', async () => {
  await sellOrder(page, '00001');
  // An order may bring several rows, and without `first` a wait that matches more than one throws.
  await at('receipt-item').first().waitFor();
  await press('Control+Enter');
  await walkTo(at('pay-card'));
  await press('Enter');
  await at('payment-thanks').waitFor();
});

it('takes the butter back that was paid by card', async () => {
  await openPage(page, 'История');
  // Receipt 2 of shift 1 is the butter for 179,00, the sale that followed the first buyer's.
  await page.keyboard.insertText('1-2');
  await see('Найдено за всё время');
  await press('Enter');
  await returnAll(page);
  await at('payment-thanks').getByText('Возвращено 179,00').waitFor();
});

it('pays the cleaner, and takes a debt back', async () => {
  await openPage(page, 'Смена');
  await walkTo(at('expense-button'));
  await press('Enter');
  await at('expense-receipt-modal').waitFor();
  await type('Мытьё окон');
  await press('Tab', 'Tab');
  await type('300');
  await press('Control+Enter');
  await page.getByRole('dialog', { name: 'Напечатать фискальный чек расхода?' }).waitFor();
  await page.getByRole('button', { name: 'Фискальный чек' }).click();
  await vi.waitFor(() => expect(documents(ServicePath.cashOut)).toHaveLength(1));

  await openPage(page, 'Продажа');
  await openDebt(page, 'Воронина');
  await press('Enter');
  await see('К оплате 1 500,00');
  await press('Enter');
  await at('debt-payment-success').waitFor();
  await leave(at('debt-payment-success'));
});

it('closes the shift, and the books of drawer, register, terminal, service and history agree', async () => {
  await openPage(page, 'Смена');
  // The thousand of the morning, 5 333,39 and 138,00 for goods, 1 500,00 for the debt, and 300,00 for the windows.
  await shows('drawer-sum', '7 671,39');
  await press('Control+Enter');
  await page.getByRole('dialog', { name: 'Закрытие смены' }).waitFor();
  await press('Enter');
  await see('Смена закрыта');
  await vi.waitFor(() => expect(paper()).toContain('СВЕРКА ИТОГОВ'));
  const [, report] = paper().split('ОТЧЕТ О ЗАКРЫТИИ СМЕНЫ');
  // Money in: 5 833,39 + 179,00 + 138,00 + 627,00 for goods and 1 500,00 for the debt make 8
  // 277.39. Money out: 179,00 returned and 300,00 spent make 479.00. The last is the drawer.
  expect(report!.match(/(?<==)[\d.]+/g)).toEqual(['8277.39', '479.00', '7671.39']);
  expect(report).toMatch(/Итого \(руб\): +627\.00/);
  // In kopecks: 179,00 and 627,00 charged, less 179,00 given back, leave 627,00.
  expect(terminal.charged()).toBe(62_700);

  await vi.waitFor(() => expect(documents(ServicePath.closeShift)).toHaveLength(1));
  // Proceeds are the four sales before returns, with the gift card's share and without the debt: 6
  // 777,39.
  expect(documents(ServicePath.closeShift)).toMatchObject([{ cashSum: 767_139, proceeds: 677_739, returns: 17_900 }]);
  // Ten documents arrived once each, the sale held up by the network among them: none was lost or
  // sent twice.
  expect(service.documents.all().map(({ arrivals }) => arrivals)).toEqual(Array(10).fill(1));
  // The first sale has 5 333,39 in cash and nothing else: the 500,00 of the gift card are in
  // neither field.
  expect(documents(ServicePath.sale).map(({ cash, noCash }) => [cash, noCash])).toEqual([
    [533_339, 0],
    [0, 17_900],
    [13_800, 0],
    [0, 62_700],
  ]);

  await openPage(page, 'История');
  // Reading the rows does not wait for them, so the eighth must be there first.
  await at('history-operation-row').nth(7).waitFor();
  const rows = await at('history-operation-row').evaluateAll((all) => all.map(({ ariaLabel }) => ariaLabel!));
  expect(rows[0]).toContain('Погашение долга № 1-6 Воронина');
  const sums = ['1 500,00', '-300,00', '-179,00', '627,00', '138,00', '179,00', '5 833,39', '1 000,00'];
  // Takes the sum at the end of each label, newest operation first. A no-break space between
  // thousands becomes a plain one, so that 5 833,39 compares equal.
  expect(rows.map((row) => /-?[\d\s]+,\d\d$/.exec(row)![0].trim().replaceAll('\u00a0', ' '))).toEqual(sums);
});
