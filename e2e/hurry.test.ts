/*
 * Drives one till in a browser the way a hurried cashier does: keys come before their window is
 * open, Enter is doubled or held, and goods are scanned while a payment or the closing of a shift
 * is under way. The tests check that such keys take no money by mistake and that what was typed or
 * scanned is not lost. Delays and faults are set through `service`, `terminal` and `failNext`,
 * kept while the keys are pressed, and then released. All tests share one shop and one page, so
 * their order matters: receipts, debts and the shift stay as the test before left them.
 */
import { afterAll, afterEach, describe, expect, it, vi } from 'vitest';
import { codeOf, MARKED_SAMPLES } from '../stand-ins/marking/sample-goods.ts';
import {
  chooseBuyer,
  chooseInMenu,
  editNewest,
  openDebt,
  openPage,
  scan,
  signIn,
  untilWhole,
  walkTo,
} from './cashier.ts';
import { FOREVER, failNext, LOOK, waitForService } from './register.ts';
import { openShop } from './shop.ts';

const shop = await openShop({ hasCardTerminal: true });
afterAll(shop.close);
const { service, terminal, at, good, press, see, gone, type } = shop;
const page = await shop.start();
const { keyboard } = page;
await signIn(page);

/**
 * The first barcode of each, typed as possibly undefined, which is why the scans below assert it
 * with `!`. Butter costs 179,00, and the totals below are built on that.
 */
const [butter] = good('Масло сливочное').barcodes;
const [bread] = good('Хлеб').barcodes;
/** What is typed reaches its field a moment later. */
const reads = (field: string, text: string) => vi.waitFor(async () => expect(await at(field).inputValue()).toBe(text));
/**
 * `count()` answers at once, so a zero proves little unless a wrong payment has had time to
 * appear; hence the pause before such checks. It also parts an Enter that is meant from the hasty
 * ones before it.
 */
const look = () => page.waitForTimeout(LOOK);

/** Enter as fast as a hand presses it twice, whatever has appeared meanwhile. */
async function double() {
  for (let press = 0; press < 2; press++) {
    await keyboard.down('Enter');
    await keyboard.up('Enter');
    await page.waitForTimeout(120);
  }
}
/** The first press of Enter and its repeats, for longer than it takes to read what appears. */
async function hold() {
  // Forty rounds of 30 ms hold the key for about 1.2 s. Playwright sends a `down` of a key that is
  // not yet released as a repeat, so the page gets one press and 39 repeats. An `up` inside the
  // loop would turn them into 40 presses.
  for (let repeat = 0; repeat < 40; repeat++) {
    await keyboard.down('Enter');
    await page.waitForTimeout(30);
  }
  await keyboard.up('Enter');
}

it('takes what is typed while the first payment of a shift opens for the money that was given', async () => {
  await scan(page, butter!);
  await at('receipt-total').getByText('179,00').waitFor();
  // Keeps the shift from opening, so that 500 and Enter are typed while `opening-wait` still
  // stands there. They must count once the payment opens: 500,00 − 179,00 is the 321,00 of change
  // expected below.
  await failNext(page, { operation: 'openShift', delay: FOREVER });
  await press('Control+Enter');
  await at('opening-wait').waitFor();
  await type('500');
  await press('Enter');
  // A fiscal register prints a report first.
  await page.waitForTimeout(2000);
  await failNext(page);
  await at('payment-thanks').getByText('321,00').waitFor();
});

