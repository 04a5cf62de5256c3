import { mayPassLater } from '#api/offline-queue.ts';
import { $giftCard, giftCardSlice } from '#payments/giftcards/state.ts';
import { $order, $stage } from '#payments/model/payment.ts';
import { appStore } from '#shared/page/store/store.ts';
import { isKnownOffline } from '../session/status.ts';
import { tellOfReceipt } from '../tell-cashier.ts';
import { salePageTxt } from '../texts/receipt-txt.ts';

const { getGiftCardDetails, dropLoadedGiftCard } = giftCardSlice.actions;

/**
 * A code that is no product's may be the gift card of the customer who pays: then it is shown for review, as if its window
 * had been open, and the answer is true. Else it is what the cashier has to know where the code may still be one.
 */
export async function reviewGiftCard(code: string): Promise<true | string | undefined> {
  const order = $order.getState();
  if (!order?.isDemand || order.prepaidSum || order.sum === 0) return undefined;
  if ($giftCard.getState()) return salePageTxt('code.second-gift-card');
  if (isKnownOffline()) return salePageTxt('code.gift-card');
  const wait = tellOfReceipt({ type: 'info', content: salePageTxt('code.gift-card-asked') });
  try {
    await appStore.dispatch(getGiftCardDetails(code)).unwrap();
  } catch (failure) {
    return mayPassLater(failure) ? salePageTxt('code.gift-card') : undefined;
  } finally {
    void wait.close();
  }
  if ($order.getState() === order && $stage.getState().kind === 'choosing') return true;
  // The cashier has left the payment meanwhile.
  appStore.dispatch(dropLoadedGiftCard());
  return undefined;
}
