/*
 * Keeps the provider and the register driver in use, and changes the provider by vendor type. The
 * function that `vendorSwitch` returns looks up a factory, runs it and stores the result in the
 * registry it was given. Until something is set, or after it is cleaned, the getters throw.
 * Provider and driver are held apart, so a new provider leaves the stored driver as it was.
 */
import { DriverNotFoundException, FRDriverException, ProviderNotFoundException } from '../errors.ts';
import type { ProviderRequest, VendorType } from '../operations.ts';
import type { FrWorkerData } from '../worker-data.ts';
import { AtolProvider } from './atol/provider.ts';
import { Atol10Provider } from './atol10/provider.ts';
import type { FiscalDriver, FiscalProvider } from './fiscal-driver.ts';
import { FRLogger } from './logger.ts';
import { PiritProvider } from './pirit/provider.ts';
import { TestProviderMock } from './test-register/provider.ts';
import { VikiProvider } from './viki/provider.ts';

/** The maker whose registers are connected, and the connected register. Nothing is closed when either is replaced. */
export class FRProvider {
  #provider: FiscalProvider | undefined;
  #driver: FiscalDriver | undefined;

  setProvider(provider: FiscalProvider): void {
    this.#provider = provider;
  }

  setDriver(driver: FiscalDriver): void {
    this.#driver = driver;
  }

  getProvider(): FiscalProvider {
    if (!this.#provider) throw ProviderNotFoundException;
    return this.#provider;
  }

  getDriver(): FiscalDriver {
    if (!this.#driver) throw DriverNotFoundException;
    return this.#driver;
  }

  cleanProvider(): void {
    this.#provider = undefined;
  }

  cleanDriver(): void {
    this.#driver = undefined;
  }
}

/** Makes the provider of a vendor the current one; a failure leaves the previous one. */
export function vendorSwitch(registry: FRProvider, { piritPassword, testRegisterPaper }: FrWorkerData) {
  // Returning `never` lets it stand among the factories; it throws when its vendor is requested,
  // not when the table is built.
  const notThereYet = (): never => {
    throw new FRDriverException('Эта версия ещё не умеет работать с ККТ этого производителя.');
  };
  const makers: Record<VendorType, (request: ProviderRequest) => FiscalProvider> = {
    atol({ libpaths: [path] }) {
      if (!path) throw new Error('Пустой список библиотек для провайдера atol');
      return new AtolProvider(path);
    },
    atol10({ libpaths, isESPPIoTEnabled }) {
      const log = new FRLogger('ATOL10');
      log.info(`Библиотеки ${libpaths.join(', ')}`);
      return new Atol10Provider(libpaths, isESPPIoTEnabled, log);
    },
    // One path serves for both parameters: `['a']` gives `a` twice, `['a', 'b']` gives each its
    // own.
    pirit: ({ libpaths: [path = '', olderPath = path] }) => new PiritProvider(path, olderPath, new FRLogger('PIRIT')),
    shtrikh: notThereYet,
    shtrikh_kz: notThereYet,
    poscenter: notThereYet,
    viki: () => new VikiProvider(new FRLogger('VIKI'), piritPassword),
    test: () => new TestProviderMock('1.05', testRegisterPaper),
    testFFD_1_2: () => new TestProviderMock('1.20', testRegisterPaper),
  };

  return function makeFRprovider(request: ProviderRequest): void {
    const { vendorType } = request;
    // An own key is required, or an inherited name such as `toString` would pass for a factory.
    if (!Object.hasOwn(makers, vendorType)) throw new Error(`unknown vendor type: ${vendorType}`);
    // The factory runs before `setProvider` is entered, so when it throws, the stored provider is
    // untouched.
    registry.setProvider(makers[vendorType as VendorType](request));
  };
}
