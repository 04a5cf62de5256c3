import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { ApplicationContext, RemoteSettings } from '#shared/domain/context.ts';
import { addLogOutput } from '#shared/logger/logger.ts';
import { startLocalModule } from '../../../stand-ins/marking/local-module.ts';
import { MarkedCodes } from '../../../stand-ins/marking/marked-codes.ts';
import { startTrueApi } from '../../../stand-ins/marking/true-api.ts';
import { PiotOnlineValidation } from '../check-libraries/online/online-check.ts';
import { createChestnyZnak } from './holder.ts';

const GS = '\u001D';
const shoes = (serial: string) => `01046000000000172${`1${serial}`}${GS}91EE06${GS}92${'k'.repeat(44)}`;

const codes = new MarkedCodes();
let trueApi: Awaited<ReturnType<typeof startTrueApi>>;
let localModule: Awaited<ReturnType<typeof startLocalModule>>;
// Started one after the other with the same registry, so both servers know the same codes and what
// has been sold.
beforeAll(async () => {
  trueApi = await startTrueApi(codes);
  localModule = await startLocalModule(codes);
});
afterAll(() => Promise.all([trueApi.stop(), localModule.stop()]));

/**
 * Receives log records and posted requests alike, so the search for secrets after each test covers
 * both ways out.
 */
const told: unknown[] = [];
let stopLog = () => {};
beforeEach(() => {
  stopLog = addLogOutput((record) => told.push(record));
});
afterEach(() => {
  stopLog();
  Object.assign(trueApi.control, { token: 'secret-of-the-shop', fault: undefined, status: undefined });
  for (const { behaviour } of trueApi.hosts) Object.assign(behaviour, { fault: undefined, status: undefined });
  Object.assign(localModule.control, { hasV2: true, state: 'ready', login: 'admin:secret-of-the-module' });
  // Neither log may show what the shop signs in with.
  expect(JSON.stringify(told)).not.toMatch(/secret-of|c2VjcmV0/);
  // Emptied in place, so the next test searches and counts only its own entries.
  told.length = 0;
});

/** A shop whose settings the test changes as the service would. */
function openShop(changes: Partial<RemoteSettings> = {}) {
  Object.assign(trueApi.control, { token: 'secret-of-the-shop' });
  Object.assign(localModule.control, { login: 'admin:secret-of-the-module' });
  // Shared with remoteSettings by reference: a token changed here is what the next
  // configurePioTClient reads.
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
  });
  // Without this first call the clients would have neither the address of the host list nor a
  // token.
  chestnyZnak.configurePioTClient();
  // An undefined answer passes through unchanged, so a test can tell a checker that is switched
  // off from one that found nothing.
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
  // Changes the registry directly, as a sale would, so the code that passed above is refused by
  // the next check.
  codes.setSold([shoes('a')], true);
  expect(await check(shoes('a'), shoes('EXPIRED1'), shoes('b'))).toEqual([
    'INVALID ONLINE Код выведен из оборота',
    'INVALID ONLINE Истек срок годности',
    'OK ONLINE Проверка успешна',
  ]);
  expect(JSON.stringify(told)).toContain('"requestType":"CHESTNY_ZNAK_CODES_CHECK"');
});

test('a wrong token refuses the sale and says what to do; the right one serves the next scan', async () => {
  const { check, organisation, configurePioTClient } = openShop();
  // Besides a plain wrong token there is one with Cyrillic letters and one with a line break,
  // neither of which can stand in a header. All three must lead to the same message.
  for (const wrong of ['secret-of-another', 'secret-of-кассир', 'secret-of\nlines']) {
    organisation.kktToken = wrong;
    configurePioTClient();
    expect(await check(shoes('c'))).toEqual([expect.stringMatching(/^UNKNOWN ONLINE Некорректный токен\./)]);
  }
  // The same shop goes on: configuring it with the right token is enough, and the earlier refusals
  // leave no trace in the result.
  organisation.kktToken = 'secret-of-the-shop';
  configurePioTClient();
  expect(await check(shoes('c'))).toEqual(['OK ONLINE Проверка успешна']);
});

test('two hosts are dead, the third answers', async () => {
  const { check } = openShop();
  // The first host alone keeps answering, so the check has to get past the dead ones to reach it.
  for (const { behaviour } of trueApi.hosts.slice(1)) behaviour.fault = 'drop';
  expect(await check(shoes('d'))).toEqual(['OK ONLINE Проверка успешна']);
});

