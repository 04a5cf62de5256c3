import { randomInt } from 'node:crypto';
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath, type ServiceStoreSettings } from '#api/contract.ts';
import { MARKS_CHECK_REQUEST_TIMEOUT_MILLIS } from '#marking/marks-check/vr-client.ts';
import type { Globals } from '../src/page/globals.ts';
import { cert, key } from '../stand-ins/device-certificate.ts';
import { startLocalModule } from '../stand-ins/marking/local-module.ts';
import { startOrchestrator } from '../stand-ins/marking/orchestrator.ts';
import { startPiot } from '../stand-ins/marking/piot.ts';
import { codeOf, MARKED_SAMPLES, type MarkedSample } from '../stand-ins/marking/sample-goods.ts';
import { chooseInMenu, editNewest, leave, openPage, scan, signIn, untilWhole, walkTo } from './cashier.ts';
import { changeLimits, FOREVER, failNext, LOOK } from './register.ts';
import { openShop } from './shop.ts';

declare const storage: Globals['storage'];

/**
 * The cast promises that places 1, 2 and 5 exist, so that the three need no check for undefined.
 * The goods are picked by place: another order of the samples changes what the file sells.
 */
const [, shoes, water, , , cigarillos] = MARKED_SAMPLES as unknown as MarkedSample[] & Record<1 | 2 | 5, MarkedSample>;

const shop = await openShop();
const { service, marking, paper, see } = shop;
const localModule = await startLocalModule(shop.codes);
// The orchestrator's port is the same for everybody: where the system allows it, each run has an address of its own.
const host = process.platform === 'linux' ? `127.${randomInt(1, 255)}.${randomInt(256)}.1` : '127.0.0.1';
/**
 * Started before the register, whose settings need its `clientId`. The store names this service
 * only in a later test, through `piotSettings`.
 */
const piot = await startPiot(shop.codes, { host, certificate: { key, cert } });
const orchestrator = await startOrchestrator('TEST-0001', undefined, host);
afterAll(async () => {
  await shop.close();
  // Tests below stop the local module and the service themselves, so `stop` must bear a second
  // call. It is also taken off its object here and can't rely on `this`.
  await Promise.all([localModule, piot, orchestrator].map(({ stop }) => stop()));
});
// Set before the page starts, so the marking system is silent from the register's first request
// on.
marking.control.fault = 'silence';
const page = await shop.start({ piotSdkId: piot.control.clientId, markingHostListUrl: `${marking.url}/` });
await signIn(page);

async function payCash() {
  await page.keyboard.press('Control+Enter');
  // The second Enter must meet the open payment, hence the wait. What comes after it is left to
  // the caller: `sold` for a finished sale, or a look at the progress where the payment is held
  // up.
  await see('Получено');
  await page.keyboard.press('Enter');
}

/** Asks for the money, reads why nobody may pay, and goes back. */
async function seeRefused(advice: string | RegExp) {
  await page.keyboard.press('Control+Enter');
  await page.getByTestId('payment-advice').getByText(advice).waitFor();
  await page.keyboard.press('Escape');
}

/** Answers the printed receipt when the next customer's turn has come. */
async function sold(): Promise<string> {
  await page.getByTestId('payment-thanks').waitFor();
  // Cuts off everything up to the last heading, earlier receipts included, so an amount or a code
  // from a previous sale can't satisfy an expectation. `split` gives at least one piece, so
  // `at(-1)` is there.
  return paper().split('ПРИХОД').at(-1)!;
}

/** Opens the newest position and deletes it. */
async function takeOut() {
  await editNewest(page);
  await page.keyboard.press('Control+Delete');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
}

