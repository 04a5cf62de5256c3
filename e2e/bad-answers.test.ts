/*
 * Runs one register against a service and a terminal that answer with nonsense, and checks that
 * the cashier can still sell and is told what is wrong. A small server here plays the terminal and
 * also hands out the product pictures. The tests share one shop, one page and one paper, and run
 * in the order they stand in: the sign-in of the first serves the later ones, and sales that one
 * leaves unsent are counted by the next. The last test stops the register, damages its files and
 * starts it anew.
 */
import { once } from 'node:events';
import { readdirSync, rmSync, statSync, truncateSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { crc32, deflateSync } from 'node:zlib';
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { formatPrice } from '#shared/format/price.ts';
import type { Fault } from '../stand-ins/service/service.ts';
import { PRICE_TYPE } from '../stand-ins/service/shop.ts';
import { BY_HAND, scan, signIn } from './cashier.ts';
import { openShop } from './shop.ts';

const HOTSPOT = '<!doctype html><h1>Войдите в сеть</h1>';
const OUTDATED = 'Данные магазина не обновились';

/** A black PNG of so many dots each way: a few kilobytes at most. */
function blackPicture(size: number) {
  // A PNG chunk is length, name, data and checksum. The length counts the data alone, while the
  // checksum covers the name too.
  const chunk = (name: string, data: Buffer) => {
    const named = Buffer.concat([Buffer.from(name), data]);
    const numbers = Buffer.alloc(8);
    numbers.writeUInt32BE(data.length, 0);
    numbers.writeUInt32BE(crc32(named), 4);
    return Buffer.concat([numbers.subarray(0, 4), named, numbers.subarray(4)]);
  };
  const header = Buffer.alloc(13);
  header.writeUInt32BE(size, 0);
  header.writeUInt32BE(size, 4);
  // One bit a dot. The colour type after it stays 0, which is grey, so a zero bit is black.
  header[8] = 1;
  // A row is one filter byte and then eight dots to the byte, so the size must be a multiple of 8.
  // For 16,000 dots that is 2,001 bytes times 16,000 rows, some 32 MB of zeros, which deflate
  // packs into very little.
  const rows = deflateSync(Buffer.alloc((1 + size / 8) * size), { level: 9 });
  const parts = [chunk('IHDR', header), chunk('IDAT', rows), chunk('IEND', Buffer.alloc(0))];
  return Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), ...parts]);
}

/** A terminal's address that sends blanks for as long as somebody listens, and pictures of few bytes and as many dots as asked. */
let sentBytes = 0;
/**
 * "/picture/16000" splits into an empty string and "16000". An address without that part leaves
 * the dots undefined and gets the endless answer.
 */
const endless = createServer(async ({ url }, answer) => {
  const [, dots] = url!.split('/picture/');
  if (dots) return answer.writeHead(200, { 'Content-Type': 'image/png' }).end(blackPicture(Number(dots)));
  answer.writeHead(200, { 'Content-Type': 'application/json' });
  const blanks = Buffer.alloc(2 ** 20, ' ');
  // Waits for the reader whenever the buffer is full, so the count follows roughly what was taken
  // and not what this loop could produce. An error during the wait is swallowed, and the loop then
  // ends by the destroyed answer.
  for (; !answer.destroyed; sentBytes += blanks.length)
    if (!answer.write(blanks)) await once(answer, 'drain').catch(() => {});
});
endless.listen(0, '127.0.0.1');
// Port 0 lets the system choose a free one, which is known only once the server listens. The
// terminal's settings and the pictures both need it.
await once(endless, 'listening');
const { port } = endless.address() as AddressInfo;

const connection = { ipAddress: '127.0.0.1', port: String(port) };
const pinpad = { filename: 'unitodi', vendor: 'unitodi', connection, device: { connection } };
const shop = await openShop({ settings: { sampleDevices: { pinpad } } });
afterAll(async () => {
  await shop.close();
  // Closing the server by itself would wait for connections that are still open, such as an
  // endless one.
  endless.closeAllConnections();
  endless.close();
});
const { service, at, paper, see } = shop;
const good = shop.good('Масло сливочное');
// Set before the register starts, so its first load already brings these addresses. One product
// gets 16,000 dots each way, 256 million together; the others get 8.
for (const one of service.shop.goods.rows()) {
  const picture = `http://127.0.0.1:${port}/picture/${one === good ? 16_000 : 8}`;
  one.image = { miniature: picture, full: picture };
}
/**
 * Not a constant, since the last test starts the register again and gets a new page.
 */
let page = await shop.start();

