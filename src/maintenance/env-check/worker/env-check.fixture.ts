import { registerEnvCheckWorkerBus } from './serve.ts';

// A test speaks for itself.
for (const level of ['debug', 'info', 'error'] as const) console[level] = () => {};

/** A workstation with Windows, of which three checks fail, one by never ending. */
registerEnvCheckWorkerBus(
  { getConfig: async () => ({ services: {}, programs: {}, drivers: {} }) as never },
  {
    isWindows: true,
    isProd: true,
    checkCountry: async () => 'RU',
    checkServices: () => new Promise(() => {}),
    async checkPrograms() {
      throw new Error('no list');
    },
    checkDrivers: async () => undefined,
  },
);
