import type { CountryRules, TerminalMaker } from '#shared/domain/country.ts';
import type { VendorPicture } from '../connect/ui/Vendor.tsx';
import type { PinpadConnection, PinpadDriverProvider } from '../contract.ts';
import { KaspiDriverMock } from '../kaspi/driver-mock.ts';
import { KaspiProvider, type KaspiProviderEdges } from '../kaspi/provider.ts';
import { KaspiStorage } from '../kaspi/storage.ts';
import { createProvider } from '../provider.ts';
import { sberbankProvider } from '../sberbank/page/driver.ts';
import { createUnitodiProvider } from '../unitodi/driver.ts';

/** Where the terminal's service answers when it runs on this workstation. */
export const DEFAULT_UNITODI_IP = '127.0.0.1';
export const DEFAULT_UNITODI_PORT = '40101';

/** What the drivers need of the page around them. */
export type TerminalEdges = KaspiProviderEdges;

interface Place {
  /** The table of countries names this maker. */
  readonly isInCountry: boolean;
  /** A development build, or an automated run. */
  readonly isTried: boolean;
  readonly platform: string;
}

/** A maker of payment terminals. */
interface Vendor {
  readonly title: string;
  /** Where its tile shows more than the title. */
  readonly picture?: VendorPicture;
  /** Where the table of countries doesn't say it all. */
  isOffered?(place: Place): boolean;
  /** What must be known before its terminal can be sought. An address and a port: these are offered first. */
  readonly asks: 'nothing' | 'bank' | 'address and name' | PinpadConnection;
  /** Where the connected one is sought, if its record doesn't say so. */
  address?(): string | undefined;
  createProvider(edges: TerminalEdges): PinpadDriverProvider;
}

export type VendorName = TerminalMaker | 'testpinpad';

/** In the order in which they are offered. */
export const VENDORS: Readonly<Record<VendorName, Vendor>> = {
  unitodi: {
    title: 'Unitodi',
    picture: 'unitodi',
    asks: { ipAddress: DEFAULT_UNITODI_IP, port: DEFAULT_UNITODI_PORT },
    createProvider: ({ send }) => createUnitodiProvider(send),
  },
  sberbank: {
    title: 'Сбербанк',
    picture: 'sberbank',
    isOffered: ({ isInCountry, platform }) => isInCountry && platform === 'win32',
    asks: 'nothing',
    createProvider: () => sberbankProvider,
  },
  kaspi: {
    title: 'Kaspi',
    picture: 'kaspi',
    asks: 'address and name',
    address: () => new KaspiStorage().ipAddress,
    createProvider: (edges) => new KaspiProvider(edges),
  },
  testpinpad: {
    title: 'Test',
    isOffered: ({ isTried }) => isTried,
    asks: 'bank',
    createProvider() {
      const driver = new KaspiDriverMock();
      return createProvider('testpinpad', () => driver);
    },
  },
};
const NAMES = Object.keys(VENDORS) as VendorName[];

export const offeredVendors = ({ terminals }: Pick<CountryRules, 'terminals'>, place: Omit<Place, 'isInCountry'>) =>
  NAMES.filter((name) => {
    const isInCountry = terminals.includes(name);
    return VENDORS[name].isOffered?.({ ...place, isInCountry }) ?? isInCountry;
  });

/** Of a name from the workstation's settings: an earlier version may have known others. */
export const findVendor = (name = ''): Vendor | undefined => (VENDORS as Partial<Record<string, Vendor>>)[name];

/** The address that the dialog offers first; nothing where it asks for none. */
export function usualAddressOf(name: string | undefined): PinpadConnection | undefined {
  const asks = findVendor(name)?.asks;
  return typeof asks === 'object' ? asks : undefined;
}
