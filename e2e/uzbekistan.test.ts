import { afterAll, expect, it, vi } from 'vitest';
import { type ServiceGood, ServicePath } from '#api/contract.ts';
import { kopecks } from '#shared/domain/money.ts';
import { formatPrice } from '#shared/format/price.ts';
import { startEposModule } from '../stand-ins/epos/module.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { PRICE_TYPE } from '../stand-ins/service/shop.ts';
import { BY_HAND, chooseInMenu, openPage, readNotice, scan, signIn } from './cashier.ts';
import { openShop } from './shop.ts';

const module = await startEposModule();
const shop = await openShop({
  service: { country: 'uz' },
  settings: { testRegisterPaper: undefined, ...module.settings },
});
afterAll(async () => {
  await shop.close();
  await module.stop();
});
const { service, at, press } = shop;
const isPlain = ({ barcodes, markType, kind, stock }: ServiceGood) =>
  barcodes.length > 0 && !markType && kind === 'product' && stock !== 0;
const goods = service.shop.goods.rows().filter(isPlain).slice(0, 3) as [ServiceGood, ServiceGood, ServiceGood];
const [uncoded, miscoded] = service.shop.goods.rows().filter(isPlain).slice(3, 5) as [ServiceGood, ServiceGood];
uncoded.countryFieldsUz = undefined;
miscoded.countryFieldsUz = { ...miscoded.countryFieldsUz, classCode: '09999009009000009' };

// Whoever has set up the register has mistyped the token.
module.control({ token: 'OTHER' });
let page = await shop.start();
await signIn(page);
// The register starts anew, and may be gone before the button has come up.
await page
  .getByRole('button', { name: 'Oʻzbekchaga oʻtish' })
  .click()
  .catch(() => {});
await shop.register.ended;
page = await shop.start();
await page.getByText('Aloqada').waitFor();

const price = ({ salePrices }: ServiceGood) => salePrices[PRICE_TYPE]!;
const last = () => module.receipts.at(-1)!;
const itemsSum = () => last().params.items.reduce((sum, item) => sum + item.price - item.discount - item.other, 0);
/** What the module has registered, one word for each receipt. */
const methods = () => module.receipts.map(({ method }) => method);

async function fill(sold: readonly ServiceGood[] = [goods[0]]) {
  await scan(
    page,
    sold.map(({ barcodes }) => barcodes[0]!),
  );
  await at('receipt-item')
    .nth(sold.length - 1)
    .waitFor();
  await press('Control+Enter');
  await at('payment-due').waitFor();
}

const thanks = () => at('payment-thanks').waitFor();

/** After a lost answer only the cashier knows. */
const question = () => page.getByText(/summaga .*chiqdimi/).waitFor();
const askedBack = () => page.getByRole('dialog', { name: 'Payme orqali qaytdimi?' }).waitFor();
const sayBack = () => page.getByRole('button', { name: 'Ha, pul qaytdi' }).click();
const sayPaid = () => page.getByRole('button', { name: 'Ha, pul yechildi' }).click();
const sayYes = () => page.getByRole('button', { name: 'Ha, chek bor' }).click();
const sayApproved = () => page.getByRole('button', { name: 'Tasdiqladi', exact: true }).click();
const goOn = () => page.getByRole('button', { name: 'Davom etish' }).click();

async function choosePayme() {
  await at('pay-qr').click();
  await at('eps-Payme').waitFor();
  await press('Enter');
  await page.getByText('Payme').waitFor();
}

async function scanPayme(code: string) {
  await choosePayme();
  await scan(page, code, { isRussian: true });
}

it('names a wrong token at the first sale and in the settings, and connects as soon as it is right', async () => {
  await scan(page, goods[0].barcodes[0]!);
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await page.getByText('tokenEPOS').waitFor();
  await openPage(page, 'Sozlamalar');
  await page.getByRole('tab', { name: 'Fiskal registrator' }).click();
  await page.getByRole('tabpanel').getByText('tokenEPOS').waitFor();
  module.control({ token: module.settings.tokenEPOS });
  await page.getByText('Versiya:').waitFor();
  await openPage(page, 'Sotuv');
  await press('ArrowRight', 'Delete');
  await at('receipt-item').waitFor({ state: 'detached' });
});

