import { randomUUID } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { type Answer, startJsonServer } from '../json-server.ts';
import type { CodeFacts, MarkedCodes } from './marked-codes.ts';

/** How one of the servers behaves, set here or through POST /control. */
interface Behaviour {
  /** An HTTP status in place of the answer. */
  status?: number;
  /** Milliseconds before the answer. */
  delay?: number;
  fault?: 'silence' | 'drop';
  /** A host speaks of this code, whatever it is asked. */
  about?: string;
}

/** A fault of the list is one of all its hosts: the internet is gone. */
interface TrueApiControl extends Behaviour {
  /** The token that the marking system takes. */
  token: string;
  /** Changes to the book of codes. */
  codes?: Record<string, CodeFacts>;
}

const TOKEN = 'sample-kkt-token';

async function behave({ status, delay: pause = 0, fault }: Behaviour, answer: () => Answer): Promise<Answer> {
  if (pause) await delay(pause);
  if (fault) return fault;
  return status ? { status, body: { code: status, description: 'As told' } } : answer();
}

/** The marking system's online service: the list of its hosts, and the hosts themselves. */
export async function startTrueApi(codes: MarkedCodes, { port = 0, hostCount = 3 } = {}) {
  const control: TrueApiControl = { token: TOKEN };
  /** The codes of each check, in the order of the checks. */
  const checked: string[][] = [];

  const startHost = async () => {
    const behaviour: Behaviour = {};
    const server = await startJsonServer(({ name, headers, body }) => {
      if (name === 'POST /control') return { body: Object.assign(behaviour, body) };
      if (name !== 'POST /api/v4/true-api/codes/check') return { status: 404 };
      if (headers['x-api-key'] !== control.token) return { status: 401 };
      return behave({ ...behaviour, fault: behaviour.fault ?? control.fault }, () => {
        checked.push(body.codes);
        const answers = body.codes.map((code: string) => codes.facts(behaviour.about ?? code));
        return { body: { code: 0, description: 'ok', codes: answers, reqId: randomUUID(), reqTimestamp: Date.now() } };
      });
    });
    return { ...server, behaviour };
  };
  const hosts = await Promise.all(Array.from({ length: hostCount }, startHost));

  const server = await startJsonServer(({ name, headers, body }) => {
    if (name === 'POST /control') {
      Object.assign(control, body);
      for (const [code, facts] of Object.entries(control.codes ?? {})) codes.change(code, facts);
      return { body: { hosts: hosts.map(({ url }) => url) } };
    }
    if (name !== 'GET /api/v4/true-api/cdn/info') return { status: 404 };
    if (headers['x-api-key'] !== control.token) return { status: 401 };
    return behave(control, () => ({
      body: { code: 0, description: 'ok', hosts: hosts.map(({ url }) => ({ host: url })) },
    }));
  }, port);

  return {
    url: server.url,
    control,
    hosts,
    checked,
    async stop() {
      await Promise.all([server, ...hosts].map(({ stop }) => stop()));
    },
  };
}
