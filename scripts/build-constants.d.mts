/**
 * Types for build-constants.mjs; each value is JSON text, quotes included.
 */
export function buildConstants(): Record<string, string>;
