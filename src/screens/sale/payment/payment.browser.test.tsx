/*
 * Drives the payment screen in a browser by keys and clicks, with the real payment model and
 * orders whose `sell` is faked. `order` writes each requested payment into `asked` as a short text
 * and answers with a chosen result; `open` makes such an order current and renders the screen.
 * Most checks compare `asked` with `stage`, so a doubled or stray payment shows up as an extra
 * entry. The model outlives a test, hence the reset before each one.
 */
import { Toaster } from 'react-hot-toast';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { qrClient } from '#api/page/clients.ts';
import { LastPaid, PaymentContent } from '#payments/content/index.ts';
import type { PaidReceipt, PaymentOrder, PaymentResult } from '#payments/model/contract.ts';
import { $stage, closePayment, goodsJudged, goToScreen, openPayment, resetPayment } from '#payments/model/payment.ts';
import { paymentOrder } from '#payments/model/payment-order.fixture.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import { pinpadDeviceTxt } from '#payments/terminals/texts.ts';
import { kopecks } from '#shared/domain/money.ts';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import { localSettingsSlice } from '#shared/page/store/settings.ts';
import { appStore } from '#shared/page/store/store.ts';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { Dialog } from '#ui-kit/index.ts';
import { AppPayment, SelectCard } from './eps/index.ts';
import { MixedPayment } from './mixed/index.ts';
import { QRPayment } from './qr/index.ts';
import { qrPaymentActions } from './qr/state/qr-payment.ts';

/**
 * The keys are the names of screens, as in `goToScreen('MIXED')` below.
 */
const WINDOWS = { MIXED: MixedPayment, QR: QRPayment, EPS: AppPayment, CARD: SelectCard };

const button = (name: string) => page.getByRole('button', { name });
const field = (name: string) => page.getByRole('textbox', { name });
const press = (keys: string) => userEvent.keyboard(keys);
/**
 * The usual way into the payment here. After a plain Enter the next Enter pays nothing, which has
 * a test of its own.
 */
const CONTROL_ENTER = '{Control>}{Enter}{/Control}';
const stage = () => $stage.getState().kind;

/** What the till was asked for, in currency units. */
let asked: string[];
/**
 * The three sums are written even when zero, the marks only when they apply: 300 in cash and 700
 * on a separate terminal give `300 + 700 + 0 of 1000, recorded`.
 */
const told = ({ paidSum, requiredSum, way, isNonFiscal, electronicCheck, print }: SalePayment) => {
  const { cash, nonCash, debtSum } = paidSum;
  const marks = [way === 'recorded-card' && 'recorded', isNonFiscal && 'no receipt', !print && 'no paper'];
  const contact = electronicCheck && `to ${electronicCheck.value}`;
  return [`${cash} + ${nonCash} + ${debtSum} of ${requiredSum}`, ...marks, contact].filter(Boolean).join(', ');
};

/**
 * Sums are in kopecks, so this is the 1000 that `order` asks for by default.
 */
const done: PaymentResult = { kind: 'done', isDemand: true, sum: kopecks(100_000), change: kopecks(0) };

/** Of a receipt that a QR code may pay. */
const QR_TERMS: PaymentOrder['qr'] = {
  hasQrPrepayment: false,
  hasNonQrPrepayment: false,
  hasSeveralTaxSystems: false,
  receipt: { rowIds: [] },
  checkGoods: async () => {},
  keepCode: async () => {},
  seePaid: async () => {},
  seeUnpaid() {},
};

/**
 * `change` is spread last: a test that brings its own `sell` replaces the recording one, and
 * `asked` then stays empty.
 */
const order = (change: Partial<PaymentOrder>, result = async (): Promise<PaymentResult> => done): PaymentOrder =>
  paymentOrder({
    sum: kopecks(100_000),
    sell(payment) {
      asked.push(told(payment));
      return result();
    },
    ...change,
  });

/**
 * The key is pressed before the payment opens, since the screen treats a following Enter according
 * to it.
 */
async function open(change: Partial<PaymentOrder> = {}, result?: () => Promise<PaymentResult>, by = CONTROL_ENTER) {
  await press(by);
  openPayment(order(change, result));
  return render(<PaymentContent windows={WINDOWS} />, { wrapper: AppStoreProvider });
}

