/*
 * Gives the controls their limits by country through a context. The records are built once, when
 * the module loads; the provider picks one, and the hooks read it. An unknown country, or no
 * provider at all, gives the default record.
 */
import { createContext, type ReactNode, useContext } from 'react';
import { COUNTRIES } from '#shared/domain/country.ts';

export type UiKitConfig = { readonly numberInput: { readonly maxPrice: number } };

/**
 * In whole units this is 99999999.99.
 */
export const DEFAULT_MAX_PRICE_IN_KOPECKS = 9999999999;

const DEFAULT_UI_KIT_CONFIG: UiKitConfig = { numberInput: { maxPrice: DEFAULT_MAX_PRICE_IN_KOPECKS } };
/**
 * Keyed by the country codes of COUNTRIES, exactly as written there.
 */
const UI_KIT_CONFIG_BY_COUNTRY: Readonly<Record<string, UiKitConfig>> = Object.fromEntries(
  Object.entries(COUNTRIES).map(([country, { maxPrice }]) => [country, { numberInput: { maxPrice } }]),
);

const UiKitContext = createContext(DEFAULT_UI_KIT_CONFIG);

/** Always one of the constant records, so that a redraw hands the controls an unchanged value. */
export const getUiKitConfig = (country?: string) => UI_KIT_CONFIG_BY_COUNTRY[country ?? ''] ?? DEFAULT_UI_KIT_CONFIG;

export function UiKitProvider({ country, children }: { country?: string; children: ReactNode }) {
  return <UiKitContext value={getUiKitConfig(country)}>{children}</UiKitContext>;
}

export const useUiKitConfig = () => useContext(UiKitContext);

export const useMaxPrice = () => useUiKitConfig().numberInput.maxPrice;
