/*
 * Sells by keyboard and scanner on one page and compares the receipt on the screen with the
 * printed paper and the sale document. The first test makes one complete sale; the second scans
 * into every kind of awkward moment and counts pieces after each. It starts from the first one's
 * finished payment and adds to a single receipt throughout, so its expected quantities build on
 * one another.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { type ServiceGood, ServicePath } from '#api/contract.ts';
import { ENTER, LINE_FEED } from '#shared/page/scanner.fixture.ts';
import { PRICE_TYPE } from '../stand-ins/service/shop.ts';
import { BY_HAND, editNewest, openPage, scan, signIn } from './cashier.ts';
import { openShop } from './shop.ts';

const shop = await openShop();
afterAll(shop.close);
const { service, at, holds, paper } = shop;
const barcode = (good: ServiceGood) => good.barcodes[0]!;
/**
 * Plain goods below 100,00, as prices are in hundredths. The first test sells six pieces, which
 * come to less than 600,00 even before the discount, so 1000 in cash is sure to leave change.
 */
const cheap = service.shop.goods.rows().filter(({ barcodes, markType, kind, stock, salePrices }) => {
  const isPlain = barcodes.length > 0 && !markType && kind === 'product' && stock !== 0;
  return isPlain && salePrices[PRICE_TYPE]! < 10_000;
});
const page = await shop.start();
await signIn(page);

it('sells by the keyboard: three scans, a quantity, a search, ten percent off, cash and change', async () => {
  const { keyboard } = page;
  const [first, second, third, found] = cheap as [ServiceGood, ServiceGood, ServiceGood, ServiceGood];
  await scan(page, [first, second, third].map(barcode));
  await holds(...[third, second, first].map(({ name }) => `1 ${name}`));

  await editNewest(page);
  await keyboard.type('3');
  await keyboard.press('Enter');
  await holds(`3 ${third.name}`, `1 ${second.name}`, `1 ${first.name}`);

  // Typed in the receipt, a name goes to the search.
  await keyboard.press('ArrowLeft');
  await keyboard.insertText(found.name);
  await keyboard.press('Enter');
  await at('receipt-item').first().getByText(found.name).waitFor();

  await keyboard.press('F4');
  await page.getByRole('dialog', { name: 'Скидка на чек' }).waitFor();
  await keyboard.type('10');
  await keyboard.press('Enter');
  await page.getByTestId('receipt-discount-sum').waitFor();
  const due = await at('receipt-total').textContent();

  await keyboard.press('Control+Enter');
  await page.getByText('Получено').waitFor();
  await keyboard.type('1000', BY_HAND);
  await keyboard.press('Enter');
  await page.getByText('Сдача').waitFor();
  await page.getByText(`Оплачено ${due!.replaceAll('\u00a0', ' ')}`).waitFor();

  const receipt = paper().split('ИТОГ').at(-2)!;
  // Adds up the printed line totals in whole hundredths. Rounding each line keeps binary fractions
  // out of the sum: 19.99 * 100 is 1998.9999999999998 and must count as 1999.
  const printed = [...receipt.matchAll(/× [\d.]+ +=([\d.]+)/g)].reduce(
    (sum, [, line]) => sum + Math.round(Number(line) * 100),
    0,
  );
  expect((printed / 100).toFixed(2).replace('.', ',')).toBe(due);
  // The array must match in length too, so this asks for exactly one sale document that has
  // arrived once.
  await vi.waitFor(() => expect(service.documents.all(ServicePath.sale)).toMatchObject([{ arrivals: 1 }]));
  expect(service.documents.all(ServicePath.sale)[0]!.body).toMatchObject({ sum: printed });
});

it('takes each scan once, wherever the focus is and however the scanner types', async () => {
  const [good, other] = cheap as [ServiceGood, ServiceGood];
  const water = service.shop.goods.rows().find(({ markType }) => markType === 'WATER')!;
  const focused = () => page.evaluate(() => (document.activeElement as HTMLInputElement).value);

  // The last customer's change is still on the screen.
  await scan(page, barcode(good), { isRussian: true, end: [ENTER, LINE_FEED] });
  await holds(`1 ${good.name}`);
  await page.getByTestId('searchbar').fill('хле');
  await scan(page, [barcode(other), barcode(good)]);
  await holds(`1 ${other.name}`, `2 ${good.name}`);
  expect(await focused()).toBe('хле');

  // After 01 the code needs 14 digits, so a 13-digit barcode gets a leading zero. The register has
  // to find the water by it although the letters are typed in the Russian layout.
  await scan(page, `01${barcode(water).padStart(14, '0')}215aBcD12345678\u001d93dGVz`, { isRussian: true });
  await holds(`1 ${water.name}`, `1 ${other.name}`, `2 ${good.name}`);

  // A quantity that is being typed stays as it was typed.
  await page.getByTestId('receipt-item').nth(1).click();
  await page.getByTestId('input-count').fill('5');
  // The scan raises the first good from 2 to 3, while the row being edited keeps its 5.
  await scan(page, barcode(good));
  await holds(`1 ${water.name}`, `5 ${other.name}`, `3 ${good.name}`);

  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await scan(page, barcode(good));
  await scan(page, barcode(good));
  await holds(`1 ${water.name}`, `5 ${other.name}`, `5 ${good.name}`);

  // An unknown barcode comes first, and the good scanned right behind it must still be counted,
  // from 5 to 6.
  await scan(page, ['4609999999999', barcode(good)]);
  await page.getByText('4609999999999 не найден').waitFor();
  await holds(`1 ${water.name}`, `5 ${other.name}`, `6 ${good.name}`);

  await openPage(page, 'Смена');
  await page.getByTestId('cash-in-button').click();
  await page.getByTestId('amount-input').fill('200');
  await scan(page, barcode(other));
  await page.getByText('Товар добавлен в чек').waitFor();
  expect(await page.getByTestId('amount-input').inputValue()).toBe('200');
});