// Each row of keys is played at three paces. Tab and Enter with no sum before them end in a card
// payment; with 500 typed first, the same two keys end in cash.
it.each([
  [['Control+Enter', 'Tab', 'Enter'], 'картой'],
  [['Enter', 'Tab', 'Enter'], 'картой'],
  [['Control+Enter', '5', '0', '0', 'Tab', 'Enter'], 'наличными'],
])('pays as the keys say that come before the payment is there: %s', async (keys, way) => {
  for (const pause of [0, 70, 150]) {
    await scan(page, butter!);
    await at('receipt-total').getByText('179,00').waitFor();
    await look();
    for (const key of keys) {
      // 'Control+Enter' is split and reversed to ['Enter', 'Control'], so `name` is Enter and
      // `held` is ['Control']. Control then goes down first and comes up last, as in a real chord;
      // a plain key has an empty `held`.
      const [name, ...held] = key.split('+').reverse() as [string, ...string[]];
      for (const one of [...held, name]) await keyboard.down(one);
      for (const one of [name, ...held]) await keyboard.up(one);
      // A scanner's pace would be none of a hand.
      await page.waitForTimeout(/\d/.test(key) ? 70 : pause);
    }
    await at('payment-ways').getByText(way).waitFor();
    await look();
    await press('Enter');
  }
});

describe('while a slow service reckons the discount of a buyer', () => {
  const card = '2000000001';
  // What `waitForService` gave back; calling it undoes that setting. `afterEach` calls the one
  // stored last, so a test that undoes it halfway and sets it again must store the new one here.
  let putBack: Awaited<ReturnType<typeof waitForService>> | undefined;
  /** Ctrl+Enter and at once Enter, as whoever has the exact sum in his hand. */
  async function payInHaste() {
    await scan(page, butter!);
    await at('receipt-total').getByText('179,00').waitFor();
    await look();
    putBack = await waitForService(page);
    // Set before the card is scanned, so the buyer's name appears while his discount is still
    // missing. Ctrl+Enter then has to wait for the service, and the Enter 400 ms later falls into
    // that wait.
    service.control({ faults: [{ delay: FOREVER }] });
    await scan(page, card);
    await at('buyer').getByText('Абрамова').waitFor();
    await keyboard.down('Control');
    await keyboard.down('Enter');
    await keyboard.up('Enter');
    await keyboard.up('Control');
    await page.waitForTimeout(400);
    await keyboard.down('Enter');
    await keyboard.up('Enter');
  }
  // The faults go first, so that the service answers again before the receipt is emptied. Waiting
  // for the rows to vanish lets the next test start with an empty receipt.
  afterEach(async () => {
    service.control({ faults: [] });
    await putBack?.();
    await chooseInMenu(page, 'Очистить чек');
    await at('ok-btn').click();
    await at('receipt-item').first().waitFor({ state: 'detached' });
  });

  // The goods are listed newest first, as `holds` takes them: bread that is scanned after butter
  // stands above it.
  it.each([
    ['the discount comes', async () => {}, [good('Масло сливочное')]],
    ['another product is scanned', () => scan(page, bread!), [good('Хлеб'), good('Масло сливочное')]],
  ])('an early Enter takes no cash when %s', async (_case, happens, goods) => {
    await payInHaste();
    await page.waitForTimeout(500);
    await happens();
    service.control({ faults: [] });
    // The payment that Ctrl+Enter asked for still opens by itself once the service answers, but
    // the Enter pressed before that must not have paid it.
    await at('payment-due').waitFor();
    await shop.holds(...goods.map(({ name }) => `1 ${name}`));
    await look();
    expect(await at('payment-thanks').count()).toBe(0);
    await press('Escape');
  });

  it('Escape calls the payment off, and a button the wait for the service', async () => {
    await payInHaste();
    await at('opening-call-off').waitFor();
    await keyboard.press('Escape');
    await at('opening-call-off').waitFor({ state: 'detached' });
    service.control({ faults: [] });
    await page.setViewportSize({ width: 1024, height: 700 });
    // The service answers again by now, so a payment that was hidden rather than called off would
    // open within this second.
    await page.waitForTimeout(1000);
    expect(await at('payment-due').count()).toBe(0);
    await shop.shows('receipt-total', '179,00');

    // The whole box is compared, size included: the offer to pay without the service must neither
    // move nor stretch the button.
    const place = () => at('pay-button').boundingBox();
    const before = await place();
    service.control({ faults: [{ delay: FOREVER }] });
    await press('Control+Enter');
    await at('pay-without-service').waitFor();
    // The pointer lies on it.
    expect(await place()).toEqual(before);
    await page.setViewportSize({ width: 1366, height: 768 });
    // The points are chosen once the service answers.
    service.control({ faults: [] });
    await press('F7');
    await at('bonus-view').waitFor();
    // Going to the points takes the place of the payment that Ctrl+Enter had asked for, so leaving
    // them by Escape must not bring that payment up late.
    await page.waitForTimeout(1000);
    await press('Escape');
    await at('bonus-view').waitFor({ state: 'detached' });
    expect(await at('payment-due').count()).toBe(0);
    // The receipt without points is still asked for.
    await page.locator('[data-busy="false"]').waitFor({ state: 'attached' });

    // Each change waits for the service, too.
    await putBack!();
    // With the service silent, two packs are shown at full price: 2 × 179,00 = 358,00. F9 later
    // opens the payment without waiting any longer, less the buyer's 5 %: 358,00 × 0.95 = 340,10.
    service.control({ faults: [{ fault: 'silence' }] });
    await editNewest(page);
    await type('2');
    await press('Enter');
    await shop.shows('receipt-total', '358,00');
    putBack = await waitForService(page);
    await press('Control+Enter');
    await at('pay-without-service').waitFor();
    await press('F9');
    await at('payment-due').getByText('340,10').waitFor();
    await press('Escape');
  });

  it('a customer waits once for a service that has just died', async () => {
    await scan(page, butter!);
    service.control({ faults: [{ fault: 'silence' }] });
    await scan(page, card);
    await page.getByText('Узнаём скидку и баллы').waitFor();
    await page.getByText('Узнаём скидку и баллы').waitFor({ state: 'detached' });
    // Set after the first wait has ended, so that what follows tries the payment alone: it has to
    // open without a second wait for the silent service, at 179,00 × 0.95 = 170,05.
    putBack = await waitForService(page);
    await press('Control+Enter');
    await at('payment-due').getByText('170,05').waitFor();
    await press('Escape');
  });
});