it('opens a shift and sells in cash with 12 % VAT', async () => {
  // It may be asked again: the cashier hears nothing of a lost answer.
  module.control({ lose: 1 });
  await openPage(page, 'Smena');
  await press('Control+Enter');
  await page.getByRole('dialog').waitFor();
  await press('Enter');
  await page.getByText('1-smena ochiq').waitFor();
  expect(module.isOpen()).toBe(true);

  await openPage(page, 'Sotuv');
  await fill();
  await press('Enter');
  await thanks();
  expect(last()).toMatchObject({
    method: 'sale',
    companyINN: '7700000009',
    printerSize: '58',
    params: { paycheckNumber: '1-1', receivedCash: price(goods[0]), items: [{ vatPercent: 12 }] },
  });
  expect(last().params.items[0]!.vat).toBeCloseTo((price(goods[0]) * 12) / 112, 4);
});

it('has a code of Payme paid once, though the keyboard was left in Russian', async () => {
  await fill(goods);
  // Too early, by hand and by the scanner: neither is cash or a product.
  await page.keyboard.type('482917', BY_HAND);
  await press('Enter');
  await page.getByText('qaytimmi?').waitFor();
  await scan(page, '482913');
  await page.getByText('avval «Ilovaning QR-kodi»ni bosing').waitFor();
  await scanPayme('payme00token1');
  await thanks();
  expect(last()).toMatchObject({ method: 'saleEPS', payType: 0, qrToken: 'payme00token1' });
  expect(last().params.receivedEps).toBe(itemsSum());
  expect(methods()).toEqual(['sale', 'saleEPS']);
});

it('tells the module whose card pays', async () => {
  module.control({ loseReceipt: 1 });
  await fill();
  await at('pay-additional-noncash').click();
  await at('corporate-card').click();
  await page.getByRole('button', { name: 'Tasdiqladi', exact: true }).waitFor();
  // A telephone is no product that would wait for the next receipt.
  await scan(page, 'payme00early');
  await page.getByText('avval «Ilovaning QR-kodi»ni bosing').waitFor();
  await sayApproved();
  await question();
  await sayYes();
  await thanks();
  expect(last()).toMatchObject({ extraInfo: { cardType: 1 }, params: { receivedCard: price(goods[0]) } });
  await fill();
  await at('pay-mixed').click();
  await at('personal-card').click();
  await at('pay-mixed-cash').waitFor();
  await page.keyboard.type('20', BY_HAND);
  await press('Enter');
  await sayApproved();
  await thanks();
  expect(last()).toMatchObject({ extraInfo: { cardType: 2 }, params: { receivedCard: price(goods[0]) - 2000 } });
});

it('spreads points over three rows, and the items cost what was paid', async () => {
  await scan(
    page,
    goods.map(({ barcodes }) => barcodes[0]!),
  );
  await at('receipt-item').nth(2).waitFor();
  await press('F3');
  // A number of the country keeps its own form.
  await page.keyboard.type('+998901234567', BY_HAND);
  await page.getByText('Hech kim topilmadi').waitFor();
  await press('Enter');
  const form = page.getByRole('dialog', { name: 'Yangi xaridor' });
  expect(await form.getByLabel('Telefon').inputValue()).toBe('+998 901 23 45 67');
  await press('Escape');
  await at('counterparty-search').waitFor();
  await press('Control+a');
  await page.keyboard.type('Дмитриева', BY_HAND);
  await at('counterparty-list').getByText('Дмитриева').waitFor();
  await press('Enter');
  await at('buyer').getByText('Дмитриева').waitFor();
  await press('F7', 'ArrowDown');
  await at('bonus-edit-btn').waitFor();
  await press('Tab', 'Enter');
  await page.keyboard.type('50', BY_HAND);
  await press('Enter');
  await at('bonus-view').getByText('-50 ball').waitFor();
  await press('Enter');
  await at('bonus-view').waitFor({ state: 'detached' });
  await press('Control+Enter');
  await at('payment-due').waitFor();
  // A debt could never be paid off here.
  expect(await at('pay-debt').count()).toBe(0);
  await press('Enter');
  await thanks();
  expect(last().params.items.reduce((sum, { other }) => sum + other, 0)).toBe(5000);
  expect(itemsSum()).toBeCloseTo(last().params.receivedCash, 4);
  expect(last().params.receivedCash).toBeLessThan(goods.reduce((sum, good) => sum + price(good), -4900));
});

