import { unfinishedOf } from '#payments/model/contract.ts';
import { $order, $stage, payWithEchequeFx } from '#payments/model/payment.ts';
import { writeReceipt } from '#receipt/stored-receipt.ts';
import type { Workstation } from '../../session/workstation.ts';
import { documentTxt } from '../../texts/document-txt.ts';
import { makeReturn } from '../../till/returns/find-sale.ts';
import { type Known, toPaymentParts } from '../../till/returns/plan-return.ts';
import type { BackRow } from '../../till/returns/return-receipt.ts';

/** Makes the return a receipt of its own and gives the money back the way it came; the sale page shows how it goes on. */
export async function startReturn(
  workstation: Workstation,
  known: Known,
  rows: readonly BackRow[],
  showDesk: () => void,
): Promise<void> {
  const { context: ac, journal } = workstation;
  const desk = workstation.getDesk();
  await workstation.recover();
  // It would take this receipt for its own at its end.
  if (unfinishedOf($stage.getState())) throw new Error(documentTxt('receipt.is-being-paid'));
  const { receipt, plan } = await makeReturn({ journal, ac }, desk.receipt.getState(), known, rows);
  await desk.goOnWith({ receipt: writeReceipt(receipt) });
  showDesk();
  await desk.checkout.open();
  // What the terminal doesn't give back by itself, the customer may rather have in cash.
  if (plan.obstacle === 'part') return;
  // As Enter would pay there: what is only recorded then goes back in the connected terminal's menu.
  await payWithEchequeFx($order.getState()?.back?.parts ?? toPaymentParts(plan));
}
