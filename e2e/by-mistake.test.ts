/*
 * Puts one running shop through slips at the till, from a product without a price to a return
 * priced with a zero too many. The scenarios share a page and run in order: the first leaves a
 * receipt of 98,00, the second checks that its total stays, the third adds a product, and the
 * fourth pays for it. The fifth starts from the debt payment's last screen.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { PRICE_TYPE } from '../stand-ins/service/shop.ts';
import { chooseInMenu, editNewest, leave, openDebt, scan, signIn } from './cashier.ts';
import { openShop } from './shop.ts';

const shop = await openShop();
afterAll(shop.close);
const { at, good, holds, press, see, shows, type } = shop;
const [bread, tea] = [good('Батон'), good('Чай')];
// No price makes the register ask, while tea's 0 is a price and raises no question.
bread.salePrices = {};
tea.salePrices = { [PRICE_TYPE]: 0 };
const page = await shop.start();
await signIn(page);

it('asks what a product costs that has no price, once, while the next one waits, and gives away what costs nothing', async () => {
  const question = page.getByRole('dialog', { name: `Сколько стоит «${bread.name}»?` });
  await scan(page, bread.barcodes[0]!);
  await question.waitFor();
  // An empty answer must leave the question open, or the scans that follow would not have to wait.
  await press('Enter');
  await scan(page, [bread.barcodes[0]!, tea.barcodes[0]!]);
  await see(`${tea.name}: добавим, когда вы закончите с этим окном`);
  await type('49');
  await press('Enter');
  await question.waitFor({ state: 'detached' });
  await holds(`1 ${tea.name}`, `2 ${bread.name}`);
  // The single answer prices both loaves: 2 × 49 + 1 × 0 = 98.
  await shows('receipt-total', '98,00');
});

it('makes no discount of a percent that was refused, whatever its kind becomes', async () => {
  await press('F4');
  await at('discount-input').waitFor();
  await type('150');
  // Changing the kind to a sum must not revive the refused 150.
  await page.getByRole('dialog').getByText('Сумма', { exact: true }).click();
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await shows('receipt-total', '98,00');
});

it('marks the tile that the arrows have chosen', async () => {
  await at('viewmode-tile').click();
  await press('F2');
  await type('сливочное');
  await at('product-item').nth(2).waitFor();
  await press('ArrowDown', 'ArrowDown');
  const marked = at('product-item').locator('[aria-current]');
  const name = await marked.getByTestId('product-title').textContent();
  await press('Enter');
  await at('receipt-item').filter({ hasText: name! }).waitFor();
});

it('books what a terminal of its own has charged once the cashier says so, for goods and for a debt', async () => {
  const payElsewhere = () => page.getByRole('button', { name: 'Картой на отдельном терминале' }).click();
  const question = page.getByRole('dialog', { name: 'Терминал одобрил' });
  const say = async (answer: string) => {
    // Without `exact`, «Одобрил» would also match the button «Не одобрил», since names match by
    // part and regardless of case.
    await question.getByRole('button', { name: answer, exact: true }).click();
    await question.waitFor({ state: 'detached' });
  };
  await press('Control+Enter');
  await payElsewhere();
  await say('Не одобрил');
  // The payment must still be open after a refusal: nothing opens it again here.
  await payElsewhere();
  await say('Одобрил');
  await at('payment-thanks').waitFor();
  await leave(at('payment-thanks'));

  await openDebt(page, 'Воронина');
  await press('Enter');
  await at('pay-cash-input').waitFor();
  await payElsewhere();
  await say('Одобрил');
  await at('debt-payment-success').waitFor();
});

it('leads to the price of a return that has a zero too many', async () => {
  await leave(at('debt-payment-success'));
  await chooseInMenu(page, 'Вернуть товар');
  await see('К возврату');
  await scan(page, good('Масло сливочное').barcodes[0]!);
  await editNewest(page);
  await at('price').fill('1790');
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await press('Control+Enter');
  await page.getByRole('button', { name: 'Исправить цену' }).click();
  await vi.waitFor(async () => expect(await page.locator(':focus').getAttribute('data-test')).toBe('price'));
});