it('gives back once what Payme has paid, by the document of the sale, though the answer is lost', async () => {
  await openPage(page, 'Amallar tarixi');
  await page.keyboard.type('1-2', BY_HAND);
  await vi.waitFor(async () => expect(await page.getByRole('row').count()).toBeLessThan(4));
  await press('Enter');
  await at('operation-view').waitFor();
  await press('Tab', 'Tab', 'Enter');
  await at('sales-return').waitFor();
  await press(' ');
  await page.getByText('Xaridorning ilovasiga').waitFor();
  module.control({ loseReceipt: 1 });
  await press('Control+Enter');
  await askedBack();
  await page.getByText('Bu pulni qayta bermang').waitFor();
  await page.getByRole('button', { name: 'Yoʻq, qaytmadi' }).click();
  await at('payment-advice').getByText('Pul qaytgan boʻlishi mumkin').waitFor();
  // The module would take it once more: most of the sale is left.
  await at('pay-back').click();
  await askedBack();
  await sayBack();
  await thanks();
  expect(module.receipts).toHaveLength(6);
  expect(last()).toMatchObject({ method: 'refundEPS', payType: 0, refundInfo: module.receipts[1]!.info });
});

it('takes back in the return mode what a receipt says: at its price, and to the application that has paid', async () => {
  await openPage(page, 'Sotuv');
  await fill();
  await scanPayme('payme00token3');
  await thanks();
  await press('Enter');
  const sold = last();
  await chooseInMenu(page, 'Tovarni qaytarish');
  await scan(page, goods[0].barcodes[0]!);
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await press('Enter');
  await page.getByRole('dialog', { name: 'Shu chek boʻyicha qaytarilsinmi?' }).waitFor();
  module.control({ loseReceipt: 1 });
  await page.getByRole('button', { name: 'Ha, qaytarilsin' }).click();
  await askedBack();
  // He has looked in the wrong place, twice: the module won't take the same receipt back once more.
  const sayNo = () => page.getByRole('button', { name: 'Yoʻq, qaytmadi' }).click();
  await sayNo();
  await at('pay-back').waitFor();
  expect(await at('pay-cash').count()).toBe(0);
  await at('pay-back').click();
  await page.getByText('Pulni yana berishdan oldin').waitFor();
  await sayNo();
  await page.getByText('Qaytarish qabul qilinmadi').waitFor();
  await sayBack();
  await thanks();
  expect(last()).toMatchObject({ method: 'refundEPS', refundInfo: sold.info });
  expect(last().params.receivedEps).toBe(sold.params.receivedEps);
});

it('names the goods without a code of the tax office before the customer pays, and those with a wrong one after', async () => {
  await openPage(page, 'Sotuv');
  await fill([miscoded, uncoded]);
  await at('payment-advice').getByText(`${uncoded.name}: MXIK kodi yoʻq`).waitFor();
  await press('Escape');
  await press('ArrowRight', 'Delete');
  await at('receipt-item').nth(1).waitFor({ state: 'detached' });
  await press('Control+Enter');
  await at('pay-cash').click();
  await at('payment-advice').getByText(`${miscoded.name}: MXIK kodi notoʻgʻri`).waitFor();
  await press('Escape');
  await press('ArrowRight', 'Delete');
  await at('receipt-item').waitFor({ state: 'detached' });
});

it('says what is wrong in three ways, and sells when it is right again', async () => {
  const count = module.receipts.length;
  await fill();
  const adviceOf = async (change: Parameters<typeof module.control>[0]) => {
    module.control(change);
    await at('pay-cash').click();
    await vi.waitFor(async () => expect(await at('payment-advice').textContent()).not.toBe(advices.at(-1)));
    advices.push(await at('payment-advice').textContent());
  };
  const advices: (string | null)[] = [];
  await adviceOf({ status: 500 });
  await adviceOf({ token: 'OTHER' });
  module.control({ token: module.settings.tokenEPOS });
  await adviceOf({ cut: 1 });
  expect(advices).toEqual([
    expect.stringContaining('xato bilan javob berdi'),
    expect.stringContaining('tokenEPOS'),
    expect.stringContaining('javob bermayapti'),
  ]);
  expect(module.receipts).toHaveLength(count);
  await at('pay-cash').click();
  await thanks();
  expect(module.receipts).toHaveLength(count + 1);
});

