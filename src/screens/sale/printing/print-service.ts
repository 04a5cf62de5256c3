import { applicationContextService } from '#shared/page/application-context.ts';
import { PrintService } from '#shared/page/print-service.ts';
import { appStore } from '#shared/page/store/store.ts';
import { printFiscalReceiptPdf } from './pdf.ts';
import { printingActions } from './printing-state.ts';

/** Prints on the printer that this workstation has chosen, and asks for one where it has none. */
export const printService = new PrintService(applicationContextService, {
  printFiscalReceiptPdf,
  showPrinterDialog: (pdf) => void appStore.dispatch(printingActions.showPrinterDialog(pdf)),
});
