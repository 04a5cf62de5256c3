import { failUnknownValue } from '#shared/utils/objects.ts';

/** How the register's check of a marking code stands; none before the code was handed to it. */
export type FRCheckStatus = 'INITIAL' | 'IN_PROGRESS' | 'SUCCESS' | 'FAILED' | 'UNKNOWN' | 'TIMEOUT_ERROR';

/** Finished checks by the marking system. */
export type ChzCheckStatus = 'OK' | 'UNKNOWN' | 'INVALID' | 'EMERGENCY_MODE';

/** What the cashier is shown of a check; nothing while it runs. */
export type CheckDisplayStatus = 'OK' | 'INVALID' | 'EMERGENCY_MODE';

export function mapFRStatus(status: FRCheckStatus | null | undefined): CheckDisplayStatus | undefined {
  switch (status) {
    case 'SUCCESS':
      return 'OK';
    case 'FAILED':
    case 'UNKNOWN':
    case 'TIMEOUT_ERROR':
      return 'INVALID';
    case 'INITIAL':
    case 'IN_PROGRESS':
    case null:
    case undefined:
      return undefined;
    default:
      return failUnknownValue(status, ` Неизвестный статус проверки в ККТ ${status}`);
  }
}

/** Throws on a check that still runs or was refused: ask only for finished ones. */
export function mapChzStatus(status: ChzCheckStatus): CheckDisplayStatus {
  switch (status) {
    case 'OK':
    case 'EMERGENCY_MODE':
      return status;
    case 'UNKNOWN':
    case 'INVALID':
      return 'INVALID';
    default:
      return failUnknownValue(status, ` Неизвестный статус проверки в ЧЗ ${status}`);
  }
}
