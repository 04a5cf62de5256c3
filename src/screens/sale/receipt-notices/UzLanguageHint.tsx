/*
 * Shows a notice offering the Uzbek interface, worded in Uzbek under either language; it keeps no
 * state and leaves both buttons' effects to its parent.
 */
import { AppNotification } from '#ui-kit/index.ts';
import { demandTxt } from '../texts/demand-txt.ts';

type Props = { onSettingsButtonClick: () => void; onClose: () => void };

export const UzLanguageHint = ({ onSettingsButtonClick, onClose }: Props) => (
  <AppNotification
    type="info"
    dataTestId="uz-language-hint"
    actionLabel={demandTxt('uz-language-hint.settings-button')}
    onAction={onSettingsButtonClick}
    onClose={onClose}
  >
    {demandTxt('uz-language-hint.message')}
  </AppNotification>
);
