import { memo } from 'react';
import { legacyReceiptTxt } from '#receipt/texts.ts';
import { TopBarNotification } from '#ui-kit/index.ts';

type Props = { onSettingsButtonClick: () => void };

/** With this maker's registers the marking codes go another way, which has to be set up. */
export const PiotPiritMarkingCheckNotification = memo(function PiotPiritMarkingCheckNotification(props: Props) {
  return (
    <TopBarNotification
      type="notice"
      dataTestId="piot-pirit-marking-check-warning"
      buttonText={legacyReceiptTxt('receipt-piot-pirit-warning.settings-button')}
      onAction={props.onSettingsButtonClick}
    >
      {legacyReceiptTxt('receipt-piot-pirit-warning.message')}
    </TopBarNotification>
  );
});
