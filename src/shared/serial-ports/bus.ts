import type { Channel } from '#bus/contract.ts';

/** One key, the port's name, with the label that the user reads. */
export type PortEntry = Record<string, string>;

export interface SerialPortsOperations {
  getCOMPortList(): PortEntry[];
}

export const SERIAL_PORTS_BUS_CHANNEL: Channel<SerialPortsOperations> = 'serialPortsBus';
