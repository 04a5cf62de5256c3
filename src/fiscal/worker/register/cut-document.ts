import { FR_COMMON_ERROR_TEXT } from '#shared/domain/fiscal-registers.ts';
import { logger } from '#shared/logger/logger.ts';
import { FRException } from '../../errors.ts';
import type { Register } from './register.ts';

const PRINTING: ReadonlySet<string | symbol> = new Set<keyof Register>([
  'openShift',
  'closeShift',
  'receipt',
  'correction',
  'cash',
  'report',
  'text',
  'qr',
  'info',
]);

/** The same register: what the end of the paper has cut is printed to its end before anything else is. */
export function finishingCutDocuments(register: Register): Register {
  let isCut = false;

  async function finish() {
    isCut = false;
    try {
      await register.continuePrint?.();
    } catch (failure) {
      // Nothing was cut, or there is still no paper: then the next document says so.
      logger.info('Прерванный документ не допечатан', failure);
    }
  }

  return new Proxy(register, {
    get(target, name) {
      const command = Reflect.get(target, name, target);
      if (typeof command !== 'function') return command;
      if (!PRINTING.has(name)) return command.bind(target);
      return async (...args: unknown[]) => {
        if (isCut) await finish();
        try {
          return await command.apply(target, args);
        } catch (failure) {
          isCut = failure instanceof FRException && failure.message === FR_COMMON_ERROR_TEXT.NO_PAPER;
          throw failure;
        }
      };
    },
  });
}
