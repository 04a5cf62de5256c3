import { closeSync, mkdirSync, openSync, readdirSync, unlinkSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { getUserdataPath } from '#shared/run/registry.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { addLogOutput, type LogOutput, type WrittenRecord } from '../logger.ts';

const KEPT_FILES = 7;
export const LOG_FILE_NAME = /^app_\d{4}-\d\d-\d\d\.log$/;

/** The time by this workstation's clock. */
const localTime = (at: Date | number) => {
  const moment = new Date(at);
  return new Date(moment.getTime() - moment.getTimezoneOffset() * 60_000).toISOString().slice(0, -1);
};

/** A log of one file a day, to which several processes append at once; answers the writer and its end. */
export function openLogFolder(folder: string) {
  let openedName = '';
  let file: number | undefined;

  function close() {
    if (file !== undefined) closeSync(file);
    file = undefined;
    openedName = '';
  }

  function openFor(name: string) {
    close();
    mkdirSync(folder, { recursive: true });
    file = openSync(join(folder, name), 'a');
    openedName = name;
    const names = readdirSync(folder)
      .filter((entry) => LOG_FILE_NAME.test(entry))
      .sort();
    // Days to come were written by a wrong clock: they push out no others, least of all this one.
    const today = names.indexOf(name) + 1;
    const old = [names.slice(0, today), names.slice(today)].flatMap((days) => days.slice(0, -KEPT_FILES));
    for (const entry of old) {
      try {
        unlinkSync(join(folder, entry));
      } catch {
        // Another process has cleaned up at the same moment, or somebody reads it: then it goes next time.
      }
    }
    return file;
  }

  function write({ at, ...record }: WrittenRecord) {
    const time = localTime(at);
    const name = `app_${time.slice(0, 10)}.log`;
    const line = `${JSON.stringify({ at: time, ...record })}\n`;
    try {
      // One write a record: the system appends it whole, whoever else writes.
      writeSync(name === openedName && file !== undefined ? file : openFor(name), line);
    } catch {
      // A full disk must not stop a sale; the next record tries again.
      close();
    }
  }
  return { write, close };
}

/** Sends this process's log to the day's file in the user-data folder; answers the way for the page's records. */
export function writeLogToFile(): LogOutput {
  if (testEnv.IS_UNIT_TEST) return () => {};
  const { write } = openLogFolder(join(getUserdataPath(), 'logs'));
  addLogOutput(write);
  return write;
}
