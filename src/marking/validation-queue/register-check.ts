import type { FiscalOperationName, FiscalOperations } from '#fiscal/operations.ts';
import type { Cashier } from '#fiscal/records.ts';
import type { ValidationQueueCollaborators } from './validation-queue.ts';

/** Sends one operation to the fiscal register. */
type Send = <Name extends FiscalOperationName>(
  action: Name,
  ...payload: Parameters<FiscalOperations[Name]>
) => ReturnType<FiscalOperations[Name]>;

/** The queue's way to the fiscal register. */
export function createRegisterCheck(send: Send, getCashier: () => Cashier) {
  return {
    startValidation: async (mark, quantity, packQuantity, isRefund, uom) => ({
      status: await send('beginMarkingCodeValidation', {
        mark,
        cashier: getCashier(),
        quantity,
        isRefund,
        uom,
        packQuantity,
      }),
    }),
    async checkValidation() {
      const status = await send('checkMarkingCodeValidationStatus');
      // A register that checks in steps prints only the codes that were taken over from its check.
      if (status !== 'IN_PROGRESS') await send('acceptMarkingCode');
      return status;
    },
    cancelMarkingCodeValidation: () => send('cancelMarkingCodeValidation'),
  } satisfies Partial<ValidationQueueCollaborators>;
}
