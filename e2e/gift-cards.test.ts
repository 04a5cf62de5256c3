import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { BY_HAND, chooseInMenu, openPage, scan, signIn } from './cashier.ts';
import { FOREVER, waitForService } from './register.ts';
import { openShop } from './shop.ts';

const shop = await openShop({ hasCardTerminal: true });
afterAll(shop.close);
const { service, terminal, at, good, paper, shows } = shop;
let page = await shop.start();
await signIn(page);

const countSales = () => service.documents.all(ServicePath.sale).length;
let soldBefore = 0;

/** Four packs of butter, 716 roubles in all, up to the payment. */
async function serve() {
  soldBefore = countSales();
  const [barcode] = good('Масло сливочное').barcodes;
  await scan(page, Array(4).fill(barcode));
  await at('receipt-total').getByText('716,00').waitFor();
  await page.keyboard.press('Control+Enter');
  await shows('payment-due', '716,00');
}

/** Types a card's number; the next Enter applies it, or asks for another. */
async function review(card: string, then: string) {
  if (!(await at('giftcard-modal').isVisible())) await page.getByRole('button', { name: 'Подарочной картой' }).click();
  await at('add-giftcard-input').fill(card);
  await page.keyboard.press('Enter');
  await at('giftcard-modal').getByText(then).waitFor();
  await page.keyboard.press('Enter');
}

/** What the newest sale is in the service's book and on paper. */
async function lastSale() {
  await at('payment-thanks').getByText('Оплачено 716,00').waitFor();
  await vi.waitFor(() => expect(countSales()).toBe(soldBefore + 1));
  const { cash, noCash, giftCards } = service.documents.all(ServicePath.sale).at(-1)!.body;
  const receipt = paper().split('ИТОГ').at(-1)!;
  const printed = ['АВАНСОМ', 'БЕЗНАЛИЧНЫМИ', 'НАЛИЧНЫМИ', 'СДАЧА'].map((name) => {
    const [, sum] = new RegExp(`^${name} +=([\\d.]+)$`, 'm').exec(receipt) ?? [];
    return Number(sum ?? 0);
  });
  return { sums: [cash, noCash, ...giftCards.map(({ sum }: { sum: number }) => sum)], printed };
}

it('pays with gift cards and, for the rest, with cash or card; every book agrees', async () => {
  await serve();
  await review('1003', 'Карта не действует');
  await review('1004', 'На карте не осталось денег');
  await review('1001', 'Останется оплатить 716,00 216,00');
  await shows('payment-due', '216,00');
  await page.keyboard.type('300', BY_HAND);
  await page.keyboard.press('Enter');
  expect(await lastSale()).toEqual({ sums: [21_600, 0, 50_000], printed: [500, 0, 300, 84] });

  // The next sale starts without the card; another one covers everything.
  await serve();
  await review('1002', 'Останется на карте 529,50');
  await shows('payment-due', '0,00');
  // For a moment another till has taken its money.
  const card = service.shop.giftCards.get('1002')!;
  const { currentBalance } = card;
  card.currentBalance = 0;
  await page.keyboard.press('Enter');
  await page.getByText('уже не хватает денег').waitFor();
  expect(countSales()).toBe(soldBefore);
  card.currentBalance = currentBalance;
  await at('pay-cash').click();
  expect(await lastSale()).toEqual({ sums: [0, 0, 71_600], printed: [716, 0, 0, 0] });

  // Shown to the scanner before anybody has asked for it: another sum is to be split then.
  await serve();
  await at('pay-mixed').click();
  await at('pay-mixed-cash').fill('300');
  // A slow scanner: its four digits are no cash.
  await scan(page, '1002', { pace: 40 });
  await at('giftcard-modal').getByText('Останется оплатить 716,00 186,50').waitFor();
  await page.keyboard.press('Enter');
  await shows('payment-due', '186,50');
  expect(await at('pay-mixed-noncash').inputValue()).toBe('');
  await page.keyboard.press('Escape');
  await at('pay-card').click();
  expect(await lastSale()).toEqual({ sums: [0, 18_650, 52_950], printed: [529.5, 186.5, 0, 0] });

  const lookups = service.requests.filter(({ name }) => name.startsWith('GET giftcard'));
  expect(lookups).toHaveLength(9);
  expect(terminal.charged()).toBe(18_650);
  expect(['1001', '1002'].map((name) => service.shop.giftCards.get(name)!.currentBalance)).toEqual([0, 0]);
  await openPage(page, 'Смена');
  await shows('drawer-sum', '216,00');
});