it('sells nothing by a run of Enters, and edits a number by Delete', async () => {
  await scan(page, butter!);
  await at('receipt-item').waitFor();
  // Sooner, the run would still belong to the Enter that has paid before.
  await look();
  // The run may open the payment but not pay it as well: presses 300 ms apart still belong
  // together, and it takes a longer pause before an Enter is believed.
  for (let press = 0; press < 5; press++) {
    await keyboard.down('Enter');
    await keyboard.up('Enter');
    await page.waitForTimeout(300);
  }
  await at('payment-due').waitFor();
  expect(await at('payment-thanks').count()).toBe(0);
  await press('Escape');
  await editNewest(page);
  // The field holds the quantity 1. Had Delete removed the row, or left the digit in place, typing
  // 3 would not end in a quantity of 3.
  await press('Delete', 'Delete');
  await type('3');
  await press('Enter');
  await shop.holds(`3 ${good('Масло сливочное').name}`);
  await press('F4');
  await at('discount-input').waitFor();
  await type('20');
  // The second Delete meets a field that is already empty. The field must stay open and empty, and
  // the key must not pass on to the receipt behind it.
  await press('Control+a', 'Delete', 'Delete');
  await reads('discount-input', '');
  await press('Escape');
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await at('receipt-item').waitFor({ state: 'detached' });
});

