/*
 * Turns a debt repayment and an advance into one `Intake` shape and hands it to `receive`, which
 * decides whether the caller's promise resolves. The caller's input becomes sums, a buyer and
 * receipt wording; `toRecord` goes along as a function, for the record of the service is built
 * only later. A debt gets a new id and has its parts checked, while an advance keeps the id of its
 * document.
 */
import { type AdvancePayment, AdvancePaymentClient } from '#api/clients/advance-payment.ts';
import type { DebtRepayment } from '#api/debt-repayment/index.ts';
import { metaHelper } from '#api/page/clients.ts';
import type { Managers } from '#shared/domain/context.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { fromKopecks, type Kopecks, kopecks } from '#shared/domain/money.ts';
import { toPenny } from '#shared/format/price.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { saleTxt } from '../texts/sale-txt.ts';
import type { Intake, IntakeFacts } from './intake.ts';

const units = (sum: Kopecks) => fromKopecks(sum).toNumber();
const linkTo = (id: string) => {
  const { href } = metaHelper.writeMeta(id);
  return { meta: { href } };
};

/** The screen puts the name of a failure before its text: an empty one leaves only the reason. */
const nameReason = (failure: Error) => Promise.reject(Object.assign(failure, { name: saleTxt('advance.reason') }));

type Edges = {
  /** The store's own id. */
  storeId: string;
  /** The buyer who leaves an advance: its document doesn't name one, our own history does. */
  getDepositor(): string | undefined;
  receive(intake: Intake): Promise<void>;
};

/** Takes what a customer pays for goods that were bought before, or will be. */
export const createIntakes = ({
  storeId,
  getDepositor,
  receive,
}: Edges): Pick<Managers, 'debtRepaymentManager' | 'advancePaymentClient'> => ({
  debtRepaymentManager: {
    // The `change` takes no part in the check of the sums; it is passed on beside the cash that
    // stays.
    async repayDebt(amount, comment, counterpartyId, cashAmount, nonCashAmount, change = 0) {
      const [sum, cash, card] = [kopecks(amount), kopecks(cashAmount), kopecks(nonCashAmount)];
      // Parts of 60 and 40 pass for 100; 60 and 30 throw before anything is received.
      if (cash < 0 || card < 0 || sum <= 0 || cash + card !== sum) throw new Error('Части оплаты не дают её суммы');
      // The intake and its record share this id, so both name the same repayment.
      const id = appRandomUUID();
      // Name, moment and cashier are known only when the intake is planned.
      const toRecord = ({ name, moment, cashierId }: IntakeFacts): Omit<DebtRepayment, 'retailShift'> => {
        const { href, type, idType } = metaHelper.writeMeta(createId('sync', id, 'DebtRepayment'));
        return {
          meta: { href, mediaType: 'application/json', type, idType },
          ...{ id, name, description: comment, moment },
          sum: units(sum),
          agent: linkTo(counterpartyId),
          retailStore: linkTo(createId('native', storeId, 'Store')),
          cashier: linkTo(cashierId),
          cashSum: units(cash),
          noCashSum: units(card),
        };
      };
      await receive({
        ...{ id, cash, card, comment, toRecord, change: kopecks(change) },
        direction: 'debt',
        buyerId: counterpartyId,
        receiptType: 'Sale',
        title: 'Погашение долга',
      });
    },
  },

  advancePaymentClient: new AdvancePaymentClient({
    // The shift is dropped here, as the type of the record leaves it out.
    async post({ body: { retailShift: _, ...document } }) {
      await receive({
        id: document.meta.id,
        direction: 'deposit',
        cash: toPenny(document.cashSum),
        card: kopecks(0),
        buyerId: getDepositor(),
        receiptType: 'PrepaymentDeposit',
        title: 'будущие покупки',
        vat: document.vat,
        // The facts are ignored: the document goes on as it came.
        toRecord: (): Omit<AdvancePayment, 'retailShift'> => document,
      }).catch(nameReason);
    },
  }),
});
