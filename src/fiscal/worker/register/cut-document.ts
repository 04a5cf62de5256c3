import { FR_COMMON_ERROR_TEXT } from '#shared/domain/fiscal-registers.ts';
import { logger } from '#shared/logger/logger.ts';
import type { InTurn } from '#shared/utils/turns.ts';
import { FRException, OutOfPaperException } from '../../errors.ts';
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

/** Shows that there is paper again, where the register itself can't tell. */
const PAPER_IS_BACK = 'Бумага заправлена';

/**
 * The same register: what the end of the paper has cut is printed to its end before anything else is. `findPaper` fails
 * while there is none, as far as it is known; to find that out costs a line where the last document has met its end.
 */
export function finishingCutDocuments(register: Register) {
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

  const finishing = new Proxy(register, {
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
  return {
    register: finishing,
    async findPaper(inTurn: InTurn): Promise<void> {
      const hasPaper = await register.hasPaper?.();
      if (hasPaper === false) throw OutOfPaperException;
      if (hasPaper === undefined && isCut) await inTurn(() => finishing.text(PAPER_IS_BACK));
    },
  };
}
