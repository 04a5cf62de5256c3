import { logger } from '#shared/logger/logger.ts';
import type { BusApi, BusClient, Channel, ErrorAnswer, Handlers } from './contract.ts';
import { type CallMeta, normalizeCallMeta } from './meta.ts';

/** A handler as a transport calls it: the arguments and the context in one list. */
export type AnyHandler = (...args: unknown[]) => unknown;

/** The serving side of a way between processes. */
export interface BusServer {
  readonly busType: string;
  readonly name?: string;
  handle?(subChannel: string, handler: AnyHandler, context: BusApi): void;
}

/** A way between two sides of a bus. `Failure` is what it answers in place of failing. */
export interface BusTransport<Failure = never> extends BusServer {
  send(subChannel: string, ...args: unknown[]): Promise<unknown>;
  on(subChannel: string): (listener: (...args: never[]) => void) => void;
  sendWithMeta?(subChannel: string, meta: CallMeta, ...args: unknown[]): Promise<unknown>;
  readonly __failure?: Failure;
}

export interface BusOptions {
  /** Answer a failure as a record with the text of the failure, made by the given function if there is one. */
  serializeErrors?: boolean | ((failure: unknown) => string);
}

/** Serves the handlers on the channel from `register()` on. */
export function createBus<Ops>(
  channel: Channel<Ops>,
  handlers: Handlers<Ops>,
  transport: BusServer,
  { serializeErrors = false }: BusOptions = {},
): { register(): void } {
  const context: BusApi = { logger };
  const table = serializeErrors
    ? wrapHandlersWithErrorSerialization(handlers, serializeErrors === true ? undefined : serializeErrors)
    : handlers;
  return {
    register() {
      for (const [method, handler] of Object.entries(table)) {
        transport.handle?.(`${channel}:${method}`, handler as AnyHandler, context);
      }
    },
  };
}

/** Calls the channel's operations by name. */
export function createBusClient<Ops, Failure = never>(
  channel: Channel<Ops>,
  transport: BusTransport<Failure>,
): BusClient<Ops, Failure> {
  return new Proxy({} as BusClient<Ops, Failure>, {
    get(_, method) {
      // Promises and JSON ask every object for these: an answer would send a call that nobody made.
      if (typeof method === 'symbol' || method === 'then' || method === 'toJSON') return undefined;
      const subChannel = `${channel}:${method}`;
      return Object.assign((...args: unknown[]) => transport.send(subChannel, ...args), {
        on: (listener: (...args: never[]) => void) => transport.on(subChannel)(listener),
        withMeta(meta: CallMeta | undefined) {
          const valid = normalizeCallMeta(meta);
          return (...args: unknown[]) =>
            valid && transport.sendWithMeta
              ? transport.sendWithMeta(subChannel, valid, ...args)
              : transport.send(subChannel, ...args);
        },
      });
    },
  });
}

/** The same handlers, answering a failure as an error record instead of failing. */
export function wrapHandlersWithErrorSerialization<Table extends object>(
  handlers: Table,
  serialize: (failure: unknown) => string = failureText,
): { [Name in keyof Table]: (...args: never[]) => Promise<unknown> } {
  const wrapped = Object.entries(handlers).map(([method, handler]) => [
    method,
    async (...args: unknown[]): Promise<unknown> => {
      try {
        return await handler(...args);
      } catch (failure) {
        return { error: serialize(failure) } satisfies ErrorAnswer;
      }
    },
  ]);
  return Object.fromEntries(wrapped);
}

export function failureText(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure);
}
