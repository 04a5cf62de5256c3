import type { ReactNode } from 'react';
import { selectCountry } from '#shared/page/settings/settings.ts';
import { AppStoreProvider, useAppSelector } from '#shared/page/store/AppStoreProvider.tsx';
import { ErrorBoundary, UiKitProvider } from '#ui-kit/index.ts';

function CountryProvider({ children }: { children: ReactNode }) {
  return <UiKitProvider country={useAppSelector(selectCountry)}>{children}</UiKitProvider>;
}

/** What every tree of screens stands in. */
export const ApplicationProviders = ({ children }: { children: ReactNode }) => (
  <ErrorBoundary>
    <AppStoreProvider>
      <CountryProvider>{children}</CountryProvider>
    </AppStoreProvider>
  </ErrorBoundary>
);
