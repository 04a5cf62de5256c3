import { configureStore } from '@reduxjs/toolkit';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { COUNTRIES, countryOf } from '#shared/domain/country.ts';
import type { RetailSettings } from '#shared/settings/defaults.ts';
import { useAppSelector } from '../store/AppStoreProvider.tsx';
import { createRetailSettings, retailSettingsReducer, selectRetailSettings } from './settings.ts';

/** The settings of the nearest store: the page's, or those of a `SettingsWrapper`. */
export const useSettings = () => useAppSelector(selectRetailSettings);

/** What the country of the shop asks of the register. */
export const useCountryRules = () => COUNTRIES[countryOf(useSettings())];

/** A wrapper whose children see settings of their own, whatever the page's are. */
export function createSettingsWrapper(overrides?: Partial<RetailSettings>) {
  const store = configureStore({
    reducer: { retailSettings: retailSettingsReducer },
    preloadedState: { retailSettings: createRetailSettings(overrides) },
  });
  return ({ children }: { children: ReactNode }) => <Provider store={store}>{children}</Provider>;
}
