import { randomUUID } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { type Answer, startJsonServer } from '../json-server.ts';
import type { MarkedCodes } from './marked-codes.ts';

/** Set here or through POST /control. */
interface PiotControl {
  /** The id of the application that may ask. */
  clientId: string;
  /** Which protocol it speaks. */
  version: 'v1' | 'v2';
  /** It has no internet, and knows blocked codes only. */
  isOffline: boolean;
  /** An error in place of each verdict. */
  error?: { code: number; message: string };
  /** Milliseconds before each verdict. */
  delay: number;
  isSilent: boolean;
}

interface PiotOptions {
  host?: string;
  /** Its own, signed by nobody. */
  certificate?: { key: string; cert: string };
}

const REGISTER = { kktSerial: '0000000000000001', fnSerial: '9999078900000001', kktInn: '7700000000' };

/** The marking system's service on the workstation that keeps the checks of one register. */
export async function startPiot(codes: MarkedCodes, { host, certificate }: PiotOptions = {}) {
  const control: PiotControl = {
    clientId: 'sample-piot-client',
    version: 'v2',
    isOffline: false,
    delay: 0,
    isSilent: false,
  };
  /** The codes of each check, and how many checks were under way at most. */
  const seen = { checks: [] as string[][], mostAtOnce: 0 };
  let underWay = 0;

  // biome-ignore lint/suspicious/noExplicitAny: read as it comes
  async function check(body: any): Promise<Answer> {
    const decoded = body.codes.map((code: string) => Buffer.from(code, 'base64').toString());
    if (decoded.join() !== body.cis.join()) return { status: 400, body: { code: 400, message: 'Codes differ' } };
    if (body.client_info.id !== control.clientId) return { body: { code: 401, message: 'Клиент не зарегистрирован' } };
    seen.checks.push(body.cis);
    seen.mostAtOnce = Math.max(seen.mostAtOnce, ++underWay);
    await delay(control.delay);
    underWay--;
    if (control.error) return { body: control.error };
    const entry = {
      code: 0,
      codes: body.cis.map((cis: string) => codes.facts(cis)),
      isCheckedOffline: control.isOffline,
      reqId: randomUUID(),
      reqTimestamp: Date.now(),
      ...(control.isOffline && { inst: 'piot-1', version: '1.2.3' }),
    };
    const codesResponse = [entry];
    return { body: { codesResponse: control.version === 'v2' ? codesResponse : { codesResponse } } };
  }

  const server = await startJsonServer(
    ({ name, body }): Answer | Promise<Answer> => {
      if (name === 'POST /control') return { body: Object.assign(control, body) };
      if (control.isSilent) return 'silence';
      const [, method, version, operation] = /^(\w+) \/api\/(v\d)\/(.+)$/.exec(name) ?? [];
      if (version !== control.version) return { status: 404 };
      switch (`${method} ${operation}`) {
        case 'POST codes/check':
          return check(body);
        case 'HEAD codes/check':
          return { status: 405 };
        case 'GET info':
          return { body: { tspiotId: 'piot-1', ...REGISTER } };
        default:
          return { status: 404 };
      }
    },
    0,
    certificate,
    host,
  );
  return { ...server, control, seen };
}
