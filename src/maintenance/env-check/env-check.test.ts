/*
 * Tries out the workstation checks without a Windows: a made-up workstation answers their
 * commands, a temporary folder holds the driver files and the kept configuration, and a stubbed
 * fetch plays the network. The made-up answers go through createWinCommand as bytes of code page
 * 866, so decoding is tested along with parsing. The last test differs from the others, as it
 * starts real child processes from the fixture and stops them again.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { createProcessHost } from '#bus/main/process-host.ts';
import { startWorkerProcess } from '#bus/main/worker-process.ts';
import { delay } from '#shared/utils/retry.ts';
import { createEnvCheckWorkerClient } from './main/bus.ts';
import { createFileCacheEnvCheckServiceConfigProvider } from './worker/config.ts';
import { checkDrivers } from './worker/drivers.ts';
import { checkPrograms } from './worker/programs.ts';
import { checkServices } from './worker/services.ts';
import { createWinCommand } from './worker/win-command.ts';

/**
 * Shared by two tests that keep apart in it: the driver test writes libraries at its top and under
 * atol, the configuration test uses the data subfolder.
 */
const folder = mkdtempSync(join(tmpdir(), 'env-check-'));
afterAll(() => rmSync(folder, { recursive: true }));
afterEach(() => vi.unstubAllGlobals());

/**
 * All 256 bytes decoded in order, so the index of a letter is its byte: "A" stands at 65, the
 * Russian "А" at 128.
 */
const LETTERS = new TextDecoder('ibm866').decode(Uint8Array.from({ length: 256 }, (_, code) => code));
/**
 * Takes only letters that the code page has; for another one indexOf gives -1, which the array
 * would store as 255.
 */
const toWindows = (text: string) => Uint8Array.from(text, (letter) => LETTERS.indexOf(letter));

/** A workstation that answers these commands, and no others. */
const workstation = (answers: Record<string, string>) => {
  // Each command line in the order of the calls, so that a test can also tell what was not run.
  const asked: string[] = [];
  const run = createWinCommand(async (command, args) => {
    const line = [command, ...args].join(' ');
    asked.push(line);
    // A key fits when it occurs anywhere in the command line, and the first fitting one wins, so
    // keys have to be distinctive.
    const answer = Object.entries(answers).find(([name]) => line.includes(name))?.[1];
    // Stands for a command that ended badly; the checks are expected to read it as "not found" and
    // not to fail.
    if (answer === undefined) throw new Error('exit code 1');
    // The zero character and the tail after it go with every answer and must not show up in any
    // result.
    return toWindows(`${answer}\0rest`);
  });
  return { run, asked };
};

// The name "Локальный модуль" is first turned into the key lmsvc, and the status is then asked for
// by that key. RUNNING_FAST is no status that the contract knows, so "odd" counts as missing
// although its query was answered.
test('services are found by either name, in the words of a Russian Windows', async () => {
  const { run, asked } = workstation({
    'query esm': 'Тип: 10  WIN32_OWN_PROCESS\r\nСостояние          : 4  RUNNING\r\n',
    'query odd': 'Состояние : 4  RUNNING_FAST\r\n',
    'GetKeyName Локальный модуль': '[SC] GetServiceKeyName УСПЕХ\r\nИмя  = lmsvc\r\n',
    'query lmsvc': 'STATE : 1  STOPPED',
  });
  // Results carry the names as they were configured, not the keys found for them.
  expect(await checkServices({ esm: ['esm', 'odd'], lm: ['Локальный модуль'], atol: ['/?', 'none'] }, run)).toEqual({
    esm: [
      { name: 'esm', exists: true, status: 'RUNNING' },
      { name: 'odd', exists: false },
    ],
    lm: [{ name: 'Локальный модуль', exists: true, status: 'STOPPED' }],
    atol: [
      { name: '/?', exists: false },
      { name: 'none', exists: false },
    ],
  });
  // The name "/?" would reach the command as a switch, so it has to be turned away before anything
  // runs.
  expect(asked.join()).not.toContain('/?');
});

// Each of the first three rows lets one source answer while the others fail, which shows that one
// sign is enough. In the third, the INFO line and other.exe drop out and leave 12 and 14. The last
// row has a longer display name, "ЕСМ 2", which must not pass for "ЕСМ".
test.each([
  ['listed', { '/s /reg:64': '  DisplayName    REG_SZ    ЕСМ \r\n' }, true, []],
  ['registered', { 'App Paths\\esm.exe': 'x' }, true, []],
  ['running', { tasklist: 'INFO\r\n"ESM.EXE","12","Console"\r\n"other.exe","13"\r\n"esm.exe","14"' }, true, [12, 14]],
  ['not there', { Uninstall: 'DisplayName REG_SZ ЕСМ 2' }, false, []],
])('the program is %s', async (_name, answers, installed, pids) => {
  const { run } = workstation(answers as unknown as Record<string, string>);
  const result = await checkPrograms({ esm: { name: 'есм', executable: 'esm.exe' } }, run);
  expect(result).toEqual({ esm: { installed, pids } });
});

