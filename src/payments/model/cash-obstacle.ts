import { priceInText } from '#shared/format/price.ts';
import { readAnew } from '#shared/page/meant-presses.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { paymentTxt } from '../texts.ts';

/** In kopecks: no barcode has fewer digits. */
const SHORTEST_CODE = 1_000_000_000;

/** What the cash counts for: a customer who lacks less than the smallest coin has paid the sum. */
export const withoutCoins = (given: number, due: number): number =>
  given < due && due - given < Settings.get.rules.smallestCoin ? due : given;

/**
 * Why this can't be the cash that a customer gives for the sum, both in kopecks; nothing where it can. `shown`: the part of
 * the question that stands on the screen already; another Enter says yes to it.
 */
export function cashObstacle(given: number, due: number, shown: string | null): string | null {
  const change = given - due;
  if (change < 0) return paymentTxt('cash.insufficient-sum-error', { sum: priceInText(-change) });
  // Hardly any customer gives a banknote more than the sum needs, or a sealed bundle of them: mostly a code was typed here.
  // Automated runs may name any sum.
  if (change < Math.max(Settings.get.rules.largestBanknote, due) || testEnv.IS_UI_TEST) return null;
  if (given >= SHORTEST_CODE) return paymentTxt('cash.excessive-sum-error', { change: priceInText(change) });
  const question = paymentTxt('cash.unusual-sum-question', { change: priceInText(change) });
  if (question === shown) return null;
  readAnew();
  return question;
}
