/*
 * Drives the advance windows in a real browser, mostly by keyboard, with the search and the
 * payment client replaced by fakes. The tests follow a payment that fails and is repeated, an
 * Enter that overtakes a slow search, a missing shift, and the keys of the customer list.
 * `beforeEach` renews the context and the fakes' settings, so a test may change them freely.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { AdvancePayment } from '#api/clients/advance-payment.ts';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { LocalCounterparty } from '#shared/domain/counterparty.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { read } from '#shared/page/meant-presses.fixture.ts';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import { AlertContainer } from '#ui-kit/index.ts';
import { AdvanceDeposit, SelectCounterpartyModal } from './index.ts';

const press = (keys: string) => userEvent.keyboard(keys);
const at = (id: string) => page.getByTestId(id);

const ANNA = { id: 'M_1_Counterparty', name: 'Анна Гусева', phone: '+7 900 000-00-01' };
const PETR = { id: 'M_2_Counterparty', name: 'Пётр Ильин' };
/**
 * Delay of the fake search in milliseconds, read when a search starts; a change affects later
 * searches only.
 */
let answerTime = 0;
const search = async (text: string) => {
  await new Promise((resolve) => setTimeout(resolve, answerTime));
  // Matches by name and by case; an empty text finds both customers.
  const rows = [ANNA, PETR].filter(({ name }) => name.includes(text));
  const found = rows.map((counterparty) => ({ counterparty, buyer: new LocalCounterparty(counterparty) }));
  return { rows: found, total: rows.length, isOffline: false };
};
/**
 * Succeeds at once unless a test makes the next call fail.
 */
const take = vi.fn(async (_: AdvancePayment): Promise<void> => {});
const onClose = vi.fn();
const printReceipt = vi.fn();

beforeEach(() => {
  answerTime = 0;
  // Without this, payments of an earlier test would count in later ones, which check that there
  // were none.
  take.mockClear();
  // Holds just a few parts of the context, hence the cast through `unknown`. Both the VAT payer
  // flag and the advance flag must be true here, or `vatSum` would come out as 0.
  applicationContextService.updateApplicationContext({
    remoteSettings: {
      isAdvancePaymentEnabled: true,
      storeInfo: { organisation: { payerVat: true, advancePaymentVat: 20 } },
    },
    shiftManager: { lastShiftStat: () => ({ id: 'S_00000000-0000-4000-8000-000000000007_Shift', isClosed: true }) },
    advancePaymentClient: { advancePayment: take },
  } as unknown as ApplicationContext);
});

const open = () =>
  render(<AdvanceDeposit search={search} create={vi.fn()} printReceipt={printReceipt} onClose={onClose} />, {
    wrapper: AppStoreProvider,
  });

test('a named customer leaves an advance; a repeated one is the same document', async () => {
  // Only the first payment fails, so the repeat goes through.
  take.mockRejectedValueOnce(new Error('Нет бумаги'));
  await open();
  // There is no amount yet, so this Enter must leave the first window open.
  await press('{Enter}');
  // The comma's key in the other layout: not the 150 that would be left of it.
  await press('15б0{Enter}');
  await expect.element(at('deposit-advance-modal')).toHaveTextContent('Это не число');
  // Control+A selects the refused text, so the new sum replaces it.
  await press('{Control>}a{/Control}1500,50{Enter}');
  await expect.element(at('advance-deposit-payment')).toHaveTextContent('К оплате 1 500,50');
  await expect.element(at('advance-cash')).toHaveFocus();
  await at('select-counterparty').click();
  await press('Анна');
  await expect.element(page.getByText('Пётр')).not.toBeInTheDocument();
  await press('{Enter}');
  await expect.element(at('select-counterparty')).toHaveTextContent('Анна Гусева');
  // 1500.50 less 1000 leaves 500.50 missing, so Enter must not pay.
  await press('1000{Enter}');
  await expect.element(at('advance-change')).toHaveTextContent('Не хватает 500,50');
  expect(take).not.toHaveBeenCalled();
  // Now 2000 less 1500.50 gives 499.50 of change, and the same Enter pays.
  await press('{Control>}a{/Control}2000');
  await expect.element(at('advance-change')).toHaveTextContent('Сдача 499,50');
  await press('{Enter}');
  await expect.element(at('advance-error-modal')).toHaveTextContent('Error: Нет бумаги');
  await read();
  // Enter in the error window must not pay again by itself; the second call comes from the repeat
  // button.
  await press('{Enter}');
  expect(take).toHaveBeenCalledTimes(1);
  await at('advance-repeat').click();
  await expect.element(at('advance-deposit-success')).toHaveTextContent('Аванс 1 500,50 принят');
  await expect.element(at('advance-deposit-success')).toHaveTextContent('Сдача 499,50');
  await at('advance-receipt').click();
  // The receipt gets kopecks: 1500.50 becomes 150 050, and the change of 499.50 becomes 49 950.
  expect(printReceipt).toHaveBeenCalledWith({ sum: 150_050, change: 49_950, customer: 'Анна Гусева' });

  const [[first], [second]] = take.mock.calls as [[AdvancePayment], [AdvancePayment]];
  // Compares the whole documents. One made anew for the repeat would have another `name`, and the
  // same money could be recorded twice.
  expect(second).toEqual(first);
  // The VAT is inside the sum: 1500.5 × 20 / 120 = 250.083…, rounded to 250.08. The shift's meta
  // is made from the id that `lastShiftStat` gives.
  expect(first).toMatchObject({
    cashSum: 1500.5,
    vat: 20,
    vatSum: 250.08,
    retailShift: { meta: { idType: 'sync', type: 'retailshift' } },
  });
  expect(first.meta.type).toBe('advancepayment');
  expect(first.meta.id).not.toBe(first.name);
});

