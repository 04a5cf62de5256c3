/*
 * Drives the real provider, client and sale terminal against a simulated Kaspi terminal, and
 * checks both what the sale is told and what was really charged. Each test starts with a register
 * that is already connected, so one registration precedes whatever it does. The edges read isCut
 * and confirmation at each call, which lets a test pull the cable or hold back the confirmation
 * halfway. Long limits are reached by speeding up clocks and timers, and afterEach puts these
 * back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { kopecks } from '#shared/domain/money.ts';
import { createWebFetch } from '#shell/node/http.ts';
import * as certificate from '../../../../stand-ins/device-certificate.ts';
import { startKaspi } from '../../../../stand-ins/kaspi/terminal.ts';
import { createPinpads } from '../page/create-pinpads.ts';
import { KaspiClient } from './client.ts';

let terminal: Awaited<ReturnType<typeof startKaspi>>;
let pinpads: ReturnType<typeof createPinpads>;
/**
 * Local storage and the disk lie outside pinpads, so what they hold outlives restart().
 */
const stored = new Map<string, string>();
const files = new Map<string, string>();

const webFetch = createWebFetch();
/** Its cable is pulled out. */
let isCut = false;
/** Somebody confirms on the terminal that the register may use it. */
let confirmation: Promise<void> | undefined;
const edges = {
  /** As the main process answers for a device on the shop's network, which has signed its certificate itself. */
  send: (async (url: string, init: { certificate?: string }) => {
    // The mark says that the request never left, which is why a payment cut off here is told as
    // refused and not as unknown.
    if (isCut) throw Object.assign(new TypeError('Failed to fetch'), { isUnsent: true });
    // Only a registration waits here. With no confirmation set, awaiting undefined lets it pass; a
    // rejected one fails the call without the mark of an unsent request.
    if (url.includes('/register?')) await confirmation;
    if (init.certificate === 'AB:CD') return webFetch(url, init);
    // Any other certificate ends here, and so does none at all. The error carries the fingerprint
    // that the device has shown.
    throw Object.assign(new TypeError('Failed to fetch'), { isUnsent: true, fingerprint: 'AB:CD' });
  }) as unknown as typeof fetch,
  protect: async ({ secret }: { secret: string }) => `protected ${secret}`,
  reveal: async (text: string) => text.replace('protected ', ''),
  files: {
    readFile: async (path: string) => files.get(path) ?? null,
    writeFile: async (path: string, content: string) => void files.set(path, content),
  },
};

/** The page begins anew: what was in its memory is gone. */
const restart = () => {
  pinpads = createPinpads(edges);
};
/**
 * Looks up pinpads at each call, so after restart() it gives the terminal of the new page.
 */
const sale = () => pinpads.saleTerminalOf({ filename: 'kaspi', vendor: 'kaspi', device: {} })!;

beforeEach(async () => {
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  // The real timer is taken first, or the replacement would call itself. Only the pause of 1000 ms
  // between two status questions shrinks, to 5 ms; other delays keep their length.
  const { setTimeout: real } = globalThis;
  vi.stubGlobal('setTimeout', (work: () => void, time = 0, ...rest: []) =>
    real(work, time === 1000 ? 5 : time, ...rest),
  );
  terminal = await startKaspi(certificate);
  restart();
  // The space and the ampersand would spoil the query if the name weren't encoded; a test below
  // expects it back whole.
  pinpads.kaspiProvider.kaspiStorage.setKaspiStoreParams(terminal.ipAddress, 'Касса & 1');
  const { pinpadDevice } = await pinpads.kaspiProvider.connect();
  expect(pinpadDevice).toEqual({ terminalId: '10101', posNum: '7', serialNum: 'KSP-0042' });
});
afterEach(async () => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  isCut = false;
  confirmation = undefined;
  stored.clear();
  files.clear();
  await terminal.stop();
});

const request = { id: 'a', sum: kopecks(50_000), direction: 'take' } as const;

test('a terminal with a new certificate is told apart from one that is off, and connected anew', async () => {
  // This isn't the fingerprint that send accepts, so the payment fails before it leaves.
  // Connecting again stores the right one.
  pinpads.kaspiProvider.kaspiStorage.certificate = 'that of the last one';
  expect(await sale().move(request)).toEqual({ kind: 'refused', advice: expect.stringContaining('Терминал незнаком') });
  await pinpads.kaspiProvider.connect();
  expect(await sale().move(request)).toMatchObject({ kind: 'moved' });
});

