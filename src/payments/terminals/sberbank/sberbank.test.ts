/*
 * Runs the Sberbank driver from the sale's side down to a simulated component in a process of its
 * own, then checks the replacement of the component's files on disk and the reading of a registry
 * answer. Each test has its own temporary folder with the component's book of payments, so the
 * payments are still known after that process crashes. The money tests arm a failure through the
 * component's own server, make a move or ask about one, and compare what the sale hears with what
 * the book says became of the money.
 */
import { execFileSync, spawn } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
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
import { SberbankDriver, sberbankProvider } from './page/driver.ts';

const program = join(import.meta.dirname, '../../../../stand-ins/sberbank/component.mjs');

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'sbrf-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** The terminal of this workstation; `forgets`: its component gives back by itself what it finds unconfirmed. */
function openTerminal({ forgets = false } = {}) {
  const book = join(folder, 'book.json');
  // Every process started in one test opens the same book, so a new one sees the payments of the
  // one that crashed.
  const playComponent = () => spawn(process.execPath, [program, book, ...(forgets ? ['forgets'] : [])]);
  // The holder gets a factory, not a ready object: after a crash it needs a way to start the
  // component again.
  const holder = createServerHolder((name) => createComObject(name, playComponent));
  const component = createComponent(holder);
  // This map lives outside `terminal()`, so a new driver reads what the one before it wrote. That
  // is what makes a new driver equal to a restart of the program.
  const kept = new Map<string, string>();
  const files = {
    readFile: async (path: string) => kept.get(path) ?? null,
    writeFile: async (path: string, content: string) => void kept.set(path, content),
  };
  return {
    component,
    holder,
    /** As after each start of the program. */
    terminal: () => createSaleTerminal(new SberbankDriver(component as never, files), 'sbrf.dll'),
    // The failure is armed in the process that `holder` gives out, the one the driver talks to. It
    // is spent by one call of that function: a number is the code it answers with, 'crash' ends
    // the process.
    fail: async (func: number, how: number | string) => void (await (await holder.server).call('Fail', func, how)),
    // The book comes as JSON text with one state for each charge, in the order they were made.
    payments: async () => JSON.parse(String(await (await holder.server).call('Money'))),
  };
}
/**
 * 17 990 kopecks are the 179.90 printed on the slips below.
 */
const request = { id: 'a', sum: kopecks(17_990), direction: 'take' } as const;

test('money moves when a payment is confirmed, and comes back when it can’t be', async () => {
  const { component, holder, terminal: open, fail, payments } = openTerminal();
  const terminal = open();
  const paid = await terminal.move(request);
  expect(paid).toMatchObject({ kind: 'moved', slip: { referenceNumber: '100000001', receiptData: 'ОПЛАТА\n179.90' } });
  // Its answer was lost: what stood here before the confirmation tells.
  expect(await terminal.ask(request)).toEqual({
    ...paid,
    slip: expect.objectContaining({ referenceNumber: '100000001' }),
  });
  // As after a day of payments: it isn't kept any more.
  expect(await terminal.ask({ ...request, id: 'forgotten' })).toMatchObject({ kind: 'unknown' });
  // One payment and two questions leave one entry: asking charges nothing.
  expect(await payments()).toEqual(['confirmed']);

  const cases = [
    { failing: [Func.Оплата], kind: 'refused', advice: 'средства будут возвращены' },
    { failing: [Func.ПодтвердитьТранзакцию], kind: 'refused', advice: 'средства будут возвращены' },
    { failing: [Func.ПодтвердитьТранзакцию, Func.АварийнаяОтмена], kind: 'unknown', advice: 'через письмо в банк' },
  ];
  // The first case fails at the payment itself and adds nothing to the book. The second is charged
  // but not confirmed, and goes back. In the third the return fails too, so the money stays
  // charged and the sale can only say 'unknown'. With the payment before them that makes three
  // entries for four moves.
  for (const { failing, kind, advice } of cases) {
    for (const func of failing) await fail(func, 2000);
    expect(await terminal.move(request)).toEqual({ kind, advice: expect.stringContaining(advice) });
  }
  expect(await payments()).toEqual(['confirmed', 'returned', 'charged']);
  await fail(Func.Оплата, 99);
  expect(await terminal.move(request)).toMatchObject({
    kind: 'refused',
    advice: expect.stringContaining('не подключён'),
  });

  // The slip of the first payment is what a return refers to, so it is entry 0 that turns from
  // 'confirmed' into 'returned'.
  const origin = paid.kind === 'moved' ? paid.slip : undefined;
  expect(await terminal.move({ ...request, direction: 'give', origin })).toMatchObject({ kind: 'moved' });
  expect((await payments())[0]).toBe('returned');
  // Reading `server` twice must give the same promise, or the failures would be armed in another
  // process than the one that pays.
  expect(holder.server).toBe(holder.server);
  // A second release must pass without an error.
  component.release();
  component.release();
});

