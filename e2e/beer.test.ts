/*
 * Sells draught beer from kegs at a register seven hours east of Moscow: connecting kegs, pouring
 * glasses, taking beer back and taking kegs off their taps. The tests share one shop and page and
 * build on one another: kegs connected in one are poured from, replaced or returned in later ones,
 * and so are the sales. A serial such as GOOD1 stands for the same keg throughout. Most checks
 * read the window first and then the receipt, the paper or the document that the service got, so
 * both the sums and the codes are covered.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { chooseInMenu, leave, openPage, payCash, scan, signIn, walkTo } from './cashier.ts';
import { openShop } from './shop.ts';

/**
 * Both samples are picked by place. Another one put at the end of that list would become the beer
 * here.
 */
const water = MARKED_SAMPLES[2]!;
const beer = MARKED_SAMPLES.at(-1)!;

// Seven hours east of Moscow.
const timezoneId = 'Asia/Vladivostok';
const shop = await openShop({ env: { TZ: timezoneId } });
afterAll(shop.close);
const { at, good, holds, service, paper, press, see, type } = shop;
const wheat = good('Пиво разливное «Старая пристань» пшеничное');
// Changed before the start, so the first load carries it. The last test counts on 5.5 litres and
// on both sizes.
Object.assign(wheat, {
  stock: 5.5,
  packs: [0.3, 1.5].map((quantity) => ({ id: crypto.randomUUID(), name: `${quantity} л`, quantity })),
});
// Makes the stock a limit for sales, which the last test runs into.
service.shop.stores[0]!.settings.controlShippingStock = true;
const page = await shop.start();
// A browser of Windows passes over the environment.
await (await page.context().newCDPSession(page)).send('Emulation.setTimezoneOverride', { timezoneId });
await signIn(page);

const kegs = () => page.getByTestId('beer-keg-item');
const toldKegs = () => service.documents.all(ServicePath.tapConnect);

/** A press right after a window has closed is taken for its second one. */
async function openCreation() {
  await page.waitForTimeout(600);
  await press('Enter');
  await page.getByTestId('setKegMark').waitFor();
}

/** Connects a keg by the scanner and the keyboard; the second Enter is one too many. */
async function connectKeg(serial: string, note: string) {
  await scan(page, codeOf(beer, serial));
  await page.getByTestId('setKegDescription').waitFor();
  await type('30');
  await press('Tab');
  // The digits are 15.01.2009, a date that has passed, so the window must stay open and say so.
  await type('15012009');
  await press('Enter');
  await page.getByText('Срок годности уже прошёл').waitFor();
  // Selects the refused date, so that the new one replaces it and isn't added to it.
  await press('Control+a');
  await type('15012099');
  await press('Tab');
  await type(note);
  await press('Enter');
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await kegs().getByText(note).waitFor();
  // The spare Enter falls on the page after the window has closed. It must not open the window for
  // another keg.
  expect(await page.getByRole('dialog').count()).toBe(0);
}

