import { type LogLevel, logger } from '#shared/logger/logger.ts';
import type { ShellWindow } from '#shell/node/window.ts';

const LEVELS: Record<string, LogLevel> = { error: 'error', assert: 'error', warning: 'warn', debug: 'debug' };

/** Writes what the page prints on its console into the log. */
export function addRendererLogger(window: ShellWindow) {
  window.on('console', (kind, message) => {
    logger.log({ level: LEVELS[kind] ?? 'info', message, logger: 'RENDERER', moment: Date.now() });
  });
}
