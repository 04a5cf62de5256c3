/*
 * Lets the user pick a printer and a paper, then saves. The state lives in usePrinterSettings,
 * which gets the dialog's props whole; the component only maps that state to a loader, a warning
 * with a retry button, or the selects. While a save runs, both selects are locked and the dialog
 * can't be closed.
 */
import type { ReactNode } from 'react';
import type { PaperSize } from '#shared/domain/context.ts';
import { Button, Flex, Loader, Notification, Select, Text } from '#ui-kit/index.ts';
import { type PrinterSettingsOptions, usePrinterSettings } from '#ui-kit/widgets/printer-settings/index.ts';
import { printingTxt } from '../../../sale/printing/texts.ts';
import { HistoryDialog } from '../dialogs/HistoryDialog.tsx';
import { historyTxt } from '../texts.ts';

/**
 * The hook's own options come in through the same props, so a new option of the hook becomes a
 * prop here.
 */
type Props = PrinterSettingsOptions & {
  title: string;
  description: string;
  printerLabel: string;
  paperLabel: string;
  saveLabel: string;
  paperOptions: readonly { value: PaperSize; label: string }[];
  onClose: () => void;
  children?: ReactNode;
};

/** Asks for a printer and its paper before a document is printed. */
export function PrinterDialog(props: Props) {
  const { title, description, printerLabel, paperLabel, saveLabel, paperOptions, onClose, children } = props;
  const { printer, paper, names, error, saving, save, retry, changePrinter, changePaper } = usePrinterSettings(props);
  // An error goes first. Otherwise an empty list warns that there are no printers, while a list
  // not loaded yet compares undefined with 0, gives false and leaves the loader showing.
  const trouble = error || (names?.length === 0 && printingTxt('printing-settings.no-printers'));
  // Saving needs a printer that is in the loaded list: a remembered name that is no longer among
  // them keeps the button disabled until another is picked.
  return (
    <HistoryDialog id="printer-settings" title={title} onClose={saving ? undefined : onClose}>
      <Flex direction="column" gap={16}>
        <Text>{description}</Text>
        {trouble && <Notification type="warning">{trouble}</Notification>}
        {!names && !error && <Loader />}
        {trouble && (
          <Button view="secondary" size="medium" onClick={retry}>
            {historyTxt('demand-view-ui.repeat-button')}
          </Button>
        )}
        {names && (
          <Choice
            label={printerLabel}
            value={printer}
            options={names.map((name) => ({ value: name, label: name }))}
            disabled={saving}
            onChange={changePrinter}
          />
        )}
        <Choice
          label={paperLabel}
          value={paper}
          options={paperOptions}
          disabled={saving}
          onChange={(value) => changePaper(value as PaperSize)}
        />
        {children}
        <Button
          size="medium"
          fullWidth
          loading={saving}
          disabled={!names?.includes(printer)}
          onClick={() => void save()}
        >
          {saveLabel}
        </Button>
      </Flex>
    </HistoryDialog>
  );
}

type ChoiceProps = {
  label: string;
  value: string;
  /**
   * Values are plain strings here, so the paper select casts its value back to PaperSize; that
   * holds as long as its options come from paperOptions.
   */
  options: readonly { value: string; label: string }[];
  disabled: boolean;
  onChange: (value: string) => void;
};

const Choice = ({ label, value, options, disabled, onChange }: ChoiceProps) => (
  <Flex direction="column" gap={4}>
    <Text variant="body-s">{label}</Text>
    <Select aria-label={label} fullWidth value={value} disabled={disabled} onChange={onChange}>
      {options.map((option) => (
        <Select.Option key={option.value} value={option.value}>
          {option.label}
        </Select.Option>
      ))}
    </Select>
  </Flex>
);