it('connects a keg once, leaves the open sale alone, and tells the service when it is back', async () => {
  await scan(page, codeOf(water, 'GOOD1'));
  await page.getByText('Код проверен').waitFor();
  await openPage(page, 'Пиво на кранах');

  await page.getByTestId('beer-kegs-page').waitFor();
  // A keg whose code is already out of circulation is refused before any question about its
  // litres.
  await scan(page, codeOf(beer, 'SOLD1'));
  await page.getByText('Код выведен из оборота').waitFor();
  await press('Escape');

  // The service refuses the message about the keg, but the register connects it all the same and
  // keeps the message for later.
  service.control({ faults: [{ path: ServicePath.tapConnect, status: 503 }] });
  await connectKeg('GOOD1', 'Кран 1');
  await page.getByText('касса сообщит ему о кеге позже').waitFor();
  // One keg on the page and nothing told yet.
  expect([await kegs().count(), toldKegs()]).toEqual([1, []]);
  service.control({ faults: [] });
  await press('Control+F5');
  await vi.waitFor(() => expect(toldKegs()).toHaveLength(1));
  const [{ body, arrivals } = { body: undefined }] = toldKegs();
  // Three hours are added to UTC, so the ISO text reads as Moscow time. At 22:30 UTC Moscow
  // already has the next date. Only the date is compared, since the minute of the connection isn't
  // known here.
  const moscow = new Date(Date.now() + 3 * 3_600_000).toISOString();
  // Midnight of 15.01.2099 in Vladivostok is 17:00 of the day before in Moscow, which the service
  // is told. One arrival means that the message wasn't sent twice.
  expect([arrivals, body.mark]).toEqual([
    1,
    {
      cis: codeOf(beer, 'GOOD1'),
      moment: expect.stringContaining(moscow.slice(0, 10)),
      bestBefore: '2099-01-14 17:00:00',
      tap: 'Кран 1',
      volume: 30,
    },
  ]);

  await openCreation();
  await scan(page, codeOf(beer, 'GOOD1'));
  await page.getByText('Эта кега уже подключена').waitFor();
  await press('Escape');
  await connectKeg('GOOD2', 'Кран 2');
  // The note about telling the service later goes once nothing waits any more.
  await page.getByText('касса сообщит ему о кеге позже').waitFor({ state: 'detached' });
});

it('sells three glasses of the second keg, then two, though the keg was taken off in between', async () => {
  await openPage(page, 'Продажа');
  await scan(page, beer.barcode);
  await page.getByTestId('keg-list').waitFor();
  await type('3');
  // The first one ends the number, and chooses no keg.
  await press('Enter');
  await page.getByTestId('keg-list').waitFor();
  await press('Enter');
  await page.getByLabel('Количество').waitFor();
  await press('Enter');
  // Three glasses of half a litre at 259.90 a litre are 3 × 129.95 = 389.85.
  await page.getByText('389,85').first().waitFor();
  // The newest row stands first, here the beer above the water of the test before.
  await holds(`3 ${beer.name} (0,5 л)`, `1 ${water.name}`);

  await openPage(page, 'Пиво на кранах');
  await kegs().getByText('Кран 2').waitFor();
  await press('ArrowDown', 'ArrowDown', 'Enter');
  await page.getByRole('dialog').getByText('Кран 2').waitFor();
  await press('Tab', 'Enter');
  await kegs().getByText('Кран 2').waitFor({ state: 'detached' });

  await openPage(page, 'Продажа');
  await press('ArrowRight', 'Enter');
  await page.getByLabel('Количество').waitFor();
  await page.getByRole('dialog').getByText('Кран 2').waitFor();
  await page.getByRole('dialog').getByText('0,5 л', { exact: true }).click();
  // Five glasses are more than the three that were on the receipt. A keg off its tap gives no more
  // beer, but fewer glasses are still allowed.
  await type('5');
  await see('Эту кегу уже сняли с крана');
  await press('Control+a');
  await type('2');
  await page.getByText('Эту кегу уже сняли с крана').waitFor({ state: 'detached' });
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await payCash(page);
  const printed = paper().split('ПРИХОД').at(-1)!;
  // The paper counts litres and not glasses: 2 × 0.5 is 1 litre for 259.90. The water adds 45.00
  // to make 304.90.
  expect(printed).toMatch(/ 1 л; дм3 × 259.90 +=259.90$/m);
  expect(printed).toMatch(/^ИТОГ +=304.90$/m);
  await shop.newest(ServicePath.sale, {
    positions: [
      { marks: [codeOf(water, 'GOOD1')] },
      { quantity: 1, price: 25_990, sum: 25_990, marks: [codeOf(beer, 'GOOD2')] },
    ],
  });
});

