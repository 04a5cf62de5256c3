/*
 * Sells at a till with unusual input: keys that come before the scanned row, a keypad without
 * NumLock, the system's on-screen keyboard, and a touch screen alone. Ordinary keys go through
 * Playwright, while keypad keys and touches are sent as raw browser events over `devtools`. All
 * tests share one shop and one page, so cases that leave a receipt open clear it. The last test
 * adds up the whole shift, including the two sales made by keypad, so it has to run after them.
 */
import type { Locator } from 'playwright';
import { afterAll, expect, it, vi } from 'vitest';
import { ServicePath } from '#api/contract.ts';
import { ENTER, type Key, type KeyEvent, pressKeys } from '#shared/page/scanner.fixture.ts';
import type { Globals } from '../src/page/globals.ts';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import { chooseInMenu, editNewest, leave, scan, signIn, walkTo } from './cashier.ts';
import { LOOK } from './register.ts';
import { openShop } from './shop.ts';

/**
 * Lives in the page, not in this process: it may be used just inside `page.evaluate`, whose
 * function runs in the browser. The declaration adds a type and no value.
 */
declare const fr: Globals['fr'];

const shop = await openShop({ hasCardTerminal: true });
afterAll(shop.close);
const { at, documents, good, holds, paper, press, see, shows, terminal, type } = shop;
const page = await shop.start();
await signIn(page);
const devtools = await page.context().newCDPSession(page);
const butter = good('Масло сливочное');
const scanButter = async () => {
  await scan(page, butter.barcodes[0]!);
  await holds(`1 ${butter.name}`);
};

/** The register takes so long over the first product of the next receipt. */
const delayFirst = (delay: number) =>
  page.evaluate((fault) => fr.calls.send('loadFrSettingsFile', { settingsFile: { failNext: fault } }), {
    operation: 'clearMarks',
    delay,
  } as const);

async function clear() {
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await holds();
}

// The loaf costs 49,00 and the butter, scanned second, 179,00. The discount takes 10 % off 228,00,
// which leaves 205,20; 3 × 179,00 + 49,00 = 586,00; without the butter 49,00 remains. Had the keys
// met the loaf's row, the last two totals would be 326,00 and 179,00.
it.each([
  ['a discount', ['F4', '1', '0', 'Enter'], '205,20'],
  ['a quantity', ['ArrowRight', 'Enter', '3', 'Enter'], '586,00'],
  ['taking the row out', ['ArrowRight', 'Delete'], '49,00'],
])('%s that is keyed before the scanned row is there means that row', async (_name, keys, total) => {
  // The longest row of keys takes about 300 ms at 75 ms each, so all of them come before the
  // delayed rows.
  await delayFirst(900);
  await scan(page, [good('Батон').barcodes[0]!, butter.barcodes[0]!]);
  for (const key of keys) {
    await page.keyboard.down(key);
    await page.keyboard.up(key);
    await page.waitForTimeout(75);
  }
  await shows('receipt-total', total);
  // The digits must not have ended up in the search instead.
  expect(await at('searchbar').inputValue()).toBe('');
  await clear();
});

it('looks for the buyer whose card is typed before the scanned row is there', async () => {
  await delayFirst(900);
  await scan(page, butter.barcodes[0]!);
  await press('F3');
  await type('2000000002');
  await press('Enter');
  await at('buyer').getByText('Белов').waitFor();
  await holds(`1 ${butter.name}`);
  await clear();
});

/** What the browser calls the keys of a keypad without NumLock. */
const WITHOUT_NUM_LOCK = 'Insert,End,ArrowDown,PageDown,ArrowLeft,Clear,ArrowRight,Home,ArrowUp,PageUp'.split(',');

/** Types on the keypad and ends by its Enter. */
async function typeOnKeypad(digits: string) {
  // The place in the list is the digit: 3 is sent as `PageDown` with the code `Numpad3`, and the
  // code is what still tells which key it was.
  const keys = Array.from(digits, (digit): Key => ({ key: WITHOUT_NUM_LOCK[Number(digit)]!, code: `Numpad${digit}` }));
  const send = (events: KeyEvent[]) =>
    Promise.all(events.map((event) => devtools.send('Input.dispatchKeyEvent', event)));
  for (const key of [...keys, { ...ENTER, code: 'NumpadEnter' }]) await pressKeys(send, [key]);
}

it('sells by a keypad without NumLock', async () => {
  await scanButter();
  await walkTo(page.getByRole('listbox'), 'ArrowRight');
  // With no digits this is Enter alone, which opens the quantity of the row reached by the arrow.
  await typeOnKeypad('');
  await at('input-count').waitFor();
  await typeOnKeypad('3');
  await holds(`3 ${butter.name}`);
  await press('F4');
  await at('discount-input').waitFor();
  await typeOnKeypad('10');
  // 3 × 179,00 less 10 % is 483,30, so the 1000 typed below gives 516,70 of change.
  await shows('receipt-total', '483,30');
  await press('Control+Enter');
  await at('payment-due').waitFor();
  await typeOnKeypad('1000');
  await at('payment-thanks').getByText('516,70').waitFor();
  await leave(at('payment-thanks'));

  await scanButter();
  await press('Control+Enter');
  await at('pay-mixed').click();
  await at('pay-mixed-cash').waitFor();
  await typeOnKeypad('100');
  await at('payment-thanks').waitFor();
  await leave(at('payment-thanks'));
});

