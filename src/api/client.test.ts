/*
 * Tries `HttpClient` against a local server over real HTTP, and checks how failures are named,
 * carried between processes and put into words. `serve` starts a server with one fixed answer,
 * records the calls it gets and leaves its `stop` for `afterEach`. Failures are mostly compared by
 * part of their fields, so a case names just what matters to it.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { updateAppLanguage } from '#shared/texts/texts.ts';
import { type Answer, startJsonServer } from '../../stand-ins/json-server.ts';
import { type ApiConnection, HttpClient } from './client.ts';
import {
  AUTH_ERROR_CODE,
  DravikError,
  ErrorMessage,
  failureFromText,
  failureToText,
  getErrorMessage,
  handleParsedResponseError,
} from './errors.ts';
import { createImageLoader } from './load-image.ts';

const { AuthError, NetworkError, ServiceError, UnknownError } = ErrorMessage;
/**
 * Far beyond the longest rest, so the wait must come out as 60,000 ms whatever day the test runs.
 */
const FAR_DAY = 'Fri, 31 Dec 2100 23:59:59 GMT';
const entry = (code: number, error: string) => ({ code, error, moreInfo: 'more' });

/**
 * Starts as a no-op for tests without a server. After such a test the last server's `stop` may run
 * again, so it must bear a second call.
 */
let stop = async () => {};
// The arrow looks `stop` up after the test; passing `stop` itself would keep the no-op forever.
afterEach(() => stop());

/**
 * Call it once per test: a second call overwrites `stop`, and the first server would stay up.
 */
async function serve(answer: Answer, httpTimeout = 5000) {
  const calls: { name: string; headers: object }[] = [];
  const server = await startJsonServer((call) => {
    calls.push(call);
    return answer;
  });
  stop = server.stop;
  // A connection of its own, so the authorization doesn't get into the shared `apiConnection`.
  const connection: ApiConnection = { send: fetch, authorization: 'Bearer secret' };
  return {
    client: new HttpClient({ posApiUrl: `${server.url}/api`, httpTimeout }, connection),
    calls,
    url: server.url,
  };
}

describe('a request to the service', () => {
  // Entries in the body are looked at before the status, so they count even with 200. The rest
  // after a 429 is traced in three rows: no header gives 10,000 ms, "30" gives 30,000, and a far
  // date is cut to 60,000. Other statuses leave `retryAfter` undefined. The HTML page comes with
  // status 200 but isn't JSON, which makes it a network error.
  it.each<[string, Answer, object]>([
    [
      'a refusal keeps the entries of the service',
      { status: 412, body: { errors: [entry(54000, 'Нет'), entry(1, 'b')] } },
      { kind: 'unknown-error', message: 'Нет', status: 412, errors: [entry(54000, 'Нет'), entry(1, 'b')] },
    ],
    ['errors that are none', { body: { errors: null } }, { kind: 'unknown-error', message: '', errors: [] }],
    ['an error without words', { status: 412, body: { errors: [{ code: 5, error: { a: 1 } }] } }, { message: '' }],
    ['errors of another shape', { status: 412, body: { errors: 'Нет' } }, { kind: 'unknown-error', errors: [] }],
    ['errors count whatever the status', { body: { errors: [entry(7, 'Нет')] } }, { message: 'Нет', status: 200 }],
    [
      'a refused sign-in, told by any entry',
      { status: 412, body: { errors: [entry(1, 'a'), entry(AUTH_ERROR_CODE, 'b')] } },
      { kind: 'auth-error', message: AuthError, errors: [{ code: AUTH_ERROR_CODE }] },
    ],
    ['a refused sign-in, told by the status', { status: 401 }, { kind: 'auth-error', message: AuthError }],
    [
      'another refusal without entries',
      { status: 404 },
      { kind: 'unknown-error', message: UnknownError, errors: [{ code: -1 }] },
    ],
    ['trouble at the service', { status: 503 }, { kind: 'service-error', message: ServiceError }],
    ['a request that took too long', { status: 408 }, { kind: 'service-error', retryAfter: undefined }],
    ['a busy service', { status: 429 }, { kind: 'service-error', retryAfter: 10_000 }],
    [
      'a busy service that says why and until when',
      { status: 429, headers: { 'Retry-After': '30' }, body: { errors: [entry(1, 'Подождите')] } },
      { kind: 'service-error', message: 'Подождите', retryAfter: 30_000 },
    ],
    ['one that names a far day', { status: 429, headers: { 'Retry-After': FAR_DAY } }, { retryAfter: 60_000 }],
    [
      'a gateway that answers in its place',
      { headers: { 'Content-Type': 'text/html' }, body: '<h1>Войдите в сеть</h1>' },
      { kind: 'network-error', message: NetworkError },
    ],
    ['a broken connection', 'drop', { kind: 'network-error', message: NetworkError }],
    ['silence', 'silence', { kind: 'network-error', message: NetworkError }],
  ])('fails: %s', async (_, answer, failure) => {
    // The silent server gets 100 ms to keep the test quick; the others get 5000, so that a slow
    // machine doesn't turn their answer into a timeout.
    const { client } = await serve(answer, answer === 'silence' ? 100 : 5000);
    // Turns the failure into a value; a request that succeeds by mistake then fails the
    // `DravikError` check.
    const refused = await client.fetch({ method: 'GET', path: 'x' }).catch((error: unknown) => error);
    expect(refused).toBeInstanceOf(DravikError);
    expect(refused).toMatchObject(failure);
  });

  it('waits for a silent service no longer than a person would', async () => {
    // The general time of 300,000 ms is far above `SILENCE_LIMIT`, so it can't be what ends the
    // request.
    const { client, calls } = await serve('silence', 300_000);
    // Must come before the request, which sets its silence timer at once, and after `serve`, which
    // starts the server on real timers.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const refused = client.fetch({ method: 'GET', path: 'x' }).catch(({ kind }) => kind);
    // Moves on when the server has the request, so that the test is about a silent service and not
    // about an unsent request.
    await vi.waitUntil(() => calls.length > 0, { interval: 1 });
    // Exactly `SILENCE_LIMIT`; a longer limit in the client would leave the request hanging here.
    vi.advanceTimersByTime(20_000);
    vi.useRealTimers();
    expect(await refused).toBe('network-error');
  });

  it('answers the body, shows its headers before, and leaves a body out where there is none', async () => {
    const { client, calls } = await serve({ headers: { region: 'ru' }, body: { rows: [1] } });
    const regions: unknown[] = [];
    const params = { type: ['a', 'b'] };
    const onResponse = ({ headers }: Response) => regions.push(headers.get('region'));
    expect(
      await client.fetch({ method: 'GET', path: 'x', params, options: { arrayFormat: 'repeat' } }, { onResponse }),
    ).toEqual({ rows: [1] });
    expect(regions).toEqual(['ru']);
    // An empty text isn't JSON either, but it counts as no body rather than as a gateway's page.
    expect(await client.fetch({ method: 'HEAD', path: 'y' })).toBeUndefined();
    expect(calls.map(({ name }) => name)).toEqual(['GET /api/x?type=a&type=b', 'HEAD /api/y']);
    expect(calls[0]!.headers).toMatchObject({ authorization: 'Bearer secret', 'content-type': 'application/json' });
  });

  it('leaves the abort of the caller what it is', async () => {
    const { client } = await serve('silence');
    // 50 ms is well under the general 5000, so the caller's signal fires first and its own
    // `TimeoutError` must come through, not a `DravikError`.
    const aborted = client.fetch({ method: 'GET', path: 'x' }, { signal: AbortSignal.timeout(50) });
    await expect(aborted).rejects.toMatchObject({ name: 'TimeoutError' });
  });
});

