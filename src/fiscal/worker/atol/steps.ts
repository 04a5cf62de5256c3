/*
 * Turns a receipt into the flat list of native steps that prints it, without calling the register.
 * The order is that of the receipt itself: mode and cashier, type, opening, properties of the
 * whole document, positions, payments, closing. A property takes three steps, and one without a
 * value adds none, so optional data needs no conditions around it.
 */
import { toUnits } from '#shared/domain/money.ts';
import { TAG_VALUES } from '#shared/domain/receipt-rules.ts';
import type { AtolStep } from '../native/atol.ts';
import { partOfPack, paymentObjectNumber, SETTLEMENT_NUMBERS, vatNumber } from '../native/ffd.ts';
import { paymentWays, type ReceiptDocument } from '../register/document.ts';
import { chargedPrice, type DocumentLine } from '../register/lines.ts';
import { TAXATION_BY_BIT } from '../viki/fiscal-params.ts';
import { CHECK_TYPES, CORRECTION_TYPES, MODES, PAYMENT_TYPES, PROPERTIES } from './codes.ts';

/** Nothing for a value that is absent. */
export const property = (name: keyof typeof PROPERTIES, value: string | number | undefined): AtolStep[] =>
  value === undefined || value === ''
    ? []
    : [
        ['put_FiscalPropertyNumber', PROPERTIES[name]],
        ['put_FiscalPropertyValue', String(value)],
        ['WriteFiscalProperty'],
      ];

/**
 * The mode is set before the cashier is written. With a cashier this gives five steps, without one
 * only the two of the mode.
 */
export const enter = (mode: keyof typeof MODES, cashier?: string): AtolStep[] => [
  ['put_Mode', MODES[mode]],
  ['SetMode'],
  ...property('cashier', cashier),
];

/**
 * The properties and `put_` values come before `Registration`, the command that takes them up for
 * this position.
 */
function positionSteps(line: DocumentLine, tellsParts: boolean): AtolStep[] {
  const data = line.mark?.chzCheckResult?.data;
  // Stays undefined for a line without a mark or a format that tells no parts, and `property` then
  // leaves `partOfPack` out.
  const packSize = tellsParts && line.mark ? line.position?.packSize : undefined;
  return [
    ...property('settlement', SETTLEMENT_NUMBERS[line.settlement]),
    ...property('paymentObject', paymentObjectNumber(line)),
    ...property('productCode', line.mark?.value),
    ...property('partOfPack', packSize && partOfPack(line.quantity.toNumber(), packSize)),
    ...property('positionNote', data && TAG_VALUES.getIndustryAttribute(data)),
    ['put_Name', line.name],
    ['put_Price', chargedPrice(line)],
    ['put_Quantity', line.quantity.toNumber()],
    ['put_TaxNumber', vatNumber(line)],
    ['Registration'],
  ];
}

export function receiptSteps(document: ReceiptDocument, tellsParts: boolean): AtolStep[] {
  const { type, cashier, taxationType, lines, receipt, comment } = document;
  const { emailOrPhone, name, inn } = receipt?.counterparty ?? {};
  // Its presence alone switches to the other type numbers and adds the three correction
  // properties.
  const correction = receipt && 'correction' in receipt ? receipt.correction : undefined;
  // `byOrderOfAuthority` false becomes 0, which `property` still writes, as only undefined and the
  // empty string count as absent. The taxation type goes as a single bit: index 2 in
  // `TAXATION_BY_BIT` gives 1 << 2 = 4.
  return [
    ...enter('sales', cashier),
    ['put_CheckType', (correction ? CORRECTION_TYPES : CHECK_TYPES)[type]],
    ['OpenCheck'],
    ...property('correctionKind', correction && Number(correction.byOrderOfAuthority)),
    ...property('correctionDate', correction?.date),
    ...property('correctionBasis', correction?.documentNumber),
    ...property('taxationType', 1 << TAXATION_BY_BIT.indexOf(taxationType)),
    ...property('buyerContact', emailOrPhone),
    ...property('buyerName', name),
    ...property('buyerInn', inn),
    ...property('receiptNote', comment),
    ...lines.flatMap((line) => positionSteps(line, tellsParts)),
    ...paymentWays(document).flatMap((way): AtolStep[] => [
      ['put_TypeClose', PAYMENT_TYPES[way]],
      ['put_Summ', toUnits(document[way])],
      ['Payment'],
    ]),
    ['CloseCheck'],
  ];
}
