import type { FiscalReceiptRecord } from '#fiscal/records.ts';
import type { CashierInfo } from '#shared/domain/context.ts';
import { parseId } from '#shared/domain/entity-id.ts';
import { fromKopecks, type Kopecks, kopecks } from '#shared/domain/money.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { moscowTime } from '#shared/utils/dates.ts';
import type { Payment, PaymentWay, Sale } from '../journal/sale.ts';
import type { Place } from './place.ts';
import { vatOf } from './register/receipt-record.ts';

/** Money that a customer brings without taking goods for it. */
export interface Intake {
  readonly id: string;
  readonly direction: 'debt' | 'deposit';
  /** The cash that stays in the drawer, without the change. */
  readonly cash: Kopecks;
  readonly card: Kopecks;
  readonly change?: Kopecks;
  /** An entity id. */
  readonly buyerId?: string;
  readonly comment?: string;
  /** The kind of receipt that the fiscal register prints of it. */
  readonly receiptType: FiscalReceiptRecord['receiptType'];
  readonly title: string;
  /** In percent. */
  readonly vat?: number;
  /** The record for the service, but for the shift. */
  toRecord(own: IntakeFacts): object;
}

/** `moment` as the service reads it. */
export type IntakeFacts = { readonly name: string; readonly moment: string; readonly cashierId: string };

interface Till extends Place {
  readonly cashier: CashierInfo;
  readonly hasTerminal: boolean;
  readonly taxation?: FiscalTaxationType;
  /** The buyer's name. */
  readonly buyer?: string;
}

const text = (sum: Kopecks) => fromKopecks(sum).toFixed(2);

/** The intake as it is written down before anything is asked for: from there it goes the way of a sale. */
export function planIntake(intake: Intake, till: Till): Sale {
  const { id, direction, cash, card, buyerId, comment, receiptType, title, vat, change = kopecks(0) } = intake;
  const { shiftId, name, cashier, seller, hasRegister, hasTerminal, taxation, buyer } = till;
  const at = Date.now();
  const moment = moscowTime(at);
  const sum = kopecks(cash + card);
  const ways: [PaymentWay, Kopecks][] = [
    ['cash', cash],
    [hasTerminal ? 'card' : 'recorded-card', card],
  ];
  const payments = ways
    .filter(([, part]) => part > 0)
    .map(([way, part]): Payment => ({ id: appRandomUUID(), way, sum: part, state: { kind: 'planned' } }));
  const record: FiscalReceiptRecord = {
    receiptType,
    name,
    taxationType: taxation,
    cashier: { name: formatCashierName(cashier) },
    payment: { cash: text(kopecks(cash + change)), nonCash: text(card), sum: text(kopecks(sum + change)) },
    amount: text(sum),
    positions: [
      {
        name: title,
        price: text(sum),
        quantity: 1,
        paymentItemType: 'payment',
        packagingType: { type: 'piece' },
        ...vatOf(vat, seller),
      },
    ],
  };
  return {
    ...{ id, direction, at, shiftId, payments, buyer },
    receipts: hasRegister ? [{ id: appRandomUUID(), total: sum, record, state: { kind: 'planned' } }] : [],
    body: {
      document: {
        ...{ syncId: id, moment, cashierId: parseId(cashier.id).uuid, name },
        counterpartyId: buyerId && parseId(buyerId).uuid,
        description: comment || undefined,
        ...{ sum, cash, noCash: card, qr: 0, prepaid: 0, debt: 0, giftCards: [], positions: [] },
      },
      record: intake.toRecord({ name, moment, cashierId: cashier.id }),
      change,
    },
  };
}
