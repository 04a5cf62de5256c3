/*
 * Offers the buttons that fit the state of the QR display and passes each click to the owner; it
 * keeps no state itself. The country's rules decide only whether the heading and description are
 * shown, not the buttons.
 */
import type { ReactNode } from 'react';
import { useCountryRules } from '#shared/page/settings/SettingsWrapper.tsx';
import { Button } from '../../button/index.ts';
import { Flex, Text } from '../../legacy/primitives/index.ts';
import { Box } from '../../legacy/styles/index.ts';
import { SettingsDescription } from '../small/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';

type Props = {
  /** The record of the connected display. */
  qrDisplaySetting?: object | null;
  /**
   * Picks the first button once a display is connected: show a test code when true, otherwise
   * clear the display. It has no effect without a record.
   */
  shouldShowTestQrButton?: boolean;
  /** Whether a display is connected is known: until then no button offers the wrong thing. */
  isInitialized?: boolean;
  onClickShowTestQr: () => void;
  onClickClear: () => void;
  onClickDisconnect: () => void;
  onClickConnectButton: () => void;
  children?: ReactNode;
};

/** The customer's display for QR codes: its owner keeps the record and speaks to the device. */
export function QrDisplaySettingsUI(props: Props) {
  // A record shows its two buttons even while `isInitialized` is false. Without a record, false
  // shows no button at all, and an owner that leaves the flag out gets the connect button at once.
  const { qrDisplaySetting, shouldShowTestQrButton, isInitialized = true, children } = props;
  const { showsPaymentCode } = useCountryRules();
  // Text and handler are chosen together, so the label can't part from what the click does. `as
  // const` keeps the keys as literals instead of widening them to string.
  const primary = shouldShowTestQrButton
    ? ({ text: 'qr-display-settings.show-test-code-button', onClick: props.onClickShowTestQr } as const)
    : ({ text: 'qr-display-settings.clear-display-button', onClick: props.onClickClear } as const);
  return (
    <>
      {showsPaymentCode && (
        <Box css={{ mb: 16 }}>
          <Text as="div" variant="settingsSubTitle" css={{ mb: 8 }}>
            {uikitTxt('qr-display-settings.mertech-qr-display-for-sbp')}
          </Text>
          <SettingsDescription>{uikitTxt('qr-display-settings.description')}</SettingsDescription>
        </Box>
      )}
      {qrDisplaySetting ? (
        <Flex align="end" backgroundColor="transparent" css={{ g: 16 }}>
          <Button tabIndex={0} onClick={primary.onClick}>
            {uikitTxt(primary.text)}
          </Button>
          <Button tabIndex={0} view="secondary-danger" onClick={props.onClickDisconnect}>
            {uikitTxt('qr-display-settings.disconnect-button')}
          </Button>
        </Flex>
      ) : (
        isInitialized && (
          <Button tabIndex={0} onClick={props.onClickConnectButton}>
            {uikitTxt('qr-display-settings.connect-button')}
          </Button>
        )
      )}
      {children}
    </>
  );
}
