/*
 * Fills the general printer dialog with the texts, papers and printer source for printing an
 * operation's document. It holds no state: the initial printer and paper go in, and the chosen
 * pair comes back through saveAndPrint. Extra printer settings appear only in the system runtime
 * on Windows.
 */
import { getAllPrinterNames } from '#screens/sale/printing/print.ts';
import type { PaperSize } from '#shared/domain/context.ts';
import { isSystemRuntime, registry } from '#shared/run/registry.ts';
import { PrinterSettings } from '#ui-kit/widgets/printer-settings/index.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import { PrinterDialog } from './PrinterDialog.tsx';

type Props = {
  /** Formatted. */
  amount: string;
  initPrinterName: string;
  initSizePaper: PaperSize;
  saveAndPrint: (printer: string, paper: PaperSize) => Promise<void>;
  onClose: () => void;
};

/**
 * Pairs of stored paper size and text key, in the order the select shows them. Texts are looked up
 * on render; as const keeps the literal types that PaperSize and uikitTxt check.
 */
const PAPERS = [
  ['big-size', 'size-check-select.paper-a4'],
  ['middle-size', 'size-check-select.ribbon-80mm'],
  ['small-size', 'size-check-select.tape-56mm'],
] as const;

/** Where to print the document of an operation. */
export const OperationsPrinter = ({ amount, initPrinterName, initSizePaper, saveAndPrint, onClose }: Props) => (
  <PrinterDialog
    title={uikitTxt('printer-list.paid-amount', { amount })}
    description={uikitTxt('printer-list-dialog.printing-settings-description')}
    printerLabel={uikitTxt('size-check-select.printer-label')}
    paperLabel={uikitTxt('size-check-select.paper-size-label')}
    saveLabel={uikitTxt('printer-list.save-settings-and-print-receipt-button')}
    initialPrinter={initPrinterName}
    initialPaper={initSizePaper}
    paperOptions={PAPERS.map(([value, label]) => ({ value, label: uikitTxt(label) }))}
    loadPrinters={getAllPrinterNames}
    onSave={saveAndPrint}
    onClose={onClose}
  >
    {isSystemRuntime && registry.isWin32 && <PrinterSettings />}
  </PrinterDialog>
);