it('asks for the paper when an answer to a receipt is lost, and registers nothing twice', async () => {
  const { length } = module.receipts;

  module.control({ loseReceipt: 1 });
  await fill();
  await press('Enter');
  await question();
  await press('Escape');
  await page.getByText('chek chiqqani nomaʼlum').waitFor();
  await goOn();
  await question();
  await sayYes();
  await thanks();

  module.control({ loseReceipt: 1 });
  await fill();
  await scanPayme('payme00token2');
  await page.getByText('toʻlandimi').waitFor();
  // The program ends before he has looked.
  await shop.register.kill();
  page = await shop.start();
  await sayPaid();
  await readNotice(page, 'yakunlandi');
  const sold = methods().filter((method) => method.startsWith('sale'));
  await vi.waitFor(() => expect(service.documents.all(ServicePath.sale)).toHaveLength(sold.length));
  expect(methods().slice(length)).toEqual(['sale', 'saleEPS']);
});

it('records the return of a sale whose number got lost, after the module’s own program has made it', async () => {
  const { length } = module.receipts;
  await openPage(page, 'Amallar tarixi');
  await at('history-operation-row').first().waitFor();
  await press('ArrowDown', 'Enter');
  await at('operation-view').waitFor();
  await press('Tab', 'Tab', 'Enter');
  await page.getByText('Avval E-POS dasturida').waitFor();
  const returns = shop.documents(ServicePath.salesReturn).length;
  await page.getByRole('button', { name: 'qaytarishni yozish' }).waitFor();
  await press('Control+Enter');
  await at('payment-thanks').getByText('summali qaytarish yozildi').waitFor();
  await vi.waitFor(() => expect(shop.documents(ServicePath.salesReturn)).toHaveLength(returns + 1));
  expect(module.receipts).toHaveLength(length);
  await page.getByRole('button', { name: 'Pul qaytarildi' }).click();
  await openPage(page, 'Sotuv');
});

it('records a return, too, whose sale the tax office doesn’t know', async () => {
  await fill();
  await press('Enter');
  await thanks();
  const { length } = module.receipts;
  await openPage(page, 'Amallar tarixi');
  await at('history-operation-row').first().waitFor();
  await press('ArrowDown', 'Enter');
  await at('operation-view').waitFor();
  await press('Tab', 'Tab', 'Enter');
  await at('sales-return').waitFor();
  last().info.fiscalSign = 'unknown';
  await press('Control+Enter');
  await at('payment-advice').getByText('Soliq idorasi bu chekni bilmaydi').waitFor();
  await at('pay-cash').click();
  await at('payment-advice').getByText('Avval E-POS dasturida').waitFor();
  await page.getByRole('button', { name: 'qaytarishni yozish' }).click();
  await at('payment-thanks').getByText('summali qaytarish yozildi').waitFor();
  expect(module.receipts).toHaveLength(length);
  await openPage(page, 'Sotuv');
});

it('offers no paper that the module can’t print', async () => {
  await scan(page, goods[0].barcodes[0]!);
  await at('receipt-item').waitFor();
  await press('F6');
  await page.getByRole('menuitem', { name: 'Chekni tozalash' }).waitFor();
  expect(await page.getByRole('menuitem', { name: 'Dastlabki chek' }).count()).toBe(0);
  await press('Escape');

  await openPage(page, 'Smena');
  await at('expense-button').click();
  await page.keyboard.type('Oyna yuvish', BY_HAND);
  await press('Tab', 'Tab');
  await page.keyboard.type('10', BY_HAND);
  await press('Control+Enter');
  await vi.waitFor(() => expect(shop.documents(ServicePath.cashOut)).toHaveLength(1));
});

it('takes goods in the application’s window for goods, and a code that is read twice for one', async () => {
  const { length } = module.requests;
  await openPage(page, 'Sotuv');
  await fill();
  for (const [rows, code] of [goods[1].barcodes[0]!, codeOf(MARKED_SAMPLES[0]!, 'GOOD2')].entries()) {
    await choosePayme();
    await scan(page, code);
    await at('receipt-item')
      .nth(rows + 1)
      .waitFor();
    await at('eps-payment').waitFor({ state: 'detached' });
    await press('Control+Enter');
    await at('payment-due').waitFor();
  }
  await choosePayme();
  await scan(page, '2000000001');
  await at('buyer').waitFor();
  await at('eps-payment').waitFor({ state: 'detached' });
  await press('Control+Enter');
  await at('payment-due').waitFor();
  expect(module.requests.slice(length).filter(({ qrToken }) => qrToken)).toEqual([]);
  await choosePayme();
  await page.keyboard.type('444 555', BY_HAND);
  await press('Enter');
  await thanks();
  expect(last()).toMatchObject({ method: 'saleEPS', qrToken: '444555' });
  await scan(page, '444555');
  await page.waitForTimeout(500);
  await thanks();
  expect(await page.getByText('topilmadi').count()).toBe(0);
});

