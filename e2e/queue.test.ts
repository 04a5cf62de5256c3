/*
 * Plays one cashier at one page, by scanner, keys and menus, and reads the outcome from the screen
 * and the paper. The scenarios try what happens when goods or keys arrive at an awkward moment:
 * during a payment, in a return, under a question or on another page. Shop, page and receipt are
 * shared, so the order of the tests matters: several begin with the butter that the one before has
 * scanned. `holds` names the newest row first.
 */
import { afterAll, expect, it } from 'vitest';
import type { Globals } from '../src/page/globals.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { chooseInMenu, editNewest, openPage, scan, signIn } from './cashier.ts';
import { LOOK } from './register.ts';
import { openShop } from './shop.ts';

declare const fr: Globals['fr'];

const [tobacco] = MARKED_SAMPLES as [(typeof MARKED_SAMPLES)[0]];

const shop = await openShop();
afterAll(shop.close);
const { at, gone, good, holds, marking, paper, press, see, type } = shop;
const butter = good('Масло сливочное');
const bread = good('Хлеб');
const page = await shop.start();
await signIn(page);

/** How a sale is paid in cash, whatever the screen shows. */
async function pay(cash = '200') {
  await press('Control+Enter');
  // Nothing on the screen is awaited here, so that `pay` can also be used where no payment may
  // open. The pauses give whatever has just appeared the time before which it hears no Enter.
  await page.waitForTimeout(LOOK);
  await type(cash);
  await page.waitForTimeout(LOOK);
  await press('Enter');
}
const isSold = async () => {
  await at('payment-thanks').waitFor();
  await page.waitForTimeout(LOOK);
};
const isReturning = () => see('К возврату');
const isSelling = () => see('К оплате');

it('keeps the next product while the codes of the last one are checked, and adds it when its turn has come', async () => {
  // With no answer from the marking service the code stays unchecked, which holds the payment open
  // while the next goods are scanned.
  marking.control.fault = 'silence';
  await scan(page, codeOf(tobacco, 'GOOD1'));
  await pay();
  await see('Проверяем 1 код маркировки');
  await scan(page, [butter.barcodes[0]!, bread.barcodes[0]!]);
  await see('Товар войдёт в следующий чек');
  await press('Control+Enter');
  await see('Следующий чек оплатите после неё');
  // The payment comes to nothing: the receipt is still the last customer's.
  await at('payment-cancel').click();
  await page.getByRole('dialog', { name: 'Чей это товар?' }).waitFor();
  await page.getByRole('button', { name: 'Следующему покупателю' }).click();
  await see(`${butter.name}: войдёт в следующий чек`);
  await holds(`1 ${tobacco.name}`);
  // Now the code can be answered and the tobacco paid for. The two products set aside then make up
  // the next receipt.
  marking.control.fault = undefined;
  await type('200');
  await press('Enter');
  await holds(`1 ${bread.name}`, `1 ${butter.name}`);
  await see(`${butter.name}: добавлено`);
  await pay('500');
  await isSold();
  // Escape would close the message first.
  await gone(/: добавлено/);
});

it('clears an empty receipt by the same keys, and ends a return by Escape', async () => {
  await press('Enter');
  await press('F6');
  await page.getByRole('menu').waitFor();
  await press('ArrowUp', 'Enter');
  await isSelling();
  await openPage(page, 'Возврат');
  await isReturning();
  await press('Escape');
  await isSelling();
  await chooseInMenu(page, 'Вернуть товар');
  await isReturning();
  // The first Escape is spent on the typed word and the return goes on; the second one ends it.
  await type('хлеб');
  await press('Escape');
  await isReturning();
  await press('Escape');
  await isSelling();
});

it('pays nothing out to whoever types the money of a sale', async () => {
  await chooseInMenu(page, 'Вернуть товар');
  await isReturning();
  await scan(page, butter.barcodes[0]!);
  await at('receipt-item').waitFor();
  // These are the keys of a sale with 200 typed in. In a return they must bring up a message and
  // pay nothing out.
  await pay();
  await see('Это возврат');
  // Typed while the payment opens.
  await press('Escape');
  await at('payment-due').waitFor({ state: 'detached' });
  await press('Control+Enter');
  await type('200');
  await press('Enter');
  await see('Это возврат');
  await page.waitForTimeout(LOOK);
  // Even an Enter pressed well after the message has appeared must not pay, which the paper
  // proves: it has no line for a return.
  await press('Enter');
  await page.waitForTimeout(LOOK);
  expect(paper()).not.toContain('ВОЗВРАТ ПРИХОДА');
  await press('Tab', 'Escape');
  await at('payment-due').waitFor({ state: 'detached' });
  // The butter stays in the receipt when the return becomes a sale again, so the same keys that
  // were refused above now sell it.
  await chooseInMenu(page, 'Снова продавать');
  await isSelling();
  await pay();
  await isSold();
});