test('hosts that are all too slow leave the codes unchecked, and nothing fails', async () => {
  // A limit of 50 ms keeps the test short, as silent hosts use up the whole of it.
  const configuration = { hostListAddress: trueApi.url, token: 'secret-of-the-shop', timeoutMillis: 50 };
  const online = new PiotOnlineValidation(fetch, configuration, { logInfo: () => {}, log: () => {} });
  for (const { behaviour } of trueApi.hosts) behaviour.fault = 'silence';
  const { marks, reqId } = await online.checkMarks(['a', 'b']);
  // Slow hosts are no error for the caller: the promise resolves with an empty request id and an
  // UNKNOWN for each code.
  expect([reqId, ...marks.map(({ cis, cisStatus }) => `${cis} ${cisStatus.name}`)]).toEqual([
    '',
    'a UNKNOWN',
    'b UNKNOWN',
  ]);
});

/**
 * Evaluated inside a test, when beforeAll has already given localModule its address.
 */
const withLocalModule = () => ({
  isOfflineSaleModeEnabled: true,
  offlineSaleMode: 'ALL',
  localModuleSettings: { url: localModule.url, auth: btoa('admin:secret-of-the-module') },
});

test.each([true, false])(
  'without internet the local module sells a good code and refuses a blocked one (V2: %s)',
  async (hasV2) => {
    // With the marking system cut off, a verdict can come only from the local module, hence
    // OFFLINE in both answers.
    Object.assign(trueApi.control, { fault: 'drop' });
    Object.assign(localModule.control, { hasV2 });
    const { check, piotClient, remoteSettings, configurePioTClient } = openShop(withLocalModule());
    expect(await check(shoes('e'), shoes('BLOCKED1'))).toEqual([
      'OK OFFLINE Проверка успешна',
      'INVALID OFFLINE Розничная продажа товара заблокирована по решению органа государственной власти',
    ]);
    // Without V2 the module itself counts the server's documents and says that no download is
    // needed; with V2 both fields are null.
    expect(await piotClient.instance?.localModule.getStatus()).toMatchObject({
      status: 'READY',
      requiresDownload: hasV2 ? null : false,
      replicationStatus: { blockedCis: { localDocCount: '120', serverDocCount: hasV2 ? null : '120' } },
    });
    // The shop still sends the old password. The refused request leaves the code unchecked instead
    // of declaring it bad.
    localModule.control.login = 'admin:changed';
    expect(await check(shoes('e'))).toEqual([expect.stringContaining('UNKNOWN OFFLINE Код не проверен')]);
    // Switches the local module off for sales, so after configuring, the answer carries the mode
    // ONLINE though the internet is still gone.
    remoteSettings.offlineSaleMode = 'ONLINE';
    configurePioTClient();
    expect(await check(shoes('e'))).toEqual([expect.stringContaining('UNKNOWN ONLINE')]);
  },
);

test('the list of hosts is asked for again after six hours', async () => {
  const { check } = openShop();
  await check(shoes('f'));
  // Each split counts one more than its matches, so the absolute number means nothing; only the
  // difference from before does.
  const refreshed = () =>
    JSON.stringify(told).split('CDN hosts').length + JSON.stringify(told).split('→ refreshing').length;
  const before = refreshed();
  // Only Date is faked. Real timers must keep running, or the requests to the servers could hang.
  // The clock now shows 359 minutes later, one short of the limit.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 359 * 60_000 });
  await check(shoes('f'));
  expect(refreshed()).toBe(before);
  // Date.now() already gives the faked time, so this adds to the 359 minutes and ends 1 ms beyond
  // six hours.
  vi.setSystemTime(Date.now() + 60_001);
  await check(shoes('f'));
  expect(refreshed()).toBe(before + 1);
  vi.useRealTimers();
});

test('a store that checks nothing, or in another way, gets no answer here', async () => {
  // Both cases give undefined and not an empty list: once marking is off, once the settings name
  // the ESP mode.
  expect(await openShop({ isMarkingEnabled: false }).check(shoes('g'))).toBeUndefined();
  expect(await openShop({ piotSettings: { mode: 'esp' } }).check(shoes('g'))).toBeUndefined();
});