/** Changes the store at the service, and has the register fetch it. */
async function changeStore(change: (settings: ServiceStoreSettings) => void, now = page) {
  // Reads the register's own stored copy of the settings, not the service's.
  const known = () =>
    now.evaluate(() => storage.dbBusClient.get("SELECT obj FROM settings WHERE id = 'remote_settings'", []));
  // Must be read before the change. The key press returns long before the settings are fetched,
  // and a row that differs from this one is the sign that they have arrived. A `change` that
  // alters nothing would therefore wait until it times out.
  const before = await known();
  change(service.shop.stores[0]!.settings);
  await now.keyboard.press('Control+F5');
  await vi.waitFor(async () => expect(await known()).not.toEqual(before));
}

it('goes on scanning while the marking system is silent; the payment tells what it waits for, and can be left', async () => {
  // The marking system is given up after seconds: the register takes as long as the scenario wants.
  await failNext(page, { operation: 'checkMark', delay: FOREVER });
  await scan(page, codeOf(water, 'GOOD1'));
  // The check has opened the register's shift, and ours with it.
  await see('Смена № 1');
  // The water is on the receipt at once, but its check hangs in the register, so the payment stops
  // at "1 код". The first Escape leaves the waiting, the second the payment; the water stays for
  // the next attempt.
  await payCash();
  await see('Проверяем 1 код маркировки');
  await page.keyboard.press('Escape');
  await page.getByTestId('payment-progress').waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');

  marking.control.fault = undefined;
  // So long nobody asks again who was silent.
  await page.waitForTimeout(5000);
  // With the limit stretched, the marking system's answer can't be cut off by the request's
  // timeout while the register is still held up. `putBack` restores the limit for the tests that
  // follow.
  const putBack = await changeLimits(page, { [MARKS_CHECK_REQUEST_TIMEOUT_MILLIS]: FOREVER });
  // The payment takes along what was scanned right before it.
  await scan(page, codeOf(shoes, 'GOOD1'));
  await payCash();
  // Two codes: the water left over from the first attempt, and the shoes scanned a moment ago.
  await see('Проверяем 2 кода маркировки');
  // Ends the endless delay set at the start, so the register's checks can finish and the payment
  // goes on by itself.
  await failNext(page);
  // One pair of UUID and Time for each code: the water, which first met silence, has got its
  // answer as well.
  expect((await sold()).match(/UUID=[\w-]+&Time=\d+/g)).toHaveLength(2);
  await putBack();
  // From here on only one of them answers.
  for (const { behaviour } of marking.hosts.slice(1)) behaviour.fault = 'drop';
});

it('takes no money for shoes that were sold already, names no change, and leads from there to them', async () => {
  // The shoes' GOOD1 is refused because the test before sold it, so that sale's document has to be
  // at the service first.
  await vi.waitFor(() => expect(service.documents.all(ServicePath.sale)).toHaveLength(1));
  await scan(page, [codeOf(shoes, 'GOOD1'), codeOf(water, 'GOOD2')]);
  await see(/^Код выведен из оборота. Уберите товар из чека$/);
  await page.keyboard.press('Control+Enter');
  const advice = 'Ботинки «Тропа», 42: Код выведен из оборота. Уберите товар из чека.';
  const refusal = page.getByTestId('payment-advice').getByText(advice);
  await refusal.waitFor();
  // Whoever counts the customer's money hasn't read it.
  await shop.type('6000');
  await page.keyboard.press('Enter');
  // That something doesn't happen can't be waited for, so the page gets `LOOK` to react. Then the
  // refusal must still be there once, and no change named.
  await page.waitForTimeout(LOOK);
  expect([await refusal.count(), await page.getByText('Сдача').count()]).toEqual([1, 0]);
  await page.keyboard.press('Enter');
  await refusal.waitFor({ state: 'detached' });
  // The later Enter has led to the shoes' row, although the water was scanned after it. Delete
  // takes the shoes, and the water's 45.00 is the whole sum.
  await page.keyboard.press('Delete');
  await shop.holds(`1 ${water.name}`);
  await payCash();
  expect(await sold()).toMatch(/^ИТОГ +=45.00$/m);
});