it('leads back to the sale by a scan, and closes no shift while goods wait', async () => {
  // There the keys of a sale would begin the return of another one.
  await openPage(page, 'История');
  await at('history-operation-row').first().waitFor();
  await press('ArrowDown', 'Enter');
  await at('operation-view').waitFor();
  await scan(page, butter.barcodes[0]!);
  await holds(`1 ${butter.name}`);
  await press('ArrowRight', 'Delete');
  await see('Чек пуст');
  await openPage(page, 'Смена');
  await at('shift-state').waitFor();
  await scan(page, butter.barcodes[0]!);
  await holds(`1 ${butter.name}`);
  await openPage(page, 'Смена');
  await at('shift-state').waitFor();
  // On the shift page the keys of a sale meet the question about unpaid goods. Enter there leads
  // back to the receipt, and neither a payout nor a closed shift gets onto the paper.
  await pay();
  await page.getByRole('dialog', { name: 'В чеке неоплаченный товар' }).waitFor();
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await holds(`1 ${butter.name}`);
  expect(paper()).not.toMatch(/ВЫПЛАТА|ЗАКРЫТИИ/);
});

it('takes the cash that was typed once the register has paper again', async () => {
  await holds(`1 ${butter.name}`);
  // The fault is used up by the first attempt to print, so the Enter after the message prints the
  // receipt.
  await page.evaluate(() =>
    fr.calls.send('loadFrSettingsFile', {
      settingsFile: { failNext: { operation: 'receipt', error: 'OutOfPaperException' } },
    }),
  );
  await pay('300');
  await see('В ККТ закончилась бумага');
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await isSold();
  // The change shows that the typed sum outlived the failure: 300,00 less 179,00 for the butter is
  // 121,00.
  await see('121,00');
  await scan(page, butter.barcodes[0]!);
});

it('keeps a waiting customer apart from the one who brings something back', async () => {
  await holds(`1 ${butter.name}`);
  await openPage(page, 'Возврат');
  await page.getByRole('dialog', { name: 'Что возвращает покупатель?' }).waitFor();
  // A scan under the open question is turned away and not kept, so the bread has to be scanned
  // again once the return has begun.
  await scan(page, bread.barcodes[0]!);
  await see('Сначала ответьте на вопрос');
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await isReturning();
  await scan(page, bread.barcodes[0]!);
  await holds(`1 ${bread.name}`);
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await page.waitForTimeout(LOOK);
  // No sum is typed for a return, unlike in `pay`: Enter alone pays it out.
  await press('Enter');
  await isSold();
  await see('Он отложен на время возврата');
  await page.getByRole('button', { name: 'Продолжить чек' }).click();
  await holds(`1 ${butter.name}`);
});

it('takes a row out by Delete, and clears the receipt by one arrow and Enter', async () => {
  await scan(page, codeOf(tobacco, 'SOLD1'));
  await holds(`1 ${tobacco.name}`, `1 ${butter.name}`);
  await press('ArrowRight', 'Delete');
  await holds(`1 ${butter.name}`);
  await scan(page, bread.barcodes[0]!);
  await holds(`1 ${bread.name}`, `1 ${butter.name}`);
  const ask = async () => {
    await chooseInMenu(page, 'Очистить чек');
    await page.getByRole('dialog').waitFor();
    await page.waitForTimeout(LOOK);
  };
  await ask();
  // Enter alone leaves both rows in place. The receipt is cleared only after ArrowRight has moved
  // to the other answer.
  await press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await holds(`1 ${bread.name}`, `1 ${butter.name}`);
  await ask();
  await press('ArrowRight', 'Enter');
  await see('Чек пуст');
});

it('loses no pack that was scanned into an open row, whoever leaves it by Escape', async () => {
  await scan(page, codeOf(tobacco, 'GOOD2'));
  await holds(`1 ${tobacco.name}`);
  await editNewest(page);
  await scan(page, codeOf(tobacco, 'GOOD3'));
  // Two packs at 129,00 make 258,00, so the open row already counts the second one before anybody
  // has confirmed it. Escape therefore has to ask, and Enter keeps both.
  await see('258,00');
  await press('Escape');
  await page.getByRole('dialog', { name: 'Добавить отсканированное в чек?' }).waitFor();
  await page.waitForTimeout(LOOK);
  await press('Enter');
  await holds(`2 ${tobacco.name}`);
});
