import type { ErrorKind } from '#api/errors.ts';
import { DravikError } from '#page/bridge/api.ts';
import type { CoreDatabase } from './database.ts';
import { type Delivery, sendDocuments } from './documents.ts';

type Edges = {
  database: CoreDatabase;
  post(path: string, body: unknown, signal: AbortSignal): Promise<unknown>;
  signal: AbortSignal;
  onAuthExpired(): void;
  /** The service has read these documents and won't take them as they are. */
  onRejected(ids: readonly string[]): void;
};

const DELIVERIES: Partial<Record<ErrorKind, Delivery>> = { 'unknown-error': 'rejected', 'service-error': 'failed' };

/** Sends what waits for the service, one run at a time; what comes during a run goes with the next one. */
export function createDocumentSender({ database, post, signal, onAuthExpired, onRejected }: Edges) {
  let running: Promise<void> | undefined;
  let isAskedAgain = false;

  async function deliver({ type, body }: { type: string; body: unknown }): Promise<Delivery> {
    try {
      await post(type, body, signal);
      return 'taken';
    } catch (failure) {
      if (!(failure instanceof DravikError)) return 'unknown';
      if (failure.kind === 'auth-error') onAuthExpired();
      return DELIVERIES[failure.kind] ?? 'unknown';
    }
  }

  async function run() {
    do {
      isAskedAgain = false;
      const rejected = signal.aborted ? [] : await sendDocuments(database, deliver);
      if (rejected.length > 0) onRejected(rejected);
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
    settled: () => running?.catch(() => {}),
  };
}
