import type { OpenQrCode } from '#payments/model/sale-payment.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import type { Journal } from './journal.ts';

/** A code with the receipt that it pays for, as text; without one that was paid otherwise since. */
export interface KeptCode extends OpenQrCode {
  readonly draft?: string;
  /** By which the receipt is known, whatever is changed in its rows. */
  readonly rowIds: readonly string[];
  readonly at: number;
}

/** Codes that customers may pay while the program is away. */
export function createOpenCodes(journal: Pick<Journal, 'note' | 'forgetCode' | 'openCodes'>) {
  return {
    forget: journal.forgetCode,
    async keep(code: Omit<KeptCode, 'at'>, shiftId: string) {
      const nothing = 0 as Kopecks;
      const { operationId: id } = code;
      const at = Date.now();
      await journal.note({
        ...{ id, shiftId, kind: 'qr-code', state: 'open', at },
        ...{ cash: nothing, noncash: nothing, obj: { ...code, at } },
      });
      return () => journal.forgetCode(id);
    },
    all: (): Promise<KeptCode[]> => journal.openCodes(),
  };
}
