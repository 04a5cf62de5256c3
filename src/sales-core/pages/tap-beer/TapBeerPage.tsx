import { BeerKegsPageWrapper } from '#page/bridge/shell-screens.ts';
import type { PageProps } from '../page-props.ts';

export const TapBeerPage = ({ workstation, hasAlerts, showMainMenu, openPage, onRunSync }: PageProps) => (
  <BeerKegsPageWrapper
    validationQueue={workstation.kegValidationQueue}
    hasAlerts={hasAlerts}
    showMainMenu={showMainMenu}
    openSettings={() => openPage('SettingsPage')}
    onRunSync={onRunSync}
  />
);