test.each([
  // What falls silent once its work is done, and what is known of the money after a restart.
  { silent: Func.Оплата, found: { kind: 'refused' }, money: 'returned' },
  { silent: Func.ПодтвердитьТранзакцию, found: { kind: 'refused' }, money: 'returned' },
  { silent: Func.Оплата, forgets: true, found: { kind: 'unknown', advice: 'ОТМЕНА\n179.90' }, money: 'returned' },
])('a payment whose answer is lost at $silent is $found.kind, and nobody else’s goes back', async (one) => {
  const { component, terminal, fail, payments } = openTerminal(one);
  // A confirmed payment stands in the book before the lost one. It has to stay 'confirmed' at the
  // end, which shows that recovery returns only what it was asked about.
  await terminal().move({ ...request, id: 'before' });
  await fail(one.silent, 'crash');
  const answer = await terminal().move(request);
  // `move` may settle the matter by itself. Only if it can't is a new driver asked, as after a
  // restart, with nothing but the kept files to go by.
  const found = answer.kind === 'unknown' ? await terminal().ask(request) : answer;
  expect(found).toMatchObject(one.found);
  expect(await payments()).toEqual(['confirmed', one.money]);
  component.release();
});

test('a terminal that is away says nothing of what it was asked for before', async () => {
  const { component, terminal, fail, payments } = openTerminal();
  const paid = await terminal().move(request);
  const origin = paid.kind === 'moved' ? paid.slip : undefined;
  const back = { ...request, id: 'back', direction: 'give', origin } as const;
  for (const lost of [back, { ...request, id: 'next' }]) {
    // The crash comes after the work is done, so the book has the return or the charge although no
    // answer came.
    await fail(lost === back ? Func.Возврат : Func.Оплата, 'crash');
    expect(await terminal().move(lost)).toMatchObject({ kind: 'unknown' });
    // With both functions answering 99 there is nothing to judge by, and 'unknown' must not turn
    // into a refusal.
    for (const func of [Func.Suspend, Func.ПоследнийЧек]) await fail(func, 99);
    expect(await terminal().ask(lost)).toMatchObject({ kind: 'unknown' });
    // The cashier goes by the last cheque.
    if (lost === back) expect(await terminal().ask(lost)).toMatchObject({ kind: 'unknown', advice: 'ВОЗВРАТ\n179.90' });
  }
  // The return did take place; the next sale stays 'charged', as nobody could confirm or undo it.
  expect(await payments()).toEqual(['returned', 'charged']);
  component.release();
});

test('a computer without the component has no pinpad', async () => {
  const component = createComponent(createServerHolder(() => Promise.reject(new Error('Class not registered'))));
  await expect(new SberbankDriver(component as never).testConnection()).rejects.toThrow('не видит терминал');
  // A terminal at this computer has no address.
  expect(sberbankProvider.driver()).toBeInstanceOf(SberbankDriver);
});

test('the component’s files are replaced and put back; a bad archive leaves the old ones as they were', async () => {
  const installed = join(folder, 'sc552');
  const archive = join(folder, 'sbrf.zip');
  // Both places are looked up through functions, so the archive can appear after `files` is made.
  const files = createSbrfFiles(
    async () => installed,
    () => (existsSync(archive) ? archive : undefined),
  );
  const bytes = (text: string) => new TextEncoder().encode(text);
  mkdirSync(join(installed, 'keys'), { recursive: true });
  writeFileSync(join(installed, 'sbrf.dll'), 'old');
  writeFileSync(join(installed, 'keys', 'key'), 'ours');
  // Untouched means both old contents are in place and no backup is left to restore from.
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
  expect(await files.isReplaceable()).toBe(false);
  // The case without an archive has to come first: later ones leave a file behind them.
  for (const content of bad) {
    if (content) writeFileSync(archive, content);
    await expect(files.update()).rejects.toThrow();
    await isUntouched();
  }
  // After four failures no half-unpacked copy or backup lies beside the folder.
  expect(readdirSync(folder).sort()).toEqual(['sbrf.zip', 'sc552']);

  writeFileSync(archive, good);
  expect(await files.isReplaceable()).toBe(true);
  // The copy of the old files fails in the middle. Windows has no such files.
  if (process.platform !== 'win32') {
    // A named pipe can't be copied as a file, so the update stops while it saves the old files,
    // before any new one is put in place.
    execFileSync('mkfifo', [join(installed, 'keys', 'pipe')]);
    await expect(files.update()).rejects.toThrow('FIFO');
    await isUntouched();
    rmSync(join(installed, 'keys', 'pipe'));
  }

  await files.update();
  expect(await files.hasBackup()).toBe(true);
  expect(readFileSync(join(installed, 'sbrf.dll'), 'utf8')).toBe('new');
  // Restoring uses up the backup: `isUntouched` expects `hasBackup` to be false again.
  await files.restore();
  await isUntouched();
});

test('the library is found in the answer of the registry tool', () => {
  const answer =
    'HKEY_LOCAL_MACHINE\\X\\win32\r\n    (По умолчанию)    REG_SZ    C:\\Программы\\sc552\\sbrf.dll\r\n\r\n';
  expect(dllPathIn(answer)).toBe('C:\\Программы\\sc552\\sbrf.dll');
  // The file name is matched with its case, so the same path in capitals finds nothing.
  expect(dllPathIn(answer.replace('sbrf.dll', 'SBRF.DLL'))).toBeUndefined();
});
