import { $stage } from '#payments/model/payment.ts';
import { coreTxt } from '../texts/core-txt.ts';

/** A payment under way belongs to this shift and to this sign-in: neither may end before it. */
export function refuseWhilePaying() {
  if ($stage.getState().kind === 'running') throw new Error(coreTxt('paying'));
}
