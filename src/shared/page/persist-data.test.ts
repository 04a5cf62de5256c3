/*
 * Runs `load` against a map that stands in for the disk, and checks both what the caller gets and
 * what the file holds afterwards. In each row `file` is the content before the call, with null for
 * no file.
 */
import { expect, it, vi } from 'vitest';
import { createPersistData } from './persist-data.ts';

// The module under test builds its shared instance on import but touches the client only when
// called, so an empty object is enough.
vi.mock('#shared/page/bus-clients.ts', () => ({ persistDataBusClient: {} }));

const named = (name: string) => Object.assign(new Error(name), { name });
const answer = async () => ({ fresh: true });
const fails = (name: string) => () => Promise.reject(named(name));

it.each([
  { when: 'the request succeeds', request: answer, file: null, gives: { fresh: true } },
  { when: 'it fails', request: fails('Error'), file: '{"old":1}', gives: { old: 1 } },
  { when: 'it fails without a file', request: fails('Error'), file: null, gives: null },
  { when: 'it fails with a broken file', request: fails('Error'), file: '{"old', gives: null },
  { when: 'it runs out of time', request: fails('TimeoutError'), file: '{"old":1}', rejects: 'TimeoutError' },
  { when: 'the caller has given up', request: answer, file: '{"old":1}', aborted: true, rejects: 'AbortError' },
])('when $when: $gives $rejects', async ({ request, file, gives, rejects, aborted }) => {
  const files = new Map([['a/flags.json', file]]);
  const data = createPersistData({
    readFile: async (path) => files.get(path) ?? null,
    writeFile: async (path, content) => void files.set(path, content),
  });
  const load = data.load('a/flags', request, { signal: aborted ? AbortSignal.abort() : undefined });
  if (rejects) await expect(load).rejects.toMatchObject({ name: rejects });
  else expect(await load).toEqual(gives);
  // Only a fresh answer rewrites the file, indented by two spaces; after any failure even a broken
  // copy stays as it was.
  expect(files.get('a/flags.json')).toBe(gives && 'fresh' in gives ? '{\n  "fresh": true\n}' : file);
});
