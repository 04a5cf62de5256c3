/*
 * Feeds one set of register facts to the three parameter mappers and pins which of the two
 * document numbers each one reads. Then it checks that missing facts stay missing and that a bit
 * mask turns into a list of tax systems.
 */
import { expect, it } from 'vitest';
import type { VikiFacts } from '../../viki/answers.ts';
import {
  getShiftReceiptsCount,
  mapCloseShiftFRParams,
  mapFRParams,
  mapOpenShiftFRParams,
  parseTaxationTypesFromInfoKkt,
} from './fiscal-params.ts';

/**
 * The two document numbers differ, 7 and 19, so an assertion shows which was read. Shift 0 must
 * come out as '0', not as absent.
 */
const facts: VikiFacts = {
  date_time_of_open_shift: '2024-03-05T14:07:09.123+03:00',
  current_shift: 0,
  reg_number: 'RN',
  last_receipt_data: { document_number: 7, fs_number: 19, fiscal_sign: 'FS', receipt_number: 3 },
  shift_counters: { receipts_counter: { counters: { sales: 3, refunds: 0 } } },
};
const common = { fiscalDocumentDateTime: '2024-03-05 14:07:09', registrationNumber: 'RN', fiscalDocumentSign: 'FS' };

it('reads the parameters after a receipt and around a shift', () => {
  expect(mapFRParams(facts)).toEqual({ ...common, shiftNumber: '0', fiscalDocumentNumber: '7', receiptsCount: 3 });
  expect(mapOpenShiftFRParams(facts)).toMatchObject({ fiscalDocumentNumber: '19', receiptsCount: 3 });
  expect(mapCloseShiftFRParams(facts)).toMatchObject({
    fiscalDocumentNumber: '19',
    shiftNumber: '0',
    receiptsCount: 3,
  });
  // With both facts gone, the passed values are all that is left to report.
  const told = mapCloseShiftFRParams({ ...facts, current_shift: undefined, shift_counters: undefined }, 5, '12');
  expect(told).toMatchObject({ shiftNumber: '12', receiptsCount: 5 });
});

it('leaves out what the register does not tell', () => {
  expect(JSON.parse(JSON.stringify(mapCloseShiftFRParams({ date_time_of_open_shift: '05.03.2024 14:07' })))).toEqual(
    {},
  );
  expect(getShiftReceiptsCount({ shift_counters: { receipts_counter: { counters: {} } } })).toBeUndefined();
});

// 33 is 32 + 1, so bits 5 and 0; 64 is bit 6, past the end of the table.
it.each([
  [33, ['osn', 'patent']],
  [8, ['envd']],
  [64, []],
  [undefined, []],
])('reads the mask %s', (mask, systems) => {
  expect(parseTaxationTypesFromInfoKkt(mask)).toEqual(systems);
});
