import { mayPassLater } from '#api/offline-queue.ts';
import { $giftCard, giftCardSlice } from '#payments/giftcards/state.ts';
import { $order, $stage } from '#payments/model/payment.ts';
import { appStore } from '#shared/page/store/store.ts';
import { isKnownOffline } from '../session/status.ts';
import { tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';
import type { ReceiptStore } from './receipt-store.ts';

const { getGiftCardDetails, dropLoadedGiftCard } = giftCardSlice.actions;

const canTakeCard = () => {
  const order = $order.getState();
  return Boolean(order?.isDemand && !order.prepaidSum && order.sum !== 0);
};

/**
 * A code that is no product's may be the gift card of the customer who pays: then it is shown for review, as if its window
 * had been open, and the answer is true; false when nothing more is to be said of it. Else it is what the cashier has to know
 * where the code may still be one.
 */
export async function reviewGiftCard(
  code: string,
  { customer }: Pick<ReceiptStore, 'customer'>,
): Promise<boolean | string | undefined> {
  if (!canTakeCard()) return undefined;
  if ($giftCard.getState()) return salePageTxt('code.second-gift-card');
  if (isKnownOffline()) return salePageTxt('code.gift-card');
  const wait = tellOfReceipt({ type: 'info', duration: Infinity, content: salePageTxt('code.gift-card-asked') });
  const asked = customer();
  try {
    await appStore.dispatch(getGiftCardDetails(code)).unwrap();
  } catch (failure) {
    return mayPassLater(failure) ? salePageTxt('code.gift-card') : undefined;
  } finally {
    void wait.close();
  }
  const isServed = customer() === asked;
  if (isServed && canTakeCard() && $stage.getState().kind === 'choosing') return true;
  // The cashier has left the payment meanwhile.
  appStore.dispatch(dropLoadedGiftCard());
  if (isServed)
    tellOfReceipt({ type: 'info', duration: Infinity, content: salePageTxt('code.gift-card-left', { code }) });
  return false;
}
