import { CisStatus, type MarkingCode, type ProductInfo } from '#shared/domain/check-results.ts';
import { hasMinimumPrice, hasUnits, isTobacco } from './product-groups.ts';

/** What the services that check online say of one code; null: no word on it. */
export interface CodeFacts {
  found: boolean;
  utilised: boolean;
  verified: boolean;
  realizable: boolean;
  sold: boolean | null;
  isBlocked: boolean | null;
  isTracking: boolean | null;
  isOwner: boolean | null;
  grayZone: boolean | null;
  groupIds: readonly number[] | null;
  producerInn: string | null;
  /** Kopecks. */
  mrp: number | null;
  innerUnitCount: number | null;
}

export const SOLD = 'Код выведен из оборота';
export const EXPIRED = 'Истек срок годности';
export const NOT_IN_CIRCULATION = 'Код не введен в оборот';
const BLOCKED = 'Розничная продажа товара заблокирована по решению органа государственной власти';

/** Why a code must not be sold, whatever its date and its producer; the first reason to be told first. */
export function refusalOfCode(code: CodeFacts): string | undefined {
  if (!code.found) return 'Код не найден';
  if (!code.utilised) return 'Код не нанесен на упаковку';
  if (!code.verified) return 'Неверный формат КМ';
  if (code.sold) return SOLD;
  if (code.isBlocked) return BLOCKED;
  // No word on the owner: the code is ours.
  if (code.isTracking && code.isOwner === false) return 'Код маркировки не принадлежит вашей организации';
  return undefined;
}

export const isRealizableCode = ({ realizable, groupIds, grayZone }: CodeFacts) =>
  realizable || (isTobacco(groupIds) && grayZone === true);

export const isRealizableCodeOrTobaccoProducer = (code: CodeFacts, inn: string | undefined) =>
  isRealizableCode(code) || (Boolean(inn) && isTobacco(code.groupIds) && code.producerInn === inn);

export function productInfo({ mrp, groupIds, innerUnitCount }: CodeFacts): ProductInfo {
  return {
    minPrice: mrp !== null && hasMinimumPrice(groupIds) ? String(mrp) : null,
    quantity: hasUnits(groupIds) ? innerUnitCount : null,
  };
}

export type Verdict = Pick<MarkingCode, 'cisStatus' | 'description'>;

export const verdictOf = (refusal: string | undefined): Verdict => ({
  cisStatus: refusal ? CisStatus.INVALID : CisStatus.OK,
  description: refusal ?? 'Проверка успешна',
});

/** The verdict of whoever has only the lists of blocked codes. */
export const offlineVerdict = (isBlocked: boolean | null) => verdictOf(isBlocked ? BLOCKED : undefined);
