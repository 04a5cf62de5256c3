import { execFileSync, spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { zipSync } from 'fflate';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { kopecks } from '#shared/domain/money.ts';
import { createComObject } from '#shell/node/com.ts';
import { createSaleTerminal } from '../sale-terminal.ts';
import { Func } from './codes.ts';
import { createComponent, createServerHolder } from './main/component.ts';
import { createSbrfFiles, dllPathIn } from './main/files.ts';
import { SberbankDriver } from './page/driver.ts';

const program = join(import.meta.dirname, '../../../../stand-ins/sberbank/component.mjs');
const playComponent = () => spawn(process.execPath, [program]);

test('money moves when a payment is confirmed, and comes back when it can’t be', async () => {
  const holder = createServerHolder((name) => createComObject(name, playComponent));
  const component = createComponent(holder);
  const money = async () => JSON.parse(String(await (await holder.server).call('Money')));
  const kept = new Map<string, string>();
  const files = {
    readFile: async (path: string) => kept.get(path) ?? null,
    writeFile: async (path: string, content: string) => void kept.set(path, content),
  };
  const terminal = createSaleTerminal(new SberbankDriver(component as never, files), 'sbrf.dll');
  const request = { id: 'a', sum: kopecks(17_990), direction: 'take' } as const;

  const paid = await terminal.move(request);
  expect(paid).toMatchObject({ kind: 'moved', slip: { referenceNumber: '100000001', receiptData: 'ОПЛАТА\n179.90' } });
  // Its answer was lost: what stood here before the confirmation tells.
  expect(await terminal.ask(request)).toEqual(paid);
  expect(await money()).toEqual({ confirmed: 17_990, pending: 0 });
  await new SberbankDriver(component as never, files).payment({ amount: 5 });
  expect(await terminal.ask({ ...request, id: 'b' })).toMatchObject({ kind: 'refused' });

  const fail = async (func: number, code = 2000) => void (await (await holder.server).call('Fail', func, code));
  const cases = [
    { failing: [Func.Оплата], kind: 'refused', advice: 'средства будут возвращены' },
    { failing: [Func.ПодтвердитьТранзакцию], kind: 'refused', advice: 'средства будут возвращены' },
    { failing: [Func.ПодтвердитьТранзакцию, Func.АварийнаяОтмена], kind: 'unknown', advice: 'через письмо в банк' },
  ];
  for (const { failing, kind, advice } of cases) {
    for (const func of failing) await fail(func);
    expect(await terminal.move(request)).toEqual({ kind, advice: expect.stringContaining(advice) });
  }
  expect(await money()).toEqual({ confirmed: 17_990, pending: 17_990 });
  await fail(Func.Оплата, 99);
  expect(await terminal.move(request)).toMatchObject({
    kind: 'refused',
    advice: expect.stringContaining('не подключён'),
  });

  const origin = paid.kind === 'moved' ? paid.slip : undefined;
  expect(await terminal.move({ ...request, direction: 'give', origin })).toMatchObject({ kind: 'moved' });
  expect((await money()).confirmed).toBe(0);
  expect(holder.server).toBe(holder.server);
  component.release();
  component.release();
});

test('a computer without the component has no pinpad', async () => {
  const component = createComponent(createServerHolder(() => Promise.reject(new Error('Class not registered'))));
  await expect(new SberbankDriver(component as never).testConnection()).rejects.toThrow('не подключён');
});

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'sbrf-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

test('the component’s files are replaced and put back; a bad archive leaves the old ones as they were', async () => {
  const installed = join(folder, 'sc552');
  const archive = join(folder, 'sbrf.zip');
  const files = createSbrfFiles(async () => installed, archive);
  const bytes = (text: string) => new TextEncoder().encode(text);
  mkdirSync(join(installed, 'keys'), { recursive: true });
  writeFileSync(join(installed, 'sbrf.dll'), 'old');
  writeFileSync(join(installed, 'keys', 'key'), 'ours');
  const isUntouched = async () => {
    expect(await files.hasBackup()).toBe(false);
    expect([
      readFileSync(join(installed, 'sbrf.dll'), 'utf8'),
      readFileSync(join(installed, 'keys/key'), 'utf8'),
    ]).toEqual(['old', 'ours']);
  };

  const good = zipSync({ 'sbrf.dll': bytes('new'), 'lang/ru': bytes('да') });
  // The last one fails in the middle: where it wants a folder stands a file.
  const bad = [
    undefined,
    good.slice(0, 40),
    zipSync({ '..\\..\\evil': bytes('x') }),
    zipSync({ 'sbrf.dll': bytes('new'), 'keys/key/x': bytes('x') }),
  ];
  for (const content of bad) {
    if (content) writeFileSync(archive, content);
    await expect(files.update()).rejects.toThrow();
    await isUntouched();
  }
  expect(readdirSync(folder).sort()).toEqual(['sbrf.zip', 'sc552']);

  writeFileSync(archive, good);
  // The copy of the old files fails in the middle.
  execFileSync('mkfifo', [join(installed, 'keys', 'pipe')]);
  await expect(files.update()).rejects.toThrow('FIFO');
  await isUntouched();
  rmSync(join(installed, 'keys', 'pipe'));

  await files.update();
  expect(await files.hasBackup()).toBe(true);
  expect(readFileSync(join(installed, 'sbrf.dll'), 'utf8')).toBe('new');
  await files.restore();
  await isUntouched();
});

test('the library is found in the answer of the registry tool', () => {
  const answer =
    'HKEY_LOCAL_MACHINE\\X\\win32\r\n    (По умолчанию)    REG_SZ    C:\\Программы\\sc552\\sbrf.dll\r\n\r\n';
  expect(dllPathIn(answer)).toBe('C:\\Программы\\sc552\\sbrf.dll');
  expect(dllPathIn(answer.replace('sbrf.dll', 'SBRF.DLL'))).toBeUndefined();
});
