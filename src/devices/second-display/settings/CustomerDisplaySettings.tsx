/*
 * Puts the settings of the second display and of the QR display on one page. Whether payment codes
 * are offered is decided here once and handed to both.
 */
import { useCountryRules } from '#shared/page/settings/SettingsWrapper.tsx';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { remoteSettingsSlice } from '#shared/page/store/settings.ts';
import { registry } from '#shared/run/registry.ts';
import { SettingsView } from '#ui-kit/widgets/settings/index.ts';
import { QrDisplaySettings } from '../../qr-display/settings/index.ts';
import { secondDisplaySettingsStore } from '../page/second-display.ts';
import { SecondDisplaySettings } from './SecondDisplaySettings.tsx';
import { customerDisplaySettingsTxt } from './texts.ts';

/** Both devices that the customer looks at. */
export function CustomerDisplaySettings() {
  const { showsPaymentCode } = useCountryRules();
  const isQrPayOn = useAppSelector(remoteSettingsSlice.selectSlice).uiControl?.qrPayEnabled ?? false;
  // Codes need the remote switch and the country's rules together; while the remote settings lack
  // the switch, it counts as off.
  const hasCodes = isQrPayOn && showsPaymentCode;
  return (
    <SettingsView title={customerDisplaySettingsTxt('customer-display-settings.title')}>
      <SecondDisplaySettings store={secondDisplaySettingsStore} qrPayEnabled={hasCodes} />
      {registry.isWin32 && hasCodes && <QrDisplaySettings />}
    </SettingsView>
  );
}