beforeEach(() => {
  // The tests find elements by their Russian texts.
  updateAppLanguage('ru');
  resetPayment();
  asked = [];
});

/** Enter as it comes from a key that stays down: the press, then its repetitions. */
async function holdEnter(milliseconds: number) {
  const end = performance.now() + milliseconds;
  // The first event is a fresh press, the later ones are marked as repeats, one about every 30 ms.
  for (let repeat = false; performance.now() < end; repeat = true) {
    // Looked up on each pass, because the focus moves as the screen changes under the held key.
    const target = document.activeElement ?? document.body;
    const key = { key: 'Enter', code: 'Enter', bubbles: true, cancelable: true, repeat };
    // `dispatchEvent` returns `false` once a listener has prevented the default. A scripted key
    // has no default action of its own, so the click or submit is done by hand below.
    const isFree = target.dispatchEvent(new KeyboardEvent('keydown', key));
    // What a browser does with an Enter that nobody has taken.
    if (isFree && target instanceof HTMLButtonElement) target.click();
    else if (isFree && target instanceof HTMLInputElement) target.form?.requestSubmit();
    await new Promise((resolve) => setTimeout(resolve, 30));
  }
}

test('Enter pays the exact sum; a larger one shows its change, a smaller one what is missing', async () => {
  await open();
  await expect.element(field('Получено')).toHaveFocus();
  await press('900{Enter}');
  // 900 of 1000 leaves 100 to pay, and Enter isn't accepted.
  await expect.element(page.getByText('Не хватает 100,00')).toBeVisible();
  // Somebody takes the payment for the search.
  await press('{Control>}a{/Control}01270{Enter}');
  await expect.element(page.getByText('Похоже на код, а не на сумму')).toBeVisible();
  await press('{Control>}a{/Control}1500');
  await expect.element(page.getByText('500,00', { exact: true })).toBeVisible();
  // Neither the short sum nor the code has reached the till.
  expect(asked).toEqual([]);
  await press('{Control>}a{/Control}1000{Enter}');
  await expect.element(page.getByText('Оплачено 1 000,00')).toBeVisible();
  expect(asked).toEqual(['1000 + 0 + 0 of 1000']);
});

// Each row gives the button, the facts that the order needs for it, and the payment expected from
// it.
test.each<[string, Partial<PaymentOrder>, string]>([
  ['Картой на отдельном терминале', {}, '0 + 1000 + 0 of 1000, recorded'],
  ['Картой на терминале', { hasTerminal: true }, '0 + 1000 + 0 of 1000'],
  ['В долг', { counterParty: {}, isDebtAllowed: true }, '0 + 0 + 1000 of 1000'],
  ['Без чека', { isNonFiscalAllowed: true }, '1000 + 0 + 0 of 1000, no receipt'],
])('two presses pay once: %s', async (name, facts, payment) => {
  // The answer takes 100 ms, so the second click falls while the first payment is still running.
  await open(facts, () => new Promise((resolve) => setTimeout(() => resolve(done), 100)));
  await button(name).dblClick();
  await vi.waitFor(() => expect([stage(), asked]).toEqual(['thanks', [payment]]));
});

test('what a card has paid beside cash goes back to it elsewhere, when the terminal here refuses', async () => {
  const parts = { cash: 30_000, noncash: 70_000, way: 'card', debtSum: 0 } as const;
  const back = { parts, ways: { cash: 30_000, noCash: 70_000 }, isRecorded: false };
  const facts = { isDemand: false, hasTerminal: true, hasAdditionalPayment: true, cardLimit: 70_000, back };
  // Taken in order: the terminal refuses first, the second attempt succeeds.
  const answers: PaymentResult[] = [{ kind: 'refused', advice: 'Операция не найдена' }, done];
  await open(facts, async () => answers.shift()!);
  // Only 700 of the 1000 may go back to the card, so the button for the whole sum rests.
  await expect.element(button('Картой на терминале')).toBeDisabled();
  await button('Вернуть, как платили').click();
  await expect.element(page.getByText('Операция не найдена')).toBeVisible();
  await expect.element(page.getByText('И ещё 300,00 наличными')).toBeVisible();
  await button('Картой на отдельном терминале').click();
  // Both attempts keep the same parts; only the second is marked as made on a separate terminal.
  await vi.waitFor(() => expect(asked).toEqual(['300 + 700 + 0 of 1000', '300 + 700 + 0 of 1000, recorded']));
});

