import type { CDPSession, Locator, Page } from 'playwright';
import { type KeyEvent, pressKeys, scannerKeys } from '#shared/page/scanner.fixture.ts';
import { LOOK } from './register.ts';

/** How a person types: faster keys come from a scanner. */
export const BY_HAND = { delay: 75 };

/** Settles when all of the page is loaded, with the names that outside drivers use: its first screen comes before. */
export const untilWhole = (page: Page) => page.waitForFunction(() => 'fr' in globalThis);

/** The sample account's sign-in, into one of its two stores. */
export async function signIn(page: Page, { username = 'demo', store = 'Садовая' } = {}, until = 'На связи') {
  await page.getByLabel('Имя пользователя').fill(username);
  await page.getByLabel('Пароль').fill(username);
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: store }).click();
  await page.getByText(until).waitFor();
  await untilWhole(page);
}

/** Presses the key until the control has the focus. */
export async function walkTo(control: Locator, key = 'Tab') {
  await control.waitFor();
  for (let left = 30; !(await control.evaluate((element) => element === document.activeElement)); left--) {
    if (left === 0) throw new Error(`${key} doesn't reach ${control}`);
    await control.page().keyboard.press(key);
  }
}

/** Opens a page of the main menu by the keyboard. */
export async function openPage(page: Page, title: string) {
  // A page that is at work hears no key.
  await page.locator('[data-test^=menu-button]:enabled').first().waitFor();
  await page.keyboard.press('Control+q');
  await walkTo(page.getByRole('navigation').getByRole('link', { name: title }), 'ArrowDown');
  await page.keyboard.press('Enter');
  await page.getByRole('navigation').waitFor({ state: 'detached' });
}

/** Presses what takes the register away whose shift is open, and says that it is meant. */
export async function letRegisterGo(page: Page, button: string) {
  await page.getByRole('button', { name: button, exact: true }).press('Enter');
  await page.getByRole('dialog', { name: 'Смена на этой ККТ ещё открыта' }).waitFor();
  await page.getByRole('button', { name: 'Всё равно продолжить' }).focus();
  await page.keyboard.press('Enter');
}

/** Chooses in the receipt's menu by the keyboard. */
export async function chooseInMenu(page: Page, entry: string) {
  await page.keyboard.press('F6');
  await walkTo(page.getByRole('menuitem', { name: entry }), 'ArrowDown');
  await page.keyboard.press('Enter');
}

/** Opens the row of the receipt that was added or filled last. */
export async function editNewest(page: Page) {
  // On an empty receipt the arrow leads elsewhere.
  await page.getByTestId('receipt-item').first().waitFor();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog', { name: 'Изменить позицию' }).waitFor();
}

/** Gives the receipt the buyer who is found by this. */
export async function chooseBuyer(page: Page, text: string, name = text) {
  await page.keyboard.press('F3');
  // Letters that the tests' keyboard doesn't have come without a key, and nothing keeps them for the window.
  await page.getByTestId('counterparty-search').waitFor();
  await page.keyboard.type(text, BY_HAND);
  await page.keyboard.press('Enter');
  await page.getByTestId('buyer').getByText(name).waitFor();
}

/** Takes so many percent off the whole receipt. */
export async function giveDiscount(page: Page, percent: string) {
  await page.getByTestId('receipt-item').first().waitFor();
  await page.keyboard.press('F4');
  await page.getByTestId('discount-input').waitFor();
  await page.keyboard.type(percent, BY_HAND);
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
}

/** Opens the repayment of a buyer's debt out of the search. */
export async function openDebt(page: Page, name: string) {
  await page.keyboard.press('F3');
  await page.keyboard.type(name, BY_HAND);
  const rows = page.getByTestId('counterparty-list').locator('tbody tr');
  await rows.filter({ hasText: name }).waitFor();
  await rows.nth(1).waitFor({ state: 'detached' });
  await walkTo(page.getByTestId('pay-off-debt'));
  await page.keyboard.press('Enter');
  await walkTo(page.getByRole('menuitem', { name: 'Погасить долг' }), 'ArrowDown');
  await page.keyboard.press('Enter');
  await page.getByTestId('debt-payment-amount').waitFor();
}

/** Says how many points the receipt's buyer spends, or all that he can; who must, confirms it afterwards. */
export async function spendPoints(page: Page, points?: number) {
  await page.keyboard.press('F7');
  await page.getByTestId('bonus-view').waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type(String(points ?? ''), BY_HAND);
  await page.keyboard.press('Enter');
}

/** Finds a customer's order and begins to sell it. */
export async function sellOrder(page: Page, number: string) {
  await openPage(page, 'Заказы');
  const rows = page.getByTestId('order-row');
  await rows.nth(1).waitFor();
  await page.keyboard.type(number, BY_HAND);
  await rows.filter({ hasNotText: number }).first().waitFor({ state: 'detached' });
  await page.keyboard.press('Enter');
  await page.getByTestId('order-dialog').waitFor();
  await page.keyboard.press('Enter');
}

/** Takes what the receipt costs in cash. */
export async function payCash(page: Page) {
  await page.getByTestId('receipt-item').first().waitFor();
  await page.keyboard.press('Control+Enter');
  await page.getByTestId('payment-due').waitFor();
  await page.keyboard.press('Enter');
  await page.getByTestId('payment-thanks').waitFor();
}

/** Takes back all that was sold by the operation which the history shows. */
export async function returnAll(page: Page) {
  await page.getByTestId('operation-view').waitFor();
  await walkTo(page.getByRole('button', { name: 'Оформить возврат' }));
  await page.keyboard.press('Enter');
  await page.getByTestId('sales-return').waitFor();
  await page.keyboard.press('Control+Enter');
}

export async function signOut(page: Page) {
  await page.keyboard.press('Control+q');
  await page.getByTestId('menu-logout').click();
  await page.getByRole('button', { name: 'Выйти', exact: true }).click();
  await page.getByLabel('Имя пользователя').waitFor();
  await untilWhole(page);
}

/** Enter leads on from what stands there. */
export async function leave(shown: Locator) {
  await shown.page().keyboard.press('Enter');
  await shown.waitFor({ state: 'detached' });
}

/** Closes a window that says what must be known. */
export async function readNotice(page: Page, title: string) {
  await page.getByRole('dialog', { name: title }).waitFor();
  await readNotices(page);
}

/** Closes all of them that are there, and presses nothing behind the last one. */
export async function readNotices(page: Page) {
  const seen = page.getByRole('button', { name: /Понятно|Tushunarli/ });
  for (; await seen.isVisible(); await page.waitForTimeout(LOOK)) {
    // The Enter before may have closed it only now; one that stays is seen in the next round. A key that is still down would
    // make the next Enter a held one.
    await seen.press('Enter', { timeout: LOOK }).catch(() => page.keyboard.up('Enter'));
  }
}

const devtools = new WeakMap<Page, Promise<CDPSession>>();

type ScanOptions = Parameters<typeof scannerKeys>[1] & { pace?: number };

/** Scans the codes one right after another, whatever has the focus. `pace`: milliseconds from key to key. */
export async function scan(page: Page, codes: string | readonly string[], { pace, ...options }: ScanOptions = {}) {
  if (!devtools.has(page)) devtools.set(page, page.context().newCDPSession(page));
  const session = await devtools.get(page)!;
  const keys = [codes].flat().flatMap((code) => scannerKeys(code, options));
  const press = (event: KeyEvent) => session.send('Input.dispatchKeyEvent', event);
  await pressKeys((events) => Promise.all(events.map(press)), keys, pace);
}
