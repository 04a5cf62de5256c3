import { CisStatus, type MarkingCode, NO_PRODUCT_INFO, type ProductInfo } from '#shared/domain/check-results.ts';
import { isExpired } from '../dates.ts';
import { hasMinimumPrice, hasUnits, isTobacco } from '../product-groups.ts';
import type { ChestnyZnakMarkingCode, ChestnyZnakMarkingCodeResult, MarksCheckResultList } from './records.ts';

const isOwnerWhenTracked = ({ isTracking, isOwner }: ChestnyZnakMarkingCode) => !isTracking || isOwner;

const isRealizableCode = ({ realizable, groupIds, grayZone }: ChestnyZnakMarkingCode) =>
  realizable || (isTobacco(groupIds) && grayZone === true);

const isTobaccoProducer = ({ groupIds, producerInn }: ChestnyZnakMarkingCode, inn: string | undefined) =>
  Boolean(inn) && isTobacco(groupIds) && producerInn === inn;

/** Why a code must not be sold, the first reason to be told first; nothing when it may be sold. */
function refusal(code: ChestnyZnakMarkingCode, reqTimestamp: number, inn: string | undefined): string | undefined {
  if (!code.found) return 'Код не найден';
  if (!code.utilised) return 'Код не нанесен на упаковку';
  if (!code.verified) return 'Неверный формат КМ';
  if (code.sold) return 'Код выведен из оборота';
  if (code.isBlocked) return 'Розничная продажа товара заблокирована по решению органа государственной власти';
  if (!isOwnerWhenTracked(code)) return 'Код маркировки не принадлежит вашей организации';
  const expired = isExpired(code.expireDate, reqTimestamp);
  if (!expired && (isRealizableCode(code) || isTobaccoProducer(code, inn))) return undefined;
  return code.realizable ? 'Истек срок годности' : 'Код не введен в оборот';
}

function productInfo({ mrp, groupIds, innerUnitCount }: ChestnyZnakMarkingCode): ProductInfo {
  return {
    minPrice: mrp !== null && hasMinimumPrice(groupIds) ? String(mrp) : null,
    quantity: hasUnits(groupIds) ? innerUnitCount : null,
  };
}

export function judgeCode(code: ChestnyZnakMarkingCode, reqTimestamp: number, inn: string | undefined): MarkingCode {
  const reason = refusal(code, reqTimestamp, inn);
  return {
    cis: code.cis,
    cisStatus: reason ? CisStatus.INVALID : CisStatus.OK,
    description: reason ?? 'Проверка успешна',
    productInfo: productInfo(code),
  };
}

export function judgeAnswer(answer: ChestnyZnakMarkingCodeResult, inn: string | undefined): MarksCheckResultList {
  const { codes, reqId, reqTimestamp } = answer;
  return { marks: codes.map((code) => judgeCode(code, reqTimestamp, inn)), reqId, reqTimestamp };
}

/** The answer in place of one that didn't come in time. */
export function mapUnknown(codes: readonly string[]): MarksCheckResultList {
  const marks = codes.map((cis) => ({
    cis,
    cisStatus: CisStatus.UNKNOWN,
    description: 'Не удалось проверить код',
    productInfo: NO_PRODUCT_INFO,
  }));
  return { marks, reqId: '', reqTimestamp: 1 };
}