it('remembers what was refused when nobody can be asked any more, and names it in the open payment', async () => {
  await scan(page, codeOf(water, 'EXPIR1'));
  await see('Истек срок годности. Уберите товар из чека');
  await takeOut();
  // The same code comes once more, now with nobody answering: the refusal can only stem from what
  // the register kept of the first answer.
  marking.control.fault = 'silence';
  await scan(page, codeOf(water, 'EXPIR1'));
  await seeRefused('Истек срок годности. Уберите товар из чека.');
  marking.control.fault = undefined;
  await takeOut();
});

it('finds the refused one among several packs by its code', async () => {
  // Equal goods share a row, so the row holds three packs and the refused one is the middle one.
  // Scanning it again points it out, first on the receipt and then in the row's window, where
  // Enter takes it out. Two codes remain: 2 × 45.00 = 90.00.
  await scan(page, [codeOf(water, 'GOOD6'), codeOf(water, 'EXPIR2'), codeOf(water, 'GOOD7')]);
  await see('Истек срок годности. Уберите товар из чека');
  await scan(page, codeOf(water, 'EXPIR2'));
  await see('эту упаковку продавать нельзя');
  await editNewest(page);
  await scan(page, codeOf(water, 'EXPIR2'));
  await see('Enter уберёт его из чека');
  await page.keyboard.press('Enter');
  await vi.waitFor(async () => expect(await page.getByTestId('mark-code').count()).toBe(2));
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await payCash();
  expect(await sold()).toMatch(/^ИТОГ +=90.00$/m);
});

it('deletes only the refused pack of a row, in its window and in the receipt; the good ones stay', async () => {
  await scan(page, [codeOf(water, 'GOOD21'), codeOf(water, 'EXPIR5'), codeOf(water, 'GOOD22')]);
  await see('Истек срок годности. Уберите товар из чека');
  await page.keyboard.press('Control+Enter');
  await page.getByTestId('payment-advice').getByText('Истек срок годности').waitFor();
  // Enter on the advice opens the row's window at the refused pack, so Delete there takes one pack
  // of three and leaves two.
  await page.keyboard.press('Enter');
  await see('Enter уберёт его из чека');
  await page.waitForTimeout(LOOK);
  await page.keyboard.press('Delete');
  await shop.holds(`2 ${water.name}`);
  await scan(page, codeOf(water, 'EXPIR6'));
  await see('Истек срок годности. Уберите товар из чека');
  // ArrowRight first, and Delete takes only the refused pack: three become two. The bare Delete
  // afterwards takes the row with both good packs, and the receipt is empty.
  await shop.press('ArrowRight', 'Delete');
  await shop.holds(`2 ${water.name}`);
  await page.keyboard.press('Delete');
  await see('Чек пуст');
});

it('takes sold shoes back without a warning, and does not sell them again', async () => {
  await chooseInMenu(page, 'Вернуть товар');
  await scan(page, codeOf(shoes, 'GOOD1'));
  await see('Код проверен');
  // The row stays when the receipt turns from a return into a sale, and its code is judged anew:
  // being sold is right for the one and a refusal for the other.
  await chooseInMenu(page, 'Снова продавать');
  await see(/^Код выведен из оборота. Уберите товар из чека$/);
  await seeRefused('Ботинки «Тропа», 42: Код выведен из оборота. Уберите товар из чека.');
  await takeOut();
});

it('checks by itself in a store whose other tills leave that to a cloud', async () => {
  await changeStore((settings) => Object.assign(settings, { cloud: true, master: false }));
  // The refusal shows that this register asked about the code itself instead of leaving it
  // unjudged.
  await scan(page, codeOf(water, 'SOLD9'));
  await see(/^Код выведен из оборота. Уберите товар из чека$/);
  await takeOut();
  // The register learns of it with the next change.
  service.shop.stores[0]!.settings.cloud = false;
});

