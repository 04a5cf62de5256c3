/*
 * Runs the check factories against scripted `fetch` functions, covering the path from `create` to
 * the logged lines without a network. The first two tests share one set of factories and the
 * arrays that record requests, lines and exchanges, so entries pile up from one to the next. The
 * last test builds its own factories, where each request fails.
 */
import { expect, test } from 'vitest';
import { createCheckFactories } from './factories.ts';

/** A local module of the older protocol: it has checked "a", blocked "b" and found nothing to say of "c". */
const answer = (codes: string[]) =>
  codes.map((cis) => ({
    code: cis === 'c' ? 3 : 0,
    codes: [{ cis, isBlocked: cis === 'b', gtin: '1', mrp: 120 }],
    ...{ version: 'v', inst: 'i', reqId: 'r', reqTimestamp: 5, description: 'd' },
  }));
const asked: string[] = [];
const factories = createCheckFactories({
  getHostListAddress: (isDev) => (isDev ? 'http://dev' : 'http://real'),
  async fetch(url, { method, body }) {
    asked.push(`${method} ${url}`);
    // The only success is the V1 check. The V2 status that is asked first gets 404, so the module
    // is taken to speak V1 and `cis_list` holds bare strings, as `answer` expects.
    const isCheck = url.endsWith('/api/v1/cis/check');
    const text = isCheck ? JSON.stringify({ results: answer(JSON.parse(body!).cis_list) }) : '{}';
    return { status: isCheck ? 200 : 404, text: async () => text };
  },
});
const lines: string[] = [];
const debug = { logInfo: (text: string) => lines.push(text) };
const exchanges: unknown[][] = [];
const validation = { log: async (...exchange: unknown[]) => exchanges.push(exchange) };

test('the local module by itself: what it has checked, and what it has left out', async () => {
  const module = factories.PiotOfflineValidationFactoryJS.getInstance().create('lm', 't', 'auth', debug, validation);
  // "c" is asked first but ends up last: its result code 3 yields no checked code, so it is added
  // after those that the module has checked.
  expect(await module.validateList(['c', 'a', 'b'])).toEqual([
    expect.objectContaining({ kind: 'Validated', cis: 'a', isBlocked: false, sold: false, mrp: '120', ver: 'v' }),
    expect.objectContaining({ kind: 'Validated', cis: 'b', isBlocked: true, description: 'd', reqTimestamp: '5' }),
    { kind: 'NotValidated', cisCode: 'c' },
  ]);
  const source = { reqId: 'r', reqTimestamp: '5', inst: 'i', ver: 'v', gtin: '1' };
  expect(await module.validate(['b'])).toEqual({ kind: 'IsBlocked', cis: 'b', ...source });
  expect(await module.validate(['a'])).toEqual({ kind: 'IsNotBlocked', cis: 'a', ...source });
  expect(await module.validate(['c'])).toEqual({ kind: 'IsNotChecked' });
  // An empty request brings empty `results`, which leave `validate` no first result to judge.
  await expect(module.validate([])).rejects.toThrow('without results');
  expect(lines).toContain('[PiotOfflineValidation] validation IsNotChecked (cis: [c])');
  // The protocol probe is kept out of the exchange log, so the first entry is the check itself.
  expect(exchanges[0]?.slice(0, 2)).toEqual(['POST', 'http://lm:5995/api/v1/cis/check']);
});

test('both checks together, and the online one alone, ask the list that the flag names', async () => {
  const { PiotValidationFactoryJS, PiotOnlineValidationFactoryJS } = factories;
  const both = PiotValidationFactoryJS.getInstance().create(
    't',
    '7',
    50,
    'lm',
    '',
    true,
    validation,
    validation,
    debug,
  );
  // The host list gets 404 here, so the only success that can back this OK is the module's answer
  // on "a".
  expect((await both.checkMarks(['a'], '9')).map(({ mark }) => mark.cisStatus.name)).toEqual(['OK']);
  await expect((await both.offlineServiceOperations()).getStatus()).rejects.toMatchObject({ code: 404 });
  await expect((await both.onlineServiceOperations()).initialization()).rejects.toThrow('Chestny');
  const online = PiotOnlineValidationFactoryJS.getInstance().create('t', '7', 50, validation, debug, true);
  await expect(online.initialization()).rejects.toThrow('Chestny');
  // `both` leaves `isDev` at false and `online` passes true, hence both addresses.
  expect(asked).toEqual(
    expect.arrayContaining([expect.stringMatching('GET http://real'), expect.stringMatching('GET http://dev')]),
  );
});

test('a module that is away is told once, and again when the cause changes', async () => {
  // With no protocol found, each call probes anew and then sends its own request: requests 0 and 1
  // fail with the first cause, 6 and 7 with the fourth.
  const causes = ['ECONNREFUSED', 'ECONNREFUSED', 'ECONNREFUSED', 'EHOSTUNREACH', 'EHOSTUNREACH', 'ECONNREFUSED'];
  let asked = 0;
  const { PiotOfflineValidationFactoryJS } = createCheckFactories({
    getHostListAddress: () => '',
    // Each status is asked in two requests.
    fetch: () => Promise.reject({ code: causes[Math.floor(asked++ / 2)] }),
  });
  const lines: string[] = [];
  const logInfo = (text: string) => lines.push(text);
  const module = PiotOfflineValidationFactoryJS.getInstance().create('lm', '', '', { logInfo }, validation);
  for (const _ of causes) await expect(module.getStatus()).rejects.toThrow();
  // The trouble comes before the operation's name because the probe runs first. Calls 2, 3 and 5
  // add nothing, as neither cause nor operation has changed.
  expect(lines).toEqual([
    expect.stringContaining('ECONNREFUSED'),
    '[PiotOfflineValidation] getStatus',
    expect.stringContaining('EHOSTUNREACH'),
    expect.stringContaining('ECONNREFUSED'),
  ]);
});