it('connects the keg that is scanned at the till, and pours nothing from the old one', async () => {
  await leave(at('payment-thanks'));
  await scan(page, codeOf(beer, 'GOOD3'));
  await page.getByTestId('setKegDescription').waitFor();
  // Without the litres the keg isn't connected, and the window asks for them.
  await page.getByRole('button', { name: 'Подключить' }).click();
  await page.getByText('Укажите, сколько литров в кеге').waitFor();
  await type('30');
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // The second scan finds the keg connected and goes straight to the number of glasses.
  await scan(page, codeOf(beer, 'GOOD3'));
  await page.getByLabel('Количество').waitFor();
  // The first Escape leads back from the number to the list of kegs, the second leaves the list,
  // and nothing is sold.
  await press('Escape');
  await at('keg-list').waitFor();
  await press('Escape');
  await at('keg-list').waitFor({ state: 'detached' });
});

it('takes the old keg off the tap of a new one', async () => {
  await scan(page, codeOf(beer, 'GOOD5'));
  await page.getByTestId('setKegDescription').waitFor();
  await type('30');
  await press('Tab', 'Tab');
  // Written with a small letter on purpose of the comparison: it still names the tap of "Кран 1",
  // so the register asks whether the former keg comes off.
  await type('кран 1');
  await press('Enter');
  const former = page.getByRole('dialog', { name: 'Снять прежнюю?' });
  await former.getByText('Кран 1').waitFor();
  await press('Tab', 'Enter');
  await former.waitFor({ state: 'detached' });

  await scan(page, beer.barcode);
  await at('keg-list').waitFor();
  // What is left is GOOD3, which has no note, and GOOD5. The order on the screen isn't checked;
  // sorting puts the capital letter first.
  expect((await at('keg-item').allTextContents()).sort()).toEqual([
    expect.stringMatching(/^Кега/),
    expect.stringMatching(/^кран 1/),
  ]);
  await press('Escape');
  await at('keg-list').waitFor({ state: 'detached' });
});

it('names the beer that lacks a keg, and takes no keg of another one for it', async () => {
  const light = good('Пиво разливное «Старая пристань» светлое').name;
  await press('F2');
  await type('разливное светлое');
  await page.getByTestId('product-item').getByText(light).click();
  const scanning = page.getByTestId('setKegMark');
  await scanning.getByText(light).waitFor();
  // The keg is good, but the window was opened for the light beer and must name the beer that the
  // code belongs to.
  await scan(page, codeOf(beer, 'GOOD4'));
  await scanning.getByText(`В этой кеге другое пиво: ${beer.name}`).waitFor();
  await press('Escape');
  await scanning.waitFor({ state: 'detached' });
  // What is left in the search would be chosen by the next Enter.
  await at('searchbar-clear').click();
});

it('tells two kegs without a code apart, also when one of them is on no tap any more', async () => {
  const light = good('Пиво разливное «Старая пристань» светлое').name;
  await openPage(page, 'Пиво на кранах');
  // Both kegs hold the same beer and have no code, so the note is all that tells them apart.
  for (const tap of ['Кран 3', 'Кран 4']) {
    await openCreation();
    await at('keg-without-code').click();
    await page.getByLabel('Какое пиво в кеге?').fill(light);
    await page.getByRole('button', { name: light }).waitFor();
    await press('Enter');
    await page.getByTestId('setKegDescription').waitFor();
    await type('30');
    await page.getByLabel('Кран или примечание').fill(tap);
    await press('Enter');
    await kegs().getByText(tap).waitFor();
  }
  await openPage(page, 'Продажа');
  for (const tap of ['Кран 3', 'Кран 4']) {
    await at('searchbar').fill(light);
    await page.getByTestId('product-item').getByText(light).click();
    await at('keg-item').getByText(tap).click();
    await page.getByLabel('Количество').waitFor();
    await type('2');
    await press('Enter');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  }
  // Same beer and same number, yet two rows, because the kegs differ.
  await vi.waitFor(async () => expect(await at('receipt-item').count()).toBe(2));

  await openPage(page, 'Пиво на кранах');
  await page.getByRole('button', { name: /Снять.*Кран 4/ }).click();
  await at('beer-delete-dialog-confirm').click();
  await kegs().getByText('Кран 4').waitFor({ state: 'detached' });
  await openPage(page, 'Продажа');
  // The newest row is on top, so row 0 belongs to "Кран 4". It still names its keg, which is no
  // longer on the tap.
  for (const [row, tap] of ['Кран 4', 'Кран 3'].entries()) {
    await at('receipt-item').nth(row).click();
    await page.getByRole('dialog').getByText(tap).waitFor();
    await press('Escape');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  }
  // Puts the receipt aside, so the return below starts without it.
  await chooseInMenu(page, 'Отложить чек');
  await at('receipt-item').first().waitFor({ state: 'detached' });
  await at('searchbar').fill('');
});

