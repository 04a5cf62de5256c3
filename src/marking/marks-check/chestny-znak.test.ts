import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { ApplicationContext, RemoteSettings } from '#shared/domain/context.ts';
import { addLogOutput } from '#shared/logger/logger.ts';
import { startLocalModule } from '../../../stand-ins/marking/local-module.ts';
import { MarkedCodes } from '../../../stand-ins/marking/marked-codes.ts';
import { startPiot } from '../../../stand-ins/marking/piot.ts';
import { startTrueApi } from '../../../stand-ins/marking/true-api.ts';
import { ESPPIoT } from '../check-libraries/esp/esp-piot.ts';
import { HostList } from '../check-libraries/online/host-list.ts';
import { PiotOnlineValidation } from '../check-libraries/online/online-check.ts';
import { createChestnyZnak } from './chestny-znak.ts';

const GS = '\u001D';
/**
 * With the serial "a" the code begins 010460000000001721a. The separator ends the serial, whose
 * length varies, before the 91 and 92 parts.
 */
const shoes = (serial: string) => `01046000000000172${`1${serial}`}${GS}91EE06${GS}92${'k'.repeat(44)}`;

/**
 * One registry serves all three servers, so a code marked as sold here is sold for each of them.
 * Tests therefore take serials of their own where an earlier sale would matter.
 */
const codes = new MarkedCodes();
let trueApi: Awaited<ReturnType<typeof startTrueApi>>;
let localModule: Awaited<ReturnType<typeof startLocalModule>>;
let piot: Awaited<ReturnType<typeof startPiot>>;
beforeAll(async () => {
  trueApi = await startTrueApi(codes);
  localModule = await startLocalModule(codes);
  piot = await startPiot(codes);
});
afterAll(() => Promise.all([trueApi.stop(), localModule.stop(), piot.stop()]));

/** Lets minutes pass in a moment. */
function pass(minutes: number) {
  // Reads the clock through an earlier mock, so steps add up: pass(359) and then pass(2) stand at
  // 361 minutes. The clock then stands still until the mocks are restored.
  const now = performance.now();
  vi.spyOn(performance, 'now').mockReturnValue(now + minutes * 60_000);
}

/**
 * Collects both the logger's records and the requests posted to the offline client, so one check
 * after each test covers the two.
 */
const told: unknown[] = [];
let stopLog = () => {};
beforeEach(() => {
  stopLog = addLogOutput((record) => told.push(record));
});
afterEach(() => {
  stopLog();
  // Takes back the spies on the clock, on AbortSignal.timeout and on fetch, which would otherwise
  // reach into the next test.
  vi.restoreAllMocks();
  Object.assign(trueApi.control, { token: 'secret-of-the-shop', fault: undefined, status: undefined, delay: 0 });
  for (const { behaviour } of trueApi.hosts)
    Object.assign(behaviour, { fault: undefined, status: undefined, about: undefined });
  Object.assign(localModule.control, { hasV2: true, state: 'ready', login: 'admin:secret-of-the-module' });
  // Neither log may show what the shop signs in with.
  expect(JSON.stringify(told)).not.toMatch(/secret-of|c2VjcmV0/);
  told.length = 0;
});

/** A shop whose settings the test changes as the service would. */
function openShop(changes: Partial<RemoteSettings> = {}) {
  // Sets both logins before the first use as well, when no afterEach has run yet.
  Object.assign(trueApi.control, { token: 'secret-of-the-shop' });
  Object.assign(localModule.control, { login: 'admin:secret-of-the-module' });
  // The settings hold this very object, so a test can change organisation.kktToken and call
  // configurePioTClient to have the new token taken over.
  const organisation = { payerVat: true, kktToken: 'secret-of-the-shop', inn: '7700000000' };
  const remoteSettings = {
    isMarkingEnabled: true,
    storeInfo: { storeName: '', organisation },
    ...changes,
  } as RemoteSettings;
  const context = { remoteSettings, localSettings: { fr: { fnNumber: '9999' } } } as unknown as ApplicationContext;
  const chestnyZnak = createChestnyZnak({
    fetch,
    offlineClient: { post: async (request) => told.push(request) },
    getApplicationContext: () => context,
    getHostListAddress: () => trueApi.url,
    getPiotSdkId: () => piot.control.clientId,
  });
  // Token, addresses and the local module's login reach the clients only through this call. The
  // mode and whether marking is enabled are read from the context each time they are needed.
  chestnyZnak.configurePioTClient();
  // Asks for the checker anew on each call, as the mode decides which one it is. Stays undefined
  // when the checker gives no records, which differs from an empty list.
  const check = async (...marks: string[]) =>
    (await chestnyZnak.getPioTClient().checkMarks(marks))?.map(
      ({ status, mode, description }) => `${status} ${mode} ${description}`,
    );
  return { ...chestnyZnak, check, organisation, remoteSettings };
}

