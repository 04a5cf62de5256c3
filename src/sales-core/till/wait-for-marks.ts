import type { ReportProgress } from '#payments/model/contract.ts';
import type { Receipt } from '#receipt/receipts.ts';
import type { AskCashier } from '../ask-cashier.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { findDoubtful, type MarkObstacle, markObstacle } from './mark-obstacle.ts';

const TEXTS = {
  refused: 'sale.mark-refused',
  'keg-refused': 'sale.keg-refused',
  'too-cheap': 'sale.too-cheap',
  'keg-missing': 'sale.keg-missing',
} as const;

function toAdvice(obstacle: MarkObstacle | undefined): string | undefined {
  if (!obstacle || obstacle.kind === 'checking') return undefined;
  const { kind, name, description = saleTxt('sale.mark-refused-default'), others = 0 } = obstacle;
  return saleTxt(TEXTS[kind], { name, description, others });
}

/** Why the receipt's marked goods can't be sold, as far as it is known by now. */
export const adviceOnMarks = (receipt: Receipt) => toAdvice(markObstacle(receipt));

/** The receipt's marked goods are checked while the customer counts his money; answers why they can't be sold. */
export function waitForMarks(
  receipt: Pick<ReceiptStore, 'getState' | 'subscribe'>,
  report: ReportProgress,
): Promise<string | undefined> {
  return new Promise((resolve) => {
    const end = (advice?: string) => {
      stop();
      resolve(advice);
    };
    const look = () => {
      const obstacle = markObstacle(receipt.getState());
      if (obstacle?.kind !== 'checking') return end(toAdvice(obstacle));
      report({ text: saleTxt('sale.checking-marks', { count: obstacle.count }), cancel: () => end('') });
    };
    const stop = receipt.subscribe(look);
    look();
  });
}

/** The packs that the cashier has said to be right: the next attempt to pay doesn't ask again. */
let meantPacks: string | undefined;

/** Why the receipt's goods aren't sold, once they are checked: the cashier may take what only the register calls wrong. */
export async function findUnsellable(
  receipt: Parameters<typeof waitForMarks>[0],
  report: ReportProgress,
  askCashier: AskCashier,
): Promise<string | undefined> {
  const advice = await waitForMarks(receipt, report);
  const doubtful = advice === undefined ? findDoubtful(receipt.getState()) : undefined;
  const packs = doubtful && `${doubtful.code} ${doubtful.others}`;
  if (!doubtful || packs === meantPacks) return advice;
  const isMeant = await askCashier({
    title: saleTxt('sale.doubtful', { ...doubtful }),
    text: saleTxt('sale.doubtful-text'),
    yes: saleTxt('sale.doubtful-yes'),
    no: saleTxt('sale.sold-before-no'),
  });
  if (!isMeant) return toAdvice(doubtful);
  meantPacks = packs;
  return undefined;
}
