import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { afterAll } from 'vitest';
import type { RegisterConnection } from '#fiscal/page/connection.ts';
import { createFrDriverManager } from '#sales-core/till/register/fr-driver-manager.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import { PlayedRegister } from '../../stand-ins/native/register.ts';
import { startVikiService } from '../../stand-ins/viki/service.ts';
import { newFolder, playRegisters } from '../register.ts';
import { host, thread } from './line.ts';

/**
 * The worker gets this prefix through its environment, and `native` adds the library's name to it,
 * so both use the same file.
 */
const memory = join(newFolder(), 'memory');
// The host looks up `thread.start` at each start, so this replacement works if it is made before
// the first call. It needs a built `dist/frWorker.js`.
thread.start = (workerData) =>
  new Worker(join(import.meta.dirname, '../../dist/frWorker.js'), {
    workerData,
    env: { ...process.env, ...playRegisters(memory) },
    stdout: true,
    stderr: true,
  });
const viki = await startVikiService();
afterAll(async () => {
  await host.terminateWorker();
  await viki.stop();
});

function native(vendor: string, library: string) {
  const register = new PlayedRegister(`${memory}-${library}.json`);
  const connection: RegisterConnection = { way: 'port', port: 'COM3', speed: '115200' };
  return {
    register,
    // A function, so each call reads what has been printed by then.
    paper: () => register.memory.paper,
    address: { vendor, connection, libpaths: [`/opt/${library}`] },
  };
}

/** The makers' fiscal registers, played behind their own libraries: what they have printed, and where each is found. */
export const makers = {
  atol10: native('atol10', 'libfptr10'),
  atol: native('atol', 'libfptr'),
  pirit: native('pirit', 'PiritLib'),
  viki: {
    control: viki.control,
    paper: () => viki.printer.paper,
    address: { vendor: 'viki', connection: { address: '127.0.0.1', port: viki.port, config: {} }, libpaths: [] },
  },
};

/** As the page speaks to the register that it has connected. */
export function createManager() {
  const settings: { fr?: FiscalRegisterInfo } = {};
  const settingsManager = {
    loadLocalSettings: () => settings,
    // An undefined `fr` overwrites the old one, which is how a register is forgotten. The object
    // stays the same, so the next `loadLocalSettings` sees the change.
    updateFr: async (fr: FiscalRegisterInfo | undefined) => void Object.assign(settings, { fr }),
  } as unknown as Parameters<typeof createFrDriverManager>[0];
  return createFrDriverManager(settingsManager, async () => {});
}
