/*
 * Loads a customer order into the sale desk as the current receipt and collects what could not be
 * sold. The rows are first turned into positions, reserves and a loaded order. Within putAside,
 * loadOrder then asks through next for the counter of a position, and counterOf answers with a
 * plain quantity or with scanned codes. Skipped goods, missing codes and errors of the load gather
 * in leftOut, which is the answer.
 */
import { baseQuantity } from '#receipt/base-quantity.ts';
import type { Counter } from '#receipt/counters.ts';
import { Quantity } from '#receipt/counters.ts';
import type { UmbrellaException } from '#receipt/exceptions.ts';
import { FrTaxSystemForOrderMismatchException } from '#receipt/exceptions.ts';
import type { CustomerOrder, OrderPosition } from '#receipt/operations/orders.ts';
import { Cash } from '#receipt/paid-sum.ts';
import { dueOf, orderOf } from '#receipt/receipts.ts';
import { readReceipt } from '#receipt/stored-receipt.ts';
import { LocalCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { CustomerOrderAssortment } from '#shared/domain/goods/imprint.ts';
import { type LocalItem, OrderItem } from '#shared/domain/goods/items.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { areCodesNeeded } from '#shared/page/check-rules.ts';
import type { DeferredReceiptManager } from '../../desk/deferred-receipt-manager.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';
import { explain } from '../../tell-cashier.ts';
import { documentTxt } from '../../texts/document-txt.ts';
import { orderedGoods } from '../../till/ordered-goods.ts';
import type { OpenOrder } from './open-order.ts';
import { type CodeEdges, codedPack, collectCodes, isPiece } from './order-codes.ts';

/**
 * The price comes in kopecks and is the order's own, while VAT and tax system are the item's. A
 * missing or zero reserve means not reserved.
 */
const toOrderItem = (item: LocalItem, price: number, reserve?: number) =>
  new OrderItem(new CustomerOrderAssortment(item.assortment), item.avail, {
    price: fromKopecks(kopecks(price)),
    vat: item.vat,
    taxSystem: item.taxSystem,
    isReserved: reserve !== undefined && reserve > 0,
  });

interface Edges extends Omit<CodeEdges, 'operations' | 'refuseTooMuch'> {
  readonly desk: SaleDesk;
  readonly deferred: DeferredReceiptManager;
}

/** Makes the order the current receipt. Answers what of it stays out, in the cashier's words. */
export async function sellOrder(
  { order, rows }: OpenOrder,
  { desk, deferred, canOpenPacks, askCode }: Edges,
): Promise<string[]> {
  const { refuseTooMuch } = desk.editor;
  const id = createId('native', order.id, 'CustomerOrder');
  const current = desk.receipt.getState();
  // An order that is already the current receipt, with nothing to give back, stays as it is, so
  // opening it again loses no work. Otherwise the receipt is reset and the order is loaded anew
  // below.
  if (orderOf(current) === id) {
    if (dueOf(current) >= 0) return [];
    // Too little of it is left for what was paid in advance: it is sold whole, and a part comes back.
    await desk.receipt.inTurn((operations) => operations.reset(true));
  }
  // Its prepayment would be spent twice.
  if (deferred.list().some(({ receipt }) => orderOf(readReceipt(receipt)) === id))
    throw new Error(documentTxt('order.put-aside'));
  // A set tells each reason once: three rows of unknown goods give one line.
  const leftOut = new Set<string>();
  // The position object itself is the key. counterOf finds the item and quantity only when it is
  // handed the same object, not a copy; two rows of the same goods stay apart.
  const ordered = new Map<OrderPosition, { item: LocalItem; quantity: Decimal }>();
  const reserved = new Map<string, Decimal>();
  for (const { position, item } of rows) {
    if (!item) {
      leftOut.add(documentTxt('order.unknown-goods'));
      continue;
    }
    const { price, quantity, reserve } = position;
    ordered.set(
      { item: toOrderItem(item, price, reserve), pack: codedPack(item), discount: ZeroDiscount },
      { item, quantity: new Decimal(quantity) },
    );
    // Reserves are kept by item, not by row: two rows of one item with 2 and 3 reserved give 5.
    if (reserve) reserved.set(item.id, (reserved.get(item.id) ?? new Decimal(0)).plus(reserve));
  }
  const loaded: CustomerOrder = {
    id,
    name: order.name,
    isDemand: true,
    counterparty: order.buyer && new LocalCounterparty(order.buyer),
    reserved,
    paidSum: new Cash(fromKopecks(kopecks(order.prepaid))),
    positions: [...ordered.keys()],
    ordered: orderedGoods(rows),
    exceptions: new Set(),
  };

  await desk.putAside(async (operations) => {
    async function counterOf(position: OrderPosition): Promise<Counter | undefined> {
      const { item, quantity } = ordered.get(position)!;
      // Goods that need no code go in with the ordered quantity, and the cashier isn't asked.
      if (!item.marked || item.isOnTapBeer || !areCodesNeeded()) return new Quantity(quantity);
      const counter = await collectCodes(item, quantity, { operations, canOpenPacks, askCode, refuseTooMuch });
      const sold = counter && baseQuantity({ counter, pack: position.pack, assortment: item.imprint });
      // With 25 pieces ordered and only a full pack of 20 scanned, the 20 are sold and the
      // shortage is told. Goods not sold by piece aren't compared, since the weight in their code
      // may rightly differ from the order.
      if (!sold || (isPiece(item) && !sold.eq(quantity)))
        leftOut.add(`${item.name}: ${documentTxt('order.codes-missing')}`);
      return counter;
    }
    await operations.loadOrder(loaded, {
      next({ position, callback }) {
        const skip = (failure: unknown) => {
          leftOut.add(`${position.item.name}: ${explain(failure)}`);
          callback({ type: 'skip-counter' });
        };
        // Each outcome must reach callback, or the load would wait for this position. Passing skip
        // as the second argument keeps it to failures of counterOf: an error thrown by callback
        // itself doesn't call it a second time.
        counterOf(position).then(
          (counter) => callback(counter ? { type: 'counter', counter } : { type: 'skip-counter' }),
          skip,
        );
      },
      error(exception) {
        // An exception that carries several is unpacked; any other becomes a set of one, so the
        // loop below serves both.
        const { exceptions = new Set([exception]) } = exception as Partial<UmbrellaException>;
        // The tax system mismatch doesn't say here which goods it concerns, so they are found by
        // asking the register's operations about each position.
        const unsellable = loaded.positions.filter(({ item }) => operations.taxSystemNotSupported(item.taxSystem));
        const names = unsellable.map(({ item }) => item.name).join(', ');
        for (const reason of exceptions) {
          const isOfThese = reason instanceof FrTaxSystemForOrderMismatchException;
          leftOut.add(isOfThese ? `${names}: ${explain(reason)}` : explain(reason));
        }
      },
      complete() {},
    });
    // An order without goods is none: the next receipt must not carry its prepayment.
    if (desk.receipt.getState().positions.length === 0) await operations.reset(true);
  });
  return [...leftOut];
}
