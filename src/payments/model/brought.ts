import type { GiftcardDetails } from '#shared/domain/gift-cards.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { appStore } from '#shared/page/store/store.ts';
import { $giftCard, giftCardSlice } from '../giftcards/state.ts';
import { paymentTxt } from '../texts.ts';
import * as echeque from './echeque.ts';
import { $cardTaken, $cashInHand, cardCharged, cashBrought } from './payment.ts';

/** What the customer has brought to pay the receipt. */
export interface Brought {
  readonly giftCard?: GiftcardDetails;
  /** Cash that lies in the drawer since nothing came of the receipt, or of the card beside the cash. */
  readonly cash?: Kopecks;
  /** What a card may have been charged on a terminal that the register doesn't know: only its slip tells. */
  readonly card?: Kopecks;
  /** Where the electronic receipt is to go, as far as the cashier has typed that. */
  readonly contact?: echeque.EchequeTarget;
}

export const getBrought = (): Brought => ({
  giftCard: $giftCard.getState() ?? undefined,
  cash: $cashInHand.getState() || undefined,
  card: $cardTaken.getState() || undefined,
  contact: echeque.$asked.getState() ?? undefined,
});

/** What the cashier has to know of that money before leaving the receipt unpaid. */
export const tellBrought = ({ cash, card }: Brought): string[] => [
  ...(cash ? [paymentTxt('payment.cash-left', { sum: priceInText(cash) })] : []),
  ...(card ? [paymentTxt('payment.card-left', { sum: priceInText(card) })] : []),
];

/** The customer's receipt is in the cashier's hands again, and so is what was given for it. */
export function bringAgain({ giftCard, cash, card, contact }: Brought) {
  // Before the gift card pays, the service is asked again what is left on it.
  if (giftCard) appStore.dispatch(giftCardSlice.actions.returnGiftCard(giftCard));
  if (cash) cashBrought(cash);
  if (card) cardCharged(card);
  if (contact) {
    echeque.setTab(contact.type);
    echeque.targetInputChanged({ target: { value: contact.value } });
  }
}
