export { QrDisplaySettingsUI } from './QrDisplaySettingsUI.tsx';
export { SelectLanguage } from './SelectLanguage.tsx';
export { SelectSizeCheck } from './SelectSizeCheck.tsx';
export { SettingsAutoPrint } from './SettingsAutoPrint.tsx';
export { SettingsView } from './SettingsView.tsx';
export { SizeCheckSelect } from './SizeCheckSelect.tsx';
