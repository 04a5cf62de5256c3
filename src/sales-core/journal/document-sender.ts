import { ServicePath } from '#api/contract.ts';
import { DravikError } from '#api/errors.ts';
import { wordsOf } from '#shared/errors/for-cashier.ts';
import { type LogLevel, logger } from '#shared/logger/logger.ts';
import type { CoreDatabase } from './database.ts';
import {
  type Delivery,
  type Recipient,
  type RefusedDocument,
  readRefused,
  type ServiceDocument,
  sendDocuments,
} from './documents.ts';

/** Whether the service has ever named a document in its answer: from then on an answer that names none confirms none. */
type NamingHabit = { isKnown(): boolean; keep(): Promise<unknown> };

/** `reason`: in the service's words, once it has given them to this run of the program. */
export type ToldRefusal = RefusedDocument & { readonly reason?: string };

type Edges = Pick<Recipient, 'isThere'> & {
  database: CoreDatabase;
  habit: NamingHabit;
  post(path: string, body: unknown, signal: AbortSignal): Promise<unknown>;
  signal: AbortSignal;
  onAuthExpired(): void;
  /** The service has read these documents and won't take them as they are; none when it has taken them after all. */
  onRefused(documents: readonly ToldRefusal[]): void;
};

/** Milliseconds for which later documents wait for one that the service stumbles over, while it answers everything else. */
const PATIENCE = 60_000;

/** Sends what waits for the service, one run at a time; documents that come during a run go with the next one. */
export function createDocumentSender(edges: Edges) {
  const { database, habit, post, isThere, signal, onAuthExpired, onRefused } = edges;
  let running: Promise<void> | undefined;
  let isAskedAgain = false;
  /** Until then a busy service is left alone; the next sending takes along what waits. */
  let restsUntil = 0;
  /** Since when the service has had no word for a document, and how long that was when it was asked last. */
  const unanswered = new Map<string, { since: number; length: number }>();

  const reasons = new Map<string, string | undefined>();
  const refusedNow = async (): Promise<ToldRefusal[]> =>
    (await readRefused(database)).map((document) => ({ ...document, reason: reasons.get(document.id) }));

  function keepsPlace(id: string): boolean {
    const now = performance.now();
    const { since } = unanswered.get(id) ?? { since: now };
    unanswered.set(id, { since, length: now - since });
    return now - since < PATIENCE;
  }

  /**
   * A document rests for as long again as it was asked in vain: a service that stumbles over all of them isn't asked for
   * all of them each time.
   */
  function rests(id: string): boolean {
    const { since, length } = unanswered.get(id) ?? { since: 0, length: 0 };
    return length >= PATIENCE && performance.now() - since < 2 * length;
  }

  /** A proxy or a gateway may answer with "all is well", too. The service itself names the document that it has taken. */
  async function isTaken(id: string, answer: unknown): Promise<boolean> {
    const named = Object(answer) as { syncId?: unknown; id?: unknown };
    const isNamed = named.syncId === id || (named.syncId === undefined && typeof named.id === 'string');
    if (isNamed && !habit.isKnown()) await habit.keep();
    return isNamed || !habit.isKnown();
  }

  async function deliver({ id, type, body }: ServiceDocument): Promise<Delivery> {
    const tell = (level: LogLevel, outcome: string, ...reason: unknown[]) => {
      // Of a new buyer it is his own.
      const { name } = type === ServicePath.counterparties ? {} : (Object(body) as { name?: string });
      logger.log({
        level,
        message: `Документ${name ? ` чека ${name}` : ''} ${outcome}`,
        details: [{ type, id }, ...reason],
      });
    };
    try {
      const taken = await isTaken(id, await post(type, body, signal));
      tell('info', taken ? 'принят сервисом' : 'не подтверждён сервисом');
      if (!taken) return 'unknown';
      unanswered.delete(id);
      return 'taken';
    } catch (failure) {
      const { message, status, errors } = failure as Partial<DravikError>;
      tell('error', 'не принят сервисом', { message, status, errors });
      if (!(failure instanceof DravikError)) return 'unknown';
      if (failure.kind === 'auth-error') onAuthExpired();
      if (failure.retryAfter !== undefined) {
        restsUntil = performance.now() + failure.retryAfter;
        return 'busy';
      }
      if (failure.kind !== 'unknown-error') return 'unknown';
      reasons.set(id, wordsOf(failure));
      return 'rejected';
    }
  }

  async function run() {
    do {
      isAskedAgain = false;
      if (signal.aborted || performance.now() < restsUntil) continue;
      const { length } = await readRefused(database);
      const hasRefused = await sendDocuments(database, { send: deliver, isThere, keepsPlace, rests });
      const refused = await refusedNow();
      if (hasRefused || refused.length < length) onRefused(refused);
    } while (isAskedAgain && !signal.aborted);
  }

  return {
    send(): Promise<void> {
      isAskedAgain = running !== undefined;
      running ??= run().finally(() => {
        running = undefined;
      });
      return running;
    },
    /** Tells once more which documents the service refuses, where there are any. */
    async tellOfRefused() {
      const refused = await refusedNow();
      if (refused.length > 0) onRefused(refused);
    },
    settled: () => running?.catch(() => {}),
    /** How many documents wait for the service. */
    async count(): Promise<number> {
      const [row] = await database.all('SELECT count(*) AS count FROM documents', []);
      return (row as { count: number }).count;
    },
  };
}
