/*
 * Sells twice on credit while the service refuses the sales, and checks that the register still
 * counts them in debt and stock and keeps telling the cashier about them. The tests build on each
 * other: the first makes the two refused documents, the last finds them in the history and in the
 * message at the end of the shift. Debt and stock are set before the page starts.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { chooseBuyer, leave, openDebt, openPage, scan, signIn } from './cashier.ts';
import { openShop } from './shop.ts';

const shop = await openShop();
afterAll(shop.close);
const { service, at, good, press, shows, type } = shop;
const { customers, goods } = service.shop;
const butter = good('Масло сливочное');
const buyer = customers.rows().find(({ name }) => name.startsWith('Егоров'))!;
// In hundredths, so 1 000,00. Two sales of 179,00 raise it to 1 179,00 and 1 358,00, and the stock
// of 6 set below falls to 4.
customers.change(buyer.id, { debt: 100_000 });
goods.change(butter.id, { stock: 6 });
const page = await shop.start();
await signIn(page);
/**
 * `\s` also matches a no-break space after the number sign.
 */
const told = page.getByText(/^Сервис не принял 2 документа: №\s1-1, №\s1-2\. /).filter({ visible: true });

it('takes back what was bought on credit, though the service refuses these sales', async () => {
  service.control({ faults: [{ path: ServicePath.sale, code: 58_001, error: 'Документ не принят' }] });
  for (const debt of ['1 179,00', '1 358,00']) {
    await scan(page, butter.barcodes.slice(0, 1));
    await at('receipt-item').waitFor();
    await chooseBuyer(page, 'Егоров');
    await press('Control+Enter');
    await at('pay-debt').click();
    const question = page.getByRole('dialog', { name: 'Записать в долг?' });
    await question.getByText(`весь долг станет ${debt}`).waitFor();
    await question.getByRole('button', { name: 'Записать в долг' }).click();
    await at('payment-thanks').waitFor();
    await leave(at('payment-thanks'));
    // What comes from the service knows nothing of them.
    customers.change(buyer.id, { email: `${debt}@example.com` });
    goods.change(butter.id, { article: debt });
    // This fetches the rows just changed, whose debt and stock do not include the refused sale.
    // The second turn's 1 358,00 shows that the register adds it again.
    await press('Control+F5');
  }
  await told.waitFor();
  await type(butter.name);
  await at('product-list').getByText('4', { exact: true }).waitFor();
  await openDebt(page, 'Егоров');
  await press('Enter');
  await at('pay-cash-input').waitFor();
  await press('Enter');
  await at('debt-payment-success').waitFor();
  await shows('title-modal', 'Оплачено 1 358,00');
  await leave(at('debt-payment-success'));
  await press('F3');
  await type('Егоров');
  // The list follows the typing, so it is read until it fits: exactly one row, with no sum in it,
  // as the debt is paid.
  await vi.waitFor(async () => {
    expect(await at('counterparty-list').locator('tbody tr').allTextContents()).toEqual([
      expect.not.stringMatching(/,00/),
    ]);
  });
  await press('Escape');
});

it('gives the receipt to whoever is called so, not to a namesake of his father', async () => {
  customers.put({ ...buyer, id: 'c'.repeat(36), name: 'Петров Яков', phone: '', debt: undefined });
  await press('F3');
  await type('Петров');
  await vi.waitFor(async () => {
    const found = await at('counterparty-list').locator('tbody tr').allTextContents();
    expect(found).toEqual([expect.stringMatching(/^Петров Яков/), expect.stringMatching(/^Белов Игорь Петрович/)]);
  });
  // Enter takes the first row, so the order checked above decides who gets the receipt.
  await press('Enter');
  await at('buyer').getByText('Петров Яков').waitFor();
});

it('marks them in the history, and names them once more when the shift ends', async () => {
  await openPage(page, 'История');
  const marked = at('history-operation-row').getByText('сервис не принял');
  // The two credit sales are marked; the debt payment, which was accepted, is not.
  await vi.waitFor(async () => expect(await marked.count()).toBe(2));
  await marked.first().click();
  await at('operation-view').getByText('Сервис не принял этот документ').waitFor();
  await press('Escape');
  await at('alert-close').click();
  await told.waitFor({ state: 'detached' });
  await openPage(page, 'Смена');
  await at('shift-button').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Закрыть смену' }).click();
  await page.getByText('Смена закрыта').first().waitFor();
  // The message was closed above, so seeing it here means that the end of the shift has brought it
  // back.
  await told.first().waitFor();
});