it('takes back a part of the beer at what was paid for it, whatever is changed on the way', async () => {
  await openPage(page, 'Смена');
  await at('cash-out-button').click();
  // The drawer has 304.90 from the one cash sale. Taking 300 leaves 4.90, too little to pay back
  // even one glass.
  await at('amount-input').fill('300');
  await at('description-input').fill('Банк');
  await page.getByRole('button', { name: 'Сохранить' }).click();
  await at('drawer-sum').getByText('4,90').waitFor();

  await openPage(page, 'История');
  await at('history-operation-row').nth(1).waitFor();
  // The arrows go by place, so both rows have to be shown before they are pressed.
  await press('ArrowDown', 'ArrowDown', 'Enter');
  await at('operation-view').getByText('Кран 2').waitFor();
  await walkTo(page.getByRole('button', { name: 'Оформить возврат' }));
  await press('Enter');
  await at('sales-return').waitFor();
  await at('return-row').getByText(`${beer.name} (0,5 л)`).first().waitFor();
  await at('return-row').getByText('Кран 2').waitFor();
  // One scan is one glass, and the next key says how many.
  await scan(page, codeOf(beer, 'GOOD2'));
  await see('Вернуть 129,95');
  // The typed number replaces the glass of the scan: 2 × 129.95 = 259.90, not three glasses.
  await type('2');
  await see('Вернуть 259,90');
  await press('Control+a');
  await type('1');
  await see('Вернуть 129,95');
  await press('Control+Enter');
  await at('payment-advice').getByText('в кассе только 4,90').waitFor();
  await at('payment-back').click();
  await at('payment-due').waitFor({ state: 'detached' });

  await press('ArrowRight', 'Enter');
  await page.getByLabel('Количество').waitFor();
  // A return by its sale goes at the price paid then, so neither the price here nor the discount
  // by F4 can be changed.
  expect(await page.getByLabel('Цена').isDisabled()).toBe(true);
  await type('2');
  await press('Enter');
  await at('receipt-total').getByText('259,90').waitFor();
  await at('receipt-item').getByText('Кран 2').waitFor();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await press('F4');
  await see('по той цене, за которую его купили');
  await press('Control+Enter');
  await at('payment-due').getByText('259,90').waitFor();
  await at('payment-back').click();
});

