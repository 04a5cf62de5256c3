import { payWithEchequeFx } from '#page/bridge/payments.ts';
import type { PinpadRecord } from '#payments/terminals/contract.ts';
import { LocalCounterparty } from '#shared/domain/counterparty.ts';
import type { Kopecks } from '#shared/domain/money.ts';
import { askCashier } from '../../ask-cashier.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';
import type { Workstation } from '../../session/workstation.ts';
import { salePageTxt } from '../../texts/receipt-txt.ts';
import { type BackRow, toReturnReceipt } from '../../till/return-receipt.ts';
import { allowsPart } from '../../till/return-terms.ts';
import { type MoneyBack, moneyBack, priceOf } from '../../till/take-back.ts';
import type { OpenOperation } from './open-operation.ts';

type Known = NonNullable<OpenOperation['known']>;

/** What the chosen parts cost, and how the money goes back. */
export function reckonReturn(
  { sale, returns }: Known,
  rows: readonly Pick<BackRow, 'row' | 'quantity'>[],
  { localSettings }: Workstation['context'],
): MoneyBack & { sum: Kopecks } {
  const filename = (localSettings.pinpad as PinpadRecord | undefined)?.filename;
  const sum = rows.reduce((total, { row, quantity }) => total + priceOf(row, quantity), 0) as Kopecks;
  return { sum, ...moneyBack(sale, returns, sum, { filename, allowsPart: allowsPart(filename) }) };
}

/** The next receipt begins empty: false when the cashier keeps the one that is open. */
export async function clearDesk({ receipt }: SaleDesk): Promise<boolean> {
  const count = receipt.getState().positions.length;
  const isFree =
    count === 0 ||
    (await askCashier({
      title: salePageTxt('return.receipt-open'),
      text: salePageTxt('return.receipt-open-text', { count }),
      yes: salePageTxt('clear.yes'),
      no: salePageTxt('clear.no'),
    }));
  if (isFree) await receipt.inTurn((operations) => operations.reset(false));
  return isFree === true;
}

/** Makes the return a receipt of its own and gives the money back the way it came; the sale page shows how it goes on. */
export async function startReturn(
  workstation: Workstation,
  { sale, returns }: Known,
  rows: readonly BackRow[],
  showDesk: () => void,
): Promise<void> {
  const { context, journal } = workstation;
  const desk = workstation.getDesk();
  const { counterpartyId } = sale.body.document;
  await workstation.recover();
  if (!(await clearDesk(desk))) return;
  const buyer = counterpartyId === undefined ? undefined : await journal.buyer(counterpartyId);
  const { cash, card, isCardRecorded } = reckonReturn({ sale, returns }, rows, context);
  await desk.receipt.inTurn((operations) =>
    operations.loadDeferredReceipt(
      toReturnReceipt(desk.receipt.getState(), rows, {
        saleId: sale.id,
        counterparty: buyer && new LocalCounterparty(buyer),
        taxSystem: context.localSettings.fr?.taxSystems?.[0],
      }),
    ),
  );
  showDesk();
  await desk.checkout.open();
  await payWithEchequeFx({ cash, noncash: card, debtSum: 0, isCardRecorded });
}
