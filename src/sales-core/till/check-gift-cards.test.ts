import { expect, test, vi } from 'vitest';
import { DravikError } from '#api/errors.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { checkGiftCards } from './check-gift-cards.ts';

/**
 * The balance equals the payment below, so one kopeck spent here leaves 49,999 of 50,000 and the
 * card falls short.
 */
const giftCard = { name: '1001', status: 'CAN_BE_USED', currentBalance: kopecks(50_000) };
const silent = DravikError.fromString('', undefined, 'network-error');
const unknown = DravikError.fromResponse({ errors: [{ code: 1021, error: 'Карта не найдена', moreInfo: '' }] }, 404);

test.each([
  ['pays', giftCard, 0, false, undefined],
  ['has paid here, which the service hasn’t heard of', giftCard, 1, false, 'не хватает'],
  ['is blocked', { ...giftCard, status: 'INVALID' }, 0, false, 'не хватает'],
  ['can’t be asked about', silent, 0, false, 'сейчас не проверить'],
  ['can’t be asked about once a code has paid the rest', silent, 0, true, undefined],
  ['is refused, also then', unknown, 0, true, 'Карта не найдена'],
])('a gift card that %s', async (_, answer, spent, isRestPaid, advice) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // An error in the row makes the lookup fail, which leads into the check's catch branch.
  const find = async () => (answer instanceof Error ? Promise.reject(answer) : answer);
  const payment = { giftCardsData: [{ giftCard, paymentSum: fromKopecks(kopecks(50_000)) }] };
  const found = await checkGiftCards(payment, { spentCards: async () => ({ 1001: spent }) }, '', find, isRestPaid);
  // Where the row has no advice, `&&` yields undefined: the card must pass without a word.
  expect(found).toEqual(advice && expect.stringContaining(advice));
});