test('drivers tell the processor that they were built for', async () => {
  // The least that getPeArch reads: "MZ" at the start, the header's offset 0x80 at 0x3c, the
  // signature at that offset and the processor's number four bytes later, at 0x84.
  const library = (machine: number) => {
    const file = Buffer.alloc(0x90);
    file.write('MZ');
    file.writeUInt32LE(0x80, 0x3c);
    file.write('PE\0\0', 0x80, 'latin1');
    file.writeUInt16LE(machine, 0x84);
    return file;
  };
  // Other systems take the whole path for a name.
  mkdirSync(join(folder, 'atol\\bin'), { recursive: true });
  // Both folders get a library of the same name but for different processors, so the expected x64
  // proves that bin is searched first.
  writeFileSync(join(folder, 'atol\\bin\\fptr10.dll'), library(0x8664));
  writeFileSync(join(folder, 'atol\\fptr10.dll'), library(0x014c));
  writeFileSync(join(folder, 'scd.dll'), library(0x014c));
  // Lacks the "MZ" mark: the driver still exists, but its processor stays unknown.
  writeFileSync(join(folder, 'DrvFR.dll'), 'text');
  // The key "/f scd.dll" fits only if the missing ending was added to "scd", and the "\2" after
  // the path has to be cut off.
  const { run } = workstation({
    'INSTALL_DIR /reg:64': `    INSTALL_DIR    REG_SZ    ${folder}/atol\r\n`,
    '/f scd.dll': `HKEY\r\n    (Default)    REG_SZ    ${folder}/scd.dll\\2\r\n`,
    '/f DrvFR.dll': `(По умолчанию)    REG_SZ    ${folder}/DrvFR.dll\r\n`,
  });
  expect(await checkDrivers({ poscenter: 'scd', atol10: '..\\..\\fptr10.dll', shtrikh: 'DrvFR.dll' }, run)).toEqual({
    poscenter: { name: 'scd', exists: true, arch: 'x86' },
    atol10: { name: '..\\..\\fptr10.dll', exists: true, arch: 'x64' },
    shtrikh: { name: 'DrvFR.dll', exists: true, arch: 'unknown' },
  });
  // Failed commands still give a full record of three drivers, each marked as missing.
  const none = await checkDrivers({ poscenter: '/x', atol10: 'y', shtrikh: 'z' }, workstation({}).run);
  expect(Object.values(none!).map(({ exists }) => exists)).toEqual([false, false, false]);
});

// The steps build on each other: nothing is kept at first, then a good answer is saved, and the
// later failures have to fall back on it.
test('the last good configuration outlives a broken one and a lost network', async () => {
  const config = {
    services: { esm: ['esm'], lm: [], atol: [] },
    programs: { esm: { name: 'ЕСМ', executable: 'esm.exe' } },
    drivers: { poscenter: 'a', atol10: 'b', shtrikh: 'c' },
  };
  const provider = createFileCacheEnvCheckServiceConfigProvider(() => join(folder, 'data'));
  // Valid JSON of the wrong shape, with a text where a list belongs. Each call makes a new
  // Response because a body can be read only once.
  const answer = vi.fn(async (_url: string) => new Response('{"services":{"esm":"esm"}}'));
  vi.stubGlobal('fetch', answer);
  expect(await provider.getConfig(true)).toBeUndefined();
  answer.mockImplementation(async () => Response.json(config));
  expect(await provider.getConfig(false)).toEqual(config);
  expect(answer.mock.lastCall?.[0]).toMatch(/envcheck-service-config-qa\.json$/);
  answer.mockImplementation(async () => new Response('{"services":{"esm":"esm"}}'));
  expect(await provider.getConfig(true)).toEqual(config);
  answer.mockRejectedValue(new TypeError('fetch failed'));
  expect(await provider.getConfig(true)).toEqual(config);
  const file = join(folder, 'data', 'envcheck-service-config.json');
  // The file has the production name although the good answer came from the QA address, and the
  // broken answer after it left it untouched.
  expect(readFileSync(file, 'utf8')).toBe(JSON.stringify(config, null, 2));
});

test('the worker answers what it has when its time is up, and another takes the place of one that ended', async () => {
  const fixture = fileURLToPath(new URL('./worker/env-check.fixture.ts', import.meta.url));
  const host = createProcessHost(() => startWorkerProcess(fixture, [], ['--import', 'tsx']), 'проверки окружения');
  const client = createEnvCheckWorkerClient(host);
  // Only the country is left: in the fixture the services never finish, the programs fail and the
  // drivers give nothing.
  expect(await client.check()).toEqual({ country: 'RU' });
  const { pid } = await host.getWorker();
  // The expectation is attached before the reset, so the rejection has a handler by the time it
  // comes.
  const lost = expect(client.check()).rejects.toThrow('завершился');
  // Gives the second call time to reach the worker, where the endless services check holds it up.
  await delay(100);
  await host.reset();
  await lost;
  expect((await host.getWorker()).pid).not.toBe(pid);
  // Ends the second process too, which would otherwise outlive the test.
  await host.reset();
}, 60_000);
