/*
 * Shows a notice in the top bar while the polled service is away and the feature flag is on. The
 * status comes from the store, where the poll writes it, so the notice asks nothing itself and
 * goes away with the next good answer.
 */
import { memo } from 'react';
import { PIoTDiagnosticTxt } from '#maintenance/env-check/texts.ts';
import { useFeatureFlag } from '#maintenance/flags/page/use-feature-flag.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { TopBarNotification } from '#ui-kit/index.ts';
import { piotDiagnosticSlice } from './slice.ts';

type Props = { onDetailsButtonClick?: () => void; className?: string };

/** Marked goods are sold unchecked: nobody would notice before the fine. */
export const PiotUnavailableNotification = memo(function PiotUnavailableNotification(props: Props) {
  const { onDetailsButtonClick, className } = props;
  const isOn = useFeatureFlag('piotUnavailableNotification');
  const isAway = useAppSelector(piotDiagnosticSlice.selectors.piotInfoPollingStatus) === 'error';
  // Only 'error' counts as away: a status that is not known yet, or was reset, shows nothing.
  if (!isOn || !isAway) return null;
  // Without a handler this is undefined, and spreading undefined adds no props, so the notice gets
  // no button.
  const action = onDetailsButtonClick && {
    buttonText: PIoTDiagnosticTxt('piot-unavailable-notification.details-button'),
    onAction: onDetailsButtonClick,
  };
  return (
    <TopBarNotification type="notice" className={className} dataTestId="piot-notice" {...action}>
      {PIoTDiagnosticTxt('piot-unavailable-notification.message')}
    </TopBarNotification>
  );
});
// For whoever finds it by its name.
PiotUnavailableNotification.displayName = 'PiotUnavailableNotification';