it('says what to do when nobody answers a sign-in as the service would', async () => {
  const shown = at('error-message');
  const answers: [string, unknown][] = [
    ...[undefined, null, {}, { errors: null }, { errors: [{}] }, HOTSPOT].map((body): [string, unknown] => [
      'auth',
      body,
    ]),
    [ServicePath.stores, { rows: null }],
  ];
  for (const [path, body] of answers) {
    service.control({ faults: [{ path, body }] });
    await page.getByLabel('Имя пользователя').fill('demo');
    await page.getByLabel('Пароль').fill('demo');
    await page.keyboard.press('Enter');
    await shown.getByText(/Повторите|Проверьте/).waitFor();
    // Three Latin letters in a row would mean that a raw error text has reached the cashier.
    expect(await shown.textContent()).not.toMatch(/[a-z]{3}/i);
    await page.getByRole('button', { name: 'Отмена' }).click();
    await shown.waitFor({ state: 'detached' });
  }
  // What the service doesn't tell of its configuration is known from before.
  service.control({ faults: [{ path: ServicePath.configuration, status: 500 }] });
  await signIn(page);
});

/** Loses the service and finds it again, which loads what is new and sends what waits. */
async function reconnect(...faults: Fault[]) {
  // Clicks inside the page itself, so a window that covers the element doesn't hold it up.
  const press = (id: string) => page.evaluate((name) => document.querySelector<HTMLElement>(name)!.click(), id);
  await press('[data-test="offline"]');
  await see('Нет связи');
  // Set while the register is offline, so the first requests after its return already meet the
  // faults. Without arguments this hands over an empty list.
  service.control({ faults });
  await press('[data-test="online"]');
  await see('На связи');
}

const shownTotal = (sum: number) => at('receipt-total').getByText(formatPrice(sum), { exact: true }).waitFor();
/**
 * Counts the lines of the paper that hold the heading alone. No match gives null, hence the zero.
 */
const receipts = () => paper().match(/^ +ПРИХОД$/gm)?.length ?? 0;

async function payCash() {
  const before = receipts();
  await page.keyboard.press('Control+Enter');
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();
  expect(receipts()).toBe(before + 1);
}

it('sells by the last good record of the store, whatever the service tells of it', async () => {
  const price = good.salePrices[PRICE_TYPE]!;
  const { settings } = service.shop.stores[0]!;
  const answers: unknown[] = [
    ...[{ ...settings, priceType: undefined }, { ...settings, maxDiscountPercent: 'ten' }, {}, null, [], HOTSPOT],
  ];
  // The log keeps the failures of former rounds, so a round compares with its own count from
  // before.
  const failures = () => shop.register.log().filter(({ message }) => message === 'Синхронизация не удалась').length;
  for (const [index, body] of answers.entries()) {
    const before = failures();
    await reconnect({ path: ServicePath.storeSettings, body });
    await vi.waitFor(() => expect(failures()).toBeGreaterThan(before));
    await see(OUTDATED);
    await scan(page, good.barcodes[0]!);
    // The receipt stays open through the loop and gains one piece a round: after the third answer
    // the total is three times the old price.
    await shownTotal((index + 1) * price);
  }
  await payCash();
});

it('takes new prices over whatever else the service sends with them', async () => {
  // Broken discounts, a product without prices and a customer without a name arrive together with
  // one good change, the price of 999.00. The casts let the wrong types through.
  service.shop.discounts.put({ id: 'ten', name: 'Десять', percent: 'ten' as never });
  service.shop.discounts.put({ id: 'much', name: 'Тысяча', percent: 1000 });
  service.shop.goods.change(service.shop.goods.rows().at(-1)!.id, { salePrices: null as never });
  service.shop.customers.change(service.shop.customers.rows()[0]!.id, { name: null as never });
  service.shop.goods.change(good.id, { salePrices: { [PRICE_TYPE]: 99_900 } });
  await reconnect();
  await page.getByText(OUTDATED).waitFor({ state: 'detached' });
  await page.getByText('Обновляем данные').waitFor({ state: 'detached' });
  await scan(page, good.barcodes[0]!);
  await shownTotal(99_900);
  // The assortment fails after the scan, and the open receipt must still be payable.
  await reconnect({ path: ServicePath.assortment, body: {} });
  await see(OUTDATED);
  await payCash();
});

it('keeps a sale until the service itself has named it', async () => {
  const known = () => service.documents.all(ServicePath.sale).length;
  await reconnect();
  // Sales of the former tests may still be on their way. Without this wait the count below could
  // grow by them and not by the four sales of the loop.
  await vi.waitFor(() => expect(known()).toBe(receipts()));
  const before = known();
  for (const body of [undefined, null, {}, HOTSPOT]) {
    service.control({ faults: [{ path: ServicePath.sale, body }] });
    await scan(page, good.barcodes[0]!);
    await at('receipt-item').waitFor();
    await payCash();
  }
  // Four receipts are printed, but none has reached the service's documents. After the next
  // reconnection both counts must agree, so no sale is lost or sent twice.
  expect(known()).toBe(before);
  await reconnect();
  await vi.waitFor(() => expect(known()).toBe(receipts()));
});

