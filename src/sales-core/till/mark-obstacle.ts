import type { Receipt } from '#receipt/receipts.ts';
import { refusesSale } from '#shared/domain/check-record.ts';
import { isOnTapBeer } from '#shared/domain/goods.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { areCodesNeeded, isMarkingEnabled } from '#shared/page/check-rules.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import { findTooCheap } from './price-obstacle.ts';

interface Refusal {
  readonly kind: 'refused' | 'keg-refused' | 'too-cheap' | 'keg-missing';
  readonly name: string;
  readonly description?: string;
  /** The refused code. */
  readonly code?: string;
}

export type MarkObstacle =
  /** The checks of so many codes still run; each comes to an end. */
  | { readonly kind: 'checking'; readonly count: number }
  /** `others`: so many more are refused. */
  | (Refusal & { readonly others?: number });

const IN_PROGRESS = ['INITIAL', 'IN_PROGRESS'];

/** Whether single pieces of a pack may be sold: without a fiscal register nothing has to be printed of them. */
function sellsParts(): boolean {
  const { fr, partialDisposalEnabled } = applicationContextService.ac?.localSettings ?? {};
  return !fr || partialDisposalEnabled === true;
}

/** Why the goods of this row can't be paid for, once for each code that is to blame. */
function refusalsOf({ assortment, counter, pack }: Receipt['positions'][number], isDemand: boolean): Refusal[] {
  const { name, markType, packagingType, partialDisposal } = assortment;
  // The return was begun while another fiscal register was connected.
  if (isDemand && partialDisposal && pack && counter.kind === 'QuantityWithMark' && !sellsParts()) {
    return [{ kind: 'refused', name, description: saleTxt('sale.only-whole'), code: counter.marks[0]?.value }];
  }
  const isPoured = isOnTapBeer(markType, packagingType);
  // The codes leave a receipt that becomes a return, or a sale again.
  if (markType && counter.marks.length === 0) {
    // Returned beer has no code, ordered beer not yet.
    if (isPoured) return isDemand && isMarkingEnabled() ? [{ kind: 'keg-missing', name }] : [];
    return areCodesNeeded() ? [{ kind: 'refused', name, description: saleTxt('sale.mark-missing') }] : [];
  }
  const kind = isPoured ? 'keg-refused' : 'refused';
  return counter.marks.flatMap(({ value, chzCheckResult: check }) =>
    isDemand && check && refusesSale(check) ? { kind, name, description: check.description, code: value } : [],
  );
}

/**
 * The packs that the fiscal register alone calls wrong: the marking system couldn't be asked, and its local module knows
 * nothing but blocked codes.
 */
export function findDoubtful({ isDemand, positions }: Receipt): (Refusal & { readonly others: number }) | undefined {
  const packed = positions.filter(
    ({ assortment: { markType, packagingType } }) => !isOnTapBeer(markType, packagingType),
  );
  const [first, ...others] = packed.flatMap(({ assortment: { name }, counter }) =>
    counter.marks.flatMap(({ value, status, chzCheckResult: check }) =>
      status === 'FAILED' && (check?.status === 'UNKNOWN' || check?.mode === 'OFFLINE') ? { name, code: value } : [],
    ),
  );
  if (!isDemand || !first) return undefined;
  return { kind: 'refused', description: saleTxt('sale.doubtful-default'), ...first, others: others.length };
}

/** What keeps the marked goods of a receipt from being paid. A returned code counts as sold: it is only waited for. */
export function markObstacle(receipt: Receipt): MarkObstacle | undefined {
  const { isDemand, positions } = receipt;
  const [first, ...others] = positions.flatMap((row) => refusalsOf(row, isDemand));
  if (first) return { ...first, others: others.length };
  const { length: count } = positions
    .flatMap(({ counter }) => counter.marks)
    // Codes that nobody checks have no record.
    .filter(
      ({ status, chzCheckResult: check }) => check && (IN_PROGRESS.includes(status) || check.status === 'INITIAL'),
    );
  if (count > 0) return { kind: 'checking', count };
  const tooCheap = isDemand && findTooCheap(receipt);
  return tooCheap ? { kind: 'too-cheap', ...tooCheap } : undefined;
}
