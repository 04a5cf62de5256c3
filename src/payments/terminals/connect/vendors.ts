/*
 * Holds the makers that can be offered, with the country and, where needed, the platform each is
 * bound to, and answers by filtering or searching that list.
 */
import type { RetailSettings } from '#shared/settings/defaults.ts';
import type { LegacyIconName } from '#ui-kit/legacy/primitives/index.ts';

/**
 * Extract drops a name that isn't also an icon name, without an error here.
 */
export type VendorName = Extract<
  LegacyIconName,
  'sberbank' | 'inpas' | 'ingenico' | 'kaspi' | 'unitodi' | 'testpinpad'
>;

/** Where the register runs. */
export interface VendorFacts {
  readonly country: RetailSettings['country'];
  readonly platform: string;
}

/** Those that this system has a driver for. */
const OFFERED: readonly { name: VendorName; title: string; country: VendorFacts['country']; platform?: string }[] = [
  { name: 'unitodi', title: 'Unitodi', country: 'ru' },
  { name: 'sberbank', title: 'Сбербанк', country: 'ru', platform: 'win32' },
  { name: 'kaspi', title: 'Kaspi', country: 'kz' },
];

/**
 * A maker without a platform is compared with the given one itself and so fits everywhere: 'ru' on
 * 'linux' gives unitodi alone, on 'win32' sberbank too.
 */
export const offeredVendors = ({ country, platform }: VendorFacts) =>
  OFFERED.filter((vendor) => vendor.country === country && (vendor.platform ?? platform) === platform);

/**
 * A name outside the list, such as 'inpas', comes back as it is.
 */
export const titleOf = (vendor: string) => OFFERED.find(({ name }) => name === vendor)?.title ?? vendor;
