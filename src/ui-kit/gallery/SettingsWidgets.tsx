/*
 * Shows the settings widgets with local state in place of stored settings. SettingsWidgets owns
 * the values, hands them down and takes changes back through the callbacks, while a few widgets
 * get fixed props only.
 */
import { useState } from 'react';
import type { PaperSize } from '#shared/domain/context.ts';
import { createSettingsWrapper } from '#shared/page/settings/SettingsWrapper.tsx';
import type { AppLanguage } from '#shared/texts/texts.ts';
import { PrinterSettings } from '../widgets/printer-settings/index.ts';
import {
  QrDisplaySettingsUI,
  SelectLanguage,
  SelectSizeCheck,
  SettingsAutoPrint,
  SettingsView,
  SizeCheckSelect,
} from '../widgets/settings/index.ts';
import { galleryTxt } from './texts.ts';

/**
 * Created once for the module. Created during a render, it would be a new component type each
 * time, and React would remount everything inside it.
 */
const WithSettings = createSettingsWrapper();

export function SettingsWidgets() {
  const [language, setLanguage] = useState<AppLanguage>('ru');
  const [size, setSize] = useState<PaperSize>('big-size');
  const [printer, setPrinter] = useState('');
  // Undefined stands for no display; connecting stores an empty object, since just its presence
  // matters here, and disconnecting clears it.
  const [display, setDisplay] = useState<object>();
  // The test button is offered while this is false: showing the test hides the button, and
  // clearing brings it back.
  const [isTestShown, setTestShown] = useState(false);
  return (
    <SettingsView title={galleryTxt('name')} description={galleryTxt('hint')} dataAttr="settings-title">
      <SelectLanguage language={language} onChange={setLanguage} />
      <SizeCheckSelect
        size={size}
        printer={printer}
        printerNames={[galleryTxt('name'), 'XP-80']}
        onSizeChange={setSize}
        onPrinterChange={setPrinter}
        printHtml={() => {}}
      />
      <PrinterSettings />
      <SelectSizeCheck value="80" onChange={() => {}} />
      <SettingsAutoPrint autoPrintFiscal />
      <WithSettings>
        <QrDisplaySettingsUI
          qrDisplaySetting={display}
          shouldShowTestQrButton={!isTestShown}
          onClickShowTestQr={() => setTestShown(true)}
          onClickClear={() => setTestShown(false)}
          onClickConnectButton={() => setDisplay({})}
          onClickDisconnect={() => setDisplay(undefined)}
        />
      </WithSettings>
    </SettingsView>
  );
}