it('gets an unconfigured local module ready, which checks while the internet is gone', async () => {
  marking.control.fault = 'drop';
  localModule.control.state = 'not_configured';
  await changeStore((settings) => {
    // The login in this encoded form is one of the strings that a later test looks for in the
    // logs.
    settings.localModuleSettings = { url: localModule.url, auth: btoa(localModule.control.login) };
  });
  const notice = page.getByTestId('local-module-notice');
  await notice.waitFor();
  // The notice has to come and go: the register sees the module unconfigured, and its state turns
  // to `ready` without the test touching it.
  await notice.waitFor({ state: 'detached' });
  expect(localModule.control.state).toBe('ready');
  await scan(page, [codeOf(water, 'GOOD3'), codeOf(shoes, 'BLOCK1')]);
  await see(/^Розничная продажа товара заблокирована/);
  await takeOut();
  await payCash();
  // The marking system drops its requests, so what is printed behind the code comes from the local
  // module. The `s` flag lets the pattern run across line breaks.
  expect(await sold()).toMatch(/GOOD3.*&Inst=/s);
  marking.control.fault = undefined;
});

it('asks once more about what nobody could check before the customer pays', async () => {
  marking.control.fault = 'drop';
  localModule.control.state = 'failure';
  await scan(page, codeOf(shoes, 'BLOCK2'));
  await see('Не удалось проверить код маркировки');
  // Nothing is scanned after this, so only the payment's own question can find out that BLOCK2 is
  // blocked.
  localModule.control.state = 'ready';
  await seeRefused(/^Ботинки «Тропа», 42: Розничная продажа товара заблокирована/);
  await takeOut();
  marking.control.fault = undefined;
});

/**
 * A locator searches the page anew at each use, so this one serves both tests and one dialog after
 * the other.
 */
const soldBefore = page.getByRole('dialog', { name: 'эта упаковка уже продана' });

it('asks for each pack that was sold before, also when the marking system knows nothing of it, and leaves it out', async () => {
  marking.control.fault = 'drop';
  // GOOD3 was sold in the test with the local module. Leaving its question leads to the row's
  // window with the pack pointed out; the second Escape closes that, and all three packs stay on
  // the receipt.
  await scan(page, [codeOf(water, 'GOOD8'), codeOf(water, 'GOOD3'), codeOf(water, 'GOOD9')]);
  await page.keyboard.press('Control+Enter');
  await soldBefore.waitFor();
  await page.keyboard.press('Escape');
  // It is shown among the others.
  await see('Enter уберёт его из чека');
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  marking.control.fault = undefined;
  // Makes both codes unsold for the marking system, so the questions below come from the sales
  // this shop remembers.
  shop.codes.setSold([codeOf(water, 'GOOD2'), codeOf(water, 'GOOD3')], false);
  await scan(page, codeOf(water, 'GOOD2'));
  await page.keyboard.press('Control+Enter');
  const sellAgain = soldBefore.getByRole('button', { name: 'Продать ещё раз' });
  // Four packs are on the receipt, two of them sold before. "№ 1-4" is the sale with GOOD3, "№
  // 1-2" the one with GOOD2. The first is sold again and the second left out, so three remain. The
  // next payment asks about GOOD3 once more, and comes to 3 × 45.00 = 135.00.
  await soldBefore.getByText('№ 1-4').waitFor();
  await sellAgain.click();
  await soldBefore.getByText('№ 1-2').waitFor();
  await soldBefore.getByRole('button', { name: 'Не продавать' }).click();
  await shop.holds(`3 ${water.name}`);
  await page.keyboard.press('Control+Enter');
  await sellAgain.click();
  await see('Получено');
  await page.keyboard.press('Enter');
  expect(await sold()).toMatch(/^ИТОГ +=135.00$/m);
});

