import { isFeatureFlagEnabled } from '#maintenance/flags/state.ts';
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
  /** Names its provider in the workstation's settings, and on the slips of what its terminal has moved. */
  readonly filename: string;
  /** Where its tile shows more than the title. */
  readonly picture?: VendorPicture;
  /** Where the table of countries doesn't say it all. */
  isOffered?(place: Place): boolean;
  /** What must be known before its terminal can be sought. An address and a port: these are offered first. */
  readonly asks: 'nothing' | 'bank' | 'address and name' | PinpadConnection;
  /** Where the connected one is sought, if its record doesn't say so. */
  address?(): string | undefined;
  createProvider(edges: TerminalEdges): PinpadDriverProvider;
  /** Answers at once that a payment has begun, which then waits for the customer; others only when it has ended. */
  readonly answersAtOnce?: true;
  /** Shows a QR code that a customer may pay by, too. */
  readonly showsCodes?: true;
  /** Whether it gives back a part of a payment; absent where it always does. */
  returnsParts?(): boolean;
  /** Its program on this workstation can be replaced by the one that comes with the register. */
  readonly hasProgram?: true;
}

export type VendorName = TerminalMaker | 'testpinpad';

/** In the order in which they are offered. */
export const VENDORS: Readonly<Record<VendorName, Vendor>> = {
  unitodi: {
    title: 'Unitodi',
    filename: 'unitodi',
    picture: 'unitodi',
    asks: { ipAddress: DEFAULT_UNITODI_IP, port: DEFAULT_UNITODI_PORT },
    createProvider: ({ send }) => createUnitodiProvider(send),
    returnsParts: () => isFeatureFlagEnabled('allowUnitodyPartialReturn'),
  },
  sberbank: {
    title: 'Сбербанк',
    filename: 'sbrf.dll',
    picture: 'sberbank',
    isOffered: ({ isInCountry, platform }) => isInCountry && platform === 'win32',
    asks: 'nothing',
    createProvider: () => sberbankProvider,
    hasProgram: true,
  },
  kaspi: {
    title: 'Kaspi',
    filename: 'kaspi',
    picture: 'kaspi',
    asks: 'address and name',
    address: () => new KaspiStorage().ipAddress,
    createProvider: (edges) => new KaspiProvider(edges),
    answersAtOnce: true,
    showsCodes: true,
  },
  testpinpad: {
    title: 'Test',
    filename: 'testpinpad',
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

/** Whose terminal took the money, or is connected. */
export const vendorOf = (filename: string | undefined): Vendor | undefined =>
  Object.values(VENDORS).find((vendor) => vendor.filename === filename);

/** The address that the dialog offers first; nothing where it asks for none. */
export function usualAddressOf(name: string | undefined): PinpadConnection | undefined {
  const asks = findVendor(name)?.asks;
  return typeof asks === 'object' ? asks : undefined;
}
