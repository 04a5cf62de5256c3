import type { LoggerWrapper } from '#shared/logger/logger.ts';
import type { CallMeta } from './meta.ts';

/** A channel name that knows its operations: `export const SCALES_BUS_CHANNEL: Channel<ScalesOperations> = 'scalesBus'`. */
export type Channel<Ops> = string & { readonly __operations?: Ops };

/** A window of our own pages, as a broadcast chooses among them. */
export interface BusWindow {
  readonly title: string;
}

/** What every handler receives after the call's own arguments. */
export interface BusApi {
  logger: LoggerWrapper;
  /** Sends the call's values on to the chosen windows; there when the call came from a page into the main process. */
  broadcast?: (filter: (windows: readonly BusWindow[]) => readonly BusWindow[]) => void;
  meta?: CallMeta;
}

/** What a failure looks like where it travels as an answer. */
export interface ErrorAnswer {
  error: string;
}

/** The handlers of a channel, all of them and nothing else, with the context after the last argument. */
export type Handlers<Ops> = {
  [Name in keyof Ops]: Operation<
    Ops[Name],
    Ops[Name] extends (...args: infer Args) => infer Answer
      ? (...args: [...args: Args, context: BusApi]) => Awaited<Answer> | Promise<Awaited<Answer>>
      : never
  >;
};

/** The callers of a channel. `Failure` is what a transport answers in place of failing. */
export type BusClient<Ops, Failure = never> = {
  readonly [Name in keyof Ops]: Operation<
    Ops[Name],
    Ops[Name] extends (...args: infer Args) => infer Answer ? BusMethod<Args, Awaited<Answer> | Failure> : never
  >;
};

interface BusMethod<Args extends unknown[], Answer> {
  (...args: Args): Promise<Answer>;
  /** Listens to the event of this name; the listener gets what the operation takes. */
  on(listener: (...args: Args) => void): void;
  withMeta(meta: CallMeta | undefined): (...args: Args) => Promise<Answer>;
}

/** The type, when the operation arrives as it was called; else a sentence that the compiler prints where it is used. */
type Operation<Op, Type> = Op extends (...args: infer Args) => infer Answer
  ? true extends HasErrorText<Awaited<Answer>>
    ? 'An answer with a text in its field "error" arrives as a failure: choose another name.'
    : number extends Args['length']
      ? Type
      : Args extends Required<Args>
        ? true extends IsLoneAbsent<Args>
          ? 'A lone argument that is absent does not arrive: take null or a record.'
          : Type
        : 'The context slips into the place of an argument that is left out: write "| undefined" in place of "?".'
  : 'An operation is a function.';

type IsLoneAbsent<Args> = Args extends [infer Only]
  ? unknown extends Only
    ? false
    : undefined extends Only
      ? true
      : false
  : false;

type HasErrorText<Answer> = Answer extends { error?: infer Text }
  ? string extends keyof Answer
    ? false
    : 'error' extends keyof Answer
      ? Extract<Text, string> extends never
        ? false
        : true
      : false
  : false;
