import type { MarkingCodeValidationResult, ProductInfo } from './check-results.ts';

export type ChzStatus = 'OK' | 'INVALID' | 'UNKNOWN' | 'EMERGENCY_MODE' | 'INITIAL' | 'NOT_CHECKING';

/** The identifiers of the marking system's answer, which the fiscal register prints with the code. */
export interface CheckData {
  reqId: string;
  /** Milliseconds since 1970. */
  reqTimestamp: number;
  inst?: string;
  version?: string;
}

interface CheckedProductInfo {
  /** The minimum price in kopecks. JSON refuses a bigint: only `data` may cross a border. */
  minPrice: bigint | null;
  /** Units in the pack. */
  quantity: number | null;
}

/** The marking system's answer for one mark of a receipt. It is replaced, never changed in place. */
export interface ChzValidationData {
  mark: string;
  /** `INITIAL`: the check is due; `NOT_CHECKING`: no check applies; the others are verdicts. */
  status: ChzStatus;
  /** Present exactly when the marking system answered for this code. */
  data?: CheckData;
  productInfo?: CheckedProductInfo | null;
  /** Present when the check did not allow the code; critical when it refused the sale itself. */
  error?: { isCritical: boolean };
  /** The verdict in words, for the cashier. */
  description?: string;
  source?: 'CHZ' | 'PIoT';
  mode?: 'ONLINE' | 'OFFLINE';
}

type Verdict = Pick<ChzValidationData, 'status' | 'error'>;

const VERDICTS: Partial<Record<string, Verdict>> = {
  OK: { status: 'OK' },
  EMERGENCY_MODE: { status: 'EMERGENCY_MODE' },
  INVALID: { status: 'INVALID', error: { isCritical: false } },
  UNKNOWN: { status: 'UNKNOWN', error: { isCritical: false } },
  DENY_SALE: { status: 'UNKNOWN', error: { isCritical: true } },
};

/** The record of a result of the marking library. */
export const mapToChzValidationData = (result: MarkingCodeValidationResult) => toRecord(result, 'CHZ', 'cistStatus');

/** The record of a result of the ESP PIoT SDK. */
export const mapPioTSDKResult = (result: MarkingCodeValidationResult) => toRecord(result, 'PIoT', 'cisStatus');

function toRecord(result: MarkingCodeValidationResult, source: 'CHZ' | 'PIoT', statusName: string): ChzValidationData {
  const { mark, validationType } = result;
  const verdict = VERDICTS[mark.cisStatus.name];
  if (!verdict) throw new Error(`Неизвестный ${statusName} - ${mark.cisStatus.name}`);
  return {
    mark: mark.cis,
    ...verdict,
    data:
      result.kind === 'Validated'
        ? {
            reqId: result.reqId,
            reqTimestamp: Number(result.reqTimestamp),
            inst: result.inst ?? undefined,
            version: result.ver ?? undefined,
          }
        : undefined,
    productInfo: mapProductionInfo(mark.productInfo),
    description: mark.description,
    source,
    mode: validationType?.name,
  };
}

export function mapProductionInfo({ minPrice, quantity }: ProductInfo): CheckedProductInfo {
  return { minPrice: minPrice ? BigInt(minPrice) : null, quantity };
}

/** True when the record holds a verdict. */
export function isCheckingChzValidationData(record: ChzValidationData | undefined): record is ChzValidationData {
  return record !== undefined && record.status !== 'NOT_CHECKING' && record.status !== 'INITIAL';
}

/** True when the code must not be sold; one that merely couldn't be checked may be. */
export function refusesSale({ status, error }: ChzValidationData): boolean {
  return status === 'INVALID' || error?.isCritical === true;
}