it('pours from the keg that is scanned, charges it once, and takes another for one that may not be sold any more', async () => {
  // Clears the return, so the scans that follow begin a sale.
  await chooseInMenu(page, 'Очистить чек');
  await page.getByRole('dialog').getByRole('button', { name: 'Очистить' }).click();
  await at('receipt-item').waitFor({ state: 'detached' });

  await scan(page, beer.barcode);
  await at('keg-list').waitFor();
  // With the list open, a scan chooses the keg just as a click on it would.
  await scan(page, codeOf(beer, 'GOOD5'));
  await page.getByLabel('Количество').waitFor();
  await type('3');
  await press('Enter');
  await holds(`3 ${beer.name} (0,5 л)`);

  await scan(page, beer.barcode);
  await at('keg-list').waitFor();
  // Typed before the keg is known. The number has to outlast the connection and the question about
  // the former keg, so a bare Enter at the end sells four glasses.
  await type('4');
  await scan(page, codeOf(beer, 'GOOD6'));
  await page.getByTestId('setKegDescription').waitFor();
  await type('30');
  await press('Enter');
  await page.getByRole('dialog', { name: 'Снять прежнюю?' }).waitFor();
  await press('Tab', 'Enter');
  await page.getByLabel('Количество').waitFor();
  await press('Enter');
  await holds(`4 ${beer.name} (0,5 л)`, `3 ${beer.name} (0,5 л)`);

  await chooseInMenu(page, 'Отложить чек');
  await at('receipt-item').first().waitFor({ state: 'detached' });
  // The code goes out of circulation while the receipt lies aside, so the check when it is taken
  // up again finds a keg that may not be sold.
  shop.codes.change(codeOf(beer, 'GOOD5'), { sold: true });
  await openPage(page, 'Отложенные чеки');
  await at('receipt-position').nth(1).waitFor();
  await press('Enter');
  await see('Код выведен из оборота. Выберите другую кегу');
  await press('Control+Enter');
  await at('payment-to-receipt').click();
  await at('keg-refused').getByText('Код выведен из оборота').waitFor();
  // The click needs exactly one keg that isn't refused. That is GOOD6, since the keg without a
  // note came off when it was connected.
  await at('keg-item').filter({ hasNotText: 'Код выведен из оборота' }).click();
  await page.getByLabel('Количество').waitFor();
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await payCash(page);
  // Three glasses are 1.5 litres and four are 2. Both rows now carry GOOD6, though the first was
  // poured from GOOD5.
  await vi.waitFor(() =>
    expect(service.documents.all(ServicePath.sale).at(-1)?.body.positions).toMatchObject([
      { quantity: 1.5, marks: [codeOf(beer, 'GOOD6')] },
      { quantity: 2, marks: [codeOf(beer, 'GOOD6')] },
    ]),
  );
});

it('takes the next scanned keg for more beer once this one is chosen, and knows a keg that comes back to its tap', async () => {
  // Puts GOOD5 back into circulation for the scans below.
  shop.codes.change(codeOf(beer, 'GOOD5'), { sold: false });
  const [first, second] = ['GOOD6', 'GOOD5'].map((serial) => codeOf(beer, serial));
  const shown = page.getByRole('dialog').getByText('кран 1');
  await leave(at('payment-thanks'));
  await scan(page, first!);
  await page.getByLabel('Количество').waitFor();
  await type('3');
  // Scanning another keg confirms the three glasses of the first without an Enter and opens a
  // window for the second.
  await scan(page, second!);
  await shown.waitFor();
  await holds(`3 ${beer.name} (0,5 л)`);
  // The same keg again means one more glass, so its row ends with 2.
  await scan(page, second!);
  await at('receipt-item').nth(1).waitFor();
  await shown.waitFor();
  await press('Enter');
  await holds(`2 ${beer.name} (0,5 л)`, `3 ${beer.name} (0,5 л)`);

  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await at('receipt-item').first().click();
  await shown.waitFor();
  // With the row of GOOD5 open, this scan moves on to GOOD6 and adds a glass to its row: 3 becomes
  // 4, and the other row keeps its 2.
  await scan(page, first!);
  await shown.waitFor({ state: 'detached' });
  await page.getByLabel('Количество').waitFor();
  await press('Enter');
  await holds(`2 ${beer.name} (0,5 л)`, `4 ${beer.name} (0,5 л)`);

  await openPage(page, 'Пиво на кранах');
  await page.getByRole('button', { name: /Снять.*кран 1/ }).click();
  await at('beer-delete-dialog-confirm').click();
  await kegs().getByText('кран 1').waitFor({ state: 'detached' });
  // Its code has been used here before, but off the tap the keg counts as new and is asked for its
  // litres again.
  await scan(page, second!);
  await page.getByTestId('setKegDescription').waitFor();
  await type('29');
  await press('Tab', 'Tab');
  await type('кран 1');
  await press('Enter');
  await kegs().getByText('кран 1').waitFor();
});

