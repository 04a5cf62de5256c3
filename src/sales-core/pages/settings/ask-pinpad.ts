/*
 * Puts one question to the payment terminal and brings the outcome to the cashier. The connection
 * test ends in a passing alert; the other questions end in a dialog with the slip, which is
 * printed if he agrees. A printer is looked for once there is a slip, and whether one is found
 * decides which dialog he gets.
 */
import { pinpadTxt } from '#payments/terminals/connect/index.ts';
import type { PinpadQuestion } from '#payments/terminals/contract.ts';
import { printHtml } from '#screens/sale/printing/index.ts';
import { escapeHtml } from '#shared/utils/texts.ts';
import { showAlert } from '#ui-kit/index.ts';
import { askCashier } from '../../ask-cashier.ts';
import type { Workstation } from '../../session/workstation.ts';
import { canPrint } from '../../till/place.ts';

const SHOWN_FOR = 3000;

/** On the register's tape, or on the workstation's printer where the register can't; nothing where there is neither. */
function findPrinter({ context, frDriverManager, settingsManager }: Workstation) {
  const { fr, sizePrintPaper = 'big-size' } = context.localSettings;
  // A register that is connected but can't print is passed over, and the workstation's printer is
  // tried instead.
  if (fr && canPrint(context)) return (slip: string) => frDriverManager.send('slip', { str: slip });
  const printer = settingsManager.getPrinterName();
  // Without a printer name the falsy value itself is returned, which the caller reads as nothing
  // to print on. Escaping keeps a `<` in the slip from being taken for markup.
  return printer && ((slip: string) => printHtml(printer, `<pre>${escapeHtml(slip)}</pre>`, sizePrintPaper));
}

/** Shows what the terminal answers, and prints it when the cashier wants it on paper. */
export async function askPinpad(question: PinpadQuestion, workstation: Workstation) {
  const answer = await workstation.tillDevices.askPinpad(question);
  // The content of the answer doesn't matter here: a failed test has to reject above, and the
  // rejection goes on to the caller.
  if (question === 'testHostConnection') {
    return showAlert({ type: 'success', duration: SHOWN_FOR, content: pinpadTxt('pinpad.answers') });
  }
  const details = answer?.receiptData;
  const title = pinpadTxt(`pinpad.${question}-button`);
  const close = pinpadTxt('pinpad.close-button');
  const print = details && findPrinter(workstation);
  // Two cases meet here: no slip at all, which is said in words, and a slip without a printer,
  // which is still shown.
  if (!print) {
    const text = details ? '' : pinpadTxt('pinpad.no-slip');
    return askCashier({ title, text, details, yes: close });
  }
  const yes = pinpadTxt('pinpad.print-button');
  if (await askCashier({ title, text: '', details, yes, no: close, usual: 'yes' })) await print(details);
}
