export { calcGiftCardsSum, prepareGiftCardsForPayment } from '#shared/domain/gift-cards.ts';
export { useGetGiftCard, useGiftCard, useGiftCardsCoverage } from './hooks.ts';
export { giftCardSelectors, giftCardSlice } from './state.ts';
export { GiftCardDebtInfo, GiftCardNotification } from './ui/AppliedGiftCard.tsx';
export { GiftCard } from './ui/GiftCard.tsx';
export { GiftCardInfo, GiftCardPayInfo } from './ui/GiftCardInfo.tsx';
export { GiftCardModal } from './ui/GiftCardModal.tsx';
export { useGiftCardForm } from './ui/use-gift-card-form.ts';
