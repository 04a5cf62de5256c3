/*
 * Tries the register first and, if that call fails, turns the text into a picture and prints it as
 * HTML.
 */
import QRCode from 'qrcode';
import { send } from '#fiscal/page/calls.ts';
import { logger } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { printHtml } from '../../printing/index.ts';

/** Prints the code on the register's tape, or on the workstation's printer where the register can't. */
export async function printCode(text: string) {
  try {
    await send('qr', { data: text });
  } catch (refusal) {
    const { settingsManager, localSettings } = applicationContextService.ac ?? {};
    const printer = settingsManager?.getPrinterName();
    // Without a printer the register's own refusal goes to the caller, which can show its reason.
    if (!printer) throw refusal;
    logger.info('ККТ не печатает QR-код, он уходит на принтер', refusal);
    const picture = await QRCode.toDataURL(text, { width: 600 });
    // In a container 80 mm wide, 90% would be 72 mm, so the 60 mm cap applies.
    const html = `<img src="${picture}" style="display:block;width:90%;max-width:60mm;margin:0 auto">`;
    await printHtml(printer, html, localSettings?.sizePrintPaper ?? 'big-size');
  }
}
