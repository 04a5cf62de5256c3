import { analyticsClient } from '#api/page/clients.ts';
import { CardType } from '#payments/content/card-type.ts';
import { SelectCardDialog } from '#payments/content/SelectCardDialog.tsx';
import { payNoncash, setCardType } from '#payments/model/payment.ts';
import { runInBackground } from '#shared/logger/logger.ts';

/** The fiscal module of Uzbekistan asks whose card pays. */
export function SelectCard({ onClose }: { onClose: () => void }) {
  function pay(type: CardType) {
    setCardType(type);
    payNoncash(false);
    runInBackground(analyticsClient.send('uz_card_type', { epos_card_type: CardType[type] }), 'Вид карты не учтён');
  }
  return <SelectCardDialog onClose={onClose} onSelect={pay} />;
}
