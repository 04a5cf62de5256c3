/*
 * Builds the plain texts that a register prints beside its fiscal documents: a demo, a pre-receipt
 * and a slip. Each can end with a line of time and shift, which is left out when neither is known.
 */
import { format } from 'date-fns';
import type { PreReceipt } from '../records.ts';

/** What closes a text that is no fiscal document. */
export interface PrintMeta {
  printedAt?: Date;
  shiftNumber?: string;
}

const SHIFT_NUMBER_WIDTH = 4;

export const formatPrintDateTime = (date: Date): string => format(date, 'dd.MM.yyyy HH:mm');

export function formatPrintShiftNumber(shiftNumber: string | undefined): string | undefined {
  // Padding only fills up: "7" becomes "0007", while "12345" stays whole.
  return shiftNumber?.trim().padStart(SHIFT_NUMBER_WIDTH, '0') || undefined;
}

/** The number of the open shift; a register's counter runs one ahead while the shift is closed. */
export function resolvePrintShiftNumber(currentShift: string | undefined, shiftOpened: boolean): string | undefined {
  const counter = currentShift?.trim();
  if (!counter) return undefined;
  // With the shift closed "8" gives "7", but "1" stays "1", as there is no earlier shift to name.
  return !shiftOpened && Number(counter) > 1 ? String(Number(counter) - 1) : counter;
}

export function formatPrintMetaLine(meta?: PrintMeta): string | undefined {
  const shiftNumber = formatPrintShiftNumber(meta?.shiftNumber);
  const parts = [meta?.printedAt && formatPrintDateTime(meta.printedAt), shiftNumber && `Смена ${shiftNumber}`];
  // A missing part is dropped before joining, so no stray space is left.
  return parts.filter(Boolean).join(' ') || undefined;
}

export function buildPrintMetaLines(meta?: PrintMeta): string[] {
  const line = formatPrintMetaLine(meta);
  return line ? [line] : [];
}

export function buildDemoText(header: string | undefined, footer: string | undefined, meta?: PrintMeta): string {
  // A header or footer of mere spaces is dropped and leaves no gap.
  return [header, 'Тестовая печать', footer, ...buildPrintMetaLines(meta)].filter((line) => line?.trim()).join('\n');
}

export function buildPreReceiptText({ positions, amount }: PreReceipt, meta?: PrintMeta): string {
  return [
    ...positions.flatMap(({ name, quantity, priceWithDiscount, amount }) => [
      name,
      `${quantity} * ${priceWithDiscount} = ${amount}`,
    ]),
    'ИТОГ:',
    amount,
    ...buildPrintMetaLines(meta),
  ].join('\n');
}

export function buildSlipText(text: string | undefined, meta?: PrintMeta): string | undefined {
  const metaLine = formatPrintMetaLine(meta);
  // The text goes back as it came, even empty or undefined.
  if (!metaLine) return text;
  return text ? `${text}\n${metaLine}` : metaLine;
}
