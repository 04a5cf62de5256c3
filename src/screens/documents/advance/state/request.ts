/*
 * Builds the document that `sendAdvance` sends, from the last shift, the tax settings and the
 * current time. Each call gives a fresh id and name, so a repeat has to reuse the first result.
 */
import type { AdvancePayment } from '#api/clients/advance-payment.ts';
import { metaHelper } from '#api/page/clients.ts';
import { createStringEntityId } from '#shared/domain/context.ts';
import { ShiftNotFoundException } from '#shared/errors/application-exceptions.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { systemService } from '#shared/run/system-facts.ts';
import { backendDateFormat } from '#shared/utils/dates.ts';

/** The VAT that a sum holds. */
export function countVatSum(payerVat: boolean, advanceEnabled: boolean, vat: number, sum: number): number {
  // The sum includes the VAT: 1500.5 at 20 gives 1500.5 × 20 / 120 = 250.083…, kept as 250.08.
  // With either flag off the result is 0.
  return payerVat && advanceEnabled ? Number(((sum * vat) / (vat + 100)).toFixed(2)) : 0;
}

/** The document of an advance, in currency units. It is made once: a repeated one keeps its id. */
export function makeRequest(advanceSum: number): AdvancePayment {
  const { remoteSettings, shiftManager } = applicationContextService.getApplicationContext()!;
  const shift = shiftManager.lastShiftStat();
  // Thrown before the document is built, since it has to name a shift.
  if (!shift) throw new ShiftNotFoundException();
  // A missing rate counts as 0, which makes the VAT sum 0 instead of NaN.
  const { payerVat, advancePaymentVat: vat = 0 } = remoteSettings.storeInfo.organisation;
  return {
    meta: metaHelper.writeMeta(createStringEntityId('S', 'AdvancePayment')),
    name: appRandomUUID(),
    moment: backendDateFormat(systemService.now),
    vatSum: countVatSum(payerVat, remoteSettings.isAdvancePaymentEnabled ?? false, vat, advanceSum),
    cashSum: advanceSum,
    vat,
    retailShift: { meta: metaHelper.writeMeta(shift.id) },
  };
}