it('opens no payment by one Enter more after a typed product, and edits the row that was filled last', async () => {
  const [first, second] = [good('Масло сливочное'), good('Хлеб')];
  const enter = async () => {
    await keyboard.down('Enter');
    await keyboard.up('Enter');
  };
  await at('searchbar').fill(first.name);
  await enter();
  await page.waitForTimeout(400);
  // Nothing is left for this Enter to add. Had it opened the payment, the code typed next would
  // not add the bread.
  await enter();
  await shop.holds(`1 ${first.name}`);
  await type(second.code!);
  await enter();
  await shop.holds(`1 ${second.name}`, `1 ${first.name}`);
  await type(first.code!);
  await enter();
  // A repeated product adds to its own row without moving it, so the row filled last is the lower
  // one here. `editNewest` still has to open that one: 24 goes to the butter, not to the bread on
  // top.
  await shop.holds(`1 ${second.name}`, `2 ${first.name}`);
  await editNewest(page);
  await type('24');
  await press('Enter');
  await shop.holds(`1 ${second.name}`, `24 ${first.name}`);
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await at('receipt-item').first().waitFor({ state: 'detached' });
});

it('takes no cash for a card that was refused', async () => {
  await scan(page, butter!);
  await at('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
  await at('pay-card').waitFor();
  terminal.control({ decline: 1 });
  await at('pay-card').click();
  await at('payment-advice').waitFor();
  await look();
  // Neither two quick presses nor a held key may slip from the refusal into paying the sum in
  // cash. `hold` alone lasts over a second, so a wrong payment would show by the time it is
  // counted. Cash that is really typed is taken afterwards.
  await double();
  await hold();
  expect(await at('payment-thanks').count()).toBe(0);
  await type('500');
  await press('Enter');
  await at('payment-ways').getByText('наличными').waitFor();
  await look();
  await press('Enter');
});

it('tells that a card has paid although the next goods were scanned meanwhile', async () => {
  await scan(page, butter!);
  await at('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
  await at('pay-card').waitFor();
  // A long wait keeps the card payment under way while the bread is scanned; setting the wait to 0
  // lets it finish. By then the bread has a receipt of its own, so `last-paid` has to tell how the
  // one before ended.
  terminal.control({ wait: 60_000 });
  await at('pay-card').click();
  await at('payment-progress').waitFor();
  await scan(page, bread!);
  await see('Товар войдёт в следующий чек');
  terminal.control({ wait: 0 });
  await at('last-paid').getByText('Прошлый чек оплачен картой').waitFor();
  await shop.holds(`1 ${good('Хлеб').name}`);
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await at('receipt-item').waitFor({ state: 'detached' });
});

it.each(['card', 'QR code'])('asks whose it is when something was scanned while a %s paid nothing', async (way) => {
  const [first, more] = [good('Масло сливочное'), good('Хлеб')];
  await scan(page, butter!);
  await at('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
  await at('pay-card').waitFor();
  // The two ways end unpaid differently: the terminal refuses the card as soon as its wait is cut
  // to 0, while the QR payment is called off by Escape.
  if (way === 'card') {
    terminal.control({ wait: 60_000, decline: 1 });
    await at('pay-card').click();
  } else await page.getByRole('button', { name: 'QR-код' }).click();
  await at(way === 'card' ? 'payment-progress' : 'qr-payment-status').waitFor();
  await scan(page, bread!);
  await see('Товар войдёт в следующий чек');
  if (way !== 'card') await press('Escape');
  terminal.control({ wait: 0 });
  const question = page.getByRole('dialog', { name: 'Чей это товар?' });
  await question.getByText(`1 × ${more.name}`).waitFor();
  await look();
  // The question must outlive both keys, as neither says whose the bread is. A further scan joins
  // the goods in question, and the receipt keeps its one butter until the button is pressed; then
  // both breads come in at once.
  await press('Enter', 'Escape');
  await scan(page, bread!);
  await see(`${more.name}: добавим`);
  await shop.holds(`1 ${first.name}`);
  await question.getByRole('button', { name: 'В этот чек' }).click();
  await shop.holds(`2 ${more.name}`, `1 ${first.name}`);
  await look();
  await press('Control+Enter');
  await at('pay-card').click();
  await at('payment-thanks').waitFor();
  await look();
  await press('Enter');
  await at('receipt-item').first().waitFor({ state: 'detached' });
});

it('keeps what the cashier types into the search while a card is refused, and what he chooses there for the next customer', async () => {
  const [first, next] = [good('Масло сливочное'), good('Хлеб')];
  await scan(page, butter!);
  await at('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
  await at('pay-card').waitFor();
  terminal.control({ wait: 60_000, decline: 1 });
  await at('pay-card').click();
  await at('payment-progress').waitFor();
  await press('F2');
  await type(next.name);
  await press('Enter');
  await see('Товар войдёт в следующий чек');
  // Half a number is typed when the refusal and its question appear. What is typed after the
  // answer has to land behind it, so 46 and 00 give 4600.
  await type('46');
  terminal.control({ wait: 0 });
  await at('payment-advice').waitFor();
  await page.getByRole('dialog', { name: 'Чей это товар?' }).waitFor();
  await look();
  await page.getByRole('button', { name: 'Следующему покупателю' }).click();
  await look();
  await type('00');
  await reads('searchbar', '4600');
  await see(`${next.name}: войдёт в следующий чек`);
  await shop.holds(`1 ${first.name}`);
  await press('Escape');
  // The one refusal that was ordered is used up, so the same button now pays, and the bread chosen
  // in the search makes up the next receipt.
  await at('pay-card').click();
  await at('last-paid').getByText('Прошлый чек оплачен картой').waitFor();
  await shop.holds(`1 ${next.name}`);
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await at('receipt-item').waitFor({ state: 'detached' });
});

it('deletes no receipt that was put aside, and prints no expense, by a key that is held', async () => {
  await scan(page, butter!);
  await at('receipt-item').waitFor();
  await chooseInMenu(page, 'Отложить чек');
  await gone('Масло сливочное');
  await openPage(page, 'Отложенные чеки');
  await at('deferred-receipt-item').waitFor();
  await walkTo(page.getByRole('button', { name: 'Удалить чек' }));
  // The first press opens the question, and the repeats fall on it without answering. The receipt
  // stays put aside after this test, and the next one takes it up.
  await hold();
  await page.getByRole('dialog', { name: 'Удалить отложенный чек?' }).waitFor();
  await page.getByRole('button', { name: 'Отмена' }).click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await at('deferred-receipt-item').count()).toBe(1);
});

it('keeps the next customer’s goods off a receipt that was put aside and goes on before him', async () => {
  // `aside` names the butter on the receipt that the test before has put aside; nothing here
  // creates it, so this test cannot run alone.
  const [aside, first, next] = [good('Масло сливочное'), good('Гречка'), good('Хлеб')];
  await openPage(page, 'Продажа');
  await scan(page, first.barcodes[0]!);
  await shop.holds(`1 ${first.name}`);
  await press('Control+Enter');
  await at('pay-card').waitFor();
  terminal.control({ wait: 60_000, decline: 1 });
  await at('pay-card').click();
  await at('payment-progress').waitFor();
  await scan(page, bread!);
  await see('Товар войдёт в следующий чек');
  terminal.control({ wait: 0 });
  await page.getByRole('dialog', { name: 'Чей это товар?' }).waitFor();
  await look();
  await page.getByRole('button', { name: 'Следующему покупателю' }).click();
  await openPage(page, 'Отложенные чеки');
  await at('deferred-receipt-item').waitFor();
  await press('Enter');
  await at('receipt-item').getByText(aside.name).waitFor();
  await look();
  await shop.holds(`1 ${aside.name}`);
  // Clearing the resumed receipt brings up the bread kept for the next customer, and clearing that
  // one leaves nothing: `holds()` without arguments expects an empty receipt.
  for (const row of [[`1 ${next.name}`], []]) {
    await chooseInMenu(page, 'Очистить чек');
    await at('ok-btn').click();
    await shop.holds(...row);
  }
});

it('asks how a debt is paid before it takes the money', async () => {
  const { customers } = service.shop;
  // Debts are counted in hundredths: 50_000 is 500,00. The next test relies on this sum still
  // being owed.
  customers.change(customers.rows().find(({ name }) => name.startsWith('Егоров'))!.id, { debt: 50_000 });
  await openPage(page, 'Продажа');
  await openDebt(page, 'Егоров');
  await type('100');
  // The first Enter leads from the sum to the question how it is paid; the second must not answer
  // it, so `debt-payment-due` still stands there with 100,00.
  await double();
  await look();
  await vi.waitFor(async () => expect(await at('debt-payment-due').textContent()).toContain('100,00'));
  // One Escape closes one window, the topmost first. Each has to be gone before the next key, or
  // two presses could meet the same window.
  for (const window of ['debt-payment-due', 'debt-payment-amount', 'counterparty-search']) {
    await press('Escape');
    await at(window).waitFor({ state: 'detached' });
  }
});

it('takes no money for a debt that another till has taken meanwhile', async () => {
  const { customers } = service.shop;
  await openDebt(page, 'Егоров');
  await look();
  await press('Enter');
  await at('debt-payment-due').getByText('500,00').waitFor();
  // The debt falls from 500,00 to 50,00 while the window still asks for the old sum. Enter must
  // then end in an error that names the new debt.
  customers.change(customers.rows().find(({ name }) => name.startsWith('Егоров'))!.id, { debt: 5000 });
  await look();
  await press('Enter');
  await at('debt-payment-error').getByText('Покупатель должен теперь 50,00').waitFor();
  const leave = async () => {
    for (const window of ['debt-payment-amount', 'counterparty-search']) {
      await press('Escape');
      await at(window).waitFor({ state: 'detached' });
    }
  };
  // The space in front keeps larger sums out, since 450,00 also contains 50,00.
  const owes50 = async () => expect(await at('debt-payment-debt').textContent()).toContain(' 50,00');
  await owes50();
  await leave();
  // Without an answer from the service, the till still shows the debt of 50,00 that it learned
  // before, with a notice that the service is silent.
  service.control({ faults: [{ fault: 'drop' }] });
  await openDebt(page, 'Егоров');
  await at('debt-payment-unclear').getByText('Сервис не отвечает').waitFor();
  await owes50();
  await leave();
  service.control({ faults: [] });
});

it('keeps the row whose marking code is being typed', async () => {
  await scan(page, codeOf(MARKED_SAMPLES[0]!, 'GOOD1'));
  await at('receipt-item').click();
  await at('mark-input').focus();
  await type('0104');
  // The cursor goes back before the 4 and Delete removes it, so 0104 becomes 010. Taken as a key
  // for the receipt, the same Delete would remove the row; hence the count below.
  await press('ArrowLeft', 'Delete');
  await reads('mark-input', '010');
  await press('Escape');
  await at('mark-input').waitFor({ state: 'detached' });
  expect(await at('receipt-item').count()).toBe(1);
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await at('receipt-item').waitFor({ state: 'detached' });
});

it('closes the shift with no other sum than the typed one', async () => {
  await openPage(page, 'Смена');
  await at('shift-state').waitFor();
  await press('Control+Enter');
  await at('remainder-input').waitFor();
  await at('remainder-input').focus();
  await keyboard.press('Control+a');
  await type('3000');
  await press('Enter');
  await see('Не больше');
  // The refused sum stays as it was typed and is not lowered to what is allowed. The button has to
  // refuse it just as Enter did, so the field is still there afterwards.
  await reads('remainder-input', '3000');
  await at('modal-submit-button').click();
  expect(await at('remainder-input').count()).toBe(1);
  await press('Escape');
});

it('keeps what is scanned while the shift closes for the receipt after it, also a pack of the old one', async () => {
  const pack = codeOf(MARKED_SAMPLES[0]!, 'GOOD1');
  // Closes the shift and scans `code` while that is under way. The endless delay leaves time for
  // the scan; the second `failNext` drops the delay but repeats the error, so the closing fails
  // with it, or succeeds when it is undefined.
  const close = async (error: string | undefined, code: string) => {
    await failNext(page, { operation: 'closeShift', delay: FOREVER, error });
    await at('shift-button').click();
    await page.getByRole('dialog', { name: 'неоплаченный' }).getByRole('button', { name: 'Закрыть смену' }).click();
    await at('modal-submit-button').click();
    await scan(page, code);
    await see('Товар войдёт в следующий чек');
    await failNext(page, { operation: 'closeShift', error });
  };
  await openPage(page, 'Продажа');
  await scan(page, pack);
  await at('receipt-item').waitFor();
  await openPage(page, 'Смена');
  await close('OutOfPaperException', bread!);
  await page.getByRole('button', { name: 'Следующему покупателю' }).click();
  // The first try ran out of paper, and its bread went to the next customer. This one succeeds
  // while the very pack of the unpaid receipt is scanned again. The new receipt must hold that
  // pack above the bread, once each.
  await close(undefined, pack);
  await see('пока был открыт прошлый чек');
  await openPage(page, 'Продажа');
  await shop.holds(`1 ${MARKED_SAMPLES[0]!.name}`, `1 ${good('Хлеб').name}`);
  await gone('пока был открыт прошлый чек');
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await at('receipt-item').waitFor({ state: 'detached' });
});

it('lets a message go with its receipt, and one Escape close it alone', async () => {
  await openPage(page, 'Продажа');
  await untilWhole(page);
  await scan(page, '4600000000017');
  await see('не найден');
  await openPage(page, 'Смена');
  await gone('не найден');
  await scan(page, '4600000000017');
  await see('не найден');
  // The first Escape may close the message but not leave the page as well; a second one leads back
  // to the sale.
  await press('Escape');
  await gone('не найден');
  expect(await at('shift-state').count()).toBe(1);
  await press('Escape');
  await at('searchbar').waitFor();
});

it('tells that a discount goes when a buyer with points comes', async () => {
  await scan(page, bread!);
  await at('receipt-item').waitFor();
  await press('F4');
  await at('discount-input').waitFor();
  await type('7');
  await press('Enter');
  await at('discount-input').waitFor({ state: 'detached' });
  // Any buyer whose points are defined will do. His coming takes off the discount of 7, but the
  // row has to stay.
  const buyer = service.shop.customers.rows().find(({ bonus }) => bonus !== undefined)!;
  await chooseBuyer(page, buyer.name);
  await see('Скидка снята');
  await vi.waitFor(async () => expect(await at('receipt-item').count()).toBe(1));
});

it('tells of the cash that has waited with its receipt for a silent terminal, and takes the next sum after it', async () => {
  // The test before leaves its receipt and buyer in place, so they are cleared first.
  await chooseInMenu(page, 'Очистить чек');
  await at('ok-btn').click();
  await at('receipt-item').waitFor({ state: 'detached' });
  await scan(page, butter!);
  await at('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
  // The terminal breaks off once. Of 179,00, 100 is given in cash, so the 79,00 meant for the card
  // is in doubt, and the till asks about it.
  terminal.control({ cut: 1 });
  await at('pay-mixed').click();
  await at('pay-mixed-cash').fill('100');
  await press('Enter');
  await page.getByRole('dialog', { name: 'Списались ли с карты 79,00?' }).waitFor();
  await press('Escape');
  await page.getByRole('button', { name: 'Продолжить чек' }).click();
  await at('receipt-total').getByText('179,00').waitFor();
  await press('Control+Enter');
  await at('payment-cash-taken').waitFor();
  await look();
  // The 100 taken earlier is told of separately and must not stand in the field: typing 200 has to
  // read 200, not 100200.
  await type('200');
  await reads('pay-cash-input', '200');
});
