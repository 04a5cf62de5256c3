/*
 * Flattens a marking record into analytics properties, with 'unknown' where the record has no mode
 * or the caller no type.
 */
import { type ChzValidationData, isCheckingChzValidationData } from '#shared/domain/check-record.ts';

const VALIDATION_TYPES = { ONLINE: 'chestny_znak', OFFLINE: 'local_module' };

/** The properties of the analytics event `cis_check`; nothing for a record without a verdict. */
export function mapCisCheckEvent(record: ChzValidationData, trackingType: string | null | undefined) {
  if (!isCheckingChzValidationData(record)) return undefined;
  // An UNKNOWN with a critical error becomes DENY_SALE; without one it stays UNKNOWN. Neither
  // gives a true `can_sale`.
  const state = record.status === 'UNKNOWN' && record.error?.isCritical ? 'DENY_SALE' : record.status;
  return {
    state,
    validation_type: record.mode ? VALIDATION_TYPES[record.mode] : 'unknown',
    description: record.description,
    can_sale: state === 'OK' || state === 'EMERGENCY_MODE',
    piot_type: record.source === 'PIoT' ? 'esp' : 'vr_lib',
    tracking_type: trackingType ?? 'unknown',
  };
}