it('sells nothing without its code that has become marked on the receipt, nor a set with a marked part', async () => {
  const { goods } = service.shop;
  const set = goods.rows().find(({ kind }) => kind === 'bundle')!;
  const [tea] = set.components!;
  const bread = goods.rows().find(({ name }) => name.startsWith('Батон'))!;
  await scan(page, [set.barcodes[0]!, bread.barcodes[0]!]);
  // Both goods are on the receipt already when they change. The set now has the marked water as a
  // second part, and the bread becomes marked itself.
  goods.change(set.id, { components: [tea!, { ...tea!, id: shop.good(water.name).id }] });
  goods.change(bread.id, { markType: water.markType });
  await page.keyboard.press('Control+F5');
  const markedNow = () =>
    page.evaluate((name) => storage.dbBusClient.get('SELECT obj FROM assortment WHERE name = ?', [name]), bread.name);
  // Only the bread is looked for in the register's database. It was changed after the set and
  // before the same refresh, so both changes belong to one fetch.
  await vi.waitFor(async () => expect(JSON.stringify(await markedNow())).toContain('markType'));
  // The payment names one obstacle at a time, in the order of the scans. Delete takes that row,
  // and the next attempt comes to the other one.
  for (const advice of [`${set.name}: внутри есть маркированный товар`, `${bread.name}: теперь нужен код маркировки`]) {
    await page.keyboard.press('Control+Enter');
    await see(advice);
    await page.keyboard.press('Delete');
  }
  await see('Чек пуст');
});

it('tells of a wrong token under the row; the right one serves the next scan, and no log shows either', async () => {
  const right = marking.control.token;
  await changeStore(({ organization }) => {
    organization.kktToken = 'token-of-another-shop';
  });
  await scan(page, codeOf(water, 'GOOD4'));
  await see(/^Некорректный токен/);
  await seeRefused(/^Вода «Родник», 0,5 л: Некорректный токен/);
  await takeOut();
  await changeStore(({ organization }) => {
    organization.kktToken = right;
  });
  // The very code that failed is scanned again: a failure caused by the token must not be
  // remembered as a verdict on the code.
  await scan(page, codeOf(water, 'GOOD4'));
  await see('Код проверен');

  const told = service.requests.filter(({ name }) => name.includes('log'));
  // Without this an empty list would pass the search for secrets below, which covers the
  // register's own log and what was sent to the service.
  expect(told.length).toBeGreaterThan(0);
  expect(JSON.stringify([shop.register.log(), told])).not.toMatch(
    new RegExp(`token-of-another-shop|${right}|${btoa(localModule.control.login)}`),
  );
});

it('clears a receipt whose codes the register is silent about, and sells the next one', async () => {
  await failNext(page, { operation: 'checkMark', delay: FOREVER });
  await scan(page, codeOf(shoes, 'GOOD5'));
  await see('Код проверяется');
  // GOOD5 is still unanswered here, so clearing must not wait for its check. The delay is lifted
  // before GOOD6, which has to be sold as if nothing had happened.
  await chooseInMenu(page, 'Очистить чек');
  await page.getByRole('dialog').getByRole('button', { name: 'Очистить' }).click();
  await see('Чек пуст');
  await failNext(page);
  await scan(page, codeOf(shoes, 'GOOD6'));
  await payCash();
  expect(await sold()).toContain('GOOD6');
});

it('sells as many single ones out of a pack as are typed after its scan', async () => {
  await page.getByTestId('searchbar').fill(cigarillos.name);
  await page.keyboard.press('Enter');
  // The scan has to reach this input, since the goods were chosen by name and their code is still
  // lacking.
  await page.getByTestId('mark-input').waitFor();
  await scan(page, codeOf(cigarillos, 'GOOD7'));
  await see('Продать из упаковки');
  await shop.type('3');
  await page.keyboard.press('Enter');
  await shop.holds(`3 ${cigarillos.name}`);
  await payCash();
  expect(await sold()).toContain('3 шт × 15.00');
});

