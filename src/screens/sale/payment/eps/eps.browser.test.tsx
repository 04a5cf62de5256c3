/*
 * Runs the dialog for paying by application, and the choice of a card's kind, in a browser with
 * simulated keys. The payment model is real, but its order has a fake `sell` that records each
 * payment and refuses it, so the dialog keeps coming back to the code. The tests compare these
 * records with the state of `espAppStore`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { analyticsClient } from '#api/page/clients.ts';
import type { PaymentResult } from '#payments/model/contract.ts';
import { PaymentTypes, paymentTypesName } from '#payments/model/eps.ts';
import { openPayment, resetPayment } from '#payments/model/payment.ts';
import { paymentOrder } from '#payments/model/payment-order.fixture.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { pressKeys, scannerKeys } from '#shared/page/scanner.fixture.ts';
import { EspPayment, espAppStore, SelectCard } from './index.ts';

const ONE = [PaymentTypes.Payme];
const TWO = [PaymentTypes.Payme, PaymentTypes.ClickPASS];
const state = () => espAppStore.getState().eps;
const refused: PaymentResult = { kind: 'refused', advice: 'QR-код устарел' };

let paid: SalePayment[];

// The payment's state outlives a test, so it is reset before a new order is opened.
beforeEach(() => {
  resetPayment();
  paid = [];
  openPayment(
    paymentOrder({
      async sell(payment) {
        paid.push(payment);
        return refused;
      },
    }),
  );
});

const scan = (code: string) => pressKeys(commands.pressKeys, scannerKeys(code));
/** By hand, or by a slow scanner. */
const type = (code: string) => pressKeys(commands.pressKeys, scannerKeys(code, { isRussian: true }), 100);

test('a single application leads straight to its code; each code pays once and is followed by another', async () => {
  const { unmount } = await render(<EspPayment paymentTypes={ONE} requiredSum={5000} onClose={() => {}} />);
  await expect.element(page.getByText('Payme')).toBeVisible();
  // With the clock stopped, the second `token111` comes 0 ms after the first, within `ONE_LOOK`,
  // and is dropped. `token222` differs and pays at once, hence two payments from three scans.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  await scan('token111');
  await expect.element(page.getByText('QR-код устарел')).toBeVisible();
  // The scanner still looks at the same telephone.
  await scan('token111');
  await scan('token222');
  await vi.waitFor(() => expect(paid).toHaveLength(2));
  // Codes submitted through the form have no scan time, so the rest needs no stopped clock.
  clock.mockRestore();
  await expect.element(page.getByTestId('eps-code')).toHaveFocus();
  // An empty field submits nothing payable: the list below holds three tokens, not four.
  await type('');
  await type('token3');
  await vi.waitFor(() => expect(paid.map(({ eps }) => eps?.qrToken)).toEqual(['token111', 'token222', 'token3']));
  // The dialog passes zeros for cash and card, so these 50 units are filled in by the payment
  // model.
  expect(paid[0]!.paidSum.nonCash.toNumber()).toBe(50);
  await unmount();
  // Unmounting dispatches `reset`, which also forgets the token and the chosen application.
  expect(state()).toMatchObject({ qrToken: '', step: 'selectEps', epsList: [] });
  expect(state().selectedEps).toBeUndefined();
});

test('two equal products that are scanned at once are both taken', async () => {
  // Answering `true` makes the order the taker of the code. `take` then returns before it looks at
  // `lastScan`, so an equal second product isn't mistaken for a repeated look.
  const takeCode = vi.fn(async () => true);
  openPayment(paymentOrder({ takeCode, sell: async () => refused }));
  await render(<EspPayment paymentTypes={ONE} requiredSum={5000} onClose={() => {}} />);
  await expect.element(page.getByText('Payme')).toBeVisible();
  await scan('4780000000012');
  await scan('4780000000012');
  await vi.waitFor(() => expect(takeCode).toHaveBeenCalledTimes(2));
  expect(state().step).toBe('qr');
});

test('several are chosen from by the keyboard, and Escape goes one step back', async () => {
  const onClose = vi.fn();
  await render(<EspPayment paymentTypes={TWO} requiredSum={5000} onClose={onClose} />);
  // The first application has the focus on opening, so one arrow down reaches the second.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await vi.waitFor(() => expect(state()).toMatchObject({ step: 'qr', selectedEps: 'ClickPASS' }));
  // With two applications Escape leads from the code to the list; only from the list does it close
  // the window.
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(state().step).toBe('selectEps'));
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  // Three cases of the name: a known type, none at all, which gives an empty text, and an unknown
  // one, which gives `undefined`.
  expect([paymentTypesName('Anor'), paymentTypesName(), paymentTypesName('?')]).toEqual(['AnorCheck', '', undefined]);
});

test('a personal card is paid with its kind, and counted', async () => {
  // Stubbed, so that the count is checked without a request.
  const send = vi.spyOn(analyticsClient, 'send').mockResolvedValue(undefined as never);
  await render(<SelectCard onClose={() => {}} />);
  await read();
  await userEvent.keyboard('{Enter}');
  // The payment holds the number of the kind, the event below its name.
  await vi.waitFor(() => expect(paid).toMatchObject([{ cardType: 2, way: 'recorded-card' }]));
  expect(send).toHaveBeenCalledWith('uz_card_type', { epos_card_type: 'personal' });
});
