import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import type { PinpadDriver } from '#payments/terminals/contract.ts';
import { KaspiClient } from '#payments/terminals/kaspi/client.ts';
import { KaspiDriver } from '#payments/terminals/kaspi/driver.ts';
import { KaspiStorage } from '#payments/terminals/kaspi/storage.ts';
import { KeptRequests } from '#payments/terminals/kept-requests.ts';
import { createSaleTerminal } from '#payments/terminals/sale-terminal.ts';
import { createComponent, createServerHolder } from '#payments/terminals/sberbank/main/component.ts';
import { SberbankDriver } from '#payments/terminals/sberbank/page/driver.ts';
import { UnitodiDriver } from '#payments/terminals/unitodi/driver.ts';
import { createComObject } from '#shell/node/com.ts';
import { createWebFetch } from '#shell/node/http.ts';
import * as certificate from '../../stand-ins/device-certificate.ts';
import { startKaspi } from '../../stand-ins/kaspi/terminal.ts';
import { startTerminal } from '../../stand-ins/unitodi/terminal.ts';

/** Goes through whatever a driver asks of its terminal; `name`: of the operation there. */
export type Line = <T>(name: string, work: () => Promise<T>) => Promise<T>;

/** What a driver writes down, which a new run of the program finds again. */
function keepFiles() {
  // Lies outside the returned function, so files made for a second `line` still hold what was
  // written through the first. Only writing goes through the line, under the name 'file'; reading
  // a path that was never written gives null.
  const kept = new Map<string, string>();
  return (line: Line) => ({
    readFile: async (path: string) => kept.get(path) ?? null,
    writeFile: (path: string, content: string) => line('file', async () => void kept.set(path, content)),
  });
}

const openBy = (driver: PinpadDriver, filename: string) => ({
  ...createSaleTerminal(driver, filename),
  filename,
  /** Compares the totals; answers their slip, where the terminal has such a thing. */
  compare: async () => (await driver.resultsRevise?.())?.receiptData,
});

const folder = mkdtempSync(join(tmpdir(), 'terminals-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));
/**
 * Numbers the files, so that two Sberbank terminals of one run don't count each other's payments.
 */
let books = 0;

/** Three makers' terminals behind their own drivers: each knows an earlier payment in another way. `charged`: in kopecks. */
export const TERMINALS = {
  /** Shows its last slip. */
  async unitodi() {
    const device = await startTerminal();
    const { connection, charged, stop } = device;
    const open = (line: Line) => {
      // The operation's name is inside the JSON body, not in the address. `fetch` is called only
      // within `work`, so the line decides whether the request goes out at all and whether its
      // answer arrives.
      const send = ((url: string, init: RequestInit) => {
        const { operation } = JSON.parse(String(init.body)).request;
        return line(operation, () => fetch(url, init));
      }) as typeof fetch;
      return openBy(new UnitodiDriver(connection, send), 'unitodi');
    };
    return { device, open, charged, stop };
  },

  /** Takes an unconfirmed payment back. */
  async sberbank() {
    const book = join(folder, `sberbank-${books++}.json`);
    const program = join(import.meta.dirname, '../../stand-ins/sberbank/component.mjs');
    // The component runs as a process of its own and is told by its argument which file to use.
    // `charged` reads that file directly and needs no answer from the process.
    const holder = createServerHolder((name) => createComObject(name, () => spawn(process.execPath, [program, book])));
    const { run, release } = createComponent(holder);
    const files = keepFiles();
    const open = (line: Line) => {
      const component = {
        // The first argument names the operation for the line; `release` goes past it.
        run: (...call: Parameters<typeof run>) => line(String(call[0]), () => run(...call)),
        release,
      };
      return openBy(new SberbankDriver(component as never, files(line)), 'sbrf.dll');
    };
    const payments = (): { amount: number; state: string }[] =>
      existsSync(book) ? JSON.parse(readFileSync(book, 'utf8')).payments : [];
    return {
      device: holder,
      open,
      // Money that went back doesn't count: 10000 marked 'returned' beside 5000 in another state
      // gives 5000. Before the file exists the sum is 0.
      charged: () => payments().reduce((sum, { amount, state }) => sum + (state === 'returned' ? 0 : amount), 0),
      stop: async () => release(),
    };
  },

  /** Knows each payment by a number that it gives at once. */
  async kaspi() {
    const device = await startKaspi(certificate);
    const { charged, stop } = device;
    const stored = new Map<string, string>();
    // Node gets a store in memory here before anything is written through `KaspiStorage`; another
    // call of `kaspi` replaces it with an empty one.
    Object.assign(globalThis, {
      localStorage: {
        getItem: (key: string) => stored.get(key) ?? null,
        setItem: (key: string, value: string) => stored.set(key, value),
        removeItem: (key: string) => stored.delete(key),
      },
    });
    const storage = new KaspiStorage();
    storage.setKaspiStoreParams(device.ipAddress, 'Касса');
    const webFetch = createWebFetch();
    const files = keepFiles();
    // The line hears the path without its prefix: '/v2/status' would be 'status'.
    const clientOn = (line: Line) =>
      new KaspiClient(storage, {
        send: ((url: string, init: RequestInit) =>
          line(new URL(url).pathname.replace('/v2/', ''), () =>
            webFetch(url, init as never),
          )) as unknown as typeof fetch,
        protect: async ({ secret }) => secret,
        reveal: async (text) => text,
      });
    // Registers once over a line that lets everything through, so the caller's line hears nothing
    // of it. Later clients share the same `storage`.
    await clientOn((_, work) => work()).registration();
    const open = (line: Line) =>
      openBy(new KaspiDriver(clientOn(line), storage, new KeptRequests(files(line), 'kaspi.json')), 'kaspi');
    return { device, open, charged, stop };
  },
};