test('1000 in parts reach the till as such, once, however long Enter is held', async () => {
  // The answer comes after 300 ms while Enter is held for 1000, so the repeats fall on the running
  // payment and on the thanks after it.
  await open({}, () => new Promise((resolve) => setTimeout(() => resolve(done), 300)));
  await button('Наличными и картой').click();
  await read();
  // Nothing is typed yet: 0 + 0 is less than 1000.
  await press('{Enter}');
  await expect.element(page.getByText('Внесённой суммы не хватает')).toBeVisible();
  // More than the whole sum on the card is refused with its own message, checked before the
  // shortfall.
  await field('Картой').fill('1200');
  await press('{Enter}');
  await expect.element(page.getByText('Картой нельзя оплатить больше суммы чека')).toBeVisible();
  // The typed 1200 isn't below the sum and so counts as nothing; the card gets 1000 - 300 = 700.
  await field('Наличными').fill('300');
  await expect.element(field('Картой')).toHaveValue('700,00');
  expect(asked).toEqual([]);

  await holdEnter(1000);
  expect(asked).toEqual(['300 + 700 + 0 of 1000, recorded']);
  expect(stage()).toBe('thanks');
});

test('Enter meant for a window above, or for the way back, pays nothing', async () => {
  await open({ isDemand: false });
  await button('Наличными и картой').click();
  await field('Наличными').fill('1500');
  // The dialog opens its own focus lock above the split, and Enter belongs to the topmost one.
  const { unmount } = await render(<Dialog open title="Терминал занят" okText="ОК" onOk={() => {}} />);
  await press('{Enter}');
  await unmount();
  const back = button('Назад').last();
  // Enter on this button is left to it, as its id isn't that of the submit button: the window
  // closes and nothing is paid.
  (back.element() as HTMLElement).focus();
  await read();
  await press('{Enter}');
  await expect.element(field('Наличными')).not.toBeInTheDocument();
  expect([stage(), asked]).toEqual(['choosing', []]);

  // Only what is due is given back.
  await button('Наличными и картой').click();
  // The mixed form lets 1500 through for a return; the payment that reaches the till is still cut
  // to the 1000 due.
  await field('Наличными').fill('1500');
  await press('{Enter}');
  await vi.waitFor(() => expect(asked).toEqual(['1000 + 0 + 0 of 1000']));
});

test('a wrong contact stops the payment before any money moves; a right one goes with it', async () => {
  // The phone is valid but formatted, the e-mail is not an address. Below, the phone arrives
  // without spaces and brackets.
  await open({ isPaperOptional: true, counterParty: { phone: '+7 (916) 123-45-67', email: 'нет' } });
  await page.getByText('Почта', { exact: true }).click();
  await button('Оплатить').click();
  await expect.element(page.getByText('Введите почту')).toBeVisible();
  expect(asked).toEqual([]);
  await page.getByText('Телефон', { exact: true }).click();
  // The switch starts on, so this click turns the paper off.
  await page.getByText('Напечатать и на бумаге').click();
  await button('Оплатить').click();
  await vi.waitFor(() => expect(asked).toEqual(['1000 + 0 + 0 of 1000, no paper, to +79161234567']));
});

