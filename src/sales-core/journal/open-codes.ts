import type { CodeInDoubt, OpenQrCode, QrPayment } from '#payments/model/sale-payment.ts';
import type { ReceiptKey } from '#receipt/same-receipt.ts';
import { kopecks } from '#shared/domain/money.ts';
import type { Journal } from './journal.ts';
import { tellOfCode } from './notices.ts';
import { confirmCode, FORGET_OPEN_RECEIPT, leaveToCode } from './operations.ts';
import { nameOfDraft } from './sale.ts';

/** A QR code with the receipt that it pays for, as text; without the text once the receipt was paid otherwise. */
export interface KeptCode extends OpenQrCode, CodeInDoubt, ReceiptKey {
  readonly draft?: string;
  /** The sale that has taken the code's receipt. */
  readonly saleId?: string;
  readonly at: number;
  /** The payment as the service has confirmed it, when its sale is to be recorded. */
  readonly payment?: QrPayment;
  /** When the code's receipt was put aside, where it still waits: it alone takes this money then. Told by the journal. */
  readonly asideAt?: number;
}

/** Codes that customers may pay at any moment, also while the program is away. */
export function createOpenCodes(journal: Pick<Journal, 'commit' | 'note' | 'forgetCode' | 'openCodes' | 'findDone'>) {
  // Only this program opens codes, and mostly none is open: a payment doesn't ask the database for them.
  let opened = 0;
  let foundNoneAt: number | undefined;
  async function all(): Promise<KeptCode[]> {
    const at = opened;
    if (foundNoneAt === at) return [];
    const codes: KeptCode[] = await journal.openCodes();
    if (codes.length === 0) foundNoneAt = at;
    return codes;
  }
  const find = async (id: string) => (await all()).find(({ operationId }) => operationId === id);
  return {
    all,
    forget: journal.forgetCode,
    find,
    async keep(code: Omit<KeptCode, 'at'>, shiftId: string) {
      const nothing = kopecks(0);
      const { operationId: id } = code;
      const at = Date.now();
      await journal
        .note({
          ...{ id, shiftId, kind: 'qr-code', state: 'open', at },
          ...{ cash: nothing, noncash: nothing, obj: { ...code, at } },
        })
        .finally(() => opened++);
    },
    /** The cashier has seen the code paid. From here on the receipt waits here, whatever becomes of the program. */
    leave: (id: string, draft: string) => journal.commit(leaveToCode(id, draft), FORGET_OPEN_RECEIPT),
    /** The cashier's decision to record the sale holds from here on, whatever becomes of the program. */
    confirm: ({ authCode: _, ...payment }: QrPayment) => journal.commit(confirmCode(payment.uuid, payment)),
    /** Nobody has paid what the cashier has seen paid: its receipt waits, and the cashier hears of it. */
    missPayment: ({ operationId, amount, at, receiptId }: KeptCode, draft: string) =>
      journal.commit(
        tellOfCode(operationId, {
          ...{ kind: 'code-unpaid', sum: kopecks(amount), at, name: nameOfDraft(draft), draft, receiptId },
        }),
      ),
    /** The customer gets the money back, and the cashier hears of it. */
    async owe({ uuid, amount, transactionId }: QrPayment) {
      const { at, saleId } = (await find(uuid)) ?? {};
      const receipt = saleId && (await journal.findDone(saleId))?.body.document.name;
      const about = { at, receipt: receipt || undefined };
      await journal.commit(
        tellOfCode(uuid, { kind: 'owed', sum: kopecks(amount), paymentId: transactionId, ...about }),
      );
    },
  };
}
