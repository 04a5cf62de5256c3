import { mayPassLater } from '#api/offline-queue.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { logger } from '#shared/logger/logger.ts';
import type { Journal } from '../journal/journal.ts';
import { saleTxt } from '../texts/sale-txt.ts';

/**
 * Asks once more before any money moves: another receipt, here or at another till, may have taken a card's money since it
 * was looked up. Answers why the cards can't pay. `isRestPaid`: the customer has paid the rest by a code, before which the
 * service has said yes; then its silence holds nothing up.
 */
export async function checkGiftCards(
  { giftCardsData = [] }: Pick<SalePayment['paidSum'], 'giftCardsData'>,
  journal: Pick<Journal, 'spentCards'>,
  receiptId: string | undefined,
  findGiftCard: (number: string) => Promise<GiftcardDetails>,
  isRestPaid = false,
): Promise<string | undefined> {
  if (giftCardsData.length === 0) return undefined;
  const spent = await journal.spentCards(receiptId);
  for (const { giftCard, paymentSum } of giftCardsData) {
    try {
      const { name, status, currentBalance = 0 } = await findGiftCard(giftCard.name);
      const left = currentBalance - (spent[name] ?? 0);
      if (status !== 'CAN_BE_USED' || left < toKopecks(paymentSum)) return saleTxt('sale.gift-card-spent');
    } catch (failure) {
      logger.error('Подарочная карта не проверена ещё раз', failure);
      if (!mayPassLater(failure)) return wordsForCashier(failure);
      if (!isRestPaid) return saleTxt('sale.gift-card-unchecked');
    }
  }
  return undefined;
}
