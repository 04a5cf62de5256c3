/*
 * Runs the clients against a local test service over HTTP, with a test database behind the offline
 * queue. The service can be told to misbehave, and it records the requests and documents that
 * reach it, so a test compares what a client reported with what really arrived. Signing in happens
 * once for all tests; faults, recorded requests and kept rows are cleared before each. The last
 * two tests need no service and use mocked functions instead.
 */
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { Decimal } from '#shared/domain/decimal.ts';
import { systemService } from '#shared/run/system-facts.ts';
import { dbBusClientMain as db } from '#storage/main/bus.ts';
import { closeTestDatabase, initializeTestDatabase } from '#storage/main/prepare.ts';
import { type Fault, startService } from '../../stand-ins/service/service.ts';
import { AnalyticsClient } from './analytics.ts';
import { EventsClient, EventsHelper } from './audit-events.ts';
import { type ApiConnection, HttpClient } from './client.ts';
import { BeerKegsClient } from './clients/beer-kegs.ts';
import { ConfigurationClient } from './clients/configuration.ts';
import { CounterpartyClient } from './clients/counterparty.ts';
import { LegalDataClient } from './clients/legal-data.ts';
import { QrClient } from './clients/qr.ts';
import { SmsClient } from './clients/sms.ts';
import { SubscribeSyncClient } from './clients/subscribe-sync.ts';
import type { SignInAnswer } from './contract.ts';
import { MetaHelper } from './meta.ts';
import { HttpClientWithOfflineMode } from './offline-queue.ts';
import { OfflineRequestDao } from './offline-requests.ts';
import { OnlineStatusService } from './online-status.ts';
import { createPosStateSender } from './register-state.ts';

/**
 * Shared with the client below and completed after the sign-in, since the token isn't known when
 * the client is built.
 */
const connection: ApiConnection = { send: fetch };
let service: Awaited<ReturnType<typeof startService>>;
let http: HttpClient;

beforeAll(async () => {
  initializeTestDatabase(join(import.meta.dirname, '../migrations'));
  service = await startService();
  http = new HttpClient({ posApiUrl: `http://${service.host}/api/posap/1.0`, httpTimeout: 2000 }, connection);
  const body = { username: 'demo', password: 'demo' };
  const { token } = await http.fetch<SignInAnswer>({ method: 'POST', path: 'auth/signin', body });
  connection.authorization = `Bearer ${token}`;
});

afterAll(async () => {
  closeTestDatabase();
  await service.stop();
});

// Recorded documents are not cleared here, so the tests below give theirs distinct ids and look
// for those.
beforeEach(async () => {
  service.control({ faults: [] });
  service.requests.length = 0;
  await db.run('DELETE FROM offline_requests', []);
});

/**
 * Replaces the whole list of faults; called with nothing, it makes the service healthy again.
 */
const fail = (...faults: Fault[]) => service.control({ faults });