test('the keyboard stays in the payment: after a window, a contact, a refusal', async () => {
  await open({ isPaperOptional: true });
  const cash = field('Получено');
  const contact = field('Телефон покупателя');
  await button('Наличными и картой').click();
  await press('{Escape}');
  await expect.element(cash).toHaveFocus();
  await page.getByText('Телефон', { exact: true }).click();
  await expect.element(contact).toHaveFocus();
  // A window would hide why the contact is wrong.
  await button('Наличными и картой').click();
  // The wrong contact keeps the focus, and the window for the split doesn't open.
  await expect.element(contact).toHaveFocus();
  await expect.element(contact).toHaveAttribute('aria-invalid', 'true');
  // Tab leads from the contact to the paper switch, and Space turns it off.
  await press('+79161234567{Tab}{ }');
  await expect.element(page.getByRole('switch')).not.toBeChecked();
  await press('{Tab}');
  await expect.element(cash).toHaveFocus();
  await press('{Enter}');
  await vi.waitFor(() => expect(asked).toEqual(['1000 + 0 + 0 of 1000, no paper, to +79161234567']));
});

test('while one way of paying runs, the others rest', async () => {
  // Replaced once `sell` is called; from then on `pay()` finishes the running payment.
  let pay = () => {};
  await open({ hasTerminal: true }, () => new Promise((resolve) => (pay = () => resolve(done))));
  const mixed = button('Наличными и картой').element() as HTMLElement;
  await button('Картой на терминале').click();
  // The buttons rest through an `inert` ancestor, not each by itself.
  await vi.waitFor(() => expect(mixed.closest('[inert]')).not.toBeNull());
  // Calls the model directly, past the resting buttons: it too must refuse to change the screen.
  goToScreen('MIXED');
  await press('{Enter}');
  await expect.element(field('Картой')).not.toBeInTheDocument();
  pay();
  await vi.waitFor(() => expect([stage(), asked]).toEqual(['thanks', ['0 + 1000 + 0 of 1000']]));
});

test('a Kaspi terminal shows a code of its own, and gets no prepayment: the cashier reads both before he takes the card', async () => {
  const note = page.getByText('Предоплата не отправится на терминал Kaspi');
  await open({ hasTerminal: true, prepaidSum: kopecks(100) });
  // A terminal and a prepayment alone don't bring the note; it depends on the kind of terminal in
  // the settings.
  await expect.element(note).not.toBeInTheDocument();
  const setPinpad = (pinpad?: object) => appStore.dispatch(localSettingsSlice.actions.setLocalSettings({ pinpad }));
  setPinpad({ filename: 'kaspi' });
  await expect.element(note).toBeVisible();
  await expect.element(page.getByText('И по Kaspi QR: код покажет терминал')).toBeVisible();
  // The settings are in the shared store, so the terminal is taken out again for the tests that
  // follow.
  setPinpad(undefined);
});

test('an order with a prepayment is sold on no credit', async () => {
  // The same customer and permission allow a debt in the table above; the prepayment is the only
  // difference.
  await open({ counterParty: {}, isDebtAllowed: true, prepaidSum: kopecks(100) });
  await expect.element(button('В долг')).toBeDisabled();
});

test('after a refusal Enter takes no money, until somebody says how much it is', async () => {
  const refused: PaymentResult = { kind: 'refused', advice: 'Операция отклонена' };
  await open({ hasTerminal: true }, async () => refused);
  await button('Картой на терминале').click();
  await expect.element(page.getByText('Операция отклонена')).toBeVisible();
  await read();
  // Even after the advice has been read, Enter doesn't turn a refused card payment into one in
  // cash.
  await press('{Enter}{Enter}');
  expect(asked).toHaveLength(1);
  await expect.element(page.getByText('Выберите, как оплатить')).toBeVisible();
  // A typed sum makes the intention clear, so the same key now pays: 1500 received for 1000.
  await press('1500{Enter}');
  await vi.waitFor(() => expect(asked).toEqual(['0 + 1000 + 0 of 1000', '1500 + 0 + 0 of 1000']));
});

test('Tab leads to the other ways of paying, also after a refusal; from a typed sum to cash', async () => {
  await open({ hasTerminal: true }, async () => ({ kind: 'refused', advice: 'Операция отклонена' }));
  const card = button('Картой на терминале');
  await press('{Tab}');
  await expect.element(card).toHaveFocus();
  await press('{Enter}');
  await expect.element(page.getByText('Tab ведёт к способам')).toBeVisible();
  await read();
  await press('{Tab}');
  await expect.element(card).toHaveFocus();
  // A typed sum changes where Tab leads: to the button for cash, no longer to the card.
  await press('1500{Tab}');
  await expect.element(button('Оплатить наличными')).toHaveFocus();
  expect(asked).toEqual(['0 + 1000 + 0 of 1000']);
});

