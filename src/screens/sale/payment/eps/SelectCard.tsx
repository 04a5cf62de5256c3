/*
 * Asks for the kind of card before a payment that involves one, stores it for the payment and
 * counts it in analytics. `SelectCard` then pays at once, while `CashAndCard` goes on to the split
 * of the sum.
 */
import { type ComponentProps, useState } from 'react';
import { analyticsClient } from '#api/page/clients.ts';
import { CardType } from '#payments/content/card-type.ts';
import { SelectCardDialog } from '#payments/content/SelectCardDialog.tsx';
import { payNoncash, setCardType } from '#payments/model/payment.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { MixedPayment } from '../mixed/index.ts';

/**
 * `CardType[type]` turns the number of the enum back into its name, so the event carries a word
 * such as `personal`. Sent in the background, it doesn't hold up the payment.
 */
const count = (type: CardType) =>
  runInBackground(analyticsClient.send('uz_card_type', { epos_card_type: CardType[type] }), 'Вид карты не учтён');

/** The fiscal module of Uzbekistan asks whose card pays. */
export function SelectCard({ onClose }: { onClose: () => void }) {
  // The kind is set before the payment starts, so that the payment carries it.
  function pay(type: CardType) {
    setCardType(type);
    payNoncash('card');
    count(type);
  }
  return <SelectCardDialog onClose={onClose} onSelect={pay} />;
}

/** Cash and a card: there, too, its kind comes first. */
export function CashAndCard(props: ComponentProps<typeof MixedPayment>) {
  // Evaluated at the first render only. A return, or a till without the fiscal module, goes
  // straight to the split.
  const [isChosen, setChosen] = useState(!Settings.get.rules.hasFiscalModule || !props.isDemand);
  function choose(type: CardType) {
    setCardType(type);
    count(type);
    setChosen(true);
  }
  return isChosen ? <MixedPayment {...props} /> : <SelectCardDialog onClose={props.onClose} onSelect={choose} />;
}
