/*
 * Splits log files into byte ranges that end where a line ends, and reads one such range back as
 * UTF-8 text. The list comes first; each range in it carries the file name, start and end that the
 * later read needs, so nothing is remembered between the two calls.
 */
import { open, readdir, readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { format, subDays } from 'date-fns';
import { createBus } from '#bus/core.ts';
import { createWindowTransport } from '#bus/main/window.ts';
import { LOG_FILES_BUS_CHANNEL, type LogPortion } from '#shared/logger/log-files.ts';
import { LOG_FILE_NAME } from '#shared/logger/main/log-file.ts';
import { getUserdataPath } from '#shared/run/registry.ts';
import { Settings } from './settings.ts';

const LINE_END = 10;

type Limits = {
  maxDays: number;
  /** Bytes; of a longer file its last lines go. */
  fileMaxSize: number;
  /** Bytes of one portion; a line that is longer goes whole. */
  portionSize: number;
};

/** Cuts the logs of the last days into portions of whole lines. */
export async function listLogPortions(folder: string, limits: Limits): Promise<LogPortion[]> {
  // With the year first, names compared as text stand in order of time, so this one serves as the
  // lower bound.
  const oldest = `app_${format(subDays(new Date(), limits.maxDays), 'yyyy-MM-dd')}.log`;
  const files = (await readdir(folder)).filter((file) => LOG_FILE_NAME.test(file) && file >= oldest).sort();
  const portions: LogPortion[] = [];
  for (const file of files) {
    const bytes = await readFile(join(folder, file));
    const surplus = bytes.length - limits.fileMaxSize;
    // With 100 bytes and a limit of 60 the surplus is 40. The search begins at byte 39: if a line
    // ends there, the text from 40 on fits exactly and none of it is lost.
    let start = surplus > 0 ? bytes.indexOf(LINE_END, surplus - 1) + 1 : 0;
    // A line that is being written goes next time.
    const whole = bytes.lastIndexOf(LINE_END) + 1;
    while (start < whole) {
      // With a portion size of 10 and line ends at 8 and 30, the search back from byte 9 finds 8:
      // the portion is 0 to 9. From 9 it finds only 8 again, before the start, so the long line
      // goes whole, 9 to 31.
      const last = bytes.lastIndexOf(LINE_END, start + limits.portionSize - 1);
      const end = (last >= start ? last : bytes.indexOf(LINE_END, start)) + 1;
      portions.push({ file, start, end });
      start = end;
    }
  }
  return portions;
}

export async function readLogPortion(folder: string, { file, start, end }: LogPortion): Promise<string> {
  if (!LOG_FILE_NAME.test(file)) throw new Error(`Не журнал кассы: ${basename(file)}`);
  const log = await open(join(folder, file));
  try {
    const { buffer } = await log.read(Buffer.alloc(end - start), 0, end - start, start);
    return buffer.toString('utf8');
  } finally {
    await log.close();
  }
}

const folder = () => join(getUserdataPath(), 'logs');

export const logFilesBus = createBus(
  LOG_FILES_BUS_CHANNEL,
  {
    listPortions() {
      const { logMaxDays: maxDays, logFileMaxSize: fileMaxSize, logChunkSize } = Settings.get;
      return listLogPortions(folder(), { maxDays, fileMaxSize, portionSize: logChunkSize * 1024 });
    },
    readPortion: (portion) => readLogPortion(folder(), portion),
  },
  createWindowTransport(),
);