test('what comes late leaves the focus where the cashier has put it', async () => {
  // The advice goes away when the order is opened again, which redraws the screen while the card
  // button has the focus.
  const given = { isDemand: false, hasTerminal: true, advice: 'В кассе только 100,00' };
  await open(given);
  const card = button('Картой на терминале');
  await press('{Tab}');
  // The drawer has more now.
  openPayment(order({ ...given, advice: undefined }));
  await expect.element(page.getByText(given.advice)).not.toBeInTheDocument();
  await expect.element(card).toHaveFocus();
});

test('goods that can’t be sold are paid in no way, until they can', async () => {
  await open({ hasTerminal: true });
  // The judgement comes while the screen is open; the focus moves to the way back, the change
  // disappears and the card rests.
  goodsJudged('Код уже продан');
  await expect.element(button('Вернуться к чеку')).toHaveFocus();
  expect([page.getByText('Сдача').query(), (button('Картой на').element() as HTMLElement).closest('[inert]')]).toEqual([
    null,
    expect.anything(),
  ]);
  // `undefined` lifts the ban, and the focus returns to the cash field.
  goodsJudged(undefined);
  await expect.element(field('Получено')).toHaveFocus();
});

test('why goods can’t be paid is read before Enter leads back to them', async () => {
  await open({ onGoods: 'Код уже продан' });
  await expect.element(button('Вернуться к чеку')).toHaveFocus();
  // Too early: the press before `read()` is ignored, while the same press after it closes the
  // payment.
  await press('{Enter}');
  expect(stage()).toBe('choosing');
  await read();
  await press('{Enter}');
  expect(stage()).toBe('closed');
});

test('Tab goes down the ways of paying as they stand on the screen', async () => {
  await open({ hasTerminal: true, qr: QR_TERMS });
  // The names stand in the order of the screen; a button that moves there has to move here as
  // well.
  for (const name of ['Картой на терминале', 'Наличными и картой', 'Подарочной картой', 'QR-код']) {
    await press('{Tab}');
    await expect.element(button(name)).toHaveFocus();
  }
});

// The sum is 129. Cash of 500 and then 50 on the card keeps the 500, as the larger of 79 and 500;
// cash of 30 is raised to 79 instead. A card for all 129 gives way to 29 in cash and keeps 100. A
// return ignores what was typed before, so 100 in cash leaves 29 for the card.
test.each([
  ['a banknote before the card', true, ['Наличными', '500'], ['Картой', '50'], '500 + 50 + 0 of 129'],
  ['a banknote after the card', true, ['Картой', '50'], ['Наличными', '500'], '500 + 50 + 0 of 129'],
  ['too little of both', true, ['Наличными', '30'], ['Картой', '50'], '79 + 50 + 0 of 129'],
  ['cash after a card for all of it', true, ['Картой', '129'], ['Наличными', '29'], '29 + 100 + 0 of 129'],
  ['a return', false, ['Картой', '50'], ['Наличными', '100'], '100 + 29 + 0 of 129'],
] as const)('a payment in parts keeps what was typed: %s', async (_, isDemand, first, second, expected) => {
  await open({ sum: kopecks(12_900), isDemand, hasTerminal: true });
  await button('Наличными и картой').click();
  // The order of filling matters, since the second field recomputes the first.
  for (const [name, sum] of [first, second]) await field(name).fill(sum);
  // 500 + 50 - 129 = 421.
  const change = page.getByText('Сдача 421,00');
  if (expected.startsWith('500')) await expect.element(change).toBeVisible();
  else await expect.element(change).not.toBeInTheDocument();
  await read();
  await press('{Enter}');
  await vi.waitFor(() => expect(asked).toEqual([expected]));
});

