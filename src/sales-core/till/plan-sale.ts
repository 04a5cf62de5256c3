import type { ServiceSale } from '#api/contract.ts';
import { metaHelper } from '#api/page/clients.ts';
import type { SalePayment } from '#payments/model/sale-payment.ts';
import type { PaymentOrigin } from '#payments/terminals/sale-terminal.ts';
import { baseQuantity } from '#receipt/base-quantity.ts';
import { kegOf } from '#receipt/counters.ts';
import type { FinalPosition } from '#receipt/positions.ts';
import { type FinalReceipt, orderOf } from '#receipt/receipts.ts';
import type { Decimal } from '#shared/domain/decimal.ts';
import { createId, parseId } from '#shared/domain/entity-id.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { TAX_SYSTEMS_BY_FISCAL_TYPE } from '#shared/domain/tax-systems.ts';
import { maxBig, sumBy } from '#shared/format/decimal.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { moscowTime } from '#shared/utils/dates.ts';
import type { ServiceDocument } from '../journal/documents.ts';
import { DEALS, type Payment, type PaymentWay, type Sale, sumOf } from '../journal/sale.ts';
import type { Place } from './place.ts';
import { type Seller, toReceiptRecord } from './register/receipt-record.ts';
import { type ModuleFacts, toModuleRecord } from './register/receipt-uz.ts';
import { codeOrigin, isUnnamed, type Known, pointsBack, recordedBack } from './returns/plan-return.ts';

interface PaidSale {
  readonly receipts: readonly FinalReceipt[];
  readonly payment: SalePayment;
  /** The receipt that those receipts were made of, as text, and its id. */
  readonly draft: string;
  readonly receiptId?: string;
  /** Of a return by card: the payment that goes back. */
  readonly origin?: PaymentOrigin;
  /** Of a return: the sale that it takes back, where it is known. */
  readonly returned?: Known;
  /** The cashier gives the money back in the menu of the connected terminal, and the return only records it. */
  readonly isByMenu?: boolean;
}

function toServicePosition(row: FinalPosition, { payerVat }: Seller): ServiceSale['positions'][number] {
  const quantity = baseQuantity(row);
  const marks = row.counter.marks.map(({ value }) => value);
  return {
    id: parseId(row.assortment.id).uuid,
    quantity: quantity.toNumber(),
    price: quantity.gt(0) ? toKopecks(row.price.times(row.quantity).div(quantity)) : toKopecks(row.price),
    sum: toKopecks(row.amount),
    // Who pays no VAT names none on the receipt.
    vat: payerVat ? row.vat : undefined,
    marks: marks.length > 0 ? marks : undefined,
  };
}

/** The discount of a row. Its sum may differ from price times quantity by rounding alone. */
const discountOn = ({ price, priceWithDiscount, quantity, amount }: FinalPosition) =>
  price.gt(priceWithDiscount) ? toKopecks(price.times(quantity)) - toKopecks(amount) : 0;

/** The service's number of a payment by code, and the number that the buyer's bank shows. */
const slipOf = (qr: SalePayment['qr']) => ({
  transactionId: qr?.transactionId,
  referenceNumber: qr?.externalOperationId,
});

/** The payments that the till books: the cash without the change, and the rest as it came. */
function toPayments({ payment, receipts, origin, returned, isByMenu }: PaidSale, change: Decimal): Payment[] {
  const { cash, nonCash, qr, advance, giftCardsData = [], debtSum } = payment.paidSum;
  const paidBefore = sumBy(receipts, ({ prepaidSum }) => prepaidSum.total);
  const parts: [PaymentWay, Decimal][] = [
    ['cash', cash.minus(change)],
    [payment.way === 'recorded-card' && returned ? recordedBack(returned.sale) : payment.way, nonCash],
    ['qr', qr],
    [
      'prepaid',
      sumBy(giftCardsData, ({ paymentSum }) => paymentSum)
        .plus(advance)
        .plus(paidBefore),
    ],
    ['debt', debtSum],
  ];
  return parts
    .filter(([, sum]) => sum.gt(0))
    .map(
      ([way, sum]): Payment => ({
        // A payment by QR code keeps the id that the code had from the beginning.
        id: (way === 'qr' && payment.qr?.uuid) || appRandomUUID(),
        way,
        sum: toKopecks(sum),
        origin: way === 'card' ? origin : way === 'recorded-qr' ? returned && codeOrigin(returned.sale) : undefined,
        isByMenu: (way === 'recorded-card' && isByMenu) || undefined,
        // The customer has paid a QR code before the sale begins.
        state: way === 'qr' ? { kind: 'moved', slip: slipOf(payment.qr) } : { kind: 'planned' },
      }),
    );
}

