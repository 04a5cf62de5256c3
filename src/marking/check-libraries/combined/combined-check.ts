import type { MarkingCodeValidationResult } from '#shared/domain/check-results.ts';
import type { CheckLoggers, Fetch } from '../exchange.ts';
import { type LocalModuleConfiguration, PiotOfflineValidation } from '../local-module/local-module-check.ts';
import { type OnlineCheckConfiguration, PiotOnlineValidation } from '../online/online-check.ts';
import { clearedFirstGSSymbol, markingCodeToIdentityCode } from './identity-code.ts';
import {
  isFinal,
  type LocalModuleOutcome,
  type OnlineOutcome,
  type PiotResult,
  selectResult,
} from './select-result.ts';

export interface CombinedCheckConfiguration extends OnlineCheckConfiguration, LocalModuleConfiguration {
  /** Whether checks ask the local module too. */
  isOfflineValidationRequired: boolean;
}

/** Asks the online service and the shop's local module at once, and picks one result for each mark. */
export class PiotValidation {
  readonly online: PiotOnlineValidation;
  /** Works for its service operations also while checks don't ask it. */
  readonly localModule: PiotOfflineValidation;
  readonly #isOfflineValidationRequired: boolean;

  constructor(
    fetch: Fetch,
    configuration: CombinedCheckConfiguration,
    loggers: { online: CheckLoggers; localModule: CheckLoggers },
  ) {
    this.online = new PiotOnlineValidation(fetch, configuration, loggers.online);
    this.localModule = new PiotOfflineValidation(fetch, configuration, loggers.localModule);
    this.#isOfflineValidationRequired = configuration.isOfflineValidationRequired;
  }

  renewPatience(rest?: number): void {
    this.online.patience.renew(rest);
    this.localModule.patience.renew(rest);
  }

  /** One result for each mark, in their order. */
  async checkMarks(marks: readonly string[], fiscalDriveNumber?: string): Promise<MarkingCodeValidationResult[]> {
    const codes = marks.map(clearedFirstGSSymbol);
    const online: Promise<OnlineOutcome> = outcome(this.online.checkMarks(codes, fiscalDriveNumber));
    const localModule: Promise<LocalModuleOutcome> | undefined = this.#isOfflineValidationRequired
      ? outcome(this.localModule.validateList(codes.map(markingCodeToIdentityCode)))
      : undefined;
    const word = await online;
    // A module that hangs holds up no code that is known to be good.
    const outcomes = [word, isFinal(word) ? undefined : await localModule] as const;
    return marks.map((mark) => selectResult(mark, ...outcomes));
  }
}

/** Settles with a failure too, so that none is left unhandled while the other check is awaited. */
function outcome<Answer, Failure>(check: Promise<Answer>): Promise<PiotResult<Answer, Failure>> {
  return check.then(
    (value) => ({ kind: 'Success', value }),
    (error: Failure) => ({ kind: 'Failure', error }),
  );
}
