/*
 * Shows the beer kegs page with the workstation's queue of keg validations; its way to the
 * settings leads straight to the section of the fiscal register.
 */
import { BeerKegsPageWrapper } from '#marking/beer-kegs/page/index.ts';
import type { PageProps } from '../page-props.ts';
import { openSettings } from '../settings/open-settings.ts';

export const TapBeerPage = ({ workstation, hasAlerts, showMainMenu, openPage, onRunSync }: PageProps) => (
  <BeerKegsPageWrapper
    validationQueue={workstation.kegValidationQueue}
    hasAlerts={hasAlerts}
    showMainMenu={showMainMenu}
    openSettings={() => openSettings(openPage, 'fiscal-register')}
    onRunSync={onRunSync}
  />
);
