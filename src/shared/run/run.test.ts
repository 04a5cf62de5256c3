/*
 * Checks how a process reads its arguments and environment, and what follows from them: the flags
 * of automated runs, the fixed identifiers, the module loader and the opening of addresses. Most
 * cases pass plain values to the functions. The others replace the global process or the
 * registry's shell, which all tests here share, and put them back at their end.
 */
import { describe, expect, it, vi } from 'vitest';
import { getArgvValue, hasArgvFlag, parseBool, parseNetworkThrottle, parsePositiveNumber } from './arguments.ts';
import { getModuleLoader } from './module-loader.ts';
import { openExternalUrl, registry } from './registry.ts';
import { readTestEnv } from './test-env.ts';

/**
 * Names come in the order of the object's keys, so the expected lists must follow the order in
 * which readTestEnv builds its result.
 */
const trueFlags = (flags: object) =>
  Object.entries(flags)
    .filter(([, on]) => on)
    .map(([name]) => name);

// In production '--uitest' counts only together with '--prerelease'; elsewhere it is enough alone,
// also with a value, as in '--uitest=1'.
it.each([
  { argv: [], isProd: true, flags: [] },
  { argv: ['--uitest'], isProd: true, flags: [] },
  { argv: ['--uitest=1'], isProd: false, flags: ['IS_UI_TEST', 'IS_JAVA_TESTS'] },
  { argv: ['--prerelease', '--uitest'], isProd: true, flags: ['IS_PRERELEASE', 'IS_UI_TEST', 'IS_JAVA_TESTS'] },
  { argv: ['--cucumber-test'], isProd: false, flags: ['IS_UI_TEST', 'IS_CUCUMBER_TESTS'] },
])('$argv, production $isProd: an automated run with $flags', ({ argv, isProd, flags }) => {
  expect(trueFlags(readTestEnv(argv, undefined, isProd))).toEqual(flags);
});

it('gives the fixed identifiers of automated runs in the same order at every start', async () => {
  // The copy gets an environment of its own, so the number set below never reaches the real one.
  vi.stubGlobal('process', { ...process, argv: ['node', 'entry', '--uitest'], env: {} as NodeJS.ProcessEnv });
  const start = async (initial: string) => {
    process.env.INIT_RANDOM_NUMBER = initial;
    // The counter and the test flags are worked out when their modules load, so each start needs
    // fresh modules; the import must come after the reset and the new environment.
    vi.resetModules();
    const { appRandomUUID, generateRRNString } = await import('./ids.ts');
    return [appRandomUUID(), generateRRNString()];
  };
  const first = await start('');
  // The empty text becomes 0 and falls back to 1, so the first identifier is made from 2, just as
  // with '1'. With '10' it is made from 11.
  expect(first).toEqual(['88fcb92e-c9b0-5598-85f1-f1b92d109d6e', expect.stringMatching(/^[0-9a-f]{32}$/)]);
  expect(await start('1')).toEqual(first);
  expect(await start('10')).not.toEqual(first);
  vi.unstubAllGlobals();
});

it('loads modules of the system where there is one', () => {
  expect(getModuleLoader()('node:path')).toHaveProperty('join');
  // A require that the caller hands over goes before the one of the process.
  expect(getModuleLoader({ require: (name) => `own ${name}` })('node:path')).toBe('own node:path');
  vi.stubGlobal('process', undefined);
  // The loader is looked for at the call itself, so it throws before any module is named.
  expect(() => getModuleLoader()).toThrow('недоступен');
  vi.unstubAllGlobals();
});

it('opens web addresses only', () => {
  const opened: string[] = [];
  registry.desktopShell = { openExternal: (url) => opened.push(url), relaunch() {} };
  for (const url of ['https://a.example', 'file:///etc/passwd', 'calc.exe', 'javascript:alert(1)'])
    openExternalUrl(url);
  // The registry outlives this test, so the recording shell must not stay in it.
  registry.desktopShell = undefined;
  expect(opened).toEqual(['https://a.example']);
});

describe('command line and environment', () => {
  it('reads a switch with and without an equals sign', () => {
    expect(getArgvValue(['--a', 'first', '--a=second'], '--a')).toBe('second');
    expect(getArgvValue(['--a', 'first'], '--a')).toBe('first');
    expect(getArgvValue(['--a='], '--a')).toBe('');
    expect(getArgvValue(['--a', '--b'], '--a')).toBeUndefined();
    expect(getArgvValue(['--b', '--a'], '--a')).toBeUndefined();
    expect(getArgvValue(['value'], '--a')).toBeUndefined();
    // '--ab' begins with '--a' but is another switch: only an equal text or one with '=' right
    // after the flag counts.
    expect(['--a', '--a=1', '--ab'].map((argument) => hasArgvFlag([argument], '--a'))).toEqual([true, true, false]);
  });

  it('reads booleans, numbers and speeds', () => {
    // map also passes the index and the array, so these parsers can go in directly only while they
    // take a single parameter.
    expect(['TRUE', 't', 1, 'yes', 'F', '0', '', undefined].map(parseBool)).toEqual([
      ...[true, true, true, true],
      ...[false, false, false, false],
    ]);
    expect(['1.5', '2e3', '0', '-1', 'x', '', undefined].map(parsePositiveNumber)).toEqual([
      ...[1.5, 2000],
      ...[undefined, undefined, undefined, undefined, undefined],
    ]);
    expect(['SLOW_3G', 'fast3g', 'offline', '3g', undefined].map(parseNetworkThrottle)).toEqual([
      ...['slow-3g', 'fast-3g', 'offline'],
      ...[undefined, undefined],
    ]);
  });
});
