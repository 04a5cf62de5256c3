export {
  PaperSizeSettingsScreenshot,
  PrinterSettings,
  PrinterSettingsModal,
  PrinterSettingsScreenshot,
  XPRINTER_SETTINGS_ARTICLE_URL,
} from './PrinterSettings.tsx';
export { type PrinterSettingsOptions, usePrinterSettings } from './use-printer-settings.ts';
