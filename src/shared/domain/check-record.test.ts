/*
 * Checks how results of the marking check become the records kept with a receipt. The first test
 * takes results without a verdict from the marking system's data, the second a validated one and a
 * copy marked as unchecked. Both mappers share one conversion and differ in the source they write.
 */
import { expect, test } from 'vitest';
import { mapPioTSDKResult, mapToChzValidationData } from './check-record.ts';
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
} from './check-results.ts';

// A refused sale and a failed check share the status UNKNOWN; isCritical tells them apart, and
// refusesSale depends on it. The emergency mode is a status of its own and carries no error.
test.each([
  [makeOnlineDenySale('m', 'нет'), { status: 'UNKNOWN', error: { isCritical: true }, description: 'нет' }],
  [makeUnknownOnlineResult('m'), { status: 'UNKNOWN', error: { isCritical: false }, mode: 'ONLINE' }],
  [makeOnlineEmergencyModeResult('m'), { status: 'EMERGENCY_MODE', mode: 'ONLINE' }],
  [makeOnlineNoConnectionResult('m'), { status: 'UNKNOWN', error: { isCritical: false } }],
  [makeOfflineUnknownResult('m'), { status: 'UNKNOWN', error: { isCritical: false }, mode: 'OFFLINE' }],
  [makeOfflineUnauthorizedResult('m'), { status: 'UNKNOWN', error: { isCritical: false } }],
])('a failed check refuses a sale only when the marking system did: %#', (result, record) => {
  expect(mapToChzValidationData(result)).toMatchObject({ mark: 'm', data: undefined, source: 'CHZ', ...record });
});

test('a verdict carries what the fiscal register prints', () => {
  // The minimum price is the text '0' on purpose: it is not an empty string, so it must become 0n
  // and not null.
  const result: MarkingCodeValidationResult = {
    kind: 'Validated',
    mark: { cis: 'm', cisStatus: CisStatus.OK, description: '', productInfo: { minPrice: '0', quantity: 10 } },
    reqId: 'r',
    reqTimestamp: '1700000000000',
    validationType: ValidationType.OFFLINE,
    inst: 'i',
    ver: null,
  };
  // The timestamp turns from text into a number, and a null version into undefined.
  expect(mapToChzValidationData(result)).toMatchObject({
    data: { reqId: 'r', reqTimestamp: 1700000000000, inst: 'i', version: undefined },
    productInfo: { minPrice: 0n, quantity: 10 },
  });
  // The copy still has its reqId and timestamp, but `kind` decides: without 'Validated' the record
  // gets no data. A null validationType leaves the mode undefined.
  const unchecked = { ...result, kind: 'NotValidated' as const, validationType: null };
  const record = mapPioTSDKResult({ ...unchecked, mark: { ...result.mark, productInfo: NO_PRODUCT_INFO } });
  // With no product info the minimum price is null, which keeps "unknown" apart from the zero
  // above.
  expect(record).toMatchObject({ data: undefined, mode: undefined, source: 'PIoT', productInfo: { minPrice: null } });
});
