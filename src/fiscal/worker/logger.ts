import { type LogLevel, logger } from '#shared/logger/logger.ts';

const WRITTEN_LEVELS = {
  debug: 'debug',
  info: 'info',
  warn: 'warn',
  error: 'error',
  fatal: 'error',
  trace: 'debug',
} as const satisfies Record<string, LogLevel>;
export type FRLogLevel = keyof typeof WRITTEN_LEVELS;

/** Writes each line under the name of the register's family. */
export class FRLogger {
  readonly name: string;

  constructor(name: string) {
    this.name = name;
  }

  /** The shared log knows four levels: the two others keep their word in the field `severity`. */
  log(level: FRLogLevel, message: string): void {
    const written = WRITTEN_LEVELS[level];
    const severity = written === level ? undefined : level;
    logger.log({ level: written, message, logger: this.name, moment: Date.now(), ...(severity && { severity }) });
  }

  debug = (message: string) => this.log('debug', message);
  info = (message: string) => this.log('info', message);
  warn = (message: string) => this.log('warn', message);
  error = (message: string) => this.log('error', message);
  fatal = (message: string) => this.log('fatal', message);
  trace = (message: string) => this.log('trace', message);
}
