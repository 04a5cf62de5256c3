/**
 * Types for browser.mjs; `findBrowser` gives undefined where no runnable browser is found.
 */
export const OLDEST_BROWSER: number;
export function findBrowser(): string | undefined;