const uuidOf = (id: string | undefined) => id && parseId(id).uuid;

/** The sale as it is written down before anything is asked for; with a `module` in Uzbekistan. */
export function planSale(
  paid: PaidSale,
  { shiftId, name, seller, hasRegister, module }: Place & { module?: ModuleFacts },
): Sale {
  const { receipts, payment, returned } = paid;
  const { paidSum, requiredSum } = payment;
  const [first] = receipts;
  if (!first) throw new Error('Чек пуст');
  const id = appRandomUUID();
  const at = Date.now();
  const change = maxBig(0, paidSum.total.minus(requiredSum));
  const payments = toPayments(paid, change);
  const field = (name: 'cash' | 'noCash' | 'qr' | 'debt') => sumOf(payments, 'field', name);
  const { originReceipt, bonusInfo } = first;
  const recordOf = (receipt: FinalReceipt) => {
    const record = toReceiptRecord(receipt, name, seller);
    return module ? toModuleRecord(record, receipt, payment, module) : record;
  };
  // A debt is printed when it is repaid. Goods that cost nothing are on a receipt, too, paid with 0 in cash.
  const isPrinted = hasRegister && !payment.isNonFiscal && paidSum.debtSum.eq(0);
  const positions = receipts.flatMap((receipt) => receipt.positions.map((row) => toServicePosition(row, seller)));
  const kegs = receipts.flatMap((receipt) => receipt.positions.map(({ counter }) => kegOf(counter) ?? null));
  return {
    id,
    direction: first.isDemand ? 'sale' : 'return',
    at,
    shiftId,
    payments,
    receipts: (isPrinted ? receipts : []).map((receipt) => ({
      id: appRandomUUID(),
      total: toKopecks(receipt.amount()),
      record: recordOf(receipt),
      state: { kind: 'planned' },
    })),
    body: {
      document: {
        syncId: id,
        moment: moscowTime(at),
        cashierId: parseId(first.cashier.id).uuid,
        name,
        // The points of a return go back to the buyer of the sale.
        counterpartyId: returned ? returned.sale.body.document.counterpartyId : uuidOf(first.counterparty?.id),
        customerOrderId: uuidOf(orderOf(originReceipt)),
        saleSyncId: returned?.sale.id,
        description: first.description,
        sum: toKopecks(sumBy(receipts, (receipt) => receipt.amount())),
        cash: field('cash'),
        noCash: field('noCash'),
        qr: field('qr'),
        prepaid: toKopecks(sumBy(receipts, ({ prepaidSum }) => prepaidSum.total)),
        debt: field('debt'),
        giftCards: (paidSum.giftCardsData ?? []).map(({ giftCard, paymentSum }) => ({
          name: giftCard.name,
          sum: toKopecks(paymentSum),
        })),
        bonus: returned
          ? pointsBack(returned, positions)
          : bonusInfo && { earned: bonusInfo.earn ?? 0, spent: bonusInfo.spend ?? 0 },
        positions,
      },
      packIds: receipts.flatMap((receipt) => receipt.positions.map(({ pack }) => pack?.id ?? null)),
      kegs: kegs.some(Boolean) ? kegs : undefined,
      discounts: receipts.flatMap((receipt) => receipt.positions.map(discountOn)),
      change: toKopecks(change),
      isOwedToModule: (returned && isUnnamed(returned.sale)) || undefined,
    },
    giftCard: paidSum.giftCardsData?.[0]?.giftCard,
    draft: paid.draft,
    receiptId: paid.receiptId,
  };
}

/** What the service gets of a sale that is done. */
export function toServiceDocument({ id, direction, shiftId, receipts, body }: Sale): ServiceDocument {
  const type = DEALS[direction].path;
  if (body.record) {
    const meta = metaHelper.writeMeta(createId('sync', shiftId, 'Shift'));
    return { id, type, body: { ...body.record, retailShift: { meta } } };
  }
  const fiscal: ServiceSale['fiscal'] = receipts.flatMap(({ state, record }) => {
    if (state.kind !== 'printed') return [];
    const { lastdoc } = state.fiscal;
    return {
      fnNumber: lastdoc?.fnNumber,
      documentNumber: lastdoc?.fiscalDocumentNumber,
      documentSign: lastdoc?.fiscalSign,
      taxSystem: record.taxationType && TAX_SYSTEMS_BY_FISCAL_TYPE[record.taxationType],
    };
  });
  const document: ServiceSale = { ...body.document, shiftId, fiscal };
  return { id, type, body: document };
}
