/*
 * Shows a modal that asks for a printer while the printing state calls for it, then saves the
 * choice and prints the PDF held in that state. The modal's OK button calls the form through its
 * ref, and the form comes back with the chosen printer and paper through saveAndPrint.
 */
import { useRef } from 'react';
import { showAlert } from '#maintenance/notifications/page/alerts.ts';
import type { PaperSize } from '#shared/domain/context.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { appStore } from '#shared/page/store/store.ts';
import { Modal } from '#ui-kit/index.ts';
import { PrintingSettings, type PrintingSettingsHandle } from './PrintingSettings.tsx';
import { printService } from './print-service.ts';
import { printingActions, selectPrinting } from './printing-state.ts';
import { printingTxt } from './texts.ts';

/** Asks once for the printer that a document has missed, and prints it there. */
export function PrintingDialog() {
  const { showPrinterDialog, currentPdf } = useAppSelector(selectPrinting);
  const form = useRef<PrintingSettingsHandle>(null);
  // Stands after the hooks, which React needs to run in the same order on every render.
  if (!showPrinterDialog) return null;

  const close = () => void appStore.dispatch(printingActions.hidePrinterDialog());
  async function saveAndPrint(printer: string, paper: PaperSize) {
    // Only then the document finds its printer.
    await printService.updateSettings(printer, paper);
    if (currentPdf) {
      // Not awaited, so the dialog closes while printing goes on, and a failure comes as an alert.
      // If updateSettings fails instead, neither printing nor closing is reached.
      printService.printPdf(currentPdf).catch((failure: Error) => showAlert({ content: wordsForCashier(failure) }));
    }
    close();
  }
  return (
    <Modal
      open
      title={printingTxt('printing-dialog.title')}
      okText={printingTxt('printing-dialog.save-settings-and-print-receipt-button')}
      onOk={() => void form.current?.saveSettings()}
      onClose={close}
      options={{ closable: true, actionButton: null, cancelButton: null }}
    >
      <PrintingSettings
        ref={form}
        initPrinterName=""
        initSizePaper="big-size"
        description={printingTxt('printing-dialog.description')}
        hideSaveButton
        saveAndPrint={saveAndPrint}
      />
    </Modal>
  );
}