test('a payment that a restart has interrupted is found out, and given back by its number', async () => {
  expect([...terminal.names]).toEqual(['Касса & 1']);
  terminal.control({ wait: 50 });
  const interrupted = sale().move(request);
  // The file appears once the process number is kept. A restart before that would leave nothing to
  // ask by.
  await vi.waitFor(() => expect(files.size).toBe(1));
  restart();
  const found = await sale().ask(request);
  const slip = { transactionId: expect.any(String), method: 'card', filename: 'kaspi' };
  expect(found).toMatchObject({ kind: 'moved', slip });
  // The old page's objects still follow the payment; waiting for them keeps their calls out of the
  // next test.
  await interrupted;
  expect(terminal.calls.filter((name) => name === 'payment')).toHaveLength(1);

  const origin = found.kind === 'moved' ? found.slip : undefined;
  const back = { id: 'b', sum: kopecks(20_000), direction: 'give', origin } as const;
  expect(await sale().move(back)).toMatchObject({ kind: 'moved' });
  // 50,000 taken less 20,000 given back leaves 30,000.
  expect(terminal.charged()).toBe(30_000);
  const other = pinpads.saleTerminalOf({
    filename: 'unitodi',
    vendor: 'unitodi',
    connection: { ipAddress: '1.1.1.1', port: '1' },
    device: {},
  })!;
  // The slip names kaspi as its terminal, so a return on another one is refused.
  expect(await other.move(back)).toMatchObject({ kind: 'refused', advice: expect.stringContaining('другой терминал') });
});

// The last column is what was really charged. A lost or garbled answer leaves 50,000 charged while
// the sale can only say that it doesn't know.
test.each([
  ['declined', { decline: 1 }, 'refused', 'Операция отклонена', 0],
  ['answered in vain', { lose: 1 }, 'unknown', 'Деньги могли списаться', 50_000],
  ['refused in words of the terminal', { refuse: 1 }, 'refused', 'Терминал занят', 0],
  ['answered by a web page', { garble: 1 }, 'unknown', 'Деньги могли списаться', 50_000],
  ['known to the bank alone', { forget: 1 }, 'moved', undefined, 50_000],
] as const)('a payment that is %s', async (_, fault, kind, advice, charged) => {
  terminal.control(fault);
  const answer = await sale().move(request);
  expect(answer).toMatchObject({ kind, ...(advice && { advice: expect.stringContaining(advice) }) });
  // The charge may come after the sale has had its answer.
  await vi.waitFor(() => expect(terminal.charged()).toBe(charged));
  // A second call could charge the customer twice, so a failed one must not be repeated.
  expect(terminal.calls.filter((name) => name === 'payment').length).toBeLessThan(2);
  // Without its number nobody can ask for it, now or later.
  if (kind === 'unknown') expect(await sale().ask(request)).toEqual({ ...answer, isUnderWay: undefined });
});

test('a terminal that falls silent is waited for once, and knows the payment when it is back', async () => {
  const now = performance.now.bind(performance);
  // The clock runs 100 times faster: the 20,000 ms after which a silent terminal counts as gone
  // pass in 200 real ms, and the short gap of 3000 in 30.
  vi.spyOn(performance, 'now').mockImplementation(() => now() * 100);
  const wordsOfSilence: boolean[] = [];
  const driven = sale();
  terminal.control({ wait: 100 });
  const paying = driven.move(request, (isSilent) => {
    // While a card is awaited the callback is called at each round, so only changes are noted.
    if (isSilent !== wordsOfSilence.at(-1)) wordsOfSilence.push(isSilent);
  });
  // Looks every millisecond, so that the cable is pulled while the process still runs.
  await vi.waitFor(() => expect(files.size).toBe(1), { interval: 1 });
  isCut = true;
  expect(await paying).toMatchObject({ kind: 'unknown', isUnderWay: true });
  expect(wordsOfSilence).toEqual([false, true]);
  const askedAt = performance.now();
  expect(await driven.ask(request)).toMatchObject({ kind: 'unknown' });
  // The driver remembers since when the terminal has been silent, so one failed question is
  // enough. Waiting anew would take 20,000 on this clock.
  expect(performance.now() - askedAt).toBeLessThan(10_000);
  const unreachable = `деньги не списаны.*${terminal.ipAddress}`;
  // A new payment never leaves, so here it is certain that no money has moved, and the advice adds
  // the address where the terminal was sought.
  expect(await driven.move({ ...request, id: 'b' })).toEqual({
    kind: 'refused',
    advice: expect.stringMatching(unreachable),
  });
  isCut = false;
  expect(await driven.ask(request)).toMatchObject({ kind: 'moved' });
  expect(terminal.charged()).toBe(50_000);
});

test('a customer who has left is waited for once, also through a restart, and may still pay', async () => {
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() * 1000);
  terminal.control({ wait: 900_000 });
  const underWay = { kind: 'unknown', isUnderWay: true };
  expect(await sale().move(request)).toMatchObject(underWay);
  restart();
  // Three minutes are counted from the time kept with the process number, and use up what the
  // customer was given.
  const later = Date.now() + 180_000;
  vi.spyOn(Date, 'now').mockImplementation(() => later);
  const calls = terminal.calls.length;
  expect(await sale().ask(request)).toMatchObject(underWay);
  // The new page has no access token, hence the revoke. With the time used up, the first answer
  // that it still runs ends the polling, and actualize is asked last.
  expect(terminal.calls.slice(calls)).toEqual(['revoke', 'status', 'actualize']);
  terminal.control({ wait: 0 });
  await vi.waitFor(async () => expect(await sale().ask(request)).toMatchObject({ kind: 'moved' }));
});

