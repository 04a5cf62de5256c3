import { getBrought, tellBrought } from '#payments/model/brought.ts';
import { isDraftOf } from '#receipt/same-receipt.ts';
import { type OpenReceipt, writeReceipt } from '#receipt/stored-receipt.ts';
import { priceInText } from '#shared/format/price.ts';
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
  /** What a card or a code may have paid for the receipt, or got back. */
  async function tellDoubts(current: OpenReceipt): Promise<string[]> {
    const isOfIt = ({ draft }: { draft?: string }) => draft !== undefined && isDraftOf(draft, current);
    const moves = (await journal.notices()).filter((notice) => notice.kind === 'doubted').filter(isOfIt);
    return [
      ...moves.map(({ request: { direction, sum } }) =>
        saleTxt(direction === 'take' ? 'card.clear-paid' : 'card.clear-returned', { sum: priceInText(sum) }),
      ),
      ...(await codes.all())
        .filter(isOfIt)
        .map(({ amount }) => saleTxt('code.clear-paid', { sum: priceInText(amount) })),
    ];
  }

  /** What somebody has to know first who leaves the receipt, or takes all rows out of it but the `kept` ones. */
  async function warn(current: OpenReceipt, kept: readonly string[] = []): Promise<string | undefined> {
    const byModule = await maybePaid.warnOfClearing(current, kept);
    return [byModule, ...(kept.length === 0 ? await tellDoubts(current) : [])].filter(Boolean).join(' ') || undefined;
  }

  /** Whether the customer has given money for the receipt that is still here, or may have. */
  const isMaybePaid = async (current: OpenReceipt): Promise<boolean> =>
    tellBrought(getBrought()).length > 0 || (await warn(current)) !== undefined;

  return {
    /** What may have been paid for a receipt, or given back, though nobody has seen it. */
    async warnOfClearing(current = receipt.getState()): Promise<string | undefined> {
      return current.kind === 'FinalReceipt' ? undefined : warn(current);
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
      if (current.kind === 'FinalReceipt') return true;
      const kept = current.positions.map(({ id }) => id).filter((id) => id !== rowId);
      const text = await warn(current, kept);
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
