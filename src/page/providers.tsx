import type { ReactNode } from 'react';
import { countryOf } from '#shared/domain/country.ts';
import { useSettings } from '#shared/page/settings/SettingsWrapper.tsx';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import { ErrorBoundary, UiKitProvider } from '#ui-kit/index.ts';

function CountryProvider({ children }: { children: ReactNode }) {
  return <UiKitProvider country={countryOf(useSettings())}>{children}</UiKitProvider>;
}

/** What every tree of screens stands in. */
export const ApplicationProviders = ({ children }: { children: ReactNode }) => (
  <ErrorBoundary>
    <AppStoreProvider>
      <CountryProvider>{children}</CountryProvider>
    </AppStoreProvider>
  </ErrorBoundary>
);
