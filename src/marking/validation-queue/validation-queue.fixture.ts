import { oneByOne } from '#shared/utils/turns.ts';
import { ValidationQueue, type ValidationQueueCollaborators } from './validation-queue.ts';

/** A queue whose codes only the fiscal register checks, and finds good unless it is told otherwise. */
export const createRegisterQueue = (register: Partial<ValidationQueueCollaborators>) =>
  new ValidationQueue({
    inTurn: oneByOne(),
    startValidation: async () => ({ status: 'IN_PROGRESS' }),
    checkValidation: async () => 'SUCCESS',
    cancelMarkingCodeValidation: async () => {},
    ensureShift: async () => {},
    getMarksChecker: () => undefined,
    checkSendMarksToChestnyZnak: () => false,
    config: { getCheckMinPriceTypes: () => [] },
    settings: { customValidationStatus: null },
    getProductByMark: () => null,
    analytics: { send: async () => {} },
    ...register,
  });
