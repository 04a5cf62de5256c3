import { MassaK } from './massa-k.ts';
import { registerScalesWorkerBus } from './serve.ts';

// A test speaks for itself.
for (const level of ['debug', 'info', 'error'] as const) console[level] = () => {};

/** Ports of the maker's driver: on COM3 stand the scales, on COM4 a driver that hangs, on COM5 one that dies. */
let reading = 0;
let result = { code: 0, description: '' };

registerScalesWorkerBus(
  new MassaK(async () => ({
    version: '1.0',
    async open(port) {
      if (port === 'COM4') for (;;);
      if (port === 'COM5') process.exit(3);
      result = port === 'COM3' ? { code: 0, description: '' } : { code: -1, description: `${port} занят` };
    },
    async readWeight() {
      reading = 353;
    },
    weight: async () => reading,
    async close() {},
    result: async () => result,
  })),
);
