import { priceInText } from '#shared/format/price.ts';
import { paymentTxt } from '../texts.ts';

type Options = {
  /** In kopecks, like the gift card's sum. */
  requiredSum: number;
  defaultTitle: string;
  /** Only with a card applied: 0 already changes the title. */
  giftCardSum?: number;
};

/** What a gift card leaves to pay, and how it is called. */
export function useRequiredSum({ requiredSum, defaultTitle, giftCardSum }: Options) {
  if (giftCardSum === undefined) return { requiredSum, requiredSumTitle: defaultTitle };
  const rest = Math.max(0, requiredSum - giftCardSum);
  return {
    requiredSum: rest,
    requiredSumTitle: paymentTxt('payment.required-sum-title', { price: priceInText(rest) }),
  };
}
