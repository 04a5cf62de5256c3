/*
 * Answers HTTP requests about marked codes, with its verdicts drawn from the book of codes that
 * the caller passes in. A request to POST /control is served first; others must pass the protocol
 * version and then the login before their operation is chosen. The control object is the shared
 * state: requests to /control overwrite it, init moves its state, and a status request completes
 * the initialization. Codes are checked only while that state is "ready".
 */
import { randomUUID } from 'node:crypto';
import { startJsonServer } from '../json-server.ts';
import type { MarkedCodes } from './marked-codes.ts';

/** Set here or through POST /control. */
interface LocalModuleControl {
  /** "login:password". */
  login: string;
  /** Whether it speaks the newer protocol too. */
  hasV2: boolean;
  state: 'ready' | 'initialization' | 'not_configured' | 'sync_error' | 'failure';
}

const VERSION = '1.5.0';
const INSTANCE = '7d4b8d2e-0000-4000-8000-000000000001';

const figures = { localDocCount: 120, serverDocCount: 120, timeLag: 0 };
const lists = { cis: null, blockedSeries: figures, blockedGtin: figures, blockedCis: figures };

/** The marking system's module on the shop's network. It knows blocked codes only. */
export async function startLocalModule(codes: MarkedCodes, port = 0) {
  const control: LocalModuleControl = { login: 'admin:admin', hasV2: true, state: 'ready' };
  const lastSync = Date.now();

  const status = () => ({ version: VERSION, status: control.state, lastSync, inst: INSTANCE });
  // Gives one result per code, in the order asked, each with a single entry in its own list of
  // codes.
  const check = (marks: string[]) => ({
    results: marks.map((cis) => ({
      version: VERSION,
      inst: INSTANCE,
      reqId: randomUUID(),
      reqTimestamp: Date.now(),
      code: 0,
      description: 'ok',
      codes: [{ cis, gtin: codes.facts(cis).gtin, isBlocked: codes.facts(cis).isBlocked }],
    })),
  });

  const server = await startJsonServer(({ name, headers, body }) => {
    if (name === 'POST /control') return { body: Object.assign(control, body) };
    // "POST /api/v2/cis/check" yields POST, v2 and cis/check; a path that doesn't match leaves the
    // version undefined and ends in 404.
    const [, method, version, operation] = /^(\w+) \/api\/(v1|v2)\/(.+)$/.exec(name) ?? [];
    if (!version || (version === 'v2' && !control.hasV2)) return { status: 404 };
    const login = Buffer.from(control.login).toString('base64');
    if (headers.authorization !== `Basic ${login}`) return { status: 401, body: { errorCode: 4010 } };
    switch (`${method} ${operation}`) {
      case 'POST init':
        control.state = body.token ? 'initialization' : 'not_configured';
        return {};
      case 'GET status': {
        // Built before the state changes below, so the first status after an init with a token
        // still says "initialization" and the second says "ready".
        const answer =
          version === 'v2'
            ? { ...status(), dbState: lists }
            : {
                ...status(),
                requiresDownload: false,
                replicationStatus: lists,
                operationMode: 'active',
                name: 'local-module',
                lastUpdate: lastSync,
                dbVersion: '1',
                serviceUrl: 'http://localhost',
                inn: '7700000000',
              };
        // It has fetched its lists by the next time that somebody asks.
        if (control.state === 'initialization') control.state = 'ready';
        return { body: answer };
      }
      case 'POST cis/check':
        if (control.state !== 'ready') return { status: 503, body: { errorCode: 4045 } };
        // A list may mix bare codes and objects that hold the code in cis.
        return {
          body: check(
            body.cis_list.map((item: string | { cis: string }) => (typeof item === 'string' ? item : item.cis)),
          ),
        };
      case 'GET stats':
        return { body: { checks: 0, blockedCodes: 120 } };
      case 'GET config':
        return { body: { port: 5995, syncInterval: 60 } };
      default:
        return { status: 404 };
    }
  }, port);

  return { ...server, control };
}
