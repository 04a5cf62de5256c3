/** The verdict on one marking code. */
export const CisStatus = {
  OK: Object.freeze({ name: 'OK' }),
  INVALID: Object.freeze({ name: 'INVALID' }),
  UNKNOWN: Object.freeze({ name: 'UNKNOWN' }),
  DENY_SALE: Object.freeze({ name: 'DENY_SALE' }),
  EMERGENCY_MODE: Object.freeze({ name: 'EMERGENCY_MODE' }),
} as const;
export type CisStatus = (typeof CisStatus)[keyof typeof CisStatus];

/** Who gave the verdict: the marking system's online service or its local module. */
export const ValidationType = {
  ONLINE: Object.freeze({ name: 'ONLINE' }),
  OFFLINE: Object.freeze({ name: 'OFFLINE' }),
} as const;
export type ValidationType = (typeof ValidationType)[keyof typeof ValidationType];

export interface ProductInfo {
  /** The minimum price in kopecks, in decimal digits. */
  readonly minPrice: string | null;
  /** Units in the pack. */
  readonly quantity: number | null;
}

export const NO_PRODUCT_INFO: ProductInfo = Object.freeze({ minPrice: null, quantity: null });

export interface MarkingCode {
  readonly cis: string;
  readonly cisStatus: CisStatus;
  /** The verdict in words, for the cashier. */
  readonly description: string;
  readonly productInfo: ProductInfo;
}

/** A verdict drawn from an answer of the marking system. */
export interface Validated {
  readonly kind: 'Validated';
  readonly mark: MarkingCode;
  readonly reqId: string;
  /** Milliseconds since 1970, in decimal digits. */
  readonly reqTimestamp: string;
  readonly validationType: ValidationType;
  readonly inst: string | null;
  readonly ver: string | null;
}

/** A verdict given without an answer of the marking system for this code. */
export interface NotValidated {
  readonly kind: 'NotValidated';
  readonly mark: MarkingCode;
  /** Null when the checker can't say which way it asked. */
  readonly validationType: ValidationType | null;
}

export type MarkingCodeValidationResult = Validated | NotValidated;

function notValidated(
  cis: string,
  cisStatus: CisStatus,
  validationType: ValidationType,
  description: string,
): NotValidated {
  return {
    kind: 'NotValidated',
    mark: { cis, cisStatus, description, productInfo: NO_PRODUCT_INFO },
    validationType,
  };
}

export function makeOnlineDenySale(
  mark: string,
  description = 'Система маркировки отказала в проверке кода',
): NotValidated {
  return notValidated(mark, CisStatus.DENY_SALE, ValidationType.ONLINE, description);
}

export function makeUnknownOnlineResult(mark: string): NotValidated {
  return notValidated(mark, CisStatus.UNKNOWN, ValidationType.ONLINE, 'Не удалось проверить код маркировки');
}

export function makeOnlineEmergencyModeResult(mark: string): NotValidated {
  const description = 'Система маркировки работает в аварийном режиме';
  return notValidated(mark, CisStatus.EMERGENCY_MODE, ValidationType.ONLINE, description);
}

/** A busy or unreachable service is no reason to refuse a sale: the code counts as not checked. */
export function makeOnlineNoConnectionResult(mark: string): NotValidated {
  const description = 'Код не проверен: нет связи с системой маркировки';
  return notValidated(mark, CisStatus.UNKNOWN, ValidationType.ONLINE, description);
}

/** Also reaches shops without a local module, so the text doesn't speak of one. */
export function makeOfflineUnknownResult(mark: string): NotValidated {
  return notValidated(mark, CisStatus.UNKNOWN, ValidationType.OFFLINE, 'Не удалось проверить код маркировки');
}

/** A wrong login of the shop's own module is no reason to refuse a sale. */
export function makeOfflineUnauthorizedResult(mark: string): NotValidated {
  const description = 'Код не проверен: локальный модуль не принял логин или пароль';
  return notValidated(mark, CisStatus.UNKNOWN, ValidationType.OFFLINE, description);
}
