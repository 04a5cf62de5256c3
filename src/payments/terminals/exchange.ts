import { logger } from '#shared/logger/logger.ts';
import { unknownCertificateOf, wasNeverSent } from '#shell/http.ts';
import { asRefusal, CUSTOMER_LIMIT } from './contract.ts';
import { pinpadDeviceTxt } from './texts.ts';

type Details = { answer?: unknown; error?: unknown; [field: string]: unknown };

/** Logs one step of an exchange with a terminal. Slips stay out, the only texts of several lines: they may name the customer's card. */
export function logExchange(message: string, { answer, ...details }: Details) {
  const withoutSlips = JSON.stringify(answer, (_, value) =>
    typeof value === 'string' && /[\r\n]/.test(value) ? undefined : value,
  );
  const told = withoutSlips && { answer: JSON.parse(withoutSlips) };
  logger.log({ logger: 'HTTP Client', level: 'error' in details ? 'error' : 'info', message, ...details, ...told });
}

interface Question {
  readonly url: string;
  /** Its name in the log. */
  readonly name: string;
  /** Sent by POST; without one it is a GET. */
  readonly body?: object;
  readonly timeLimit?: number;
}

/** One exchange of JSON with a terminal's service, which may wait for the customer. `inCashiersWords` tells of its failure. */
export async function askJson<Answer>(send: typeof fetch, question: Question): Promise<Answer> {
  const { url, name, body, timeLimit = CUSTOMER_LIMIT } = question;
  logExchange(name, { request: body });
  try {
    const response = await send(url, {
      // A connection kept for the next payment may break just as that one is sent.
      headers: { Connection: 'close', ...(body && { 'Content-Type': 'application/json' }) },
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
      signal: AbortSignal.timeout(timeLimit),
    });
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    const answer = (await response.json()) as Answer;
    logExchange(name, { answer });
    return answer;
  } catch (error) {
    logExchange(name, { error });
    throw error;
  }
}

/**
 * A failed request for money, for the cashier. When it never left, no money has moved; else nobody knows. Not for a
 * question about an earlier one. `where` the terminal was sought helps one who can't reach it.
 */
export function inCashiersWords(failure: unknown, Failure: new (text: string) => Error, where = '') {
  if (!wasNeverSent(failure)) return new Failure(pinpadDeviceTxt('pinpad.unitodi-offline-error-text'));
  if (unknownCertificateOf(failure)) return asRefusal(new Failure(pinpadDeviceTxt('pinpad.unknown-certificate')));
  return asRefusal(new Failure(pinpadDeviceTxt('pinpad.unreachable-error-text') + where));
}
