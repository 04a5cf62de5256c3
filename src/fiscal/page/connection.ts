import type { FRSpeed } from '#shared/domain/fiscal-registers.ts';
import { DeviceNotFound } from '../errors.ts';
import type { ConnectionRecord, FiscalDevice } from '../operations.ts';
import { makeFRprovider, send } from './calls.ts';

/** How a register is reached: over its maker's service, or by its maker's library over a line of its own. */
export type RegisterConnection =
  | (ConnectionRecord & { way?: undefined })
  /** Without a port a search tries all of them. */
  | { way: 'port'; port?: string; speed: FRSpeed }
  | { way: 'tcp'; address: string; port: string | number }
  | { way: 'usb' };

/** All that it takes to find a register again. */
export interface RegisterAddress {
  vendor: string;
  connection: RegisterConnection;
  /** Where the maker's libraries lie, and those for codes that the ESP service checks. */
  libpaths?: string[];
  espLibpaths?: string[];
}

const followers = new Set<() => void>();

/** Hears of each connection that is made: the register at its end knows nothing of what was said over the one before. */
export function followConnections(onConnected: () => void): () => void {
  followers.add(onConnected);
  return () => void followers.delete(onConnected);
}

function tellConnected() {
  for (const onConnected of followers) onConnected();
}

const choose = ({ vendor, libpaths = [], espLibpaths }: RegisterAddress) =>
  makeFRprovider(vendor, libpaths, espLibpaths);

function search(connection: RegisterConnection): Promise<FiscalDevice | null> {
  switch (connection.way) {
    case 'port':
      return send('findFR', { speed: connection.speed, ports: connection.port ? [connection.port] : [] });
    case 'tcp':
      return send('findTCP', { address: connection.address, port: connection.port });
    case 'usb':
      return send('findUSB', {});
    default:
      return send('connectAsync', connection);
  }
}

/** Connects a register for the first time; answers what it is, and its address without a choice left. */
export async function findRegister(
  address: RegisterAddress,
): Promise<{ device: FiscalDevice; address: RegisterAddress }> {
  await choose(address);
  const device = await search(address.connection);
  if (!device) throw DeviceNotFound;
  tellConnected();
  const { connection } = address;
  return {
    device,
    address: connection.way === 'port' ? { ...address, connection: { ...connection, port: device.port } } : address,
  };
}

/** Connects a register that was found before; `config` is what its search has answered. */
export async function reopenRegister(address: RegisterAddress, config: unknown): Promise<void> {
  await choose(address);
  await reopen(address.connection, config);
  tellConnected();
}

async function reopen(connection: RegisterConnection, config: unknown): Promise<void> {
  switch (connection.way) {
    case 'port':
      return send('connect', { port: connection.port ?? '', speed: connection.speed, config });
    case 'tcp':
      return send('connectTCP', { address: connection.address, port: connection.port });
    case 'usb':
      return send('connectUSB', { config });
    default:
      await send('connectAsync', connection);
  }
}