it('sells a pack of drinks for all that is in it, by its own code, beside a single bottle', async () => {
  const kvass = shop.good('Квас «Хлебный край»');
  const [pack] = kvass.packs!;
  // `codeOf` builds a code from the sample's barcode. The water lends its marking, while the
  // pack's barcode or the bottle's decides which of the two the code belongs to.
  const ofPack = codeOf({ ...water, barcode: pack!.barcode! }, 'GOOD1');
  const ofBottle = (serial: string) => codeOf({ ...water, barcode: kvass.barcodes[0]! }, serial);
  const scanPackBarcode = async () => {
    await scan(page, pack!.barcode!);
    await page.getByTestId('mark-input').waitFor();
  };
  await scanPackBarcode();
  await scan(page, ofBottle('GOOD1'));
  await page.getByTestId('mark-code').waitFor();
  // One bottle's code doesn't make a pack: Enter is answered by an alert asking for the code of
  // the pack of 6. Once that is scanned, the bottle counts as part of it, and the row costs 6 ×
  // 65.00 = 390.00. Scanned again, GOOD1 becomes a row of its own, and the sum is 455.00.
  await page.keyboard.press('Enter');
  await page.getByRole('alert').getByText('маркировки упаковки из 6 шт').waitFor();
  // What lies in it was scanned before, and a bottle that doesn't once more.
  await scan(page, ofPack);
  await see(/считаем частью этой упаковки/);
  await page.getByText('390,00').waitFor();
  await scan(page, ofBottle('GOOD1'));
  await shop.holds(`1 ${kvass.name}`, `1 ${kvass.name} (${pack!.name})`);
  await payCash();
  const receipt = await sold();
  expect(receipt).toMatch(/^ИТОГ +=455.00$/m);
  expect(receipt.replace(/\s+/g, ' ')).toContain(`${kvass.name} (${pack!.name}) 1 шт × 390.00`);
  // Paper and document tell the pack differently: printed as 1 × 390.00, sent as 6 pieces at 6500,
  // which is 65.00 in hundredths, with the pack's code as their only mark.
  await vi.waitFor(() =>
    expect(shop.documents(ServicePath.sale).at(-1)!.positions).toMatchObject([
      { quantity: 6, price: 6500, marks: [ofPack] },
      { quantity: 1, price: 6500, marks: [ofBottle('GOOD1')] },
    ]),
  );

  // Its barcode was scanned by mistake.
  await scanPackBarcode();
  await scan(page, [ofBottle('GOOD2'), ofBottle('GOOD3')]);
  await page.getByTestId('mark-code').nth(1).waitFor();
  await page.keyboard.press('Escape');
  // Two bottles of six are no pack, so closing the window offers to add them singly: 2 × 65.00 =
  // 130.00.
  await see(/отсканировано 2 шт из 6/);
  await page.getByRole('dialog').getByRole('button', { name: 'Добавить в чек' }).click();
  await shop.holds(`2 ${kvass.name}`);
  await payCash();
  expect(await sold()).toMatch(/^ИТОГ +=130.00$/m);

  // What lies in a pack comes back with it, or at the price of a single one: nobody knows whose receipt it is on.
  await leave(page.getByTestId('payment-thanks'));
  await chooseInMenu(page, 'Вернуть товар');
  await scan(page, ofBottle('GOOD4'));
  await shop.holds(`1 ${kvass.name}`);
  await page.keyboard.press('Control+Enter');
  await see(/Проверьте по чеку покупателя/);
  await see(`«${pack!.name}» целиком возвращается`);
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await chooseInMenu(page, 'Очистить чек');
  await page.getByRole('dialog').getByRole('button', { name: 'Очистить' }).click();
  await page.getByTestId('receipt-item').waitFor({ state: 'detached' });
  await openPage(page, 'История');
  await page.getByTestId('history-operation-row').nth(1).waitFor();
  // The latest sale is the one of two bottles; the pack is in the sale before it, hence the second
  // ArrowDown. The 390,00 below confirms that the right one is open.
  await shop.press('ArrowDown', 'ArrowDown', 'Enter');
  await page.getByTestId('operation-view').getByText('390,00').first().waitFor();
  await walkTo(page.getByRole('button', { name: 'Оформить возврат' }));
  await page.keyboard.press('Enter');
  await page.getByTestId('sales-return').waitFor();
  await scan(page, ofBottle('GOOD4'));
  await see(/вернуть можно только её/);
  await shop.press('Escape', 'Escape');
  await openPage(page, 'Продажа');
});