test('good shoes sell once, with the data for the printed line', async () => {
  const { check, getPioTClient } = openShop();
  const [record] = (await getPioTClient().checkMarks([shoes('a')])) ?? [];
  expect(record).toMatchObject({ mark: shoes('a'), status: 'OK', source: 'CHZ', data: { reqId: expect.any(String) } });
  codes.setSold([shoes('a')], true);
  // The same code that has just passed is refused once sold, while its neighbour still passes: the
  // verdict belongs to the single code, and the answers keep the order of the question.
  expect(await check(shoes('a'), shoes('EXPIRED1'), shoes('b'))).toEqual([
    'INVALID ONLINE Код выведен из оборота',
    'INVALID ONLINE Истек срок годности',
    'OK ONLINE Проверка успешна',
  ]);
  expect(JSON.stringify(told)).toContain('"requestType":"CHESTNY_ZNAK_CODES_CHECK"');
});

test('a wrong token refuses the sale and says what to do; the right one serves the next scan', async () => {
  const { check, organisation, configurePioTClient } = openShop();
  // The second and third tokens hold Cyrillic letters and a line break, which fetch accepts in no
  // header value. They must end in the same advice as a token that is merely wrong, not in an
  // exception.
  for (const wrong of ['secret-of-another', 'secret-of-кассир', 'secret-of\nlines']) {
    organisation.kktToken = wrong;
    configurePioTClient();
    expect(await check(shoes('c'))).toEqual([expect.stringMatching(/^UNKNOWN ONLINE Некорректный токен\./)]);
  }
  organisation.kktToken = 'secret-of-the-shop';
  configurePioTClient();
  expect(await check(shoes('c'))).toEqual(['OK ONLINE Проверка успешна']);
});

test('two hosts are dead, the third answers', async () => {
  const { check } = openShop();
  // Leaves only the first host of the list working.
  for (const { behaviour } of trueApi.hosts.slice(1)) behaviour.fault = 'drop';
  expect(await check(shoes('d'))).toEqual(['OK ONLINE Проверка успешна']);
});

test('a host that answers about another code has said nothing of this one, and the next host is asked', async () => {
  const { check, getPioTClient } = openShop();
  for (const { behaviour } of trueApi.hosts) behaviour.about = shoes('a');
  // An answer about a different code must not count as a verdict, even if that verdict is good, so
  // the mark stays UNKNOWN and carries no data for the receipt.
  expect(await getPioTClient().checkMarks([shoes('o')])).toMatchObject([{ status: 'UNKNOWN', data: undefined }]);
  // One host that answers about the right code is enough, though the others still speak of
  // another.
  trueApi.hosts[0]!.behaviour.about = undefined;
  expect(await check(shoes('o'))).toEqual(['OK ONLINE Проверка успешна']);
});

test('a shop that begins its day without the internet waits for it once', async () => {
  vi.useFakeTimers();
  // The request never settles, so only the list's own limit can end the wait.
  const hosts = new HostList(() => new Promise(() => {}), trueApi.url, '', { logInfo: () => {}, log: () => {} });
  // The first attempt may take 10 s; after it has failed, each further one gives up after 1.5 s,
  // so a shop without internet pays the long wait once.
  for (const seconds of [10, 1.5, 1.5]) {
    // The expectation is attached before the clock moves. Otherwise the promise would reject with
    // nobody listening, and the run would report an unhandled rejection.
    const asking = expect(hosts.initializeCache()).rejects.toThrow(`No answer in ${seconds * 1000} ms`);
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    await asking;
  }
  vi.useRealTimers();
});

test('hosts that are all too slow leave the codes unchecked, and nothing fails', async () => {
  const configuration = { hostListAddress: trueApi.url, token: 'secret-of-the-shop', timeoutMillis: 50 };
  const online = new PiotOnlineValidation(fetch, configuration, { logInfo: () => {}, log: () => {} });
  for (const { behaviour } of trueApi.hosts) behaviour.fault = 'silence';
  const { marks, reqId } = await online.checkMarks(['a', 'b']);
  // The check resolves in spite of the silence: an empty request id, and one UNKNOWN for each code
  // in the order asked.
  expect([reqId, ...marks.map(({ cis, cisStatus }) => `${cis} ${cisStatus.name}`)]).toEqual([
    '',
    'a UNKNOWN',
    'b UNKNOWN',
  ]);
});

