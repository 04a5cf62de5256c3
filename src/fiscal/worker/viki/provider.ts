import type { ConnectionRecord, FiscalDevice } from '../../operations.ts';
import { buildVikiBaseUrl } from '../../viki/client.ts';
import type { FiscalConnection, FiscalProvider } from '../fiscal-driver.ts';
import type { FRLogger } from '../logger.ts';
import { VikiDriver } from './driver.ts';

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
    return { driver, device: buildConnection(config, driver) };
  }
}

function buildConnection({ address, port, config }: ConnectionRecord, driver: VikiDriver): FiscalDevice {
  const { plantNumber = driver.sn, deviceName = driver.kktDeviceName } = config;
  return {
    config: JSON.stringify({ type: 'viki', plantNumber, deviceName }),
    fiscal: driver.fiscal,
    name: driver.kktDeviceName,
    port: buildVikiBaseUrl(address, port),
    sn: driver.sn,
  };
}
