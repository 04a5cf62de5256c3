import { priceInText } from '#shared/format/price.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { paymentTxt } from '../texts.ts';

/** Why this can't be the cash that a customer gives for the sum, both in kopecks; nothing where it can. */
export function cashObstacle(given: number, due: number): string | null {
  const change = given - due;
  if (change < 0) return paymentTxt('cash.insufficient-sum-error', { sum: priceInText(-change) });
  // Nobody gives a banknote more than he needs, nor a bundle of them: it is a code that was typed here. Automated runs may
  // name any sum.
  const isImpossible = change >= Math.max(Settings.get.rules.largestBanknote, due) && !testEnv.IS_UI_TEST;
  return isImpossible ? paymentTxt('cash.excessive-sum-error', { change: priceInText(change) }) : null;
}
