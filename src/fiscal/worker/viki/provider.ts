/*
 * Opens connections to Viki registers for the fiscal worker. Port, TCP and USB searches and
 * connections are refused with an error, so connectAsync is the one way in. It creates the driver
 * first, because the device description is built from the facts that driver holds, and then wraps
 * the driver for use by the rest of the worker.
 */
import type { ConnectionRecord, FiscalDevice } from '../../operations.ts';
import { buildVikiBaseUrl } from '../../viki/client.ts';
import type { FiscalConnection, FiscalProvider } from '../fiscal-driver.ts';
import type { FRLogger } from '../logger.ts';
import { inTurnAt } from '../one-by-one.ts';
import { RegisterDriver } from '../register/driver.ts';
import { VikiDriver } from './driver.ts';

/**
 * The returned function is typed never, which lets it stand in for a method of whatever result; it
 * throws at the call itself and returns no rejected promise.
 */
function refuse(message: string) {
  return (): never => {
    throw new Error(message);
  };
}
const noPort = refuse('Подключение не поддерживается');
const noTcp = refuse('TCP подключение не поддерживается');
const noUsb = refuse('USB подключение не поддерживается');

/** Viki printers are reached through their service alone. */
export class VikiProvider implements FiscalProvider {
  readonly #log: FRLogger;
  readonly #piritPassword: string | undefined;

  constructor(log: FRLogger, piritPassword?: string) {
    this.#log = log;
    this.#piritPassword = piritPassword;
  }

  findTS = noPort;
  connectTS = noPort;
  findTCPFromTS = noTcp;
  connectTCPFromTS = noTcp;
  findUSBFromTS = noUsb;
  connectUSBFromTS = noUsb;
  sendLogs = async (): Promise<string[]> => [];

  async connectAsync(config: ConnectionRecord): Promise<FiscalConnection> {
    this.#log.info(`Подключаемся к ${JSON.stringify(config)}`);
    const driver = await VikiDriver.create({
      config,
      log: this.#log,
      requireTaxationTypes: config.requireTaxationTypes,
      piritPassword: this.#piritPassword,
    });
    const device = buildConnection(config, driver);
    // The key joins the service URL with the serial number, so two connections to one register get
    // the same key.
    return { driver: new RegisterDriver(driver, inTurnAt(`viki ${device.port} ${device.sn}`)), device };
  }
}

function buildConnection({ address, port, config }: ConnectionRecord, { facts, deviceName }: VikiDriver): FiscalDevice {
  const { sn, fiscal } = facts;
  // Configured values win here, but only inside the JSON; name and sn below stay the driver's own.
  const shown = { plantNumber: config.plantNumber ?? sn, deviceName: config.deviceName ?? deviceName };
  return {
    config: JSON.stringify({ type: 'viki', ...shown }),
    fiscal,
    name: deviceName,
    port: buildVikiBaseUrl(address, port),
    sn,
  };
}