test('the cash of a payment in parts is not forgotten when the card is declined', async () => {
  const paid: PaymentResult = { ...done, ways: { cash: 10_000, noCash: 90_000 } };
  const results: PaymentResult[] = [{ kind: 'refused', advice: 'Операция отклонена' }, paid];
  await open({ hasTerminal: true }, async () => results.shift()!);
  const taken = page.getByText('Наличными уже взято 200,00');
  await button('Наличными и картой').click();
  // The other 800 fall to the card, which is declined after the cash has been counted.
  await field('Наличными').fill('200');
  await read();
  await press('{Enter}');
  await expect.element(taken).toBeVisible();
  closePayment();
  // An equal order opened again still remembers the 200 taken.
  openPayment(order({}, async () => results.shift()!));
  await expect.element(taken).toBeVisible();
  await button('Картой на').click();
  await expect.element(page.getByText('Если вы взяли наличные, верните их: 200,00')).toBeVisible();
  expect(page.getByText('Без сдачи').query()).toBeNull();
  // After a payment that succeeded, the next order starts without the notice.
  openPayment(order({}));
  await expect.element(taken).not.toBeInTheDocument();
});

test('what another terminal may have taken from a card is named, and offered before cash', async () => {
  const results: PaymentResult[] = [{ kind: 'refused', advice: 'Чек не вышел' }, done];
  // Without a terminal of its own the till can't know whether the card was charged, so the advice
  // names the 800 that may have been taken.
  await open({}, async () => results.shift()!);
  await button('Наличными и картой').click();
  await field('Наличными').fill('200');
  await read();
  await press('{Enter}');
  await expect.element(page.getByText('взяли 800,00')).toBeVisible();
  await read();
  // Enter doesn't repeat the payment by itself; the cashier has to choose the way again.
  await press('{Enter}');
  expect(asked).toHaveLength(1);
  await press('{Tab}');
  await expect.element(button('Наличными и картой')).toHaveFocus();
  await press('{Enter}');
  // The window fills in the card's part from the first attempt, and the cash of 200 follows from
  // it.
  await expect.element(field('Картой')).toHaveValue('800,00');
  await read();
  await press('{Enter}');
  await vi.waitFor(() =>
    expect([stage(), asked]).toEqual(['thanks', Array(2).fill('200 + 800 + 0 of 1000, recorded')]),
  );
});

test('the longest notices leave the way to repeat and all of the cash in sight in a low window', async () => {
  await page.viewport(1024, 700);
  const advice = 'Терминал показал новый сертификат, деньги не списаны. Подключите его заново в настройках. '.repeat(3);
  // `mustChoose` and an advice repeated three times put as much text as possible above the
  // controls.
  openPayment(order({ hasTerminal: true, isNonFiscalAllowed: true, advice, mustChoose: true }));
  await render(
    <div style={{ width: 320, height: 611, overflow: 'hidden' }}>
      <PaymentContent windows={WINDOWS} />
    </div>,
    { wrapper: AppStoreProvider },
  );
  const shown = ['pay-card', 'payment-due', 'pay-cash-input', 'pay-cash-change', 'pay-cash', 'pay-cash-non-fiscal'];
  // A ratio of 1 demands the whole element, not just its edge.
  for (const id of shown) await expect.element(page.getByTestId(id)).toBeInViewport({ ratio: 1 });
  // The viewport is shared, so it is set back for the tests that follow.
  await page.viewport(1366, 768);
});

// Each row holds the window's width and height, then those of the box that the payment is drawn
// in.
test.each([
  // The window, and the payment's place in it below a notice of the page.
  [1366, 768, 399, 679],
  [1024, 768, 319, 679],
  [1024, 700, 319, 611],
])('a terminal that can’t be reached leaves every other way in sight in a window of %i × %i', async (...sizes) => {
  const [windowWidth, windowHeight, width, height] = sizes;
  await page.viewport(windowWidth, windowHeight);
  const where = pinpadDeviceTxt('kaspi-client.address', { address: '192.168.100.100' });
  const advice = `${pinpadDeviceTxt('pinpad.unreachable-error-text')}. ${where}`;
  openPayment(order({ hasTerminal: true, advice, mustChoose: true, qr: QR_TERMS }));
  await render(
    <div style={{ width, height, overflow: 'hidden' }}>
      <PaymentContent windows={WINDOWS} />
    </div>,
    { wrapper: AppStoreProvider },
  );
  // Unlike the ratio of 1 above, this lets a hundredth of the element be cut off.
  await expect.element(page.getByTestId('payment-advice')).toBeInViewport({ ratio: 0.99 });
  for (const name of ['Картой на терминале', 'Наличными и картой', 'Подарочной картой', 'QR-код']) {
    await expect.element(page.getByRole('button', { name })).toBeInViewport({ ratio: 0.99 });
  }
  await page.viewport(1366, 768);
});

