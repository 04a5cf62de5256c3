import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { format, subDays } from 'date-fns';
import { expect, it } from 'vitest';
import { listLogPortions, readLogPortion } from './logs.ts';

it('hands out whole lines: of the last days, of a long file its end, none that is still being written', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'logs-'));
  const nameOf = (daysAgo: number) => `app_${format(subDays(new Date(), daysAgo), 'yyyy-MM-dd')}.log`;
  const write = (daysAgo: number, text: string) => writeFileSync(join(folder, nameOf(daysAgo)), text);
  write(5, 'old\n');
  write(1, `lost\n${'я'.repeat(20)}\nпервая\nв\n`);
  write(0, 'сегодня\nhalf');
  writeFileSync(join(folder, 'notes.txt'), 'x\n');

  const portions = await listLogPortions(folder, { maxDays: 3, fileMaxSize: 60, portionSize: 17 });
  const read = await Promise.all(
    portions.map(async (portion) => [portion.file, await readLogPortion(folder, portion)]),
  );
  expect(read).toEqual([
    [nameOf(1), `${'я'.repeat(20)}\n`],
    [nameOf(1), 'первая\nв\n'],
    [nameOf(0), 'сегодня\n'],
  ]);
  await expect(readLogPortion(folder, { file: '../sign-in', start: 0, end: 9 })).rejects.toThrow('Не журнал');
});