describe('requests that must arrive', () => {
  // The queues read this variable each time they ask for the open account, so a test can switch
  // accounts in the middle of a run.
  let account = '1';
  // Each call makes a fresh instance over the same table, which is what a restart amounts to: the
  // rows remain, the sets held in memory are gone.
  const queue = () => new HttpClientWithOfflineMode(http, new OfflineRequestDao(db), () => account);
  const kept = () => db.all('SELECT url, body FROM offline_requests', []);
  const advance = (id: string) => ({ path: 'entity/advancepayment', body: { meta: { id } } });
  // Pairs each document's sync id with how often it arrived, so a repeated request shows as a
  // count of 2.
  const arrivals = (path: string) => service.documents.all(path).map(({ syncId, arrivals: count }) => [syncId, count]);

  // Each of these faults must count as one that may pass later, so that the row is kept and the
  // caller gets undefined instead of an error.
  it.each<[string, Fault]>([
    ['no connection', { fault: 'drop' }],
    ['silence', { fault: 'silence' }],
    ['trouble at the service', { status: 503 }],
    ['an expired sign-in', { status: 401 }],
  ])('wait through %s and a restart, and arrive once', async (name, fault) => {
    fail(fault);
    expect(await queue().post(advance(name))).toBeUndefined();
    const restarted = queue();
    // The fault still holds, so this attempt must leave the row where it is.
    await restarted.retrySend();
    expect(await kept()).toHaveLength(1);
    fail();
    // The second call finds isSending set and returns at once; without that guard both would read
    // the same row and the count would be 2.
    await Promise.all([restarted.retrySend(), restarted.retrySend()]);
    expect(await kept()).toEqual([]);
    expect(arrivals('entity/advancepayment')).toContainEqual([name, 1]);
  });

  it('stand in the database before they go out: the end of the program loses none', async () => {
    fail({ fault: 'silence' });
    const ended = queue();
    // Not awaited, since a silent service gives no answer: the request stays under way while the
    // test goes on.
    void ended.post(advance('cut off'));
    await vi.waitUntil(() => service.requests.length > 0);
    // The row's id is still among those under way in this instance, so it is skipped and the
    // service sees one request. The new queue below knows nothing of it and sends the row.
    await ended.retrySend();
    expect(service.requests).toHaveLength(1);
    fail();
    await queue().retrySend();
    expect(arrivals('entity/advancepayment')).toContainEqual(['cut off', 1]);
    expect(await kept()).toEqual([]);
  });

  it('count once when the answer was lost', async () => {
    // The service takes the request but its answer never comes, so the queue can't tell this from
    // a failure and sends again. Both arrivals must fall under one sync id.
    fail({ fault: 'lost', times: 1 });
    await queue().post(advance('lost'));
    await queue().retrySend();
    expect(arrivals('entity/advancepayment')).toContainEqual(['lost', 2]);
  });

  it('tell the caller of a refusal, and are not repeated', async () => {
    // A refusal isn't among the failures that may pass, so the row is deleted before the error
    // reaches the caller.
    fail({ code: 58001, error: 'Смена закрыта' });
    await expect(queue().post(advance('refused'))).rejects.toThrow('Смена закрыта');
    expect(await kept()).toEqual([]);
  });

  it('keep a check of marks for later and still fail', async () => {
    fail({ status: 503 });
    // A check is the exception among kept requests: the row stays for later, yet the caller gets
    // the error, because it needs the answer now. Only the stored copy is marked isOffline, and
    // the query becomes part of its url.
    const check = { path: 'rpc/marks/check', params: { a: 1 }, body: { marks: [] } };
    await expect(queue().post(check)).rejects.toMatchObject({ kind: 'service-error' });
    expect(await kept()).toEqual([{ url: 'rpc/marks/check?a=1', body: '{"marks":[],"isOffline":true}' }]);
  });

  it('join their log lines, and set aside what is refused or unreadable until the next start', async () => {
    const rows = [
      ['1', 'rpc/marks/log', '{"rows":[1,2]}'],
      ['2', 'rpc/marks/log', '{"rows":[3]}'],
      ['3', 'unknown/path', '{}'],
      ['4', 'retailaudit', 'cut off'],
    ];
    await db.batch([{ sql: 'INSERT INTO offline_requests VALUES (?, ?, ?)', rows }]);
    const running = queue();
    await running.retrySend();
    // The second run must send nothing: the log rows are deleted, and rows 3 and 4 are set aside
    // in this instance's memory.
    await running.retrySend();
    // Several requests go out at once, so they are sorted by name before comparing. The lines of
    // rows 1 and 2 travel as one body of 2 + 1 = 3, and row 4 isn't valid JSON, so it never goes
    // out.
    expect(service.requests.sort((one, other) => (one.name < other.name ? -1 : 1))).toMatchObject([
      { name: 'POST rpc/marks/log', body: { rows: [1, 2, 3] } },
      { name: 'POST unknown/path', body: {} },
    ]);
    expect(await kept()).toHaveLength(2);
  });

  it('tell of a keg on tap once, though the first answer was lost', async () => {
    fail({ times: 1, fault: 'lost' });
    const running = queue();
    const mark = { cis: '01', moment: '2024-01-01 10:00:00', bestBefore: '', tap: 'Кран', volume: 30 };
    const kegs = new BeerKegsClient(http.settings, running);
    const uuid = service.shop.goods.rows()[0]!.id;
    // False says that the request was kept, although the service has in fact seen it.
    expect(await kegs.tapConnect({ assortmentId: `M_${uuid}_Product`, mark })).toBe(false);
    await running.retrySend();
    expect(arrivals('rpc/tap/connect')).toEqual([[expect.any(String), 2]]);
    const body = {
      assortment: { meta: { href: `${http.settings.posApiUrl}/entity/product/${uuid}` } },
      mark: { volume: 30 },
    };
    // The table stores no method, so the retry has to recognise the path as one that is put; as a
    // POST it would not match here.
    expect(service.requests).toMatchObject(Array(2).fill({ name: 'PUT rpc/tap/connect', body }));
    expect(await kept()).toEqual([]);
  });

  it('never go out under another account', async () => {
    const rows = Array.from({ length: 9 }, (_, index) => [String(index), 'retailaudit', `{"syncId":"a${index}"}`]);
    await db.batch([{ sql: 'INSERT INTO offline_requests VALUES (?, ?, ?)', rows }]);
    // The delay holds the first requests open long enough for the account to change while they are
    // under way.
    fail({ delay: 200 });
    const run = queue().retrySend();
    await vi.waitUntil(() => service.requests.length > 0);
    account = '2';
    await run;
    // Four requests go out at once. They finish and their rows are deleted, but no worker takes
    // another row after the switch, which leaves 9 - 4 = 5.
    expect(await kept()).toHaveLength(5);
    account = '1';
  });
});