test('a terminal that has restarted says at once that it knows no such payment, also to one that needs a new token', async () => {
  await sale().move(request);
  terminal.forgetProcesses();
  const onSilence = vi.fn();
  const forgotten = {
    kind: 'unknown',
    advice: expect.stringContaining('в его список операций'),
    isUnderWay: undefined,
  };
  const calls = terminal.calls.length;
  expect(await sale().ask(request, onSilence)).toEqual(forgotten);
  // A later question has no patience for an absent process, so the first such answer ends the
  // polling without a word of silence.
  expect([terminal.calls.slice(calls), onSilence.mock.calls]).toEqual([['revoke', 'status', 'actualize'], []]);

  // Whoever isn't let in has asked nothing.
  terminal.forgetTokens();
  confirmation = Promise.reject(new Error('Никто не подтвердил кассу'));
  // Node would report the rejection as unhandled before send gets to await it.
  confirmation.catch(() => {});
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() * 100);
  // A failed renewal counts as silence, not as the terminal's word that it knows no such process,
  // so the payment may still be under way.
  expect(await sale().ask(request)).toMatchObject({ kind: 'unknown', isUnderWay: true });
});

test('calls that need a token at once renew it once; one that is refused is replaced by a new registration', async () => {
  // After the registration with which it was connected.
  const renewals = () => terminal.calls.filter((name) => /revoke|register/.test(name)).slice(1);
  // Each client has its own access token, but they share the storage and the one renewal in the
  // module.
  const client = () => new KaspiClient(pinpads.kaspiProvider.kaspiStorage, edges);
  const [one, other] = [client(), client()];
  // Three calls by two clients find no access token, and a single revoke serves them all.
  await Promise.all([one.getDeviceInfo(), one.getDeviceInfo(), other.getDeviceInfo()]);
  expect(renewals()).toEqual(['revoke']);
  terminal.expire();
  await Promise.all([one.getDeviceInfo(), one.getDeviceInfo()]);
  expect(renewals()).toEqual(['revoke', 'revoke']);

  // Another device answers at the terminal's address: only somebody who connects it can say that it is the right one.
  const { kaspiStorage } = pinpads.kaspiProvider;
  kaspiStorage.certificate = 'EF:01';
  expect(await sale().move(request)).toMatchObject({ kind: 'refused' });
  // A payment doesn't adopt the new fingerprint by itself.
  expect(kaspiStorage.certificate).toBe('EF:01');
  kaspiStorage.certificate = 'AB:CD';

  // The revoke is now answered with 401, which wipes the stored refresh token and leads to a new
  // registration.
  terminal.forgetTokens();
  expect(await sale().move(request)).toMatchObject({ kind: 'moved' });
  expect(renewals().at(-1)).toBe('register');
});

test('a payment isn’t begun any more once the register waits too long to be let in', async () => {
  const { setTimeout: usual } = globalThis;
  // Limits above 10,000 ms run 50 times faster: the 60,000 for being let in become 1200. The timer
  // wrapped here is already the one from beforeEach, so the short pause stays short too.
  vi.stubGlobal('setTimeout', (work: () => void, time = 0) => usual(work, time > 10_000 ? time / 50 : time));
  let confirm = () => {};
  confirmation = new Promise((resolve) => {
    confirm = resolve;
  });
  restart();
  terminal.forgetTokens();
  expect(await sale().move(request)).toMatchObject({ kind: 'refused' });
  // The next one doesn't wait for what that one has waited for.
  confirmation = undefined;
  expect(await sale().move({ ...request, id: 'b' })).toMatchObject({ kind: 'moved' });
  // The first registration gets through only now, long after its payment was refused.
  confirm();
  await vi.waitFor(() => expect(terminal.calls.at(-1)).toBe('register'));
  // Leaves time for a stray payment to show itself. The 50,000 then belong to the second payment
  // alone.
  await new Promise((resolve) => usual(resolve, 100));
  expect(terminal.charged()).toBe(50_000);
});

test.each(['{}', '{"data":null}', '{"data":{}}'])('a stranger that answers %s is no terminal', async (text) => {
  // A status of 200 without errorText passes as a success, so the missing access token is what
  // gives the stranger away.
  const send = async () => new Response(text);
  const client = new KaspiClient(pinpads.kaspiProvider.kaspiStorage, { ...edges, send });
  await expect(client.registration()).rejects.toThrow('Терминал Kaspi не отвечает');
});

test.each([
  [400, true],
  [408, false],
  [429, false],
  [500, false],
])('an answer of %s says that no money moves: %s', async (status, isRefusal) => {
  const send = async () => new Response('{"errorText":"Занят"}', { status });
  const client = new KaspiClient(pinpads.kaspiProvider.kaspiStorage, { ...edges, send });
  // With a token at hand the payment is sent directly, and the fixed answer isn't used up on a
  // renewal.
  client.accessToken = 'known';
  const failure = await client.payment(500).catch((error: unknown) => error);
  // The words are the same in each case; the status alone decides. 400 is the terminal's own
  // refusal, while 408, 429 and 500 leave open what became of the payment.
  expect(Boolean((failure as { isRefusal?: true }).isRefusal)).toBe(isRefusal);
});