it('leads the next keys to a pack that was sold before, as long as nobody has said what to do with it', async () => {
  marking.control.fault = 'drop';
  // With the marking system dropping requests too, only the shop's memory of its sales can know
  // GOOD6. Neither is put right afterwards: the next tests ask the workstation's service instead.
  await localModule.stop();
  await scan(page, codeOf(shoes, 'GOOD6'));
  await page.keyboard.press('Control+Enter');
  await soldBefore.waitFor();
  await page.keyboard.press('Escape');
  await soldBefore.waitFor({ state: 'detached' });
  await page.keyboard.press('Delete');
  await see('Чек пуст');
});

it('asks the service of the workstation where the store wants that: one quick scan after the other, and prints its answers', async () => {
  await changeStore((settings) => {
    // It lacks its scheme.
    settings.piotSettings = { mode: 'esp', host: new URL(piot.url).host };
  });
  // Slow enough for two checks to overlap if the second didn't wait for the first; `mostAtOnce`
  // would then be 2.
  piot.control.delay = 300;
  const codes = [codeOf(water, 'GOOD11'), codeOf(shoes, 'GOOD11')];
  await scan(page, codes);
  await payCash();
  expect((await sold()).match(/UUID=[\w-]+&Time=\d+/g)).toHaveLength(2);
  // `toMatchObject` wants arrays of equal length, so this also says that the service was asked
  // about nothing else since it started.
  expect(piot.seen).toMatchObject({ mostAtOnce: 1, checks: codes.map((code) => [code]) });
  piot.control.delay = 0;

  await scan(page, codeOf(water, 'SOLD1'));
  await see(/^Код выведен из оборота. Уберите товар из чека$/);
  await takeOut();
  await see('Чек пуст');
});

it('sells what could not be checked while that service is stopped, and names the cause in its diagnostic', async () => {
  await piot.stop();
  await scan(page, codeOf(water, 'GOOD12'));
  await see(/Код не проверен: сервис ЕСП ПИоТ не отвечает/);
  await payCash();
  const receipt = await sold();
  expect(receipt).toContain('GOOD12');
  // The code is printed, but without an answer behind it, since there was none.
  expect(receipt).not.toContain('UUID=');
  expect(JSON.stringify(shop.register.log())).not.toContain(piot.control.clientId);

  const notice = page.getByTestId('piot-notice');
  // The settings come anew, and with them the question whether the service is there.
  await page.keyboard.press('Control+F5');
  await notice.waitFor();
  await notice.getByRole('button').click();
  const section = page.getByRole('tabpanel', { name: 'Маркировка' });
  // The label and its value are separate elements whose texts are joined without a space.
  await section.getByRole('region', { name: 'ЕСМ и ТС ПИоТ' }).getByText('ТС ПИоТ отвечаетНет').waitFor();
  await section.getByText('Лицензия действует до').waitFor();
});

it('says which setting is missing where nobody can be asked about codes', async () => {
  await shop.register.stop();
  const started = await shop.start({ piotSdkId: undefined, markingHostListUrl: undefined });
  await untilWhole(started);
  await see(/Коды маркировки не проверяются.*piotSdkId/);
  // The first page is gone, so the new one is passed. While the store names the workstation's
  // service, the missing `piotSdkId` is told; once it doesn't, the marking system's list of hosts
  // is what is lacking.
  await changeStore((settings) => {
    settings.piotSettings = undefined;
  }, started);
  await see(/Коды маркировки не проверяются.*markingHostListUrl/);
});
