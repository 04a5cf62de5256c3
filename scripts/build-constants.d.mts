export function buildConstants(env?: Record<string, string | undefined>): Record<string, string>;
