// A page of the shell for tests: what its scripts can do stands on `probe`.
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { settleInShell } from '#shell/page/desktop-shell.ts';
import { displays } from '#shell/page/displays.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { compareCalls } from './compare-calls.ts';
import { PROBE_CHANNEL } from './operations.ts';

const heard: unknown[][] = [];
const client = createBusClient(PROBE_CHANNEL, createWindowTransport());
const probe = {
  client,
  fetch: shellFetch,
  displays,
  heard,
  compareCalls: () => compareCalls(client),
};
// Each event is kept as its list of arguments, so `tellAll('x')` adds `['x']`.
probe.client.told.on((...values) => heard.push(values));
export type Probe = typeof probe;

settleInShell({ minimumSize: { width: 400, height: 300 }, mayReload: () => true });
// Names of a module are not visible to code that a test evaluates, so the probe goes on the global
// object. This comes last: whoever sees `probe` knows that the listener above is in place.
Object.assign(globalThis, { probe });
