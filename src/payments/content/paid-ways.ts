import { priceInText } from '#shared/format/price.ts';
import type { PaidWays } from '../model/contract.ts';
import { paymentTxt } from '../texts.ts';

const WAYS = ['cash', 'noCash', 'qr', 'giftCard', 'prepaid'] as const;

/** How a sum was paid; each part with its own sum when there are several. */
export function describeWays(ways: PaidWays): string {
  const used = WAYS.filter((way) => ways[way]);
  const parts = used.map((way) => {
    const name = paymentTxt(`thanks.by-${way}`);
    return used.length > 1 ? `${name} ${priceInText(ways[way]!)}` : name;
  });
  return parts.join(', ');
}