it('speaks to each resource in its own way', async () => {
  const { posApiUrl } = http.settings;
  expect(await new ConfigurationClient(http, () => 'saved').getConfigurationInfo()).toMatchObject({
    marking__ru: { active: true },
    contentRegion: 'ru',
  });
  const people = new CounterpartyClient(http);
  const { rows } = await people.getCounterpartiesDefault({ limit: 2 });
  expect(rows.map(({ id }) => id)).toEqual([expect.stringMatching(/^M_.{36}_Counterparty$/), expect.anything()]);
  await expect(people.getCounterparties('2023-06-03 16:55:03.934')).rejects.toMatchObject({
    errors: [{ code: 68000 }],
  });
  expect(await new LegalDataClient(http).getLegalInfo()).toMatchObject({ inn: '7700000009' });
  // Each type becomes a repeated query parameter, and the body stays empty.
  await new SubscribeSyncClient(http).subscribe(['assortment', 'employee']);
  const sms = new SmsClient(http);
  expect((await sms.verify({ counterpartyId: 'c1' })).verificationCode).toHaveLength(128);
  await sms.verifyCounterparty({ counterpartyId: 'c2', phone: '+7' });
  const qr = new QrClient(http);
  const { paymentId, data } = await qr.requestQr({ amount: 1000 });
  expect(await qr.requestQrStatus({ paymentId })).toMatchObject({ status: 'IN_PROGRESS' });
  // Opening the address from the QR answer settles the payment at the test service, so the status
  // moves from IN_PROGRESS to SUCCESS.
  await fetch(data);
  expect(await qr.requestQrStatus({ paymentId })).toMatchObject({ status: 'SUCCESS' });
  await qr.cancelQr({ ...(await qr.requestQr({ amount: 2000 })), amount: 2000 });

  const told = service.requests.filter(({ name }) => !name.includes('payment/qr'));
  const href = (id: string) => `${posApiUrl}/entity/counterparty/${id}`;
  // The array must match in length and order, so a client that asked twice or out of turn would
  // fail here. The two SMS calls differ in how they name the counterparty: c1 as a native id, c2
  // as a sync id.
  expect(told).toMatchObject([
    { name: 'GET configuration' },
    { name: 'GET entity/counterparty?limit=2' },
    { name: 'GET entity/counterparty?updatedFrom=2023-06-03%2016%3A55%3A03.934' },
    { name: 'GET legalinformation' },
    { name: 'POST rpc/subscribesync?type=assortment&type=employee', body: '' },
    { body: { agent: { meta: { href: href('c1'), idType: 'native' } } } },
    { body: { meta: { href: href('syncid/c2'), idType: 'sync' }, phone: '+7' } },
  ]);
  expect(told[0]!.body).not.toHaveProperty('mark.bestBefore');
  // With the service in trouble the client still answers: marking counts as active, and the
  // fiscalization comes from the callback.
  fail({ status: 503 });
  expect(await new ConfigurationClient(http, () => 'saved').getConfigurationInfo()).toEqual({
    marking__ru: { active: true },
    onlineFiscalization: 'saved',
  });
});

