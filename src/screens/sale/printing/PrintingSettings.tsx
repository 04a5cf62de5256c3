/*
 * Renders a form for choosing a printer and paper size, with the list, the choice and the saving
 * kept by usePrinterSettings. A save starts from the form's own button or from the owner's ref,
 * and both take the same path to saveAndPrint. Loading, a failed or empty list and a missing
 * choice each have their own display.
 */
import { type ReactNode, type Ref, useImperativeHandle, useState } from 'react';
import type { PaperSize } from '#shared/domain/context.ts';
import { Button, Flex, Loader, Notification, Text } from '#ui-kit/index.ts';
import { usePrinterSettings } from '#ui-kit/widgets/printer-settings/index.ts';
import { SizeCheckSelect } from '#ui-kit/widgets/settings/index.ts';
import { getAllPrinterNames } from './print.ts';
import { printingTxt } from './texts.ts';

export type PrintingSettingsHandle = { saveSettings(): Promise<void> };

type Props = {
  ref?: Ref<PrintingSettingsHandle>;
  initPrinterName: string;
  initSizePaper: PaperSize;
  description?: ReactNode;
  /** Its owner saves by the handle. */
  hideSaveButton?: boolean;
  saveAndPrint: (printer: string, paper: PaperSize) => unknown;
};

/** Asks for a printer and its paper. */
export function PrintingSettings(props: Props) {
  const { ref, initPrinterName, initSizePaper, description, hideSaveButton, saveAndPrint } = props;
  const { printer, paper, names, error, saving, save, retry, changePrinter, changePaper } = usePrinterSettings({
    initialPrinter: initPrinterName,
    initialPaper: initSizePaper,
    loadPrinters: getAllPrinterNames,
    onSave: saveAndPrint,
  });
  // Records that a save was tried and is not set back; the warning goes away once the chosen
  // printer is in the list.
  const [isRefused, setRefused] = useState(false);
  const saveSettings = () => {
    setRefused(true);
    return save();
  };
  // Without a dependency list the handle is renewed on each render, so the owner calls the current
  // save and not one with an older choice.
  useImperativeHandle(ref, () => ({ saveSettings }));

  // False while names is still undefined: an empty list means that loading has finished and found
  // no printer.
  const isEmpty = names?.length === 0;
  const hint = error || (isEmpty && printingTxt('printing-settings.no-printers'));
  // With names ['A'] and printer '', the warning appears after the first try to save, and choosing
  // 'A' removes it.
  const isUnchosen = isRefused && !isEmpty && !names?.includes(printer);
  return (
    <Flex direction="column" gap={16}>
      {description && <Text variant="body-s">{description}</Text>}
      {!names && !error && <Loader />}
      {hint && (
        <>
          <Notification type="warning">{hint}</Notification>
          <Button view="secondary" onClick={retry}>
            {printingTxt('printing-settings.retry-button')}
          </Button>
        </>
      )}
      {names && !isEmpty && (
        <SizeCheckSelect
          columnView
          size={paper}
          printer={printer}
          printerNames={names}
          onSizeChange={changePaper}
          onPrinterChange={changePrinter}
        />
      )}
      {isUnchosen && <Notification type="warning">{printingTxt('printing-settings.no-choice')}</Notification>}
      {!hideSaveButton && (
        <Button size="medium" loading={saving} onClick={saveSettings}>
          {printingTxt('printing-settings.save-button')}
        </Button>
      )}
    </Flex>
  );
}
