import { getBrought, tellBrought } from '#payments/model/brought.ts';
import { isDraftOf } from '#receipt/same-receipt.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { AskAboutMoney } from '../ask-cashier.ts';
import type { ReceiptStore } from '../desk/receipt-store.ts';
import type { Journal } from '../journal/journal.ts';
import type { createOpenCodes } from '../journal/open-codes.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import type { createMaybePaid } from './in-doubt/maybe-paid.ts';
import { isShown, letGo } from './kept-receipt.ts';

interface Edges {
  readonly receipt: Pick<ReceiptStore, 'getState' | 'inTurn'>;
  readonly journal: Pick<Journal, 'notices'>;
  readonly codes: Pick<ReturnType<typeof createOpenCodes>, 'all'>;
  readonly maybePaid: Pick<ReturnType<typeof createMaybePaid>, 'warnOfClearing'>;
  readonly askCashier: AskAboutMoney;
}

/** Whether the open receipt, or a row of it, may go: what a customer has paid for it would have no receipt any more. */
export function createLeaving({ receipt, journal, codes, maybePaid, askCashier }: Edges) {
  /**
   * Whether the customer has given money for the receipt that is still here, or a card, a code or an application may have
   * paid it.
   */
  async function isMaybePaid(current: OpenReceipt): Promise<boolean> {
    if (tellBrought(getBrought()).length > 0 || (await maybePaid.warnOfClearing(current))) return true;
    const doubted = (await journal.notices()).filter((notice) => notice.kind === 'doubted');
    return [...doubted, ...(await codes.all())].some(({ draft }) => draft && isDraftOf(draft, current));
  }

  return {
    /** What may have been paid for a receipt, or given back, though nobody has seen it. */
    async warnOfClearing(current = receipt.getState()): Promise<string | undefined> {
      return current.kind === 'FinalReceipt' ? undefined : maybePaid.warnOfClearing(current);
    },

    /**
     * Answers how to let the open receipt go, but for what comes onto it until then; nothing where its customer has given
     * money for it, or may have.
     */
    async prepareLeaving(): Promise<(() => Promise<void>) | undefined> {
      const current = receipt.getState();
      if (current.kind === 'FinalReceipt' || (await isMaybePaid(current))) return undefined;
      const draft = writeReceipt(current);
      return async () => {
        if (await isMaybePaid(current)) return;
        await receipt.inTurn(async (operations) => {
          if (isShown(receipt, draft)) await letGo(receipt, draft, operations);
        });
      };
    },

    /** Whether a row may go: without it nobody would ask any more what was paid for it. */
    async mayRemove(rowId: string): Promise<boolean> {
      const current = receipt.getState();
      if (!Settings.get.rules.hasFiscalModule || current.kind === 'FinalReceipt') return true;
      const kept = current.positions.map(({ id }) => id).filter((id) => id !== rowId);
      const text = await maybePaid.warnOfClearing(current, kept);
      if (text === undefined) return true;
      const isMeant = await askCashier({
        title: saleTxt('app.remove'),
        text,
        yes: saleTxt('app.remove-yes'),
        no: saleTxt('app.remove-no'),
        usual: 'no',
        why: { rule: 'maybe-paid-leaves', ids: [current.id ?? ''] },
      });
      return isMeant === true;
    },
  };
}