it('reports what happens at the register', async () => {
  const report = { captureException: vi.fn() };
  const analytics = new AnalyticsClient(
    http,
    { ...systemService, platform: 'darwin', release: '1', arch: 'arm' },
    report,
  );
  // An undefined property is left out, while null is sent. The expected list below has four
  // entries, two added by the client plus a and c, so a stray b would fail it.
  await analytics.send('opened', { a: 1, b: undefined, c: null });
  const helper = new EventsHelper(new MetaHelper(http.settings));
  const row = (quantity: number, price: string) => ({
    assortment: { id: `M_${'1'.repeat(36)}_Product`, name: 'Чай' },
    quantity: new Decimal(quantity),
    price: new Decimal(price),
  });
  // Prices leave in hundredths: 10.50 becomes 1050 and 3.30 becomes 330, so the sum is 2 × 1050 +
  // 330 = 2430.
  const { positions, sum } = helper.convertReceiptToEventProperties({ positions: [row(2, '10.50'), row(1, '3.30')] });
  expect([positions.map(({ price }) => price), sum]).toEqual([[1050, 330], 2430]);
  const owner = helper.ownerOf({ id: `M_${'2'.repeat(36)}_Cashier`, lastName: 'Иванов', firstName: 'Иван' });
  const events = new EventsClient(
    new HttpClientWithOfflineMode(http, new OfflineRequestDao(db), () => '1'),
    systemService,
    report,
  );
  await events.sendWithoutProperties('DEACTIVATE_EMERGENCY_MODE', owner);
  expect(service.requests.map(({ body }) => body)).toMatchObject([
    {
      type: 'opened',
      moment: expect.stringMatching(/^[\d-]{10} [\d:]{8}[+-]\d\d:\d\d$/),
      properties: [
        { key: 'OS', value: 'macos_v1arm' },
        { key: 'softwareVersion' },
        { key: 'a', value: 1 },
        { key: 'c', value: null },
      ],
    },
    { type: 'DEACTIVATE_EMERGENCY_MODE', owner: { name: 'Иванов И.' } },
  ]);
  fail({ status: 503 });
  // Analytics may get lost: the call resolves despite the 503, and the failure is reported once.
  // The count also shows that the earlier calls reported nothing.
  await analytics.send('lost');
  expect(report.captureException).toHaveBeenCalledOnce();
});

it('sends a changed state of the register, and again one that was lost', async () => {
  // The first call rejects and later ones resolve, whatever the order of the chain suggests.
  const send = vi.fn().mockResolvedValue(undefined).mockRejectedValueOnce(new Error('away'));
  const sendState = createPosStateSender(send);
  await expect(sendState({ language: 'ru', featureFlags: { a: true, b: 1 } })).rejects.toThrow('away');
  await sendState({ language: 'ru', featureFlags: { a: true, b: 1 } });
  // Flags are compared by name, so another order of keys is no change, and the count stays at 2:
  // the lost state and its repetition.
  await sendState({ language: 'ru', featureFlags: { b: 1, a: true } });
  expect(send).toHaveBeenCalledTimes(2);
  await sendState({ language: 'ru', featureFlags: { a: false, b: 1 } });
  expect(send).toHaveBeenCalledTimes(3);
});

it('counts a silent service as out of reach after its time, and asks again every minute', async () => {
  vi.useFakeTimers();
  // Answers nothing and rejects once the given limit has passed, as a silent service would look to
  // the caller.
  const never = (_: object, { limit }: { limit?: number } = {}) =>
    new Promise<never>((_resolve, reject) => setTimeout(reject, limit));
  const fetchStatus = vi.fn().mockResolvedValueOnce(undefined).mockImplementation(never);
  const status = new OnlineStatusService({ fetch: fetchStatus }, () => 5000);
  const heard: boolean[] = [];
  // Added first on purpose: its error must not keep the next listener from hearing the result.
  status.addOnlineStatusListener(() => {
    throw new Error('a listener of somebody else');
  });
  status.addOnlineStatusListener((isOnline) => heard.push(isOnline));
  status.start();
  // A second start must do nothing, or there would be two checks at once and the list heard would
  // be longer.
  status.start();
  // The first check succeeds at once. The next begins at 60,000 and is given up after its 5,000,
  // so at 64,999 nothing new has been heard, and one millisecond later it has.
  await vi.advanceTimersByTimeAsync(60_000 + 4_999);
  expect(heard).toEqual([true]);
  await vi.advanceTimersByTimeAsync(1);
  expect(heard).toEqual([true, false]);
  status.stop();
  await vi.advanceTimersByTimeAsync(200_000);
  // After the stop more than three intervals pass without a third request.
  expect(fetchStatus).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});
