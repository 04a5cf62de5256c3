/*
 * Turns the online service's answer into verdicts code by code, keeping the order of the codes and
 * passing the request's id and time on. Expiry is measured against the time in the answer, not the
 * till's clock. When no answer came in time, each code gets an unknown status instead.
 */
import { CisStatus, type MarkingCode, NO_PRODUCT_INFO } from '#shared/domain/check-results.ts';
import { isExpired } from '../dates.ts';
import {
  EXPIRED,
  isRealizableCodeOrTobaccoProducer,
  NOT_IN_CIRCULATION,
  productInfo,
  refusalOfCode,
  verdictOf,
} from '../verdict-rules.ts';
import type { ChestnyZnakMarkingCode, ChestnyZnakMarkingCodeResult, MarksCheckResultList } from './records.ts';

function refusal(code: ChestnyZnakMarkingCode, reqTimestamp: number, inn: string | undefined): string | undefined {
  const reason = refusalOfCode(code);
  if (reason) return reason;
  if (!isExpired(code.expireDate, reqTimestamp) && isRealizableCodeOrTobaccoProducer(code, inn)) return undefined;
  // A realizable code gets here only by being expired. One that isn't realizable is told so even
  // when it is expired too: gray-zone tobacco a day past its date gives `NOT_IN_CIRCULATION`.
  return code.realizable ? EXPIRED : NOT_IN_CIRCULATION;
}

function judgeCode(code: ChestnyZnakMarkingCode, reqTimestamp: number, inn: string | undefined): MarkingCode {
  return { cis: code.cis, ...verdictOf(refusal(code, reqTimestamp, inn)), productInfo: productInfo(code) };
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
