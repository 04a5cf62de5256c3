import type { Receipt } from '#receipt/receipts.ts';
import { refusesSale } from '#shared/domain/check-record.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { isMarkingEnabled } from '#shared/page/check-rules.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { findTooCheap } from './price-obstacle.ts';

export type MarkObstacle =
  /** The checks of so many codes still run; each comes to an end. */
  | { readonly kind: 'checking'; readonly count: number }
  | {
      readonly kind: 'refused' | 'keg-refused' | 'too-cheap' | 'keg-missing';
      readonly name: string;
      readonly description?: string;
      /** The refused code. */
      readonly code?: string;
    };

const IN_PROGRESS = ['INITIAL', 'IN_PROGRESS'];

/** Whether single pieces of a pack may be sold: without a fiscal register nothing has to be printed of them. */
function sellsParts(): boolean {
  const { fr, partialDisposalEnabled } = applicationContextService.ac?.localSettings ?? {};
  return !fr || partialDisposalEnabled === true;
}

/** What keeps the marked goods of a receipt from being paid. A returned code counts as sold: it is only waited for. */
export function markObstacle(receipt: Receipt): MarkObstacle | undefined {
  const { isDemand, positions } = receipt;
  let count = 0;
  for (const { assortment, counter, pack } of positions) {
    const { name, markType, packagingType, partialDisposal } = assortment;
    // The return was begun while another fiscal register was connected.
    if (isDemand && partialDisposal && pack && counter.kind === 'QuantityWithMark' && !sellsParts()) {
      return { kind: 'refused', name, description: saleTxt('sale.only-whole'), code: counter.marks[0]?.value };
    }
    // The codes leave a receipt that becomes a return, or a sale again.
    if (markType && counter.marks.length === 0 && isMarkingEnabled()) {
      if (!isOnTapBeer(markType, packagingType)) {
        return { kind: 'refused', name, description: saleTxt('sale.mark-missing') };
      }
      // Returned beer has no code, ordered beer not yet.
      if (isDemand) return { kind: 'keg-missing', name };
    }
    for (const { value, status, chzCheckResult } of counter.marks) {
      // Codes that nobody checks have no record.
      if (!chzCheckResult) continue;
      if (isDemand && refusesSale(chzCheckResult)) {
        const kind = isOnTapBeer(markType, packagingType) ? 'keg-refused' : 'refused';
        return { kind, name, description: chzCheckResult.description, code: value };
      }
      if (IN_PROGRESS.includes(status) || chzCheckResult.status === 'INITIAL') count += 1;
    }
  }
  if (count > 0) return { kind: 'checking', count };
  const tooCheap = isDemand && findTooCheap(receipt);
  return tooCheap ? { kind: 'too-cheap', ...tooCheap } : undefined;
}
