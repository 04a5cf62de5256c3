/*
 * Follows log records from the logger through masking to its outputs: the console, the page's
 * sender and the day files. Most cases listen through a temporary output or a console spy. The
 * file cases write into a temporary folder, the last one from two real processes, since only these
 * can show that appended lines don't mix.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, it, vi } from 'vitest';
import { addLogOutput, logger, runInBackground, type WrittenRecord } from './logger.ts';
import { openLogFolder } from './main/log-file.ts';
import { sendLog } from './page/send-log.ts';

const folder = mkdtempSync(join(tmpdir(), 'log-'));
afterAll(() => rmSync(folder, { recursive: true }));
afterEach(() => vi.restoreAllMocks());

/**
 * Collects what is logged while speak runs. The output is taken away right after, so records of
 * later, asynchronous work are missed.
 */
function heard(speak: () => void) {
  const records: WrittenRecord[] = [];
  const stop = addLogOutput((record) => records.push(record));
  speak();
  stop();
  return records;
}

it('keeps secrets out, however deep and in whatever text they stand', () => {
  const loop: Record<string, unknown> = { password: 'S3CRET' };
  // The record leads back to itself; masking must cut the circle, or JSON.stringify below would
  // throw.
  loop.itself = loop;
  const records = heard(() => {
    logger.info('call', { request: { account: { password: 'S3CRET', user: 'anna' } } }, loop);
    // The secret stands in the message, in the stack that repeats it and in a field of the error's
    // own.
    logger.error('failed', Object.assign(new Error('no answer for token=S3CRET'), { authToken: 'S3CRET' }));
    logger.log({ level: 'info', message: '{"login":"anna","password":"S3CRET","tokenEPOS" : "S3CRET"}' });
    // String.raw keeps the backslashes, as in JSON quoted inside JSON. The masked value must end
    // before the next backslash, so that the sum after it survives.
    logger.debug(String.raw`body "{\"password\":\"S3CRET\",\"sum\":1}"`, {
      headers: { Authorization: 'Basic S3CRETxx' },
    });
    logger.debug('Authorization: Basic S3CRETxx');
    // The name holds a secret word, but a number followed by ms is a duration and stays.
    logger.info('[auth] credentials_checked=12ms');
    logger.debug('receipt', { counterparty: { emailOrPhone: 'S3CRET' } }, '{"phone_email":"S3CRET"}');
    logger.debug('{"localModuleSettings":{"auth":"S3CRET","url":"local"}}');
    // A bearer value is masked from eight characters on, which this one just has. The Map is
    // copied as a list of pairs, and the auth field inside is still found by its name.
    logger.debug('sent with Bearer S3CRETxx', new Map([['localModuleSettings', { auth: 'S3CRET', url: 'local' }]]));
  });
  const text = JSON.stringify(records);
  expect(text).not.toContain('S3CRET');
  // Masking must not swallow the harmless neighbours of a secret.
  for (const kept of ['anna', 'checked=12ms', 'no answer', 'log', 'local', String.raw`\"sum`])
    expect(text).toContain(kept);
});

it('keeps an error as its name, message and stack, and drops a level that it does not know', () => {
  const [record, ...others] = heard(() => {
    logger.error('payment', new TypeError('refused', { cause: 'no paper' }));
    // The cast gets an unknown level past the types; at run time the record must reach no output.
    logger.log({ level: 'verbose' as 'info', message: 'x' });
  });
  expect(record).toMatchObject({ level: 'error', message: 'payment', at: expect.any(Number) });
  expect(record?.details).toEqual([
    { name: 'TypeError', message: 'refused', stack: expect.stringContaining('refused'), cause: 'no paper' },
  ]);
  expect(others).toEqual([]);
});

it('keeps every field of an answer as a field, whatever its name', () => {
  // JSON.parse makes __proto__ an ordinary own field. A copy that assigned it would set the
  // prototype instead, and the field would be gone from the text.
  const answer = '{"__proto__":{"x":1}}';
  expect(JSON.stringify(heard(() => logger.info('PBF SALE', JSON.parse(answer)))[0]?.details)).toBe(`[${answer}]`);
});

it('prints the area before the message', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  logger.log({ level: 'warn', logger: 'QR_PAYMENT', message: 'x' });
  expect(warn).toHaveBeenCalledExactlyOnceWith('QR_PAYMENT: x');
});

it('logs the failure of a call that nobody waits for', async () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  runInBackground(Promise.reject(new Error('gone')), 'resend');
  // The rejection is handled in a later microtask, so the call can't be expected at once.
  await vi.waitFor(() => expect(error).toHaveBeenCalledWith('resend', expect.objectContaining({ message: 'gone' })));
});

it("sends the page's records in lists, in order", async () => {
  const lists: string[][] = [];
  const stop = sendLog((records) => lists.push(records.map(({ message }) => message)));
  logger.debug('a');
  logger.debug('b');
  // The sender's microtask was queued by 'a', so it runs before the test goes on: 'a' and 'b'
  // leave together and 'c' opens a new list.
  await Promise.resolve();
  logger.debug('c');
  await Promise.resolve();
  stop();
  expect(lists).toEqual([['a', 'b'], ['c']]);
});

it('begins a file each day and keeps seven', () => {
  const days = join(folder, 'days');
  mkdirSync(days);
  writeFileSync(join(days, 'note.txt'), '');
  const { write, close } = openLogFolder(days);
  // Month 4 is May, counted from 0. The dates are local, as are the file names.
  for (let day = 1; day <= 9; day++) write({ at: new Date(2024, 4, day).getTime(), level: 'info', message: 'x' });
  // Days 1 and 2 have been pushed out; note.txt stays because its name is not that of a log.
  const kept = [3, 4, 5, 6, 7, 8, 9].map((day) => `app_2024-05-0${day}.log`);
  expect(readdirSync(days)).toEqual([...kept, 'note.txt']);
  // The clock was wrong, and is set right.
  write({ at: new Date(2024, 4, 1).getTime(), level: 'info', message: 'x' });
  close();
  // Days up to the current one and days after it are counted apart: one and seven, so none of the
  // eight files goes.
  expect(readdirSync(days)).toEqual(['app_2024-05-01.log', ...kept, 'note.txt']);
});

it('keeps lines whole while two processes write', async () => {
  const shared = join(folder, 'shared');
  const module = JSON.stringify(new URL('./main/log-file.ts', import.meta.url));
  // Messages grow from empty to 4990 letters, so that long appends of both processes overlap.
  const script = `import {openLogFolder} from ${module};
    const {write} = openLogFolder(${JSON.stringify(shared)});
    for (let i = 0; i < 500; i++) write({at: Date.now(), level: 'info', message: process.argv.at(-1).repeat(10 * i)});`;
  const writers = ['a', 'b'].map((letter) =>
    spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', script, '--', letter], {
      stdio: 'inherit',
    }),
  );
  await Promise.all(writers.map((writer) => once(writer, 'exit')));
  // Reads every file in the folder, for a run across midnight leaves two.
  const lines = readdirSync(shared).flatMap((name) => readFileSync(join(shared, name), 'utf8').trimEnd().split('\n'));
  expect(lines).toHaveLength(1000);
  // A torn line would fail to parse, and a mixed one would hold both letters. The empty first
  // message passes too.
  for (const line of lines) expect(JSON.parse(line).message).toMatch(/^(a*|b*)$/);
});
