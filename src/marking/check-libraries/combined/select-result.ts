/*
 * Turns the outcomes of the online check and the local module into one result for one mark.
 * isFinal decides whether the online word is enough; PiotValidation uses the same test to skip
 * waiting for the module, so the two must agree. Otherwise the module decides if it was asked, and
 * only without it does the kind of online failure choose the result. No state is kept, and
 * failures come in as values rather than exceptions.
 */
import {
  CisStatus,
  type MarkingCodeValidationResult,
  makeOfflineUnauthorizedResult,
  makeOfflineUnknownResult,
  makeOnlineDenySale,
  makeOnlineEmergencyModeResult,
  makeOnlineNoConnectionResult,
  makeUnknownOnlineResult,
  NO_PRODUCT_INFO,
  ValidationType,
} from '#shared/domain/check-results.ts';
import { HttpCodeIsNotSuccess, type PiotOfflineValidationThrowable } from '../local-module/errors.ts';
import type { PiotOfflineValidationResult } from '../local-module/local-module-check.ts';
import type { PiotOnlineValidationThrowable } from '../online/errors.ts';
import type { MarksCheckResultList } from '../online/records.ts';
import { offlineVerdict } from '../verdict-rules.ts';
import { findByMark } from './find-by-mark.ts';
import { isEqualMarkingCode } from './identity-code.ts';

/** How one of the two checks went. */
export type PiotResult<Answer, Failure> = { kind: 'Success'; value: Answer } | { kind: 'Failure'; error: Failure };

export type OnlineOutcome = PiotResult<MarksCheckResultList, PiotOnlineValidationThrowable>;
export type LocalModuleOutcome = PiotResult<PiotOfflineValidationResult[], PiotOfflineValidationThrowable>;

/** The online service has said all that counts, whatever the local module says. */
export const isFinal = (online: OnlineOutcome): boolean =>
  online.kind === 'Success'
    ? online.value.marks.every(({ cisStatus }) => cisStatus !== CisStatus.UNKNOWN)
    : online.error.kind === 'Unauthorized';

/** One result from both checks: the online service's word, and where that has none, the local module's. */
export function selectResult(
  mark: string,
  online: OnlineOutcome,
  localModule: LocalModuleOutcome | undefined,
): MarkingCodeValidationResult {
  if (online.kind === 'Success') {
    // The choice is made for the whole list: with one mark OK and another UNKNOWN, both are
    // answered from the module. An empty list is final too, and its marks then come out as not
    // found.
    return isFinal(online) ? onlineResult(mark, online.value) : localModuleResult(mark, localModule);
  }
  const { kind, message } = online.error;
  // Has to precede the module's turn: isFinal counts this failure as final, so a good answer of
  // the module must not lift the ban on the sale.
  if (kind === 'Unauthorized') return makeOnlineDenySale(mark, message);
  // A module that was asked but failed also ends here, so the cases below apply only when there is
  // no outcome of it at all.
  if (localModule) return localModuleResult(mark, localModule);
  switch (kind) {
    case 'ChestnyError':
      return makeOnlineDenySale(mark);
    case 'ChestnyZnakEmergencyModeException':
      return makeOnlineEmergencyModeResult(mark);
    case 'ChestnyZnakNoConnectionException':
      return makeOnlineNoConnectionResult(mark);
    // Takes in NoInternetException as well, when no module was asked.
    default:
      return makeUnknownOnlineResult(mark);
  }
}

function onlineResult(mark: string, { marks, reqId, reqTimestamp }: MarksCheckResultList): MarkingCodeValidationResult {
  // An answer that leaves this mark out doesn't send it to the module; it becomes UNKNOWN with the
  // online source.
  const verdict = findByMark(marks, mark, ({ cis }) => cis) ?? {
    cisStatus: CisStatus.UNKNOWN,
    description: 'Mark not found in online results',
    productInfo: NO_PRODUCT_INFO,
  };
  // The caller's mark is written after the spread, so it replaces the code from the answer, which
  // may lack the tail. The timestamp becomes text, as the module's results have it.
  return {
    kind: 'Validated',
    mark: { ...verdict, cis: mark },
    reqId,
    reqTimestamp: String(reqTimestamp),
    validationType: ValidationType.ONLINE,
    inst: null,
    ver: null,
  };
}

function localModuleResult(mark: string, outcome: LocalModuleOutcome | undefined): MarkingCodeValidationResult {
  if (outcome?.kind === 'Failure') {
    // Only a 401 is reported as a refused login; any other failure just leaves the mark unknown.
    const isUnauthorized = outcome.error instanceof HttpCodeIsNotSuccess && outcome.error.code === 401;
    return isUnauthorized ? makeOfflineUnauthorizedResult(mark) : makeOfflineUnknownResult(mark);
  }
  const validated = outcome?.value.filter((result) => result.kind === 'Validated');
  // Both sides are reduced to what names the item and must then be equal; unlike findByMark, a
  // mere common beginning isn't enough. With no outcome or no match the mark is unknown.
  const verdict = validated?.find(({ cis }) => isEqualMarkingCode(cis, mark));
  if (!verdict) return makeOfflineUnknownResult(mark);
  const { isBlocked, mrp, reqId, reqTimestamp, inst, ver } = verdict;
  return {
    kind: 'Validated',
    mark: {
      cis: mark,
      ...offlineVerdict(isBlocked),
      productInfo: { minPrice: mrp, quantity: null },
    },
    reqId,
    reqTimestamp,
    validationType: ValidationType.OFFLINE,
    inst,
    ver,
  };
}
