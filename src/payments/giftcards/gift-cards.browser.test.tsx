/*
 * Drives the gift card window in a real browser page, from typing a number to the card being
 * applied or refused. The lookup is replaced by a spy, while the slice and the store are the real
 * ones, so what is shown and what is stored are checked together. The tests share that store:
 * `clearGiftCard` runs before each of them but leaves `spent` alone.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { GiftcardClient } from '#api/clients/giftcard.ts';
import { DravikError, ErrorMessage } from '#api/errors.ts';
import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { kopecks } from '#shared/domain/money.ts';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import { appStore } from '#shared/page/store/store.ts';
import { GiftCardModal, giftCardSelectors, giftCardSlice } from './index.ts';

/**
 * The slice creates a new client for each lookup, so the spy has to sit on the prototype.
 */
const find = vi.spyOn(GiftcardClient.prototype, 'getGiftcardDetailsByName');
const press = (keys: string) => userEvent.keyboard(keys);
const applied = () => giftCardSelectors.giftCard(appStore.getState());
const card = (change: Partial<GiftcardDetails>): GiftcardDetails => ({
  name: '77',
  status: 'CAN_BE_USED',
  currentBalance: kopecks(1500),
  ...change,
});

beforeEach(() => {
  find.mockReset();
  appStore.dispatch(giftCardSlice.actions.clearGiftCard());
});

const onClose = vi.fn();
const open = () => render(<GiftCardModal requiredSum={1000} onClose={onClose} />, { wrapper: AppStoreProvider });

// Sums are in kopecks against a required 1000. A balance of 1500 leaves 500 on the card, shown as
// 5,00, and one of 400 leaves 600 to pay, shown as 6,00.
test.each<[Partial<GiftcardDetails>, text: string, isApplied: boolean]>([
  [{}, 'Останется на карте 5,00', true],
  [{ currentBalance: kopecks(400) }, 'Останется оплатить 10,00 6,00', true],
  [{ currentBalance: undefined }, 'На карте не осталось денег', false],
  [{ status: 'INVALID' }, 'Карта не действует', false],
  [{ status: 'BLOCKED', expireDate: 'скоро' }, 'Подарочная карта', false],
])('a card %o is shown with what it pays, or why it doesn’t', async (change, text, isApplied) => {
  find.mockResolvedValue(card(change));
  await open();
  await page.getByRole('textbox').fill(' 77 ');
  await press('{Enter}');
  await expect.element(page.getByText(text).first()).toBeVisible();
  // The number goes to the service as typed, blanks included.
  expect(find.mock.calls).toEqual([[' 77 ']]);
  await expect.element(page.getByRole('button', { name: 'Применить' })).toHaveProperty('disabled', !isApplied);
  // Dispatched past the button, which may be disabled, to show that the slice itself turns down a
  // card that cannot pay.
  appStore.dispatch(giftCardSlice.actions.acceptGiftCard());
  expect(applied()?.name).toBe(isApplied ? '77' : undefined);
});

test.each<[failure: unknown, text: string]>([
  [DravikError.fromString(ErrorMessage.NetworkError), 'Нет связи: карту сейчас не проверить'],
  [DravikError.fromString('Карта не найдена'), 'Карта не найдена'],
])('a lookup that fails says why, until something is typed', async (failure, text) => {
  find.mockRejectedValue(failure);
  await open();
  const field = page.getByRole('textbox');
  // Blanks alone bring up the hint and no request. No click is needed first, because the form
  // focuses its field.
  await press('  {Enter}');
  await expect.element(page.getByText('Отсканируйте карту или введите её номер')).toBeVisible();
  expect(find).not.toHaveBeenCalled();
  await press('77{Enter}');
  await expect.element(page.getByText(text)).toBeVisible();
  await expect.element(field).toHaveFocus();
  // The refused number is selected after the failure, so typing 8 replaces it and also removes the
  // error.
  await press('8');
  await expect.element(page.getByText(text)).not.toBeInTheDocument();
  await expect.element(field).toHaveValue('8');
});

test('what the card has paid here is gone from it before the service knows', async () => {
  // Of the 1500 on the card 900 are already spent, so 600 remain and 400 of the required 1000 are
  // left to pay.
  appStore.dispatch(giftCardSlice.actions.setSpent({ 77: 900 }));
  find.mockResolvedValue(card({}));
  await open();
  await press('77{Enter}');
  await expect.element(page.getByText('Останется оплатить 10,00 4,00')).toBeVisible();
  // `clearGiftCard` keeps `spent`, so without this line the next test would start with it.
  appStore.dispatch(giftCardSlice.actions.setSpent({}));
});

test('an answer that comes after the window has closed changes nothing', async () => {
  // The promise hands its resolver out here, so the test can answer after the window is gone.
  let answer = (_card: GiftcardDetails) => {};
  find.mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const { unmount } = await open();
  // The second Enter must neither send another request nor press anything that closes the window.
  await press('77{Enter}{Enter}');
  await expect.element(page.getByRole('textbox')).toBeDisabled();
  expect(find).toHaveBeenCalledTimes(1);
  expect(onClose).not.toHaveBeenCalled();
  await unmount();
  answer(card({}));
  // Gives the late answer time to pass through the promise handlers before the state is checked.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(appStore.getState()).toMatchObject({ giftCard: { loadedGiftcard: null, isPendingGiftcardRequest: false } });
});
