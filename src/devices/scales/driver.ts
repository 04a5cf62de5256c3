import type { Channel } from '#bus/contract.ts';

export type ConnectedScales = { name: string; port: string; vendor: string; version: string; firmware: string };

/** One connection to scales, whoever makes them. */
export interface ScalesDriver {
  connect(port: string): Promise<ConnectedScales>;
  /** In kilograms, as a decimal text. */
  getWeight(): Promise<string>;
  /** Succeeds also when nothing is connected. */
  closeConnection(): Promise<void>;
}

/** The scales' own process serves the very operations of a driver. */
export const SCALES_WORKER_BUS_CHANNEL: Channel<ScalesDriver> = 'scalesWorkerBus';
