/*
 * Sends HTML or an address to a named printer through the shell, and lists the printers to choose
 * from. Both print functions end in one private function, which turns the paper size into a tape
 * width and a failure into one kind of exception. Outside the system runtime nothing is printed
 * and the list is empty.
 */
import type { PaperSize } from '#shared/domain/context.ts';
import { PrinterPrintException } from '#shared/errors/application-exceptions.ts';
import { logger } from '#shared/logger/logger.ts';
import { uiTestFields } from '#shared/page/ui-test-fields.ts';
import { isSystemRuntime } from '#shared/run/registry.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { getPrinterNames, sendToPrinter } from '#shell/page/printers.ts';
import type { PrintJob } from '#shell/print-job.ts';
import { getPaperSizeWidthMm } from './paper.ts';

async function print(printer: string, document: PrintJob['document'], format: PaperSize) {
  if (!isSystemRuntime) return;
  if (testEnv.IS_UI_TEST) {
    uiTestFields.lastPrinterName = printer;
    return;
  }
  try {
    // The width is undefined for big-size, which has no tape.
    await sendToPrinter({ printer, document, tapeWidth: getPaperSizeWidthMm(format) });
  } catch (failure) {
    logger.error(`Не удалось напечатать чек: ${(failure as Error).message}`);
    // The cause stays in the log: callers get an exception without its message.
    throw new PrinterPrintException();
  }
  logger.info(`Чек успешно отправлен на печать, принтер: ${printer} | Размер чека: ${format}`);
}

/** Settles when the printer has taken the document or refused it; nobody is asked anything. */
export const printUrl = (printer: string, address: string, format: PaperSize) => print(printer, { address }, format);

export const printHtml = (printer: string, html: string, format: PaperSize) => print(printer, { html }, format);

export async function getAllPrinterNames(): Promise<readonly string[]> {
  if (!isSystemRuntime) return [];
  return testEnv.IS_UI_TEST ? ['Принтер 1', 'Принтер 2'] : getPrinterNames();
}