const withLocalModule = () => ({
  isOfflineSaleModeEnabled: true,
  offlineSaleMode: 'ALL',
  localModuleSettings: { url: localModule.url, auth: btoa('admin:secret-of-the-module') },
});

test.each([true, false])(
  'without internet the local module sells a good code and refuses a blocked one (V2: %s)',
  async (hasV2) => {
    // This fault cuts off the marking system, so the verdicts have to come from the local module,
    // which shows as OFFLINE in the mode.
    Object.assign(trueApi.control, { fault: 'drop' });
    Object.assign(localModule.control, { hasV2 });
    const { check, piotClient, remoteSettings, configurePioTClient } = openShop(withLocalModule());
    expect(await check(shoes('e'), shoes('BLOCKED1'))).toEqual([
      'OK OFFLINE Проверка успешна',
      'INVALID OFFLINE Розничная продажа товара заблокирована по решению органа государственной власти',
    ]);
    // The two generations of the module report different fields. With V2 the download flag and the
    // server's count are null; without it they are false and '120'.
    expect(await piotClient.instance?.localModule.getStatus()).toMatchObject({
      status: 'READY',
      requiresDownload: hasV2 ? null : false,
      replicationStatus: { blockedCis: { localDocCount: '120', serverDocCount: hasV2 ? null : '120' } },
    });
    // A module that refuses the login has judged nothing, so the good code becomes UNKNOWN and not
    // INVALID.
    localModule.control.login = 'admin:changed';
    expect(await check(shoes('e'))).toEqual([expect.stringContaining('UNKNOWN OFFLINE Код не проверен')]);
    // With ONLINE usesLocalModule gives false and the client gets no authorization, so the failure
    // is now reported in the mode ONLINE.
    remoteSettings.offlineSaleMode = 'ONLINE';
    configurePioTClient();
    expect(await check(shoes('e'))).toEqual([expect.stringContaining('UNKNOWN ONLINE')]);
  },
);

// Each row puts a status on another part of the system. Called without an argument, the function
// sets the status back to undefined and so ends the trouble.
test.each([
  ['its list of hosts', (status?: number) => Object.assign(trueApi.control, { status })],
  ['each host', (status?: number) => trueApi.hosts.map(({ behaviour }) => Object.assign(behaviour, { status }))],
])('trouble of the marking system is no refusal: %s', async (_name, answerWith) => {
  answerWith(503);
  const { check } = openShop();
  expect(await check(shoes('t'))).toEqual(['UNKNOWN ONLINE Код не проверен: нет связи с системой маркировки']);
  // A 503 means no connection, but a 400 is a refusal of the request itself, which the record
  // marks as a critical error with a description of its own.
  answerWith(400);
  const [record] =
    (await openShop()
      .getPioTClient()
      .checkMarks([shoes('t')])) ?? [];
  expect(record).toMatchObject({ error: { isCritical: true }, description: expect.stringMatching('отказала') });
  answerWith();
  // This check belongs to the shop that met the 503, so it shows that the shop recovers without
  // being configured again.
  expect(await check(shoes('t'))).toEqual(['OK ONLINE Проверка успешна']);
});

// The list either fails outright or comes only after 3 s; neither may cost the hosts already
// known.
test.each([{ status: 503 }, { delay: 3000 }])(
  'hosts that are known go on checking while a new list cannot be had (%j)',
  async (trouble) => {
    const { check } = openShop();
    await check(shoes('u'));
    // One minute past the six hours after which the list is asked for again.
    pass(361);
    for (const { behaviour } of trueApi.hosts) behaviour.fault = 'drop';
    expect(await check(shoes('u'))).toEqual([expect.stringContaining('UNKNOWN')]);
    for (const { behaviour } of trueApi.hosts) behaviour.fault = undefined;
    // The hosts are back but the list is not, so an OK can come only from the hosts remembered
    // since the first check.
    Object.assign(trueApi.control, trouble);
    expect(await check(shoes('u'))).toEqual(['OK ONLINE Проверка успешна']);
  },
);

test('a list of hosts that never comes holds up no code for longer than one answer may take', async () => {
  vi.useFakeTimers();
  const silence = () => new Promise<never>(() => {});
  const online = new PiotOnlineValidation(
    silence,
    { hostListAddress: 'http://x' },
    { logInfo: () => {}, log: () => {} },
  );
  // With no host ever known the check rejects, unlike slow hosts, which leave each code UNKNOWN.
  // Ten seconds must be enough to get there.
  const check = expect(online.checkMarks(['a'])).rejects.toMatchObject({ kind: 'Unknown' });
  await vi.advanceTimersByTimeAsync(10_000);
  await check;
  vi.useRealTimers();
});

