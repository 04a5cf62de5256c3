import { build } from '#shared/run/build.ts';
import { maskSecrets } from './mask.ts';

export type LogLevel = 'error' | 'warn' | 'info' | 'debug';

export type LogRecord = {
  level: LogLevel;
  message: string;
  /** The area that speaks, such as "QR_PAYMENT". */
  logger?: string;
  /** Time of the event in milliseconds since 1970. */
  moment?: number;
  [field: string]: unknown;
};

/** A record as the outputs get it: without secrets, of plain values only. */
export type WrittenRecord = LogRecord & { at: number };
export type LogOutput = (record: WrittenRecord) => void;

const LEVELS: readonly LogLevel[] = build.IS_PROD ? ['error', 'warn', 'info'] : ['error', 'warn', 'info', 'debug'];

const printOnConsole: LogOutput = ({ level, message, logger: area, details = [] }) =>
  console[level](area ? `${area}: ${message}` : message, ...(details as unknown[]));

const outputs = new Set<LogOutput>(build.IS_PROD ? [] : [printOnConsole]);

/** Adds an output to this process's log; answers how to take it away. The process's entry does it first of all. */
export function addLogOutput(output: LogOutput) {
  outputs.add(output);
  return () => void outputs.delete(output);
}

function log(record: LogRecord) {
  if (!LEVELS.includes(record.level)) return;
  const written = { at: Date.now(), ...(maskSecrets(record) as LogRecord) };
  for (const output of outputs) output(written);
}

const write = (level: LogLevel, message: string, ...details: unknown[]) =>
  log(details.length > 0 ? { level, message, details } : { level, message });

const writer =
  (level: LogLevel) =>
  (message: string, ...details: unknown[]) =>
    write(level, message, ...details);

/** All levels, for code that expects a logger of the common kind. */
export const baseLogger = {
  info: writer('info'),
  warn: writer('warn'),
  error: writer('error'),
  debug: writer('debug'),
  log: write,
};

const { info, error, debug } = baseLogger;
export const logger = { info, error, debug, log };
export type LoggerWrapper = typeof logger;

/** For a call that is left running on purpose: nobody waits for it, its failure is logged. */
export function runInBackground(promise: Promise<unknown>, what: string) {
  promise.catch((error: unknown) => logger.error(what, error));
}
