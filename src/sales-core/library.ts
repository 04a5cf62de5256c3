import type { Bridge } from '#page/bridge.ts';

/** What the page hands over, by its global names. */
export const library = globalThis as unknown as Bridge;
