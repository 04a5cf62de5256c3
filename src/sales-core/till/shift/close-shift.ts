import { getBrought, tellBrought } from '#payments/model/brought.ts';
import { $stage, closePayment } from '#payments/model/payment.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { priceInText } from '#shared/format/price.ts';
import { askCashier } from '../../ask-cashier.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';
import type { Journal } from '../../journal/journal.ts';
import { explain, Refusal, tryForCashier } from '../../tell-cashier.ts';
import { coreTxt } from '../../texts/core-txt.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import { refuseWhilePaying } from '../refuse-while-paying.ts';
import type { ShiftManager } from './shift-manager.ts';

interface Edges {
  getDesk(): Pick<SaleDesk, 'receipt' | 'checkout' | 'leaveWaiting' | 'whileShiftCloses'>;
  readonly journal: Pick<Journal, 'openCashMoves'>;
  /** Finishes what an earlier sale has left open. */
  recover(): Promise<void>;
  readonly shiftManager: Pick<
    ShiftManager,
    | 'beginCloseAnew'
    | 'close'
    | 'countDrawer'
    | 'cutOffClose'
    | 'forgetClose'
    | 'isOpen'
    | 'settle'
    | 'store'
    | 'upToDate'
  >;
  showReceipt(): void;
}

/**
 * Asks what the cashier takes out of the drawer; answers nothing when the shift is to go on. `news`: what the cashier has
 * to know first.
 */
type AskPayout = (news?: string) => Promise<Kopecks | undefined>;

/**
 * On the sale page the keys that close the shift take a customer's money. Answers what becomes of the unpaid receipt, and of
 * the goods that wait for the next one, once the shift is closed; nothing when the cashier goes back to them.
 */
async function askOfUnpaid({ getDesk, showReceipt, shiftManager }: Edges): Promise<(() => Promise<void>) | undefined> {
  const { receipt, checkout, leaveWaiting } = getDesk();
  const stay = async () => {};
  // An old shift is closed for the customer who waits: nothing could be printed for that customer before.
  const { isOld } = shiftManager.store.state;
  const leaveGoods = isOld ? undefined : leaveWaiting();
  const isUnpaid = receipt.getState().positions.length > 0 && !receipt.isHeld();
  if (!isUnpaid && !leaveGoods) return stay;
  const leave = isOld ? undefined : isUnpaid ? await checkout.prepareLeaving() : stay;
  const isGoingBack = await askCashier({
    title: receipt.getState().isDemand ? coreTxt('shift.unpaid') : salePageTxt('receipt.unfinished-return'),
    text: coreTxt(leave ? 'shift.unpaid-leaves' : 'shift.unpaid-text'),
    details: tellBrought(getBrought()).join('\n'),
    yes: coreTxt('shift.to-receipt'),
    no: coreTxt('shift.close-unpaid'),
    usual: 'yes',
  });
  if (isGoingBack) showReceipt();
  if (isGoingBack !== false) return undefined;
  return async () => {
    leaveGoods?.();
    await leave?.();
  };
}

/** What the cashier has taken out of the drawer for a close that has come to nothing: it must not be named again. */
export const tellOfPayout = ({ store }: Pick<ShiftManager, 'store'>): string | undefined =>
  store.state.paidOut > 0 ? coreTxt('shift.has-paid-out', { sum: priceInText(store.state.paidOut) }) : undefined;

/**
 * Asks for the payout until the drawer holds what the cashier has read when naming the sum: another account may move cash
 * meanwhile.
 */
async function namePayout(shiftManager: Edges['shiftManager'], askPayout: AskPayout): Promise<Kopecks | undefined> {
  const count = async () => {
    await shiftManager.countDrawer();
    await shiftManager.upToDate();
    return shiftManager.store.state.drawer;
  };
  for (let news: string | undefined; ; ) {
    const drawer = await count();
    const payout = await askPayout(news);
    if (payout === undefined || (await count()) === drawer) return payout;
    news = coreTxt('shift.drawer-changed', { sum: priceInText(shiftManager.store.state.drawer) });
  }
}

/** Closes the shift for the cashier, who takes the payout out of the drawer. */
export async function closeShift(edges: Edges, askPayout: AskPayout): Promise<void> {
  refuseWhilePaying();
  const { receipt, whileShiftCloses } = edges.getDesk();
  // Whether a held receipt is paid shows only once its payment is finished.
  const answer = receipt.isHeld() ? 'later' : await askOfUnpaid(edges);
  if (answer) await whileShiftCloses(() => closeWith(answer, edges, askPayout));
}

async function closeWith(answer: 'later' | (() => Promise<void>), edges: Edges, askPayout: AskPayout): Promise<void> {
  await edges.shiftManager.beginCloseAnew();
  // What an earlier sale has left open still belongs to this shift.
  await edges.recover();
  // The sale page says what a sale lacks that has no end yet.
  if (!(await edges.getDesk().checkout.finishBeforeClose())) return edges.showReceipt();
  const endReceipt = answer === 'later' ? await askOfUnpaid(edges) : answer;
  if (!endReceipt) return;
  // A close whose answer was lost may end only now: no cash is taken out of a shift that is over.
  await edges.shiftManager.settle();
  if (!edges.shiftManager.isOpen()) return endReceipt();
  const payout = await namePayout(edges.shiftManager, askPayout);
  if (payout === undefined) return;
  // A QR code may have been paid meanwhile.
  refuseWhilePaying();
  // A payment that is open without money taken belongs to the next shift, which it opens.
  if ($stage.getState().kind === 'choosing') closePayment();
  await edges.shiftManager.close(payout).catch(async (failure: unknown) => {
    // While nobody knows whether the fiscal register has booked the payout, nothing is said of it.
    const isMissing = payout > 0 && (await edges.journal.openCashMoves()).length === 0;
    const missing = isMissing ? coreTxt('shift.payout-missing', { sum: priceInText(payout) }) : undefined;
    const told = tellOfPayout(edges.shiftManager) ?? missing;
    throw told ? new Refusal(`${explain(failure)} ${told}`, { cause: failure }) : failure;
  });
  await endReceipt();
}

/** A cashier who was closing the shift when the program ended takes it for closed: asks whether to finish that. */
export async function offerToClose(edges: Edges): Promise<void> {
  const { shiftManager } = edges;
  const left = await shiftManager.cutOffClose();
  if (!left) return;
  const { number, paidOut, payout } = left;
  const payouts = [
    paidOut > 0 && coreTxt('shift.cut-off-paid', { sum: priceInText(paidOut) }),
    payout > 0 && coreTxt('shift.cut-off-unpaid', { sum: priceInText(payout) }),
  ];
  const isAgreed = await askCashier({
    title: coreTxt('shift.cut-off', { number }),
    text: coreTxt('shift.cut-off-text'),
    details: payouts.filter(Boolean).join('\n'),
    yes: coreTxt('shift.close-unpaid'),
    no: coreTxt('shift.not-now'),
    mustBeAnswered: true,
  });
  await shiftManager.forgetClose();
  if (isAgreed) await tryForCashier(() => closeShift(edges, async () => payout));
}