test('tells how the discount has led to the sum, and nothing of cash while a card pays', async () => {
  // Filled in by the promise below, so that the test decides when the card payment ends.
  let end = (_: PaymentResult) => {};
  const paid = new Promise<PaymentResult>((resolve) => {
    end = resolve;
  });
  // The sum of 1000 is already reduced by 50, so the screen has to show 1050 - 50.
  openPayment(order({ hasTerminal: true, discount: kopecks(5000) }, () => paid));
  await render(
    <div style={{ width: 399, height: 679 }}>
      <PaymentContent windows={WINDOWS} />
    </div>,
    { wrapper: AppStoreProvider },
  );
  await expect.element(page.getByText('1 050,00 − 50,00')).toBeVisible();
  // Measured before the payment starts; the same spot is looked at again while it runs.
  const change = page.getByTestId('pay-cash-change').element().getBoundingClientRect();
  await button('Картой на терминале').click();
  await expect.element(page.getByTestId('payment-progress')).toBeVisible();
  // Returns the topmost element at that point, 5 pixels inside the old place of the change, which
  // shows that the progress covers it.
  const seen = document.elementFromPoint(change.left + 5, change.top + 5);
  expect(seen?.closest('[data-test]')?.getAttribute('data-test')).toBe('payment-progress');
  end(done);
  await vi.waitFor(() => expect(stage()).toBe('thanks'));
});

test('cash that came to nothing is tried again by Enter, as it was typed', async () => {
  const results: PaymentResult[] = [{ kind: 'refused', advice: 'Нет бумаги' }, done];
  await open({}, async () => results.shift()!);
  await press('1500{Enter}');
  await expect.element(page.getByText('Нет бумаги')).toBeVisible();
  await expect.element(page.getByText('Чек не оплачен')).toBeVisible();
  await expect.element(field('Получено')).toHaveFocus();
  // Ignored, as the refusal hasn't been read yet; the next Enter repeats the 1500 without typing.
  await press('{Enter}');
  expect(asked).toHaveLength(1);
  await read();
  await press('{Enter}');
  await vi.waitFor(() => expect([stage(), asked]).toEqual(['thanks', Array(2).fill('1500 + 0 + 0 of 1000')]));
});

test('one Enter too many after the goods pays nothing', async () => {
  // Opened by a plain Enter, as if the key for the last product had been pressed once too often.
  // Typing a sum makes Enter count again.
  await open({}, undefined, '{Enter}');
  await press('{Enter}');
  expect([stage(), asked]).toEqual(['choosing', []]);
  await press('1000{Enter}');
  await vi.waitFor(() => expect(stage()).toBe('thanks'));
});

test('what takes a while says so and can be left; the change stays until the next customer pays', async () => {
  // Never finishes by itself: it reports its progress with a `cancel` that resolves as a refusal,
  // which leads back to `choosing`.
  const waiting: PaymentOrder['sell'] = (_, report) =>
    new Promise((resolve) =>
      report({ text: 'Проверяем 2 кода маркировки', cancel: () => resolve({ kind: 'refused', advice: '' }) }),
    );
  await open({ sell: waiting });
  await press('{Enter}');
  await expect.element(page.getByText('Проверяем 2 кода маркировки')).toBeVisible();
  await button('Отменить').click();
  await vi.waitFor(() => expect(stage()).toBe('choosing'));
  // Clears the cancelled payment, so that the second half starts like a new test.
  resetPayment();

  await open({}, async () => ({ ...done, change: kopecks(50_000) }));
  await press('{Enter}');
  await vi.waitFor(() => expect(stage()).toBe('thanks'));
  closePayment();
  await render(<LastPaid />);
  await expect.element(page.getByText('500,00')).toBeVisible();
  // Opening the next payment is enough to remove the change of the last one.
  openPayment(order({}));
  await expect.element(page.getByText('500,00')).not.toBeInTheDocument();
});

