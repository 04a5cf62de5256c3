/*
 * Answers the page's calls to the pinpad component and its files over the window bus. Functions
 * run through one shared component, which is released before its files are replaced or put back.
 */
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { SBERBANK_BUS_CHANNEL } from '../bus.ts';
import { createComponent, SBRFSRVServer } from './component.ts';
import { sbrfFiles } from './files.ts';

/**
 * Its queue keeps functions from overlapping; a second component would have a queue of its own.
 */
const component = createComponent(SBRFSRVServer);

export const sberbankBus = createBus(
  SBERBANK_BUS_CHANNEL,
  {
    run: (func, values) => component.run(func, values),
    release: () => component.release(),
    isReplaceable: () => sbrfFiles.isReplaceable(),
    hasBackup: () => sbrfFiles.hasBackup(),
    // A library that is loaded can't be replaced.
    async update() {
      component.release();
      await sbrfFiles.update();
    },
    async restore() {
      component.release();
      await sbrfFiles.restore();
    },
  },
  createWindowTransport(),
  { serializeErrors: true },
);