test('the list of hosts is asked for again after six hours', async () => {
  const { check } = openShop();
  await check(shoes('f'));
  // Splitting gives one piece more than there are matches, so the sum is two too high. That does
  // no harm, as only its growth is compared.
  const refreshed = () =>
    JSON.stringify(told).split('CDN hosts').length + JSON.stringify(told).split('→ refreshing').length;
  const before = refreshed();
  pass(359);
  await check(shoes('f'));
  expect(refreshed()).toBe(before);
  pass(2);
  await check(shoes('f'));
  expect(refreshed()).toBe(before + 1);
});

test('a store that checks nothing gets no answer', async () => {
  expect(await openShop({ isMarkingEnabled: false }).check(shoes('g'))).toBeUndefined();
  // Disabled marking wins in the ESP mode too: either checker needs isMarkingEnabled as well as
  // its own mode.
  const piotSettings = { mode: 'esp', host: piot.url };
  expect(await openShop({ isMarkingEnabled: false, piotSettings }).check(shoes('g'))).toBeUndefined();
});

test.each(['v1', 'v2'] as const)(
  'the service on the workstation checks, one call after another (%s)',
  async (version) => {
    // The delay keeps the first call open while the second is made, so an overlap would show in
    // mostAtOnce.
    Object.assign(piot.control, { version, delay: 20 });
    const { check, configurePioTClient } = openShop({ piotSettings: { mode: 'esp', host: piot.url } });
    const answers = [check(shoes('h'), shoes('SOLD1'))];
    // Configuring again between two unfinished calls must neither lose the first nor let the
    // second run beside it.
    configurePioTClient();
    answers.push(check(`${GS}${shoes('i')}`));
    expect(await Promise.all(answers)).toEqual([
      ['OK ONLINE Проверка успешна', 'INVALID ONLINE Код выведен из оборота'],
      ['OK ONLINE Проверка успешна'],
    ]);
    expect(piot.seen).toMatchObject({ mostAtOnce: 1 });
    // The second code was given with a leading separator, and the service receives it without.
    expect(piot.seen.checks.at(-1)).toEqual([shoes('i')]);
    expect(JSON.stringify(told)).not.toContain(piot.control.clientId);

    piot.control.error = { code: 7, message: 'Нет связи с ККТ' };
    // An error of the service covers the whole request, so both codes get the same text, and there
    // is no mode to name.
    expect(await check(shoes('h'), shoes('SOLD1'))).toEqual(
      Array(2).fill('UNKNOWN undefined Код не проверен: Нет связи с ККТ'),
    );
    // afterEach doesn't reset the workstation service, so the test has to.
    piot.control.error = undefined;
  },
);

test.each(['esp', 'online'] as const)(
  'a service (%s) that hangs costs a receipt one wait, not one a code',
  async (mode) => {
    // Its limits pass a hundred times as fast.
    const { timeout } = AbortSignal;
    // Calls the real function, taken out before the spy was set; through AbortSignal.timeout it
    // would call itself without end. A limit of 10 s becomes 100 ms.
    const limits = vi.spyOn(AbortSignal, 'timeout').mockImplementation((time) => timeout(time / 100));
    // Set before openShop, which hands on the fetch it finds at that moment. A later spy would
    // count nothing.
    const asked = vi.spyOn(globalThis, 'fetch');
    piot.control.isSilent = true;
    for (const { behaviour } of trueApi.hosts) behaviour.fault = 'silence';
    const { check, getPioTClient } = openShop(mode === 'esp' ? { piotSettings: { mode, host: piot.url } } : {});
    await check(shoes('1'));
    const calls = asked.mock.calls.length;
    for (const serial of ['2', '3']) expect((await check(shoes(serial)))![0]).toContain('UNKNOWN');
    // The first receipt has paid for the silence. The next two are answered UNKNOWN without a
    // single request.
    expect(asked).toHaveBeenCalledTimes(calls);

    limits.mockRestore();
    piot.control.isSilent = false;
    for (const { behaviour } of trueApi.hosts) behaviour.fault = undefined;
    // Lets the checker ask again at once; otherwise it would go on answering from the remembered
    // silence. The call is optional, since a checker need not have this method.
    getPioTClient().renewPatience?.();
    expect((await check(shoes('4')))![0]).toContain('OK');
  },
);

