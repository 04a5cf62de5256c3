import {
  CisStatus,
  type MarkingCodeValidationResult,
  NO_PRODUCT_INFO,
  type NotValidated,
  type Validated,
  ValidationType,
} from '#shared/domain/check-results.ts';
import { isExpired } from '../dates.ts';
import { TransportFailure } from '../exchange.ts';
import {
  EXPIRED,
  isRealizableCodeOrTobaccoProducer,
  NOT_IN_CIRCULATION,
  offlineVerdict,
  productInfo,
  refusalOfCode,
  verdictOf,
} from '../verdict-rules.ts';
import type { ESPCodeResponseTO, ESPCodeTO } from './records.ts';

function refusal(code: ESPCodeTO, reqTimestamp: number, inn: string | undefined): string | undefined {
  const reason = refusalOfCode(code);
  if (reason) return reason;
  if (isExpired(code.expireDate, reqTimestamp)) return EXPIRED;
  return isRealizableCodeOrTobaccoProducer(code, inn) ? undefined : NOT_IN_CIRCULATION;
}

/** One result for each code that the service speaks of. */
export function mapCodeResponses(
  responses: readonly ESPCodeResponseTO[],
  inn: string | undefined,
): MarkingCodeValidationResult[] {
  return responses.flatMap(({ codes, isCheckedOffline, reqId, reqTimestamp, inst, version }) =>
    codes.map(
      (code): Validated => ({
        kind: 'Validated',
        mark: {
          cis: code.cis,
          ...(isCheckedOffline ? offlineVerdict(code.isBlocked) : verdictOf(refusal(code, reqTimestamp, inn))),
          productInfo: productInfo(code),
        },
        reqId,
        reqTimestamp: String(reqTimestamp),
        validationType: isCheckedOffline ? ValidationType.OFFLINE : ValidationType.ONLINE,
        inst,
        ver: version,
      }),
    ),
  );
}

/** A service that is away or in trouble is no reason to refuse a sale: the code counts as not checked. */
export function notChecked(cis: string, description: string): NotValidated {
  const mark = { cis, cisStatus: CisStatus.UNKNOWN, description, productInfo: NO_PRODUCT_INFO };
  return { kind: 'NotValidated', mark, validationType: null };
}

export const describeFailure = (failure: unknown) =>
  failure instanceof TransportFailure
    ? 'Код не проверен: сервис ЕСП ПИоТ не отвечает'
    : 'Не удалось проверить код маркировки';

/** In the service's own words, which don't say what they mean for the sale. */
export const describeError = ({ message }: { message?: string | null }) =>
  message ? `Код не проверен: ${message}` : describeFailure(undefined);
