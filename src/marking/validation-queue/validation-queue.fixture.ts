import type { createRegisterCheck } from './register-check.ts';
import { ValidationQueue } from './validation-queue.ts';

/** A queue whose codes only the fiscal register checks. */
export const createRegisterQueue = (
  { collaborators }: ReturnType<typeof createRegisterCheck>,
  ensureShift: () => Promise<unknown> = async () => {},
) =>
  new ValidationQueue({
    ...collaborators,
    ensureShift,
    getMarksChecker: () => undefined,
    checkSendMarksToChestnyZnak: () => false,
    config: { getCheckMinPriceTypes: () => [] },
    settings: { customValidationStatus: null },
    getProductByMark: () => null,
    analytics: { send: async () => {} },
  });
