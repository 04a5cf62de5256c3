import type { FiscalOperationName, FiscalOperations, MarkValidationStatus } from '#fiscal/operations.ts';
import type { Cashier } from '#fiscal/records.ts';
import { logger } from '#shared/logger/logger.ts';
import { oneByOne } from '#shared/utils/turns.ts';
import type { ValidationQueueCollaborators } from './validation-queue.ts';

/** Sends one operation to the fiscal register. */
type Send = <Name extends FiscalOperationName>(
  action: Name,
  ...payload: Parameters<FiscalOperations[Name]>
) => ReturnType<FiscalOperations[Name]>;

/** A check that has begun, as its queue asks for it. */
type Check = { status: MarkValidationStatus };

/** The way of all queues to the fiscal register, which has one code in check at a time. */
export function createRegisterCheck(send: Send, getCashier: () => Cashier) {
  let inCheck: Check | undefined;
  /** The last one that the register was asked to begin, and that nobody has given up since. */
  let asked: Check | undefined;
  let isConnectedAnew = false;

  /** Asks for the verdict once. A register that checks in steps prints only the codes that were taken over from its check. */
  async function ask(check: Check): Promise<void> {
    const status = await send('checkMarkingCodeValidationStatus');
    // Another connection has answered, which knows nothing of this check.
    if (status === 'IN_PROGRESS' || check !== inCheck) return;
    await send('acceptMarkingCode');
    if (check !== inCheck) return;
    check.status = status;
    inCheck = undefined;
  }

  /** A register may keep what it has checked over an earlier connection, and refuse to check it again. */
  async function clearOnce(): Promise<void> {
    if (!isConnectedAnew) return;
    isConnectedAnew = false;
    await send('clearMarkingCodeValidationResult').catch((failure: unknown) =>
      logger.error('ККТ не забыла коды, проверенные до нового подключения', failure),
    );
  }

  const collaborators = {
    inTurn: oneByOne(),
    async startValidation(mark, quantity, packQuantity, isRefund, uom) {
      // The code of another queue is decided first, also while that queue rests.
      if (inCheck) await ask(inCheck);
      if (inCheck) return { status: 'INITIAL' };
      await clearOnce();
      const cashier = getCashier();
      const request = { mark, cashier, quantity, isRefund, uom, packQuantity };
      const validationId: Check = { status: 'IN_PROGRESS' };
      asked = validationId;
      validationId.status = await send('beginMarkingCodeValidation', request);
      // It may have been connected anew for this very call.
      isConnectedAnew = false;
      // One that was given up before this answer is cancelled by now.
      if (validationId.status === 'IN_PROGRESS' && asked === validationId) inCheck = validationId;
      return { status: validationId.status, validationId };
    },
    async checkValidation(validationId) {
      const check = validationId as Check;
      if (check === inCheck) await ask(check);
      return check.status;
    },
    async cancelMarkingCodeValidation(validationId) {
      if (!validationId) asked = undefined;
      if (inCheck !== validationId) return;
      inCheck = undefined;
      await send('cancelMarkingCodeValidation');
    },
  } satisfies Partial<ValidationQueueCollaborators>;

  return {
    collaborators,
    /** To be called with each new connection: it knows no code that was checked before. */
    beginAnew(): void {
      inCheck = undefined;
      isConnectedAnew = true;
    },
  };
}