it('pours from the keg that is connected for it, one at a time', async () => {
  await openPage(page, 'Продажа');
  await scan(page, beer.barcode);
  await at('keg-list').waitFor();
  await scan(page, codeOf(beer, 'GOOD7'));
  await page.getByTestId('setKegDescription').waitFor();
  // The window for GOOD7 still waits for its litres. The second keg is turned away with a message
  // and doesn't replace the first.
  await scan(page, codeOf(beer, 'GOOD8'));
  await see(/Сначала закончите с кегой в окне/);
  await type('30');
  await press('Enter');
  const former = page.getByRole('dialog', { name: 'Снять прежнюю?' });
  await former.waitFor();
  // Keeping the former keg doesn't undo the connection: the new one goes on to the number of
  // glasses.
  await former.getByRole('button', { name: 'Оставить' }).click();
  await page.getByLabel('Количество').waitFor();
  await press('Escape', 'Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

it('takes back beer by its sale also when only the cashier knows that, and asks before it comes back without one', async () => {
  await openPage(page, 'Возврат');
  const putAside = page.getByRole('dialog').getByRole('button', { name: 'Отложить чек' });
  // The sale of the last scans is still open, so the register asks before it changes to a return.
  await putAside.click();
  await scan(page, beer.barcode);
  await page.getByLabel('Количество').waitFor();
  await type('2');
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  const sale = page.getByRole('dialog', { name: 'Возврат по этому чеку?' });
  const unproven = page.getByRole('dialog', { name: 'вернуть без чека продажи?' });
  await press('Control+Enter');
  await sale.waitFor();
  // Declining the sale that was found leads to the question about a return without one. Declining
  // that too leaves the receipt as it was, and Ctrl+Enter asks anew.
  await press('Escape');
  await unproven.waitFor();
  await press('Escape');
  await unproven.waitFor({ state: 'detached' });
  await press('Control+Enter');
  await sale.getByRole('button', { name: 'Да, вернуть' }).click();
  await at('payment-due').getByText('259,90').waitFor();
  await press('Enter');
  await at('payment-thanks').waitFor();
  // The cashier scanned the plain barcode and no keg. The code of GOOD6 comes from the sale that
  // was accepted.
  await vi.waitFor(() =>
    expect(service.documents.all(ServicePath.salesReturn).at(-1)?.body.positions).toMatchObject([
      { quantity: 1, sum: 25_990, marks: [codeOf(beer, 'GOOD6')] },
    ]),
  );
});

it('charges for bottles what was typed, and pours the last drop into glasses that it doesn’t fill', async () => {
  await leave(at('payment-thanks'));
  await openPage(page, 'Продажа');
  const choose = async () => {
    await at('searchbar').fill(wheat.name);
    await at('product-item').getByText(wheat.name).click();
  };
  await choose();
  await at('keg-without-code').click();
  await page.getByTestId('setKegDescription').waitFor();
  await type('30');
  await press('Enter');
  // Three bottles of 1.5 litres take 4.5 of the 5.5 litres in stock.
  await page.getByRole('dialog').getByText('1.5 л', { exact: true }).click();
  await page.getByLabel('Количество').fill('3');
  await press('Enter');
  await holds(`3 ${wheat.name} (1.5 л)`);
  await at('receipt-item').click();
  // 329 a bottle is no whole number of kopecks a litre: 219.33 × 4.5 would come to 986.99 and not
  // to the 987.00 that was typed.
  await page.getByLabel('Цена').fill('329');
  await press('Enter');
  await at('receipt-total').getByText('987,00', { exact: true }).waitFor();

  await choose();
  await page.getByLabel('Количество').waitFor();
  // Four glasses of 0.3 are 1.2 litres, but one litre is left, and 1 / 0.3 gives at most 3.333.
  await type('4');
  await press('Enter');
  await see('Не больше 3,333');
  await press('Control+a');
  await type('3,333');
  await press('Enter');
  // The 3.333 glasses are charged as the whole last litre: 987.00 + 219.00 = 1,206.00.
  await at('receipt-total').getByText('1 206,00', { exact: true }).waitFor();
  await payCash(page);
  await vi.waitFor(() => expect(service.documents.all(ServicePath.sale).at(-1)?.body).toMatchObject({ sum: 120_600 }));
});