it('sends nobody to the applications whose gift card pays a part', async () => {
  await fill(goods);
  await page.getByRole('button', { name: 'Sovgʻa kartasi bilan' }).click();
  await at('add-giftcard-input').fill('1001');
  await press('Enter');
  await at('giftcard-modal').getByText('qoladi').first().waitFor();
  await press('Enter');
  await at('giftcard-modal').waitFor({ state: 'detached' });
  await scan(page, '482913');
  await page.getByText('Avval sovgʻa kartasini olib tashlang').waitFor();
  await press('Enter');
  await thanks();
});

it('sends the cashier to the customer’s telephone when an application’s answer is lost', async () => {
  const { length } = module.receipts;
  module.control({ loseReceipt: 1 });
  await fill();
  await scanPayme('910001');
  await page.getByRole('dialog', { name: 'toʻlandimi' }).waitFor();
  await page.getByRole('button', { name: 'Yoʻq, yechilmadi' }).click();
  await at('eps-advice').getByText('Toʻlov oʻtgan boʻlishi mumkin').waitFor();
  // The module doesn't take the same code twice, and he is not to ask for another. A scanner may read it twice by itself.
  await page.keyboard.type('910001', BY_HAND);
  await press('Enter');
  await page.getByRole('button', { name: 'Yoʻq, yechilmadi' }).click();
  await at('eps-advice').getByText('Avval xaridorning telefoniga qarang').waitFor();
  // Before the next code is taken he looks once more.
  await scan(page, '910002');
  await sayPaid();
  await thanks();
  expect(methods().slice(length)).toEqual(['saleEPS']);
});

/** An application may have paid, and the cashier hasn't seen it. */
async function payInDoubt(code: string) {
  module.control({ loseReceipt: 1 });
  await fill();
  await scanPayme(code);
  await page.getByRole('button', { name: 'Yoʻq, yechilmadi' }).click();
  await at('eps-advice').getByText('Toʻlov oʻtgan boʻlishi mumkin').waitFor();
  await at('eps-cancel').click();
  await at('eps-payment').waitFor({ state: 'detached' });
}

it('says what may have paid a receipt that was put aside before that is deleted', async () => {
  await openPage(page, 'Sotuv');
  await payInDoubt('920000');
  // The first one may close what is told beside the payment.
  for (; await at('payment-due').isVisible(); await page.waitForTimeout(200)) await press('Escape');
  await chooseInMenu(page, 'Chekni keyinga qoldirish');
  await at('receipt-item').waitFor({ state: 'detached' });
  await openPage(page, 'Kechiktirilgan cheklar');
  await at('deferred-receipt-item').waitFor();
  for (const key of ['Delete', 'Control+Delete']) {
    await press(key);
    const question = page.getByRole('dialog');
    await question.getByText('Payme orqali').waitFor();
    await question.getByRole('button').first().click();
    await question.waitFor({ state: 'detached' });
  }
  await page.getByRole('button', { name: 'Chekni davom ettirish' }).click();
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await sayPaid();
  await thanks();
});

it('tells what goes back and what is left to pay when an application has paid after all', async () => {
  await openPage(page, 'Sotuv');
  await payInDoubt('920001');
  await at('pay-cash').click();
  await sayPaid();
  await at('payment-cash-back').getByText('Naqd pul olgan boʻlsangiz, qaytaring').waitFor();

  await payInDoubt('920002');
  await at('payment-back').click();
  await at('payment-due').waitFor({ state: 'detached' });
  await press('ArrowRight', 'Delete');
  await page.getByRole('dialog', { name: 'Tovar chekdan olib tashlansinmi?' }).waitFor();
  await page.getByRole('button', { name: 'Qoldirish' }).click();
  await scan(page, goods[1].barcodes[0]!);
  await at('receipt-item').nth(1).waitFor();
  await press('Control+Enter');
  await sayPaid();
  const rest = formatPrice(kopecks(price(goods[1])));
  await at('payment-rest').getByText(rest).waitFor();
  await at('payment-next').click();
  await at('payment-due').getByText(rest).waitFor();
  await at('pay-cash').click();
  await thanks();
  expect(last()).toMatchObject({ method: 'sale', params: { receivedCash: price(goods[1]) } });
});