test('Enter waits for the customer who was typed', async () => {
  await open();
  await press('100{Enter}');
  await at('select-counterparty').click();
  await press('Анна');
  await expect.element(page.getByText('Пётр')).not.toBeInTheDocument();
  // The list holds Анна alone, and the next search takes half a second. An Enter that used the
  // list at once would choose her; the test expects Пётр.
  answerTime = 500;
  await press('{Control>}a{/Control}Пётр{Enter}');
  await expect.element(at('select-counterparty')).toHaveTextContent('Пётр Ильин');
});

test('without a shift to belong to, no advance is taken, and the window can be left', async () => {
  // Changes only this test's `shiftManager`; `beforeEach` puts in a new one for the next.
  Object.assign(applicationContextService.ac!.shiftManager, { lastShiftStat: () => undefined });
  const { unmount } = await open();
  // The message appears as an alert apart from the window, so its container has to be rendered
  // too.
  await render(<AlertContainer />);
  await press('100{Enter}');
  await expect.element(at('advance-cash')).toHaveFocus();
  await read();
  await press('{Enter}');
  await expect.element(page.getByText('Откройте смену')).toBeVisible();
  await press('{Escape}');
  await expect.element(at('deposit-advance-modal')).toBeVisible();
  expect(take).not.toHaveBeenCalled();
  // The earlier 100 must give way to the first key: the field has to hold 5, not 1005.
  await press('5');
  await expect.element(at('input-sum-advance')).toHaveValue('5');
  // The next customer begins with nothing.
  await unmount();
  // The store is created outside the component and outlives it, so the amount has to be reset for
  // the field to come up empty.
  await open();
  await expect.element(at('input-sum-advance')).toHaveValue('');
});

test('a list of customers is walked by the arrows; the key that opens a new one reaches nobody else', async () => {
  const [onSelectCounterparty, onCreateCounterpartyButtonClick, onKey] = [vi.fn(), vi.fn(), vi.fn()];
  const nothing = () => {};
  await render(
    // biome-ignore lint/a11y/noStaticElementInteractions: what stands round the window
    <div onKeyDown={onKey}>
      <SelectCounterpartyModal
        {...{ onSelectCounterparty, onCreateCounterpartyButtonClick }}
        {...{ onClose: nothing, onSkipButtonClick: nothing, onSearchInputChange: nothing }}
        counterpartyList={[ANNA, PETR]}
      />
    </div>,
  );
  // Tab goes from the search field to the new-customer button, and Enter presses it. The outer
  // handler counts one key, the Tab, because the button keeps its Enter to itself.
  await press('{Tab}{Enter}');
  expect([onCreateCounterpartyButtonClick.mock.calls.length, onKey.mock.calls.length]).toEqual([1, 1]);
  (page.getByRole('button', { name: 'Анна' }).element() as HTMLElement).focus();
  // The arrow moves the focus from Анна to Пётр, and Enter clicks the focused row.
  await press('{ArrowDown}{Enter}');
  expect(onSelectCounterparty).toHaveBeenCalledExactlyOnceWith(PETR);
});
