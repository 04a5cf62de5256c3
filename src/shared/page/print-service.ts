import type { ApplicationContext, PaperSize } from '#shared/domain/context.ts';

const defaultPaperSizeFormat: PaperSize = 'big-size';

export type PdfOptions = { paperFormat?: PaperSize; shouldScale?: boolean; scaleFactor?: number };

/** What the printing area gives. */
export type Printing = {
  printFiscalReceiptPdf(printerName: string, pdfBase64: string, options: PdfOptions): Promise<void>;
  /** Asks for a printer, then prints the document with it. */
  showPrinterDialog(pdfBase64: string): void;
};

/** Prints documents on the workstation's own printer. */
export class PrintService {
  readonly #context: { getApplicationContext(): ApplicationContext | undefined };
  readonly #printing: Printing;

  constructor(context: { getApplicationContext(): ApplicationContext | undefined }, printing: Printing) {
    this.#context = context;
    this.#printing = printing;
  }

  /** Settles when the document is printed, or the printer is being asked for. */
  async printPdf(pdfBase64: string, pdfOptions: PdfOptions = {}): Promise<void> {
    const { settingsManager, localSettings } = this.#workstation();
    const printerName = settingsManager.getPrinterName();
    if (!printerName) return this.#printing.showPrinterDialog(pdfBase64);
    const paperFormat = localSettings.sizePrintPaper ?? defaultPaperSizeFormat;
    await this.#printing.printFiscalReceiptPdf(printerName, pdfBase64, { ...pdfOptions, paperFormat });
  }

  /** Throws at once when nobody is signed in. */
  updateSettings(printName: string, size: PaperSize): Promise<void> {
    const { settingsManager } = this.#workstation();
    return settingsManager.updatePrinterName(printName).then(() => settingsManager.updateSizePrintPaper(size));
  }

  #workstation(): ApplicationContext {
    const ac = this.#context.getApplicationContext();
    if (!ac) throw new Error('Печать невозможна: рабочее место не готово');
    return ac;
  }
}
