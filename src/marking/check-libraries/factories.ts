/*
 * Builds the objects through which outside callers check marking codes: online, on the local
 * module, or both together. Each `create` takes its settings by position, turns them into the
 * named configuration of the check class and wraps the caller's loggers into `CheckLoggers`.
 * `fetch` and the choice of host list come in once, through `createCheckFactories`, and serve
 * whatever the factories create.
 */
import { runInBackground } from '#shared/logger/logger.ts';
import { PiotValidation } from './combined/combined-check.ts';
import type { CheckLoggers, Fetch } from './exchange.ts';
import { PiotOfflineValidation } from './local-module/local-module-check.ts';
import { PiotOnlineValidation } from './online/online-check.ts';

export interface CheckFactoriesNeed {
  fetch: Fetch;
  /** The marking system's host-list service, or the one for tries. */
  getHostListAddress(isDev: boolean): string;
}

/**
 * The result is `unknown` so that a logger may return a promise or nothing at all.
 */
interface ValidationLogger {
  log(...exchange: Parameters<CheckLoggers['log']>): unknown;
}
type DebugLogger = Pick<CheckLoggers, 'logInfo'>;

/** Nobody waits for what an outside logger does with an exchange. */
const loggers = (validation: ValidationLogger, debug: DebugLogger): CheckLoggers => ({
  // An arrow, because `PiotOfflineValidation` hands `logInfo` on as a bare function; the caller's
  // method still runs with `debug` as its `this`.
  logInfo: (text) => debug.logInfo(text),
  // The inner async function turns a logger's synchronous throw into a rejected promise, so it
  // can't break off the check being logged.
  log: (...exchange) => runInBackground((async () => validation.log(...exchange))(), 'Обмен с ЧЗ не записан'),
});

const single = <Factory>(factory: Factory) => ({ getInstance: () => factory });

/** The checks of marking codes for callers from outside, who bring their own loggers. */
export const createCheckFactories = ({ fetch, getHostListAddress }: CheckFactoriesNeed) => ({
  /** The online service together with the local module. */
  PiotValidationFactoryJS: single({
    // `token`, `inn`, `host` and `authorization` have the same type, so the compiler won't notice
    // two of them swapped.
    create(
      token: string | undefined,
      inn: string | undefined,
      timeoutMillis: number | undefined,
      host: string | undefined,
      authorization: string | undefined,
      isOfflineValidationRequired: boolean,
      validationLoggerOnline: ValidationLogger,
      validationLogger: ValidationLogger,
      debugLogger: DebugLogger,
      isDev = false,
    ) {
      const hostListAddress = getHostListAddress(isDev);
      // Exchanges go to a separate logger for each service, while the progress lines of both go to
      // `debugLogger`.
      const check = new PiotValidation(
        fetch,
        { hostListAddress, token, inn, timeoutMillis, host, authorization, isOfflineValidationRequired },
        { online: loggers(validationLoggerOnline, debugLogger), localModule: loggers(validationLogger, debugLogger) },
      );
      return {
        checkMarks: (marks: string[], fiscalDriveNumber?: string) => check.checkMarks(marks, fiscalDriveNumber),
        offlineServiceOperations: async () => check.localModule,
        onlineServiceOperations: async () => check.online,
      };
    },
  }),

  PiotOnlineValidationFactoryJS: single({
    create(
      token: string | undefined,
      inn: string | undefined,
      timeoutMillis: number | undefined,
      validationLoggerOnline: ValidationLogger,
      debugLogger: DebugLogger,
      isDev = false,
    ) {
      const configuration = { hostListAddress: getHostListAddress(isDev), token, inn, timeoutMillis };
      return new PiotOnlineValidation(fetch, configuration, loggers(validationLoggerOnline, debugLogger));
    },
  }),

  PiotOfflineValidationFactoryJS: single({
    // `debugLogger` stands before `validationLogger` here, the other way round than in the two
    // factories above.
    create: (
      host: string | undefined,
      token: string,
      authorization: string | undefined,
      debugLogger: DebugLogger,
      validationLogger: ValidationLogger,
    ) => new PiotOfflineValidation(fetch, { host, token, authorization }, loggers(validationLogger, debugLogger)),
  }),
});
