import type { Channel } from '#bus/contract.ts';

export interface ProbeOperations {
  /** Gives back what arrived, as a list, and whether the context came after it. */
  echo(...values: unknown[]): unknown;
  inThread(value: unknown): unknown;
  inProcess(value: unknown): unknown;
  fail(message: string): void;
  unsendable(): unknown;
  /** Every window of ours that listens hears the value. */
  tellAll(value: unknown): void;
  told(value: unknown): void;
}
export const PROBE_CHANNEL: Channel<ProbeOperations> = 'probeBus';
