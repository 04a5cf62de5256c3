/*
 * Gathers the store's name from the settings in the app store and the cashier's details from the
 * application context.
 */
import { applicationContextService } from '#shared/page/application-context.ts';
import { useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { remoteSettingsSlice } from '#shared/page/store/settings.ts';

/** Who works here and where. */
export function useStoreInfo() {
  const storeName = useAppSelector(remoteSettingsSlice.selectors.storeName);
  const ac = applicationContextService.getApplicationContext();
  // Without a context or a cashier the empty object stands in: `lastName` becomes an empty text,
  // `firstName` stays undefined.
  const { lastName = '', firstName } = ac?.cashierManager.mainOrFirstCashier() ?? {};
  return { storeName, lastName, firstName, authUid: ac?.authUid };
}
