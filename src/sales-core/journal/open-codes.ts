import type { OpenQrCode } from '#payments/model/sale-payment.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { type CoreDatabase, forgetCode, saveOperation } from './journal.ts';

/** A code with the receipt that it pays for, as text; without one that was paid otherwise since. */
export interface KeptCode extends OpenQrCode {
  readonly draft?: string;
  /** By which the receipt is known, whatever is changed in its rows. */
  readonly rowIds: readonly string[];
  readonly at: number;
}

/** Codes that customers may pay while the program is away. */
export function createOpenCodes(database: CoreDatabase) {
  const forget = async (id: string) => void (await database.batch([forgetCode(id)]));
  return {
    forget,
    async keep(code: Omit<KeptCode, 'at'>, shiftId: string) {
      const nothing = 0 as Kopecks;
      const { operationId: id } = code;
      const at = Date.now();
      const entry = { id, shiftId, kind: 'qr-code', state: 'open', at } as const;
      await database.batch([saveOperation({ ...entry, cash: nothing, noncash: nothing, obj: { ...code, at } })]);
      return () => forget(id);
    },
    async all(): Promise<KeptCode[]> {
      const rows = await database.all("SELECT obj FROM operation WHERE state = 'open' AND kind = 'qr-code'", []);
      return rows.map((row) => JSON.parse((row as { obj: string }).obj));
    },
  };
}
