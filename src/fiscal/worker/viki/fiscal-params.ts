import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { isBitSet } from '#shared/utils/objects.ts';
import type { FiscalParams } from '../../records.ts';
import type { VikiFacts } from '../../viki/answers.ts';

/** The tax systems by the bits of the register's mask, the lowest first. */
export const TAXATION_BY_BIT: readonly FiscalTaxationType[] = [
  'osn',
  'usnIncome',
  'usnIncomeOutcome',
  'envd',
  'esn',
  'patent',
];

/** "yyyy-MM-dd HH:mm:ss" as the register's clock showed it: no zone is applied. */
export function formatFiscalDateTime(value: unknown): string | undefined {
  const [, date, time] = /^(\d{4}-\d{2}-\d{2})T(\d{2}:\d{2}:\d{2})/.exec(String(value)) ?? [];
  return date && `${date} ${time}`;
}

/** Absent stays absent; 0 is a number like any other. */
export function toText(value: number | string): string;
export function toText(value: number | string | undefined): string | undefined;
export function toText(value: number | string | undefined): string | undefined {
  return value == null ? undefined : String(value);
}

function fiscalParams(
  { date_time_of_open_shift, reg_number, last_receipt_data }: VikiFacts,
  own: Pick<FiscalParams, 'shiftNumber' | 'fiscalDocumentNumber' | 'receiptsCount'>,
): FiscalParams {
  return {
    fiscalDocumentDateTime: formatFiscalDateTime(date_time_of_open_shift),
    registrationNumber: reg_number,
    fiscalDocumentSign: last_receipt_data?.fiscal_sign,
    ...own,
  };
}

/**
 * The number of the newest fiscal document. A guess: `fs_number` beside the last receipt may be that number, or name the
 * fiscal storage once more; `document_number` is then the one. Nothing that must happen once rests on it alone.
 */
export function lastDocumentNumber({ last_receipt_data: last }: VikiFacts, fnNumber: string): number | undefined {
  const number =
    last?.fs_number == null || String(last.fs_number) === fnNumber ? last?.document_number : last.fs_number;
  return number == null ? undefined : Number(number);
}

/** After a receipt, or when asked. */
export function mapFRParams(facts: VikiFacts): FiscalParams {
  return fiscalParams(facts, {
    shiftNumber: toText(facts.current_shift),
    fiscalDocumentNumber: toText(facts.last_receipt_data?.document_number),
    receiptsCount: facts.last_receipt_data?.receipt_number,
  });
}

export function mapOpenShiftFRParams(facts: VikiFacts): FiscalParams {
  return fiscalParams(facts, {
    shiftNumber: toText(facts.current_shift),
    fiscalDocumentNumber: toText(facts.last_receipt_data?.fs_number),
    receiptsCount: facts.last_receipt_data?.receipt_number,
  });
}

/** Count and number are those read before the shift was closed: afterwards the register speaks of the next one. */
export function mapCloseShiftFRParams(
  facts: VikiFacts,
  receiptsCount = getShiftReceiptsCount(facts),
  shiftNumber = toText(facts.current_shift),
): FiscalParams {
  return fiscalParams(facts, {
    shiftNumber,
    fiscalDocumentNumber: toText(facts.last_receipt_data?.fs_number),
    receiptsCount,
  });
}

export function getShiftReceiptsCount({ shift_counters }: VikiFacts): number | undefined {
  const { sales, refunds, outflow, outflow_refunds } = shift_counters?.receipts_counter?.counters ?? {};
  const held = [sales, refunds, outflow, outflow_refunds].filter((count) => count != null);
  return held.length > 0 ? held.reduce((sum, count) => sum + count) : undefined;
}

export function parseTaxationTypesFromInfoKkt(infoKkt: number | undefined): FiscalTaxationType[] {
  return TAXATION_BY_BIT.filter((_, bit) => isBitSet(infoKkt ?? 0, bit));
}
