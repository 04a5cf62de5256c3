import { useState } from 'react';
import { printHtml, printingTxt, printService } from '#screens/sale/printing/index.ts';
import { OperationsPrinter } from '#screens/shell/history/index.ts';
import { showAlert } from '#ui-kit/index.ts';
import type { Workstation } from '../session/workstation.ts';
import { READING, tellCashier } from '../tell-cashier.ts';

/** Prints pages on the printer of the workstation: the cashier chooses that in `dialog` at first, and when it has failed. */
export function usePaperPrinter({ settingsManager, context }: Pick<Workstation, 'settingsManager' | 'context'>) {
  const [waiting, setWaiting] = useState<{ html: string; amount: string }>();
  const printer = settingsManager.getPrinterName();
  const paper = context.localSettings.sizePrintPaper ?? 'big-size';

  /** `amount`: by which the cashier knows the paper again. */
  async function print(html: string, amount: string) {
    if (!printer) return setWaiting({ html, amount });
    try {
      await printHtml(printer, html, paper);
      showAlert({ type: 'success', duration: READING, content: printingTxt('printing.sent') });
    } catch (failure) {
      tellCashier(failure);
      // It may be another one by now.
      setWaiting({ html, amount });
    }
  }
  const dialog = waiting && (
    <OperationsPrinter
      amount={waiting.amount}
      initPrinterName={printer ?? ''}
      initSizePaper={paper}
      saveAndPrint={async (name, size) => {
        await printService.updateSettings(name, size);
        await printHtml(name, waiting.html, size);
        setWaiting(undefined);
      }}
      onClose={() => setWaiting(undefined)}
    />
  );
  return { print, dialog };
}
