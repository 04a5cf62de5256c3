import { beforeEach, expect, test, vi } from 'vitest';
import type { PageRequest, Send } from '#shell/page/fetch.ts';
import { createPlayer, createRecorder, toArchive } from './archive.ts';
import { type Handler, ServiceWorkerMocks } from './layer.ts';

const shell = vi.hoisted(() => ({
  layer: undefined as undefined | ((request: object, next: Send) => Promise<Response>),
}));
vi.mock('#shell/page/fetch.ts', () => ({
  layUnderRequests(layer: typeof shell.layer) {
    shell.layer = layer;
    return () => {};
  },
}));

const ROOT = 'https://shop.example/api';
let mocks: ServiceWorkerMocks;

const request = (method: string, url: string, body?: object): PageRequest => ({
  method,
  url,
  headers: new Headers({ Authorization: 'Bearer abc' }),
  signal: new AbortController().signal,
  body: body ? new TextEncoder().encode(JSON.stringify(body)) : null,
});
const network: Send = async ({ url }) => Response.json({ from: 'network', url }, { headers: { 'x-region': 'ru' } });
const ask = async (method: string, url: string) => (await shell.layer!(request(method, url), network)).json();

/** Tells in the answer that it has run. */
const say =
  (word: string): Handler =>
  (_, response) => {
    response.body = { ...(response.body as object), [word]: true };
  };

beforeEach(async () => {
  mocks = new ServiceWorkerMocks(ROOT);
  await mocks.init();
});

test.each([
  ['giftcard', 'GET', 'giftcard?name=7', true],
  ['giftcard?name=5', 'GET', 'giftcard?name=7', true],
  ['giftcard/', 'GET', 'giftcard', true],
  ['giftcard', 'POST', 'giftcard', false],
  ['giftcard', 'GET', 'giftcards', false],
  ['giftcard', 'GET', 'giftcard/7', false],
  ['status/*path', 'GET', 'status/a/b', true],
  ['status/*path', 'GET', 'statuses/a', false],
])('a handler for GET %s and %s %s', async (path, method, asked, isMet) => {
  mocks.intercept('get', `${ROOT}/${path}`, say('mock'));
  expect(await ask(method, `${ROOT}/${asked}`)).toMatchObject(isMet ? { mock: true } : { from: 'network' });
  expect(await ask(method, `https://other.example/api/${asked}`)).toMatchObject({ from: 'network' });
});

test('handlers run in their order, each on what the one before has left, and some only once', async () => {
  const url = `${ROOT}/shop`;
  const remove = mocks.beforeResponse('get', url, say('first'));
  mocks.beforeResponse('get', url, say('once'), true);
  mocks.beforeResponse('get', url, (_, response) => {
    response.body = Object.keys(response.body as object);
  });
  expect(await ask('GET', url)).toEqual(['from', 'url', 'first', 'once']);
  expect(await ask('GET', url)).toEqual(['from', 'url', 'first']);
  remove();
  mocks.interceptPath('get', '/api/shop', say('answer'), true);
  expect(await ask('GET', url)).toEqual(['answer']);
  expect(await ask('GET', url)).toEqual(['from', 'url']);
});

test('a recording answers in its order, and holds neither passwords nor tokens', async () => {
  const recorder = createRecorder();
  let count = 0;
  const service: Send = async () => Response.json({ count: ++count, token: 'abc' }, { status: 201 });
  const signIn = request('POST', `${ROOT}/signin?token=abc`, { password: 'abc' });
  for (let turn = 0; turn < 2; turn++) await recorder.send(signIn, service);
  const picture = new Uint8Array([255, 216, 0]);
  await recorder.send(request('GET', `${ROOT}/picture`), async () => new Response(picture));

  const text = JSON.stringify(toArchive(recorder.entries));
  expect(text).not.toContain('abc');
  const play = createPlayer(JSON.parse(text));
  const played = [play(signIn), play(signIn), play(signIn)];
  expect(await Promise.all(played.map(async (answer) => (await answer.json()).count))).toEqual([1, 2, 2]);
  expect(played[0]!.status).toBe(201);
  expect(new Uint8Array(await play(request('GET', `${ROOT}/picture`)).arrayBuffer())).toEqual(picture);
  expect(() => play(request('GET', `${ROOT}/other`))).toThrow('no answer');
});
