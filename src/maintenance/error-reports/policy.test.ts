import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { DravikError, ErrorMessage } from '#api/errors.ts';
import { identify } from './identify.ts';
import { legacyErrors, prepareLegacyErrorEvent } from './legacy-errors.ts';
import { readOrCreateInstallationId } from './main/installation.ts';
import { reportException, trackOperation } from './policy.ts';
import { startErrorReports } from './reporter.ts';

const post = vi.fn(async (_address: string, _request: { body: string }) => {
  throw new Error('away');
});
const start = (address: string | undefined) =>
  startErrorReports({ process: 'worker', getAddress: () => address, post });
afterEach(() => {
  startErrorReports(undefined);
  post.mockClear();
});

it('reports a failed command once, with its operation, and fails as without it', async () => {
  start('http://reports');
  const failure = new TypeError('Анна +79001234567');
  const fail = () => Promise.reject(failure);
  await expect(trackOperation('fr_command', 'receipt', fail, crypto.randomUUID())).rejects.toBe(failure);
  expect(await trackOperation('fr_command', 'receipt', async () => 5, crypto.randomUUID())).toBe(5);
  expect(post).toHaveBeenCalledOnce();
  const [address, { body }] = post.mock.lastCall!;
  expect(address).toBe('http://reports');
  expect(JSON.parse(body)).toMatchObject({
    tags: { operation: 'fr_command', area: 'fr', process: 'worker' },
    exception: { values: [{ type: 'TypeError', stacktrace: { frames: expect.any(Array) } }] },
    breadcrumbs: [{ data: { phase: 'start' } }, { data: { phase: 'end', outcome: 'error' } }],
  });
  expect(JSON.parse(body).exception.values[0].stacktrace.frames.at(-1).filename).toBe('policy.test.ts');
});

it('fails as without it even when the error can be told to nobody', async () => {
  start('http://reports');
  const odd = Object.assign(new Error('x'), { name: 'UmbrellaException', exceptions: 5 });
  await expect(trackOperation('fr_command', 'receipt', () => Promise.reject(odd), 'id')).rejects.toBe(odd);
});

it('keeps quiet without an address, about an outage, and when errors come in a flood', () => {
  start(undefined);
  reportException(new Error('x'));
  start('http://reports');
  reportException(DravikError.fromString(ErrorMessage.NetworkError));
  expect(post).not.toHaveBeenCalled();
  for (let times = 0; times < 100; times++) reportException(new Error('x'));
  expect(post.mock.calls.length).toBeLessThan(30);
});

it('knows errors by their exact class, and the causes of several', () => {
  class Own extends TypeError {}
  const umbrella = (...exceptions: unknown[]) => Object.assign(new Error(), { name: 'UmbrellaException', exceptions });
  expect(identify(umbrella(umbrella(new RangeError()), new Own(), null))).toEqual({
    type: 'UmbrellaException',
    causes: [
      { type: 'UmbrellaException', causes: [{ type: 'RangeError' }] },
      { type: 'UnknownError' },
      { type: 'UnknownError' },
    ],
  });
  expect(identify(new RangeError(), 5)).toEqual({ type: 'UnknownError' });
  expect(identify(new DOMException('', 'AbortError'))).toEqual({ type: 'AbortError' });
});

it("takes a foreign core's own list of exceptions, while it can be had", () => {
  const mechanism = { type: 'generic' };
  const event = { platform: 'javascript', exception: { values: [{ type: 'Error', mechanism }] } };
  const hint = { originalException: new Error() };
  legacyErrors.serializer = () => ({ values: [{ type: 'A', mechanism: { type: 'own' } }, { type: 'B' }] });
  expect(prepareLegacyErrorEvent(event, {})).toBe(event);
  expect(prepareLegacyErrorEvent(event, hint).exception).toEqual({
    values: [
      { type: 'A', mechanism },
      { type: 'B', mechanism },
    ],
  });
  legacyErrors.serializer = () => {
    throw new Error();
  };
  expect(prepareLegacyErrorEvent(event, hint)).toBe(event);
  legacyErrors.serializer = undefined;
});

it('keeps the random name of a workstation', () => {
  const folder = mkdtempSync(join(tmpdir(), 'installation-'));
  const file = join(folder, 'report-installation-id');
  const id = readOrCreateInstallationId(folder);
  writeFileSync(file, `${id}\n`);
  expect(readOrCreateInstallationId(folder)).toBe(id);
  writeFileSync(file, id.toUpperCase().replace(/^\d+/, 'A'));
  const next = readOrCreateInstallationId(folder);
  expect(next).not.toBe(id);
  expect(readFileSync(file, 'utf8')).toBe(next);
});
