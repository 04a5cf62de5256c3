/*
 * Follows one receipt over the end of a shift: the card is charged, the terminal's answer doesn't
 * come, and the receipt is saved unpaid. The shift is closed with it, and the next sale brings out
 * that it was paid.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { openPage, scan, signIn } from './cashier.ts';
import { openShop } from './shop.ts';

const shop = await openShop({ hasCardTerminal: true });
afterAll(shop.close);
const { at, good, press, terminal } = shop;
const page = await shop.start();
await signIn(page);

async function serve(name: string) {
  await scan(page, good(name).barcodes[0]!);
  await at('receipt-item').waitFor();
  await press('Control+Enter');
}

it('closes the shift without a question over a receipt that a silent terminal has charged, and sells it the next day', async () => {
  terminal.control({ lose: 1, mute: 1000 });
  await serve('Масло сливочное');
  await at('pay-card').click();
  await page.getByRole('dialog', { name: 'Списались ли' }).waitFor();
  // Leaves the question about the charge unanswered, which saves the receipt instead of dropping
  // it.
  await press('Escape');
  await page.getByText('Чек на 179,00 сохранён').waitFor();
  await openPage(page, 'Смена');
  await press('Control+Enter');
  const closing = page.getByRole('dialog', { name: 'Закрытие смены' });
  await closing.waitFor();
  // The closing must not warn that something will be deleted, since this receipt has to outlive
  // the shift.
  expect(await closing.textContent()).not.toContain('удалится');
  await press('Enter');
  await at('shift-state').getByText('Смена закрыта').waitFor();
  await vi.waitFor(() => expect(shop.paper()).toContain('СВЕРКА ИТОГОВ'));

  await openPage(page, 'Продажа');
  await serve('Батон');
  await at('pay-cash').click();
  await page.getByText('Карта оплатила 179,00, чек готов').waitFor();
  // The loaf for 49.00 in cash comes first, then the saved receipt for 179.00 by card. The
  // terminal's total of 17,900 shows that the card was charged once.
  const paid = shop.documents(ServicePath.sale).map(({ cash, noCash }) => [cash, noCash]);
  expect([paid, terminal.charged()]).toEqual([
    [
      [4900, 0],
      [0, 17_900],
    ],
    17_900,
  ]);
});
