/*
 * Lays out the test register's papers as plain text 42 characters wide. receiptLines turns a
 * document into lines, row sets amounts against the right edge, and paper joins everything under a
 * centred title. Lines that don't apply may be handed over as undefined or false, since paper
 * drops them.
 */
import { type Kopecks, toUnitsText } from '#shared/domain/money.ts';
import { TAG_VALUES } from '#shared/domain/receipt-rules.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import type { ReceiptMark, Vat } from '../../records.ts';
import type { ReceiptDocument } from '../register/document.ts';

const WIDTH = 42;

const TAXATION_NAMES: Record<FiscalTaxationType, string> = {
  osn: 'ОСН',
  usnIncome: 'УСН доход',
  usnIncomeOutcome: 'УСН доход - расход',
  envd: 'ЕНВД',
  esn: 'ЕСХН',
  patent: 'Патент',
};

const VAT_NAMES: Record<Vat, string> = {
  NoVat: 'НДС не облагается',
  Vat0: 'НДС 0%',
  Vat5: 'НДС 5%',
  Vat7: 'НДС 7%',
  Vat10: 'НДС 10%',
  Vat18: 'НДС 18%',
  Vat20: 'НДС 20%',
  Vat22: 'НДС 22%',
  Vat110: 'НДС 10/110',
  Vat118: 'НДС 18/118',
  Vat120: 'НДС 20/120',
  Vat122: 'НДС 22/122',
};

export const money = (sum: Kopecks): string => `=${toUnitsText(sum)}`;

/** A line with something at each end. */
export function row(left: string, right: string): string {
  // 'ИТОГ' (4) and '=91.00' (6): the right text is padded to 38, which makes 42. When both
  // together are too wide the line grows, but one space stays between them.
  return left + right.padStart(Math.max(WIDTH - left.length, right.length + 1));
}

/**
 * 'ОТКРЫТИЕ СМЕНЫ' has 14 characters and gets 14 spaces. Without the lower bound of 0 a text wider
 * than the paper would make repeat throw.
 */
const centred = (text: string) => ' '.repeat(Math.max(0, Math.floor((WIDTH - text.length) / 2))) + text;

/** A printed document: title, body, and the line that ends the paper. */
export function paper(title: string, lines: (string | undefined | false)[]): string {
  // The filter drops empty strings as well, so a blank line can't be printed through here.
  return [centred(title), ...lines.filter((line) => line), '-'.repeat(WIDTH)].join('\n');
}

const markLines = ({ value, chzCheckResult }: ReceiptMark): string[] => [
  `  [М] ${value}`,
  ...(chzCheckResult?.data ? [`  ${TAG_VALUES.getIndustryAttribute(chzCheckResult.data)}`] : []),
];

/**
 * A numeric vat such as 12 prints as 'НДС 12%', any other is looked up in VAT_NAMES; a line
 * without position shows no VAT at all. Means of payment and change appear only above zero.
 */
export function receiptLines(document: ReceiptDocument, change: Kopecks): (string | undefined | false)[] {
  const { lines, total, cash, nonCash, prepaid, receipt, comment, taxationType, cashier } = document;
  return [
    ...lines.flatMap(({ name, quantity, uom, price, sum, vat, position, mark }) => [
      name,
      row(`  ${quantity.toFixed()} ${uom} × ${price.toFixed(2)}`, money(sum)),
      position && `  ${typeof vat === 'number' ? `НДС ${vat}%` : VAT_NAMES[vat]}`,
      ...(mark ? markLines(mark) : []),
    ]),
    row('ИТОГ', money(total)),
    prepaid > 0 && row('АВАНСОМ', money(prepaid)),
    cash > 0 && row('НАЛИЧНЫМИ', money(cash)),
    nonCash > 0 && row('БЕЗНАЛИЧНЫМИ', money(nonCash)),
    change > 0 && row('СДАЧА', money(change)),
    comment,
    receipt?.counterparty?.name && `Покупатель ${receipt.counterparty.name}`,
    receipt?.counterparty?.inn && `ИНН покупателя ${receipt.counterparty.inn}`,
    receipt?.counterparty?.emailOrPhone && `Эл. чек: ${receipt.counterparty.emailOrPhone}`,
    row(`Кассир ${cashier}`, TAXATION_NAMES[taxationType]),
  ];
}
