/*
 * Gathers what the card of one past operation shows: goods, payments, facts and QR pictures.
 * openOperation looks the sale up in the journal together with its returns; without one, the goods
 * and codes stay empty and the facts come from the operation itself. Document positions,
 * discounts, printed rows, kept rows and goods items are matched by index, so none of these lists
 * may be filtered or sorted on its own. Sums stay numbers while they are added and compared, and
 * become text at the end.
 */
import { format } from 'date-fns';
import QRCode from 'qrcode';
import type { InformationItem } from '#screens/shell/history/dialogs/actions.ts';
import { historyTxt } from '#screens/shell/history/index.ts';
import type { CardPosition } from '#screens/shell/history/OperationCard.tsx';
import { Decimal } from '#shared/domain/decimal.ts';
import type { LocalItem } from '#shared/domain/goods/items.ts';
import { toKopecks } from '#shared/domain/money.ts';
import { formatCashierName } from '#shared/format/cashier-name.ts';
import { formatQuantity } from '#shared/format/number.ts';
import { priceInText, toPenny } from '#shared/format/price.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import type { PastOperation } from '../../journal/history.ts';
import { paidWays } from '../../journal/paid-ways.ts';
import { numberOnPaper, type Sale } from '../../journal/sale.ts';
import type { Workstation } from '../../session/workstation.ts';
import { soldGoods } from '../../till/returns/sold-goods.ts';
import { type KeptRow, keptRows, paidForOne, printedRows } from '../../till/returns/take-back.ts';
import { fiscalCode, fiscalReferences } from './fiscal-codes.ts';
import { operationName, operationSum } from './operation-row.ts';

/**
 * Derived from what openOperation returns, so a field added or renamed there is checked by the
 * compiler wherever the type is used, as in goodsCheck.
 */
export type OpenOperation = Awaited<ReturnType<typeof openOperation>>;

/** What was taken off each row; nothing of an older sale where no receipt tells the price before. */
function discountsOf(sale: Sale): readonly number[] {
  // Discounts kept with the sale win; the receipt is consulted only when there are none.
  if (sale.body.discounts) return sale.body.discounts;
  const printed = printedRows(sale);
  return sale.body.document.positions.map(({ sum }, index) => {
    const { price = 0, quantity = 0, positionDetails } = printed[index]?.position ?? {};
    const before = new Decimal(positionDetails?.priceWithoutDiscount ?? 0);
    // The prices are in roubles and the row's sum in kopecks: 100 before, 90 paid, quantity 2 and
    // a sum of 18000 give 20000 - 18000 = 2000. A row without a printed position has 0 for both
    // prices and so no discount.
    return before.gt(price) ? toKopecks(before.times(quantity)) - sum : 0;
  });
}

function positionsOf(sale: Sale, kept: readonly KeptRow[], items: readonly LocalItem[]): CardPosition[] {
  const printed = printedRows(sale);
  const discounts = discountsOf(sale);
  return sale.body.document.positions.map((row, index) => {
    const { quantity, sum } = row;
    // Sold 3 and kept 1 means that 2 came back; a row with nothing returned leaves the field
    // undefined.
    const back = quantity - kept[index]!.quantity;
    // The printed price is used only if the receipt counts the same quantity as the row. Ten
    // pieces printed as 1 pack would otherwise show the price of the pack for each piece, so
    // paidForOne works it out from the row.
    const { position } = printed[index] ?? {};
    // A receipt may count packs.
    const price =
      position && Number(position.quantity) === quantity ? toPenny(Number(position.price)) : paidForOne(row);
    return {
      name: items[index]!.name,
      tap: sale.body.kegs?.[index]?.note,
      quantity: `${formatQuantity(quantity)} × ${priceInText(price)}`,
      sum: priceInText(sum),
      discount: discounts[index]! > 0 ? priceInText(discounts[index]!) : undefined,
      returned: back > 0 ? formatQuantity(back) : undefined,
    };
  });
}

/**
 * Puts the discount first, then cash with what was received and the change, the other ways and
 * gift cards; lines whose sum isn't above zero are dropped.
 */
