import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { appStore } from '#shared/page/store/store.ts';
import { $giftCard, giftCardSlice } from '../giftcards/state.ts';
import { paymentTxt } from '../texts.ts';
import { $cardTaken, $cashInHand, cardCharged, cashBrought } from './payment.ts';

/** What the customer has brought to pay the receipt. */
export interface Brought {
  readonly giftCard?: GiftcardDetails;
  /** Lies in the drawer since nothing came of its receipt, or of the card beside it. */
  readonly cash?: Kopecks;
  /** May have been taken on a terminal that the register doesn't know: only its slip tells. */
  readonly card?: Kopecks;
}

export const getBrought = (): Brought => ({
  giftCard: $giftCard.getState() ?? undefined,
  cash: $cashInHand.getState() || undefined,
  card: $cardTaken.getState() || undefined,
});

/** What the cashier has to know of it before he leaves the receipt unpaid. */
export const tellBrought = ({ cash, card }: Brought): string[] => [
  ...(cash ? [paymentTxt('payment.cash-left', { sum: priceInText(cash) })] : []),
  ...(card ? [paymentTxt('payment.card-left', { sum: priceInText(card) })] : []),
];

/** His receipt is in the cashier's hands again. */
export function bringAgain({ giftCard, cash, card }: Brought) {
  // Before it pays, the service is asked again what is left on it.
  if (giftCard) appStore.dispatch(giftCardSlice.actions.returnGiftCard(giftCard));
  if (cash) cashBrought(cash);
  if (card) cardCharged(card);
}
