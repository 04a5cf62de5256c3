/*
 * Checks a debt payment, then passes it to `receive` as an intake with direction `debt`. The
 * record isn't built here: `toRecord` goes along with the intake, since the name, moment and
 * cashier come from its facts. `repayDebt` ends once `receive` does, and a failure there reaches
 * its caller.
 */
import type { DebtRepayment } from '#api/debt-repayment/index.ts';
import { metaHelper } from '#api/page/application-module.ts';
import type { Managers } from '#shared/domain/context.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { fromKopecks, type Kopecks, kopecks } from '#shared/domain/money.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import type { Intake, IntakeFacts } from './intake.ts';

const units = (sum: Kopecks) => fromKopecks(sum).toNumber();
const linkTo = (id: string) => {
  const { href } = metaHelper.writeMeta(id);
  return { meta: { href } };
};

type Edges = {
  /** The store's own id. */
  storeId: string;
  receive(intake: Intake): Promise<void>;
};

/** Takes what customers pay for goods that they have had on credit. */
export function createDebtRepaymentManager({ storeId, receive }: Edges): Managers['debtRepaymentManager'] {
  return {
    async repayDebt(amount, comment, counterpartyId, cashAmount, nonCashAmount) {
      const [sum, cash, card] = [kopecks(amount), kopecks(cashAmount), kopecks(nonCashAmount)];
      // Nothing is received unless both parts add up exactly: 100 as 60 in cash and 40 by card
      // passes, while 60 and 30 throws. One part may be zero, the whole may not.
      if (cash < 0 || card < 0 || sum <= 0 || cash + card !== sum) throw new Error('Части оплаты не дают её суммы');
      // Made once, outside `toRecord`, so that the intake and its record share one id, however
      // often the record is built.
      const id = appRandomUUID();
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
        ...{ id, cash, card, comment, toRecord },
        direction: 'debt',
        buyerId: counterpartyId,
        receiptType: 'Sale',
        title: 'Погашение долга',
      });
    },
  };
}
