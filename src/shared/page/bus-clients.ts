/*
 * Creates the page's bus clients as the module loads and exports them by name, so that importers
 * share one client a channel.
 */
import type { BusClient, Channel } from '#bus/contract.ts';
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { CHANNELS } from '../channels.ts';
import { mapValues } from '../utils/objects.ts';

type Channels = typeof CHANNELS;
/**
 * Draws each client's operations from the type of its channel; anything else becomes never.
 */
type Clients = { [Name in keyof Channels]: Channels[Name] extends Channel<infer Ops> ? BusClient<Ops> : never };

const createClient = (channel: string) => createBusClient(channel, createWindowTransport());

/**
 * The cast restores the type that belongs to each name; nothing checks it at run time.
 */
export const {
  logFiles: logFilesBusClient,
  persistData: persistDataBusClient,
  protectedText: protectedTextBusClient,
  serialPorts: serialPortsBusClient,
  settings: settingsBusClient,
} = mapValues(CHANNELS, createClient) as Clients;
