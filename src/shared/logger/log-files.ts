import type { Channel } from '#bus/contract.ts';

/** Whole lines of one day's log, from a byte to a byte. */
export type LogPortion = { file: string; start: number; end: number };

export interface LogFilesOperations {
  /** What the logs hold at this moment, the oldest first: what is written while they are read doesn't count. */
  listPortions(): LogPortion[];
  readPortion(portion: LogPortion): string;
}

export const LOG_FILES_BUS_CHANNEL: Channel<LogFilesOperations> = 'logFilesBus';