it('sells what the country marks by its codes, and other goods without', async () => {
  const [milk, ...drinks] = ['Молоко', 'Квас', 'Пиво «Старая'].map((name) =>
    codeOf({ name, price: 0, markType: 'WATER', barcode: shop.good(name).barcodes[0]! }, 'GOOD'),
  );
  await scan(page, [milk!, ...drinks]);
  await at('receipt-item').nth(2).waitFor();
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await press('Enter');
  await thanks();
  expect(last().params.items.map(({ label }) => label)).toEqual(['', ...drinks]);
});

it('takes back nothing that was sold elsewhere: the module wants to know the sale', async () => {
  await chooseInMenu(page, 'Tovarni qaytarish');
  await scan(page, codeOf(MARKED_SAMPLES[0]!, 'GOOD7'));
  await at('receipt-item').waitFor();
  await press('Control+Enter');
  await page.getByText('yoki E-POS dasturida qaytaring').waitFor();
  expect(await at('pay-cash').count()).toBe(0);
  await press('Enter', 'Delete');
  await at('receipt-item').waitFor({ state: 'detached' });
});

it('sells no pack twice by mistake', async () => {
  await openPage(page, 'Sotuv');
  const pack = codeOf(MARKED_SAMPLES[0]!, 'GOOD1');
  const bring = async (...codes: string[]) => {
    await scan(page, [...codes, pack]);
    await at('receipt-item').getByText('Сигареты').waitFor();
    await press('Control+Enter');
  };
  await bring();
  await at('payment-due').waitFor();
  await page.keyboard.type('1000', BY_HAND);
  await press('Enter');
  await thanks();
  await bring(goods[0].barcodes[0]!);
  await page.getByRole('dialog', { name: 'bu qadoq allaqachon sotilgan' }).waitFor();
  await page.getByRole('button', { name: 'Sotilmasin' }).click();
  await at('receipt-item').getByText('Сигареты').waitFor({ state: 'detached' });
  await at('last-paid').waitFor();
});

it('closes the shift on both sides, and clears what has waited for the end of a payment', async () => {
  module.control({ loseReceipt: 1 });
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await press('Enter');
  await question();
  await press('Escape');
  await page.getByText('chek chiqqani nomaʼlum').waitFor();
  await press('Escape');
  await scan(page, goods[1].barcodes[0]!);
  await page.getByText('keyingi chekka kiradi').waitFor();
  module.control({ lose: 1 });
  await openPage(page, 'Smena');
  // To be compared with what Payme reports, and the terminal.
  const parts = async (kind: string) => {
    const rows = await at(`shift-stat-${kind}`).getByRole('row').allTextContents();
    return rows.flatMap((text) => /^shundan (\D+)/.exec(text)?.[1] ?? []);
  };
  expect([await parts('sale'), await parts('return')]).toEqual([['karta', 'Payme'], ['Payme']]);
  await press('Control+Enter');
  await question();
  await sayYes();
  // The next customer has not waited so long.
  const unpaid = page.getByRole('dialog', { name: 'Chekda toʻlanmagan tovar bor' });
  await unpaid.getByRole('button', { name: 'Smenani yopish' }).click();
  await at('modal-submit-button').waitFor();
  module.control({ cut: 2 });
  await press('Enter');
  await page.getByText('E-POS javob').waitFor();
  // What has waited leads back to the sale. The cash may be counted only now.
  await at('receipt-item').waitFor();
  await openPage(page, 'Smena');
  await press('Control+Enter');
  await unpaid.getByRole('button', { name: 'Smenani yopish' }).click();
  await at('modal-submit-button').click();
  await vi.waitFor(() => expect(service.documents.all(ServicePath.closeShift)).toHaveLength(1));
  expect([module.isOpen(), module.reports.length]).toEqual([false, 1]);
  const numbers = module.receipts.map(({ params }) => params.paycheckNumber);
  expect(numbers).toEqual([...new Set(numbers)]);
  // Each refund in doubt was seen in the end: there is nothing to compare.
  expect(await page.getByRole('dialog').count()).toBe(0);
  await openPage(page, 'Sotuv');
  await page.getByText('Chek boʻsh').waitFor();
  expect(await at('last-paid').count()).toBe(0);
  await press('F3');
  await at('debts-elsewhere').waitFor();
});