it('waits for no payment of a code that there is not', async () => {
  await scan(page, good.barcodes[0]!);
  await at('receipt-item').waitFor();
  await page.keyboard.press('Control+Enter');
  for (const body of [{}, null, { paymentId: '1' }, { data: 'https://pay.invalid' }, HOTSPOT]) {
    service.control({ faults: [{ path: 'payment/qr', body }] });
    await at('pay-qr').click();
    await at('qr-payment-status').getByText('Код не получен').waitFor();
    // Escape closes the code and leaves the payment open, so the next round can press the button
    // again.
    await page.keyboard.press('Escape');
    await at('qr-payment').waitFor({ state: 'detached' });
  }
  service.control({ faults: [] });
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();
});

it('shows a product without its picture where that has too many dots to be drawn', async () => {
  await page.keyboard.press('F2');
  await page.keyboard.type('сливочное', BY_HAND);
  const pictures = page.locator('[data-log-id=choose-product] > img');
  // A picture that the register has taken in has a blob address. The one product without it is the
  // one with 16,000 dots each way.
  const own = () => pictures.evaluateAll((shown: HTMLImageElement[]) => shown.map(({ src }) => /^blob:/.test(src)));
  await vi.waitFor(async () => expect(await own()).toEqual([false, true, true]));
  await page.keyboard.press('Escape');
});

it('outlives a terminal that sends an answer without end, and asks what has become of the card', async () => {
  await scan(page, good.barcodes[0]!);
  await at('receipt-item').waitFor();
  await page.keyboard.press('Control+Enter');
  await at('pay-card').click();
  await page.getByRole('button', { name: 'Нет, не прошла' }).click();
  await at('payment-next-try').waitFor();
  // The server has counted from its start, and 200 MiB is the bound for everything it sent. A
  // register that read on would pass it.
  expect(sentBytes).toBeLessThan(200 * 2 ** 20);
  await at('pay-cash').click();
  await at('payment-thanks').waitFor();
});

it('asks for a new sign-in as soon as the old one has expired, however quiet the register is', async () => {
  service.control({ expireTokens: true });
  await page.evaluate(() => document.querySelector<HTMLElement>('[data-test="online"]')!.click());
  await page.getByRole('button', { name: 'Войти снова' }).click();
  const form = page.getByRole('dialog');
  await form.getByLabel('Пароль').fill('demo');
  await page.keyboard.press('Enter');
  await form.waitFor({ state: 'detached' });
  await see('На связи');
  // Comparing with the paper also covers the sales of the tests before, which have to get through
  // after the new sign-in.
  await vi.waitFor(() => expect(service.documents.all(ServicePath.sale)).toHaveLength(receipts()));
});

it('opens with damaged files, and tells what has become of them', async () => {
  const [name] = readdirSync(shop.register.userData).filter((file) => file.endsWith('.sqlite'));
  const database = join(shop.register.userData, name!);
  // The sale is kept from the service, so the register's own database is the one place that holds
  // it.
  service.control({ faults: [{ path: ServicePath.sale, fault: 'drop' }] });
  await scan(page, good.barcodes[0]!);
  await at('receipt-item').waitFor();
  await payCash();
  const known = service.documents.all(ServicePath.sale).length;

  await shop.register.stop();
  // Done after the stop, so the register neither holds the file nor writes it again. What is left
  // is the first 60 percent.
  truncateSync(database, Math.floor(statSync(database).size * 0.6));
  service.control({ faults: [] });
  page = await shop.start();
  await see('База кассы была повреждена');
  await see('На связи');
  // The one more is the sale from above, which was saved from the damaged file and sent.
  await vi.waitFor(() => expect(service.documents.all(ServicePath.sale)).toHaveLength(known + 1));

  await shop.register.stop();
  rmSync(database);
  // Windows itself keeps the key to what is protected.
  writeFileSync(join(shop.register.userData, process.platform === 'win32' ? 'sign-in' : 'text.key'), 'cut');
  page = await shop.start();
  await page.getByLabel('Имя пользователя').waitFor();
  await signIn(page);
  await shop.register.stop();
  // This time the database alone is missing. The sign-in just made is left whole, so the register
  // starts without the form and says what is gone.
  rmSync(database);
  page = await shop.start();
  await see('База кассы пропала');
  await see('На связи');
  await scan(page, good.barcodes[0]!);
  await at('receipt-item').waitFor();
  await payCash();
});
