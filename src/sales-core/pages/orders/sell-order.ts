import {
  baseQuantity,
  Cash,
  FrTaxSystemForOrderMismatchException,
  IncorrectMarkTypeFormat,
  Mark,
  MarkAlreadyInReceiptException,
  Marks,
  Quantity,
  QuantityWithMark,
} from '#page/bridge/receipt.ts';
import type { Counter } from '#receipt/counters.ts';
import type { UmbrellaException } from '#receipt/exceptions.ts';
import type { ReceiptOperations } from '#receipt/operations/index.ts';
import type { CustomerOrder, OrderPosition } from '#receipt/operations/orders.ts';
import { LocalCounterparty } from '#shared/domain/counterparty.ts';
import { Decimal } from '#shared/domain/decimal.ts';
import { ZeroDiscount } from '#shared/domain/discount.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { CustomerOrderAssortment } from '#shared/domain/goods/imprint.ts';
import { type LocalItem, OrderItem } from '#shared/domain/goods/items.ts';
import { hasPackaging, PackagingType } from '#shared/domain/goods.ts';
import { marksService } from '#shared/domain/marks/service.ts';
import { fromKopecks, kopecks } from '#shared/domain/money.ts';
import { fromKilograms } from '#shared/domain/weight.ts';
import { isMarkingEnabled } from '#shared/page/check-rules.ts';
import type { DeferredReceiptManager } from '../../desk/deferred-receipt-manager.ts';
import { findByCode } from '../../desk/goods-source.ts';
import type { SaleDesk } from '../../desk/sale-desk.ts';
import { explain } from '../../tell-cashier.ts';
import { documentTxt } from '../../texts/document-txt.ts';
import type { OpenOrder } from './open-order.ts';

/** One of the codes that a marked row needs. */
export type CodeRequest = {
  readonly item: LocalItem;
  readonly number: number;
  readonly count: number;
  /** Refuses a code that doesn't belong here. */
  check(code: string): Promise<void>;
};

/** Answers nothing when the cashier has no further code. */
type AskCode = (request: CodeRequest) => Promise<string | undefined>;

const toOrderItem = (item: LocalItem, price: number, reserve?: number) =>
  new OrderItem(new CustomerOrderAssortment(item.assortment), item.avail, {
    price: fromKopecks(kopecks(price)),
    vat: item.vat,
    taxSystem: item.taxSystem,
    isReserved: reserve !== undefined && reserve > 0,
  });

const isPiece = ({ imprint }: LocalItem) => hasPackaging(imprint.packagingType, PackagingType.Piece);

/** The pack that carries the code of goods which are also sold piece by piece. */
const codedPack = ({ imprint }: LocalItem) => (imprint.partialDisposal ? imprint.packs[0] : undefined);

async function collectCodes(
  item: LocalItem,
  quantity: Decimal,
  canOpenPacks: boolean,
  operations: ReceiptOperations,
  askCode: AskCode,
): Promise<Counter | undefined> {
  const pack = codedPack(item);
  const coded = pack ? quantity.div(pack.quantity) : quantity;
  const isOpened = pack !== undefined && !coded.eq(coded.round(0));
  if (isOpened && !canOpenPacks) return undefined;
  const count = isPiece(item) ? coded.round(0, 3).toNumber() : 1;
  const codes: string[] = [];
  async function check(code: string) {
    operations.validatePositionWithMark(item, code);
    if (codes.includes(code)) throw new MarkAlreadyInReceiptException();
    const found = await findByCode(code);
    // A code that the shop doesn't know by itself belongs to the product that waits for one.
    if (found.length > 0 && found.every((product) => product.item.id !== item.id)) throw new IncorrectMarkTypeFormat();
  }
  while (codes.length < count) {
    const code = await askCode({ item, number: codes.length + 1, count, check });
    if (code === undefined) break;
    codes.push(code);
  }
  if (codes.length === 0) return undefined;
  const marks = codes.map(Mark.from);
  if (!isPiece(item)) {
    const weight = fromKilograms(marksService.getWeight(codes[0]!) ?? 0, item.imprint.uom);
    // What was ordered is a wish; a code may tell what lies on the counter.
    return new QuantityWithMark(weight?.gt(0) ? weight : quantity, marks);
  }
  // Without its last code an order of pieces has whole packs only.
  return isOpened && codes.length === count ? new QuantityWithMark(quantity, marks) : new Marks(marks);
}

/** Makes the order the current receipt. Answers what of it stays out, in the cashier's words. */
export async function sellOrder(
  { order, rows }: OpenOrder,
  {
    desk,
    deferred,
    canOpenPacks,
    askCode,
  }: {
    desk: SaleDesk;
    deferred: DeferredReceiptManager;
    /** The register can print a part of a pack. */
    canOpenPacks: boolean;
    askCode: AskCode;
  },
): Promise<string[]> {
  const id = createId('native', order.id, 'CustomerOrder');
  const current = desk.receipt.getState();
  if ('customerOrderId' in current && current.customerOrderId === id) return [];
  // Its prepayment would be spent twice.
  if (deferred.list().some(({ receipt }) => receipt.includes(id))) throw new Error(documentTxt('order.put-aside'));
  await desk.putAside();
  const leftOut = new Set<string>();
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
    if (reserve) reserved.set(item.id, (reserved.get(item.id) ?? new Decimal(0)).plus(reserve));
  }
  const loaded: CustomerOrder = {
    id,
    isDemand: true,
    counterparty: order.buyer && new LocalCounterparty(order.buyer),
    reserved,
    paidSum: new Cash(fromKopecks(kopecks(order.prepaid))),
    positions: [...ordered.keys()],
    exceptions: new Set(),
  };

  await desk.receipt.inTurn(async (operations) => {
    async function counterOf(position: OrderPosition): Promise<Counter | undefined> {
      const { item, quantity } = ordered.get(position)!;
      if (!item.marked || item.isOnTapBeer || !isMarkingEnabled()) return new Quantity(quantity);
      const counter = await collectCodes(item, quantity, canOpenPacks, operations, askCode);
      const sold = counter && baseQuantity({ counter, pack: position.pack, assortment: item.imprint });
      if (!sold || (isPiece(item) && !sold.eq(quantity))) leftOut.add(item.name);
      return counter;
    }
    await operations.loadOrder(loaded, {
      next({ position, callback }) {
        const skip = (failure: unknown) => {
          leftOut.add(`${position.item.name}: ${explain(failure)}`);
          callback({ type: 'skip-counter' });
        };
        counterOf(position).then(
          (counter) => callback(counter ? { type: 'counter', counter } : { type: 'skip-counter' }),
          skip,
        );
      },
      error(exception) {
        const { exceptions = new Set([exception]) } = exception as Partial<UmbrellaException>;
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