function paymentsOf(sale: Sale): InformationItem[] {
  const { body } = sale;
  const { prepaid, giftCards } = body.document;
  const discount = discountsOf(sale).reduce((total, sum) => total + sum, 0);
  // Cash has to be the first entry of paidWays, because the received amount is built on it: cash
  // of 45000 with change of 5000 shows 50000 received.
  const [cash, ...others] = paidWays(sale);
  const paid = [
    { label: historyTxt('operation-view.discount'), sum: discount },
    cash!,
    // What went over the counter: wrong change is found by it.
    ...(body.change > 0
      ? [
          { label: historyTxt('operation-view.received'), sum: cash!.sum + body.change },
          { label: historyTxt('operation-view.change'), sum: body.change },
        ]
      : []),
    ...others,
    { label: historyTxt('operation-view.gift-card'), sum: giftCards.reduce((total, { sum }) => total + sum, 0) },
  ];
  // The prepayment is added after the mapping, which keeps only label and value and would lose its
  // class and test id.
  return [
    ...paid.filter(({ sum }) => sum > 0).map(({ label, sum }) => ({ label, value: priceInText(sum) })),
    ...(prepaid > 0
      ? [
          {
            label: historyTxt('operation-view-elements.total-prepayment'),
            value: priceInText(prepaid),
            className: 'big',
            testId: 'modal-position-data-information-prepayment',
          },
        ]
      : []),
  ];
}

const timeOf = (at: number) => format(at, 'dd.MM.yyyy HH:mm');

/** The sale that a return takes back: without one only the cashier has told what it had cost. */
async function returnedSale({ direction, body }: Sale, journal: Workstation['journal']): Promise<string | undefined> {
  // An undefined result removes the line from the card; that happens for a sale, and for a return
  // whose sale the journal doesn't find.
  if (direction !== 'return') return undefined;
  const { saleSyncId } = body.document;
  if (!saleSyncId) return historyTxt('operation-view.without-sale');
  const sale = await journal.findDone(saleSyncId);
  return sale && `№ ${sale.body.document.name}, ${timeOf(sale.at)}`;
}

/** Gathers what the card of an operation shows, and what can be done from there. */
export async function openOperation(operation: PastOperation, { journal, cashierManager }: Workstation) {
  const { id, at, cashierId, buyer, comment } = operation;
  // Everything taken from the sale below depends on this lookup and falls back to an empty list or
  // undefined.
  const known = await journal.saleWithReturns(id);
  const cashier = cashierManager.findById(cashierId);
  const kept = known ? keptRows(known.sale, known.returns) : [];
  const items = known ? await soldGoods(known.sale) : [];
  const references = known ? fiscalReferences(known.sale) : [];
  const onPaper = known && numberOnPaper(known.sale);
  // Shown only when it differs from the document's name. Without a known sale both sides are
  // undefined, hence equal, and nothing is shown.
  const otherNumber = onPaper !== known?.sale.body.document.name ? onPaper : undefined;
  // Facts without a value are filtered out at the end; no fiscal references join to an empty
  // string, which drops that line as well.
  const about: InformationItem[] = [
    { label: historyTxt('operation-view.time'), value: timeOf(at) },
    { label: historyTxt('operation-view.returned-sale'), value: known && (await returnedSale(known.sale, journal)) },
    { label: historyTxt('operation-view.cashier'), value: cashier && formatCashierName(cashier) },
    { label: historyTxt('operation-view.buyer'), value: buyer },
    { label: historyTxt('operation-view.comment'), value: comment },
    {
      label: historyTxt('operation-view.fiscal-document'),
      value: references.map(({ fiscalDocumentNumber }) => fiscalDocumentNumber).join(', '),
    },
    {
      label: historyTxt('operation-view.bank-operation'),
      value: known?.sale.payments.find(({ way }) => way === 'recorded-qr')?.origin?.transactionId,
    },
    { label: historyTxt('operation-view.number-on-paper'), value: otherNumber && `№ ${otherNumber}` },
  ].filter(({ value }) => value);
  // One code for each fiscal reference, and none when the rule is off. The sale is needed because
  // its direction is part of the code.
  const codes = Settings.get.rules.hasReceiptCode && known ? references.map((one) => fiscalCode(known.sale, one)) : [];
  // The separator is set by index after the filtering, so it stands once, between the total and
  // the first fact that is left.
  return {
    operation,
    known,
    kept,
    items,
    references,
    title: operationName(operation),
    positions: known ? positionsOf(known.sale, kept, items) : [],
    information: [
      ...(known ? paymentsOf(known.sale) : []),
      { label: historyTxt('operation-view.total'), value: operationSum(operation), prominent: true },
      ...about.map((item, index) => ({ ...item, separatorBefore: index === 0 })),
    ],
    qrCodes: await Promise.all(codes.map((code) => QRCode.toDataURL(code, { margin: 0 }))),
  };
}