// Label and sum stand together because `textContent` joins them without a space. In the mixed
// return only the 84 in cash is named, as that is what the cashier hands out.
test.each<[string, Partial<PaidReceipt>]>([
  ['Прошлый чек оплачен картой184,00', { ways: { cash: 0, noCash: 18_400 } }],
  ['Прошлый чек записан в долг184,00', { isDebt: true }],
  ['Наличными за прошлый возврат84,00', { isDemand: false, ways: { cash: 8_400, noCash: 10_000 } }],
  ['Прошлый возврат: картой184,00', { isDemand: false, ways: { noCash: 18_400 } }],
  ['Деньги за оплату по QR-коду верните через банк184,00', { isDemand: false, owedAt: 'bank' }],
])('the next customer\'s goods are scanned beside "%s"', async (line, paid) => {
  // `paid` is spread last, so a row overrides only the facts it names.
  await open({}, async () => ({ ...done, sum: kopecks(18_400), ...paid }));
  await press('{Enter}');
  await vi.waitFor(() => expect(stage()).toBe('thanks'));
  closePayment();
  await render(<LastPaid />);
  expect(page.getByTestId('last-paid').element().textContent).toBe(line);
});

test('what is not finished goes on or goes back before anything else is sold', async () => {
  const steps: string[] = [];
  const unfinished: PaymentResult = {
    kind: 'unfinished',
    advice: 'В ККТ закончилась бумага.',
    // The first call answers `unfinished` again, the second `done`, so the button has to work more
    // than once.
    async goOn() {
      steps.push('on');
      return steps.length < 2 ? unfinished : done;
    },
  };
  const { unmount } = await open({}, async () => unfinished);
  await press('{Enter}');
  await expect.element(page.getByText('В ККТ закончилась бумага.')).toBeVisible();
  await press('{Escape}');
  expect(stage()).toBe('closed');
  await unmount();
  // Another order is opened, yet the model holds on to the unfinished one.
  await open();
  expect(stage()).toBe('unfinished');
  await button('Продолжить').click();
  await vi.waitFor(() => expect([stage(), steps]).toEqual(['unfinished', ['on']]));
  await button('Продолжить').click();
  // `sell` was called once in all; going on uses `goOn` and doesn't sell again.
  await vi.waitFor(() => expect([stage(), steps, asked.length]).toEqual(['thanks', ['on', 'on'], 1]));
});

test('a code that is closed while its cancelling fails is told to the cashier', async () => {
  const lost = new Error('нет связи');
  let refuse = () => {};
  vi.spyOn(qrClient, 'requestQr').mockResolvedValue({ paymentId: '1', data: 'pay', acquiringType: 'SBP' });
  // The status stays in progress, so the code keeps waiting until it is cancelled.
  vi.spyOn(qrClient, 'requestQrStatus').mockResolvedValue({ status: 'IN_PROGRESS', externalOperationId: '1' });
  // The first cancelling fails at once; a later one waits until `refuse()` is called.
  const cancel = vi.spyOn(qrClient, 'cancelQr').mockRejectedValueOnce(lost);
  cancel.mockImplementation(() => new Promise((_, reject) => (refuse = () => reject(lost))));
  // Rendered apart from the payment, so messages can still appear after that is unmounted.
  await render(<Toaster />);
  const { unmount } = await render(<QRPayment requiredSum={50_000} onClose={() => {}} />, {
    wrapper: AppStoreProvider,
  });
  await expect.element(page.getByText('Ждём оплату')).toBeVisible();
  await appStore.dispatch(qrPaymentActions.cancel());
  // Leaving tries to cancel once more, which makes two calls.
  await unmount();
  expect(cancel).toHaveBeenCalledTimes(2);
  // Fails only after the window has gone; the message must still name the sum, 50000 kopecks as
  // 500.
  refuse();
  await expect.element(page.getByText('QR-код на 500,00')).toBeVisible();
});