it('leaves the rest to a QR code, though the receipt was put aside and the power cut', async () => {
  service.shop.giftCards.get('1001')!.currentBalance = 50_000;
  await openPage(page, 'Продажа');
  await serve();
  await review('1001', 'Останется оплатить 716,00 216,00');
  await shows('payment-due', '216,00');
  // The card stays with its receipt, however often the payment is opened.
  await page.keyboard.press('Escape');
  await at('payment-due').waitFor({ state: 'detached' });
  await chooseInMenu(page, 'Отложить чек');
  await at('receipt-item').waitFor({ state: 'detached' });
  await openPage(page, 'Отложенные чеки');
  await page.getByRole('button', { name: 'Продолжить чек' }).click();
  await at('receipt-item').waitFor();
  // What was done in the last moment hasn't been written down yet.
  await page.waitForTimeout(1000);
  await shop.register.kill();
  page = await shop.start();
  await page.getByRole('button', { name: 'Продолжить чек' }).click();
  await at('receipt-item').waitFor();
  await page.keyboard.press('Control+Enter');
  await shows('payment-due', '216,00');
  await at('pay-qr').click();
  await at('qr-payment-status').getByText('Ждём оплату').waitFor();
  await shows('qr-payment-sum', '216,00');
  const [paymentId] = service.qrPayments.keys();
  service.control({ qr: { paymentId: paymentId!, status: 'SUCCESS' } });
  expect(await lastSale()).toEqual({ sums: [0, 0, 50_000], printed: [500, 216, 0, 0] });
  expect(service.documents.all(ServicePath.sale).at(-1)!.body.qr).toBe(21_600);
});

it('takes no other money while a scanned card is asked about, and none off a card that nobody answers for', async () => {
  service.shop.giftCards.get('1001')!.currentBalance = 50_000;
  service.control({ faults: [{ path: 'giftcard', fault: 'silence', times: 1 }] });
  await serve();
  await scan(page, '1001');
  await page.getByText('нет связи, карту сейчас не проверить').waitFor();
  // That of the scan before may still be on its way out.
  const asking = page.getByText('Проверяем подарочную карту').last();
  await asking.waitFor({ state: 'detached' });
  const putBack = await waitForService(page);
  const answerLater = () => service.control({ faults: [{ path: 'giftcard', delay: FOREVER }] });
  answerLater();
  // He leaves the payment, and comes back too late for the first answer.
  await scan(page, '1001');
  await asking.waitFor();
  await at('payment-back').click();
  // The first question is answered, and the next one waits.
  answerLater();
  await page.getByText('отсканируйте подарочную карту 1001 ещё раз').waitFor();
  await page.keyboard.press('Control+Enter');
  await shows('payment-due', '716,00');
  await scan(page, '1001');
  await asking.waitFor();
  await page.keyboard.press('Enter');
  service.control({ faults: [] });
  await putBack();
  await at('giftcard-modal').getByText('Останется оплатить 716,00 216,00').waitFor();
  await page.keyboard.press('Enter');
  await shows('payment-due', '216,00');
  service.control({ faults: [{ path: 'giftcard', fault: 'drop' }] });
  await at('pay-cash').click();
  await at('payment-advice').getByText('подарочную карту сейчас не проверить').waitFor();
  service.control({ faults: [] });
  await at('pay-cash').click();
  expect(await lastSale()).toEqual({ sums: [21_600, 0, 50_000], printed: [500, 0, 216, 0] });
  await openPage(page, 'История');
  await at('Mixed').first().waitFor();
  expect(await at('GiftCard').count()).toBeGreaterThan(0);
  expect(await at('Advance').count()).toBe(0);
});