it('does not send the cashier to his internet for a service that it does not know', async () => {
  // The client finds "CERT" in the code and picks the certificate message. The kind stays
  // `network-error`, so the message alone shows the difference.
  const unknown = Object.assign(new TypeError('Failed to fetch'), { code: 'DEPTH_ZERO_SELF_SIGNED_CERT' });
  const client = new HttpClient(
    { posApiUrl: 'https://service.invalid', httpTimeout: 100 },
    { send: () => Promise.reject(unknown) },
  );
  await expect(client.fetch({ method: 'GET', path: 'x' })).rejects.toMatchObject({
    kind: 'network-error',
    message: expect.stringContaining('дату и время'),
  });
});

it('carries failures from the main process to the page', () => {
  const failures = [
    DravikError.fromString(NetworkError),
    DravikError.fromString(ServiceError, 503),
    new DravikError([entry(54000, 'Нет')], 412),
  ];
  expect(failures.map((failure) => failureFromText(failureToText(failure)))).toEqual(failures);
  // An error that isn't a `DravikError` gives undefined, so the receiver can tell it apart.
  expect(failureFromText(failureToText(new Error('SQLITE_FULL')))).toBeUndefined();
  // The kind must survive the trip in another language too. The language is set back before the
  // check, so a failed expectation doesn't leave it changed for later tests.
  updateAppLanguage('uz');
  const translated = failures.map((failure) => failureFromText(failureToText(failure))!.kind);
  updateAppLanguage('ru');
  expect(translated).toEqual(['network-error', 'service-error', 'unknown-error']);
});

it('tells who is signed in to the service alone when it loads pictures', async () => {
  const { client, calls, url } = await serve({ headers: { 'Content-Type': 'image/svg+xml' }, body: '<svg/>' });
  const loadImage = createImageLoader(client);
  expect(await (await loadImage(`${url}/picture`)).text()).toBe('<svg/>');
  // The same server under another host name: the picture still loads, but the header of the
  // signed-in account must stay away. This relies on the server's address containing 127.0.0.1.
  await loadImage(`${url.replace('127.0.0.1', 'localhost')}/picture`);
  expect(calls.map(({ headers }) => 'authorization' in headers)).toEqual([true, false]);
  expect(calls[0]!.headers).not.toHaveProperty('content-type');
});

it('has a text for failures without one', () => {
  expect([undefined, '', 'Failed to fetch', 'Bad Gateway'].map(getErrorMessage)).toEqual([
    UnknownError,
    UnknownError,
    NetworkError,
    'Bad Gateway',
  ]);
  expect(() => handleParsedResponseError({ rows: [] })).not.toThrow();
  // The service's own words "a" are dropped: one entry is left, with `AuthError` as both its text
  // and its `moreInfo`.
  expect(() => handleParsedResponseError({ errors: [entry(AUTH_ERROR_CODE, 'a')] })).toThrow(
    expect.objectContaining({ errors: [entry(-1, AuthError)].map((e) => ({ ...e, moreInfo: AuthError })) }),
  );
});
