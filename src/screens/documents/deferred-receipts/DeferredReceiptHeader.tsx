/*
 * Puts the screen's title and a fixed id on the shared menu page header, passing its own props
 * through unchanged.
 */
import { MenuPageHeader } from '#ui-kit/widgets/frames/index.ts';
import { deferredReceiptTxt } from './logic/texts.ts';

type Props = { hasAlerts: boolean; disabled: boolean; onMenuClick: () => void };

export const DeferredReceiptHeader = (props: Props) => (
  <MenuPageHeader
    {...props}
    id="deferred-receipt-header"
    title={deferredReceiptTxt('deferred-receipt-ui.screen-title')}
  />
);