/** Says how high the system's on-screen keyboard stands, as the browser does. */
const raiseKeyboard = (height: number) =>
  page.evaluate((raised) => {
    const { virtualKeyboard } = navigator as unknown as { virtualKeyboard: EventTarget };
    // A property on the object itself hides the one the browser provides. It has to be
    // configurable, because lowering the keyboard defines it a second time.
    Object.defineProperty(virtualKeyboard, 'boundingRect', { value: new DOMRect(0, 0, 0, raised), configurable: true });
    virtualKeyboard.dispatchEvent(new Event('geometrychange'));
  }, height);

it.each([
  ['a row', () => editNewest(page), ['price', 'discount-input', 'total-edit-amount', 'editor-save']],
  ['a payment', () => press('Control+Enter'), ['pay-cash-input', 'pay-cash-change', 'pay-cash']],
])("shows all of %s above the system's on-screen keyboard", async (_name, open, controls) => {
  await scanButter();
  await open();
  await at(controls[0]!).waitFor();
  await raiseKeyboard(340);
  for (const id of controls) {
    const { y, height } = (await at(id).boundingBox())!;
    // Asks what lies at the control's middle. Its own inner elements count as the control;
    // anything else there covers it.
    const isCovered = await at(id).evaluate((control) => {
      const { x, y, width, height } = control.getBoundingClientRect();
      return !control.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    });
    // The lower edge may reach 768 − 340 = 428 at most. The id is compared along with the results
    // so that a failure names the control.
    expect([id, y + height <= 768 - 340, isCovered]).toEqual([id, true, false]);
  }
  await raiseKeyboard(0);
  await press('Escape');
  await clear();
});

type Place = { x: number; y: number };

async function middleOf(control: Locator): Promise<Place> {
  await control.waitFor();
  const { x, y, width, height } = (await control.boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
}

async function touch(place: Place) {
  // The protocol wants an empty list of points at `touchEnd`: the finger has left, and the tap
  // counts where it began.
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place] });
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/** As somebody does who has read what is there. */
async function tap(control: Locator) {
  await control.waitFor();
  await page.waitForTimeout(LOOK);
  await touch(await middleOf(control));
}

it('sells and takes back at a touch screen without a keyboard, and hears no hasty second tap', async () => {
  await devtools.send('Emulation.setTouchEmulationEnabled', { enabled: true });
  const water = MARKED_SAMPLES[2]!;
  /** Taps the button that leads to the payment twice; answers where. */
  const openInHaste = async () => {
    await scan(page, codeOf(water, 'GOOD1'));
    await holds(`1 ${water.name}`);
    const place = await middleOf(at('pay-button'));
    await touch(place);
    await at('payment-due').waitFor();
    // The second tap falls 30 pixels beside the first, where the payment has just opened, and must
    // not pay.
    await touch({ ...place, x: place.x + 30 });
    await page.waitForTimeout(LOOK);
    expect(await at('payment-thanks').count()).toBe(0);
    return place;
  };

  await openInHaste();
  await tap(at('pay-card'));
  await tap(at('payment-next'));
  await tap(at('points-menu'));
  await tap(page.getByRole('menuitem', { name: 'Вернуть товар' }));
  await see('К возврату');
  // Whoever taps there once more, however late, gives nothing back.
  await touch(await openInHaste());
  await tap(at('pay-back'));
  await tap(at('payment-next'));

  await vi.waitFor(() => expect(documents(ServicePath.salesReturn)).toHaveLength(1));
  const paid = (path: string) => documents(path).map(({ cash, noCash }) => [cash, noCash]);
  // In hundredths and in order of sale: 483,30 in cash by keypad, 100,00 in cash with 79,00 by
  // card, and the water for 45,00 by card.
  expect(paid(ServicePath.sale)).toEqual([
    [48_330, 0],
    [10_000, 7900],
    [0, 4500],
  ]);
  expect(paid(ServicePath.salesReturn)).toEqual([[0, 4500]]);
  // The water's 4500 was charged and given back, so 7900 of the mixed payment remains. The drawer
  // holds 483,30 + 100,00 = 583,30.
  expect(terminal.charged()).toBe(7900);
  await tap(page.locator('[data-test^=menu-button]').first());
  await tap(page.getByRole('navigation').getByRole('link', { name: 'Смена' }));
  await shows('drawer-sum', '583,30');

  await tap(at('shift-button'));
  await tap(page.getByRole('dialog', { name: 'Закрытие смены' }).getByRole('button', { name: 'Закрыть смену' }));
  await see('Смена закрыта');
  await vi.waitFor(() => expect(documents(ServicePath.closeShift)).toMatchObject([{ cashSum: 58_330, returns: 4500 }]));
  // The terminal's totals are awaited before the paper is split, because the last check looks for
  // them behind the heading of the closing report. In that report, 707.30 is 483.30 + 179.00 +
  // 45.00, before anything came back.
  await vi.waitFor(() => expect(paper()).toContain('СВЕРКА ИТОГОВ'));
  const [, report] = paper().split('ОТЧЕТ О ЗАКРЫТИИ СМЕНЫ');
  // Of the fiscal register: what was sold, what came back, and the cash in the drawer.
  expect(report!.match(/(?<==)[\d.]+/g)).toEqual(['707.30', '45.00', '583.30']);
  expect(report).toMatch(/Итого \(руб\): +79\.00/);
});
