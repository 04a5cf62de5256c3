/*
 * Calls the main process from a thread and hands back the answers it collected, here 42 and the
 * text of the refusal.
 */
import type { Channel } from '../contract.ts';
import { createBusClient } from '../core.ts';
import { createMainProcessTransport } from './main-process.ts';

export interface HostOperations {
  double(value: number): number;
  refuse(): void;
  end(answers: unknown[]): void;
}
export const HOST_CHANNEL: Channel<HostOperations> = 'hostBus';

const host = createBusClient(HOST_CHANNEL, createMainProcessTransport());
/**
 * The catch is attached at once: the rejection may arrive while double is still awaited.
 */
const refused = host.refuse().catch((failure: Error) => failure.message);
await host.end([await host.double(21), await refused]);
process.exit();