test('what has just kept silent costs the next customer little, and a word from one of both is enough', async () => {
  const { timeout } = AbortSignal;
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((time) => timeout(time / 10));
  for (const { behaviour } of trueApi.hosts) behaviour.fault = 'silence';
  // Kept from before the spy, so that the replacement below can pass requests on without calling
  // itself.
  const fetchAnyway = fetch;
  const asked = vi.spyOn(globalThis, 'fetch');
  const { check, getPioTClient } = openShop(withLocalModule());
  const checks = () => asked.mock.calls.filter(([url]) => String(url).endsWith('/codes/check')).length;
  await check(shoes('1'));
  // The first check tries all three silent hosts. After renewed patience a single host is tried,
  // so the count grows from 3 to 4 only.
  expect(checks()).toBe(3);
  getPioTClient().renewPatience?.();
  await check(shoes('2'));
  expect(checks()).toBe(4);

  for (const { behaviour } of trueApi.hosts) behaviour.fault = undefined;
  // The module's promise ignores the abort signal and never settles, so the sale must go through
  // on the online answer alone.
  asked.mockImplementation((url, request) =>
    String(url).startsWith(localModule.url) ? new Promise(() => {}) : fetchAnyway(url, request),
  );
  getPioTClient().renewPatience?.();
  expect(await check(shoes('3'))).toEqual(['OK ONLINE Проверка успешна']);
});

test('a local module is asked again after a silence once it tells how it is, or a customer is about to pay', async () => {
  const { timeout } = AbortSignal;
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((time) => timeout(time / 10));
  trueApi.control.fault = 'drop';
  let isSilent = true;
  const fetchAnyway = fetch;
  vi.spyOn(globalThis, 'fetch').mockImplementation((url, request) => {
    if (!isSilent || !String(url).startsWith(localModule.url)) return fetchAnyway(url, request);
    const signal = request!.signal!;
    // Rejects with the signal's reason, as fetch does on an abort, so the shortened limits end the
    // wait.
    return new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
  });
  const { check, piotClient } = openShop(withLocalModule());
  const unknown = [expect.stringContaining('UNKNOWN')];
  const blocked = [expect.stringContaining('INVALID OFFLINE')];
  expect(await check(shoes('BLOCKED2'))).toEqual(unknown);
  isSilent = false;
  // An answered status request is enough to show that the module is back; the next check asks it
  // without renewed patience.
  await piotClient.instance?.localModule.getStatus();
  expect(await check(shoes('BLOCKED2'))).toEqual(blocked);

  isSilent = true;
  expect(await check(shoes('BLOCKED2'))).toEqual(unknown);
  isSilent = false;
  // Who pays a moment later needn't wait for it; another one finds it back though it has told nobody.
  for (const [minutes, answer] of [
    [0, unknown],
    [0.1, blocked],
  ] as const) {
    if (minutes > 0) pass(minutes);
    piotClient.renewPatience(5000);
    expect(await check(shoes('BLOCKED2'))).toEqual(answer);
  }
});

test('the ESP service is away, and how it speaks is asked again when it is back', async () => {
  // The registry of settings in this server outlives a test, so version and delay are set here and
  // not taken as the previous test left them.
  Object.assign(piot.control, { version: 'v2', delay: 0 });
  let isAway = true;
  const lines: string[] = [];
  // While away, the request rejects with a TypeError, as fetch does when it can't connect.
  const esp = new ESPPIoT(
    (url, request) => (isAway ? Promise.reject(new TypeError('Failed to fetch')) : fetch(url, request)),
    { host: piot.url, id: piot.control.clientId, token: 't', name: 'n', version: '1' },
    (line) => lines.push(line),
  );
  const words = async () => (await esp.checkMarks(['a', 'b'])).map(({ mark }) => `${mark.cis} ${mark.description}`);
  // checkMarks turns the lost connection into a description for each code, whereas status passes
  // the error on to its caller.
  expect(await words()).toEqual(['a', 'b'].map((code) => `${code} Код не проверен: сервис ЕСП ПИоТ не отвечает`));
  await expect(esp.status()).rejects.toThrow('TypeError');
  isAway = false;
  // The same instance is used throughout, so it must not hold on to what it concluded while the
  // service was away.
  expect(await words()).toEqual(['a', 'b'].map((code) => `${code} Проверка успешна`));
  expect(await esp.status()).toMatchObject({ tspiotId: 'piot-1' });
  piot.control.version = 'v1';
  // The service now speaks v1, and the status request ends in a 404 that keeps its code in the
  // exception.
  await expect(esp.status()).rejects.toMatchObject({ name: 'HttpCodeException', code: 404 });
});
